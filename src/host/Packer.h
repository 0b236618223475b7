#pragma once
#include <map>
#include <string>
#include <vector>

// Asset path -> the maker's file from which it was made.
using AssetSources = std::map<std::string, std::string>;

// Packs the plain files of a game into the bundles that the library loads, into `output`/assetpack of a new folder.
// What the first content folder lacks comes from the next one. Errors name the files. content/README.md tells what
// stands where in a content folder. The module "table_files" is added: it lists the files of tables/ for the scripts.
AssetSources PackContent(const std::vector<std::string>& folders, const std::string& output);
