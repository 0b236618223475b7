#include "mordane/engine/files/BundleStore.h"

#include <filesystem>

#include "mordane/engine/Time.h"
#include "mordane/engine/files/File.h"
#include "mordane/engine/files/Json.h"
#include "mordane/engine/render/Picture.h"
#include "mordane/engine/ui/TextLayout.h"

namespace Mordane::Engine {

namespace {

std::vector<Bundle*>& OpenBundles() {
  static std::vector<Bundle*> bundles;
  return bundles;
}

}  // namespace

Bundle::Bundle(std::string path) : file(std::move(path)), bytes(ReadFile(file)) {
  try {
    archive = std::make_unique<ZipReader>(bytes);
  } catch (const ZipError& error) {
    throw ZipError(file + ": " + error.what());
  }
  for (size_t i = 0; i < archive->GetEntries().size(); ++i) entries.emplace(archive->GetEntries()[i].name, i);
  OpenBundles().push_back(this);
}

Bundle::~Bundle() { std::erase(OpenBundles(), this); }

Ref<Bundle> Bundle::Open(const std::string& file) { return New<Bundle>(file); }

BundleRequest Bundle::OpenLater(const std::string& file) { return {file, Time::frame}; }

void Bundle::Write(const std::string& file, const std::map<std::string, std::string>& assets) {
  std::filesystem::create_directories(std::filesystem::path(file).parent_path());
  ZipWriter archive(file);
  for (const auto& [path, content] : assets) archive.Add(path, content);
  archive.ForgetTimes();  // whoever compares two packs of a game sees what has changed
  archive.Finish();
}

bool BundleRequest::IsDone() const { return Time::frame > frame; }

Ref<Counted> Bundle::Load(const std::string& assetPath, const TypeInfo& type) {
  const auto entry = entries.find(assetPath);
  if (entry == entries.end()) return {};
  Ref<Counted>& asset = loaded[{assetPath, &type}];
  if (!asset) asset = Make(entry->second, assetPath, type);
  return asset;
}

Ref<Counted> Bundle::Make(size_t entry, const std::string& assetPath, const TypeInfo& type) const {
  const std::string place = file + ": " + assetPath;
  std::string content;
  try {
    content = archive->Read(entry);
    if (&type == &TypeOf<Texture>()) return DecodePng(content);
    if (&type == &TypeOf<Sprite>()) {
      auto sprite = New<Sprite>();
      sprite->texture = DecodePng(content);
      sprite->size = {static_cast<float>(sprite->texture->width), static_cast<float>(sprite->texture->height)};
      return sprite;
    }
  } catch (const std::exception& error) {
    throw std::runtime_error(place + ": " + error.what());
  }
  if (&type == &TypeOf<Font>()) {  // any file will do, since no text is painted
    auto font = New<Font>();
    font->name = std::filesystem::path(assetPath).stem();
    return font;
  }
  if (&type == &TypeOf<TextAsset>()) {
    auto asset = New<TextAsset>();
    asset->bytes = std::move(content);
    return asset;
  }
  return ReadJsonRecord(content, place, type);
}

std::vector<std::string> Bundle::GetAssetPaths() const {
  std::vector<std::string> paths;
  for (const auto& [path, index] : entries) paths.push_back(path);
  return paths;
}

void Bundle::Close(bool withAssets) {
  if (withAssets)
    for (auto& [key, asset] : loaded)
      if (asset) (asset.Get()->*&Bundle::MarkDestroyed)();  // named through Bundle, since it is protected
  loaded.clear();
  std::erase(OpenBundles(), this);
  MarkDestroyed();
}

std::pair<Bundle*, std::string> Bundle::FindScene(const std::string& sceneName) {
  const std::string ending = "/" + sceneName + ".scene";
  for (Bundle* bundle : OpenBundles())
    for (const auto& [path, index] : bundle->entries)
      if (path.ends_with(ending)) return {bundle, path};
  throw std::runtime_error("no open bundle has the scene " + sceneName);
}

}  // namespace Mordane::Engine
