#pragma once
#include <string>
#include <vector>

// Packs the plain files of a game into the bundles that the library loads, into `output`/assetpack. What the first
// folder lacks comes from the next one. Returns false when the bundles are up to date. Errors name the files.
// content/README.md tells what stands where in a content folder.
bool PackContent(const std::vector<std::string>& folders, const std::string& output);
