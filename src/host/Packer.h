#pragma once
#include <string>
#include <vector>

// Packs the plain files of a game into the bundles that the library loads, into `output`/assetpack of a new folder.
// What the first content folder lacks comes from the next one. Errors name the files. content/README.md tells what
// stands where in a content folder.
void PackContent(const std::vector<std::string>& folders, const std::string& output);
