/*
 * Checks a player's save, stamps it with its owner and access rights, and then lets
 * DovraObject::Save upload it. The checks all come before the first Set, so one that throws leaves
 * the record as it was.
 */
#include "mordane/sdk/cloud/ZundGameSave.h"

#include <filesystem>

namespace Mordane {

DovraQuery<ZundGameSave> ZundGameSave::GetQueryWithUser(std::shared_ptr<DovraUser> user) {
  return GetQuery().WhereEqualTo("user", Require(user, "user")).Include("gameFile").Include("cover");
}

void ZundGameSave::SetGameFilePath(const std::string& path) {
  Set("gameFile", DovraFile::FromPath(std::filesystem::path(path).filename(), path));
}

Task<> ZundGameSave::Save(bool fetchWhenSave, DovraValue where) {
  const auto user = DovraUser::GetCurrent();
  if (!user) throw std::runtime_error("Not Login");
  Require(GetName(), "Name");
  // In UTF-8 the bytes after a character's first have the form 10xxxxxx. Leaving them out counts
  // characters: "é" has two bytes but counts once. Exactly LongestSummary characters still pass.
  const auto startsCharacter = [](char byte) { return (byte & 0xC0) != 0x80; };
  if (std::cmp_greater(std::ranges::count_if(Require(GetSummary(), "Summary"), startsCharacter), LongestSummary))
    throw std::out_of_range("Summary");
  Require(GetGameFile(), "GameFile");
  if (const auto cover = GetCover();
      cover && cover->GetMimeType() != "image/jpeg" && cover->GetMimeType() != "image/png")
    throw std::invalid_argument("GameSave Cover File must be png or jpg.");

  const DovraACL access{{{user->ObjectId, {.read = true, .write = true}}}};
  Set("ACL", access);
  // A reference instead of the user's record, whose unsaved changes would be saved first: if the server refused a
  // nickname, every save would fail.
  Set("user", CreateWithoutData("_User", user->ObjectId));
  // The files are records with an ACL of their own, so the save's ACL is set on them as well. Only
  // the cover can be missing here.
  for (const auto& file : {GetCover(), GetGameFile()}) {
    if (!file) continue;
    file->Set("ACL", access);
    file->PathPrefix = "gamesaves";
  }
  co_await DovraObject::Save(fetchWhenSave, std::move(where));
}

}  // namespace Mordane
