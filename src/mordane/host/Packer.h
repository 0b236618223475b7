#pragma once
#include <map>
#include <string>
#include <vector>

namespace Mordane {

// Maps asset paths to the content files from which they were made. Sound banks, which are plain files, have their path
// in the packed folder.
using AssetSources = std::map<std::string, std::string>;

// For whom a game is packed. Mistakes in rows are told to its maker with the whole path of the file, to its players
// with the path inside the game's folder.
enum class PackReader { Maker, Player };

// Packs the plain files of a game into the bundles that the library loads, in `output`/assetpack. What was packed there
// before is replaced as a whole, once all bundles are written. While another program packs there, throws an error. What
// the first content folder lacks comes from the next one. Errors name the files. content/README.md describes the layout
// of a content folder. Adds the module "table_files", which lists the files of tables/ for the scripts.
AssetSources PackContent(const std::vector<std::string>& folders, const std::string& output,
                         PackReader reader = PackReader::Maker);

}  // namespace Mordane
