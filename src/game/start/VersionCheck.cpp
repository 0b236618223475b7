#include "start/VersionCheck.h"

#include <sstream>

#include "engine/Log.h"
#include "engine/files/File.h"
#include "engine/files/Signature.h"
#include "engine/files/Zip.h"
#include "engine/net/Http.h"
#include "resources/PathHelper.h"
#include "sdk/ServiceSettings.h"
#include "start/Installation.h"
#include "ui/SystemWindows.h"

namespace Mordane {

namespace {

constexpr size_t TextLimit = 1 << 20, ArchiveLimit = 1 << 30;

// Returns the content of a file on the server. If `url` is a path, the server is a folder on this machine.
Task<std::string> Get(std::string url, size_t limit) {
  if (url.starts_with('/')) {
    co_await Delay(0);
    co_return ReadFile(url);
  }
  HttpResponse response = co_await Http::Fetch({.url = url, .maxBytes = limit});
  if (!response.Succeeded()) throw std::runtime_error(response.Failure());
  co_return std::move(response.body);
}

Task<> WaitForNextAttempt() {
  ConnectingNetworkWindow::Open();
  return Delay(500);
}

// Repeats `attempt` until it succeeds.
template <class T>
Task<T> RetryUntilDone(std::string url, std::function<Task<T>(std::string url)> attempt) {
  for (;;) {
    try {
      const Task<T> tried = attempt(url);
      co_await tried;
      ConnectingNetworkWindow::Close();
      co_return tried.Get();
    } catch (const std::exception& error) {
      // Logs only the file name, since the address may contain a password.
      LogWarning(fmt::format("{} is tried again: {}", url.substr(url.rfind('/') + 1), error.what()));
    }
    co_await WaitForNextAttempt();
  }
}

Task<Version> GetVersion(std::string url) {
  const auto version = Version::Parse(co_await Get(url, TextLimit));
  if (!version) throw std::runtime_error("the reply is not a version");
  co_return *version;
}

Task<int32_t> GetCount(std::string url) {
  std::istringstream text(std::string(WithoutByteOrderMark(co_await Get(url, TextLimit))));
  int32_t count = 0;
  if (!(text >> count) || count < 0 || !(text >> std::ws).eof()) throw std::runtime_error("the reply is not a number");
  co_return count;
}

Task<> GetAndUnpack(std::string url, std::string publicKey, Version target) {
  const std::string archive = co_await Get(url, ArchiveLimit);
  if (!publicKey.empty()) {
    const std::string signature = co_await Get(url + ".sig", TextLimit);
    if (!IsSigned(archive, signature, publicKey)) throw std::runtime_error("its signature does not fit");
  }
  // Repeats only this step: the archive is intact, but the disk is full.
  while (!Installation::Unpack(archive, target)) co_await WaitForNextAttempt();
}

}  // namespace

UpdateKind DecideUpdate(const Version& local, const Version& remote) {
  const auto program = std::pair(remote.Major, remote.Minor) <=> std::pair(local.Major, local.Minor);
  if (program > 0) return UpdateKind::Cold;
  return program == 0 && remote.Build > local.Build ? UpdateKind::Hot : UpdateKind::None;
}

Task<Version> FetchRemoteVersion() {
  return RetryUntilDone<Version>(PathHelper::GetResourceServerPath() + Installation::VersionFile, GetVersion);
}

Task<> InstallHotFix(Version local, Version remote) {
  const std::string& keyFile = ServiceSettings::Get().hotFixKeyFile;
  const std::string publicKey = keyFile.empty() ? "" : ReadFile(keyFile);
  if (!keyFile.empty()) IsSigned("", "", publicKey);  // an unreadable key ends the start, since no retry would help

  HotfixWindow::Open();
  const int32_t count = co_await RetryUntilDone<int32_t>(PathHelper::HotFixPatchCountPath(local, remote), GetCount);
  for (int32_t i = 0; i < count; ++i) {
    co_await RetryUntilDone<void>(PathHelper::ResourceHotFixServerPath(local, remote, i),
                                  [&](std::string url) { return GetAndUnpack(url, publicKey, remote); });
    HotfixWindow::SetProgressValue(static_cast<float>(i + 1) / (static_cast<float>(count) + 1));
  }
  co_await Delay(0);  // lets the bar be drawn before the last step, which may block
  co_await RetryUntilDone<void>("the installation", [&](std::string) {
    Installation::Install(local);
    return Delay(0);
  });
  HotfixWindow::SetProgressValue(1);
}

}  // namespace Mordane
