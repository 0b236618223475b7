#include "mordane/sdk/cloud/DovraCore.h"

#include "mordane/engine/Clock.h"
#include "mordane/engine/Log.h"
#include "mordane/engine/files/Encoding.h"
#include "mordane/foundation/Singleton.h"
#include "mordane/sdk/Secrets.h"
#include "mordane/sdk/cloud/DovraUser.h"

namespace Mordane {

namespace {

std::string Describe(const HttpHeaders& headers, const std::string& body) {
  std::string text;
  for (const auto& [name, value] : headers) text += fmt::format("\n{}: {}", name, NamesSecret(name) ? "***" : value);
  return body.empty() ? text : text + "\n" + MaskSecrets(body);
}

std::string AddressOf(const DovraHttpClient::Call& call) {
  std::string address = DovraCore::Get().ApiServer + (call.withAPIVersion ? "/1.1/" : "/") + call.path;
  char separator = '?';
  for (const auto& [key, value] : call.query) {
    address += std::exchange(separator, '&') + PercentEncode(key) + "=";
    address += PercentEncode(value.As<std::string>() ? value.Text() : value.ToJson());
  }
  return address;
}

HttpHeaders HeadersOf(const DovraHttpClient::Call& call) {
  const DovraCore& core = DovraCore::Get();
  HttpHeaders headers = {
      {"User-Agent", DovraHttpClient::UserAgent}, {"Accept", "application/json"}, {"X-Dovra-Id", core.AppId}};
  for (const auto& [name, value] : call.headers) headers.Set(name, value);
  const std::string now = std::to_string(Clock::UtcMilliseconds());
  if (core.MasterKey.empty())
    headers.Set("X-Dovra-Sign", Md5Hex(now + core.AppKey) + "," + now);
  else
    headers.Set("X-Dovra-Key", core.MasterKey + ",master");
  for (const auto& [name, value] : core.AdditionalHeaders) headers.Set(name, value);
  const auto user = DovraUser::GetCurrent();
  if (user && !user->GetSessionToken().empty() && headers.Get("X-Dovra-Session").empty())
    headers.Set("X-Dovra-Session", user->GetSessionToken());
  if (!call.data.IsNone()) headers.Set("Content-Type", "application/json");
  return headers;
}

}  // namespace

void DovraLogger::Warn(const std::string& text) {
  if (LogDelegate) LogDelegate(DovraLogLevel::Warn, text);
}

void DovraLogger::Error(const std::string& text) {
  if (LogDelegate) LogDelegate(DovraLogLevel::Error, text);
}

void DovraLogger::Error(const std::exception& error) {
  if (LogDelegate) Error(ShortTypeName(error) + "\n" + error.what());
}

Task<DovraValue> DovraHttpClient::Send(const char* method, Call call) {
  const std::string address = AddressOf(call);
  HttpRequest request{.method = method, .url = address, .headers = HeadersOf(call)};
  if (!call.data.IsNone()) request.body = call.data.ToJson();
  if (DovraLogger::LogDelegate) DovraLogger::Debug("{} {}{}", method, address, Describe(request.headers, request.body));

  const int session = DovraUser::GetSession();
  const HttpResponse response = co_await Http::Fetch(std::move(request));
  DovraUser::CheckSession(session);
  if (!response.error.empty()) throw std::runtime_error(call.path + ": " + response.error);
  if (DovraLogger::LogDelegate) DovraLogger::Debug("{} {}{}", response.status, address, Describe({}, response.body));
  DovraValue reply = DovraJsonConverter::Read(response.body);
  if (response.Succeeded()) {
    // For example the login page of a public network, which must not count as an empty list or a finished save.
    if (reply.IsNone() && !response.body.empty()) throw std::runtime_error("the reply of the cloud is no JSON");
    co_return reply;
  }
  if (reply["code"].As<int32_t>()) throw DovraException(reply["code"].Int(), reply["error"].Text(), response.status);
  DovraLogger::Error("the error reply of the cloud is no JSON with a code");
  throw DovraException(response.status,
                       response.body.empty() ? call.path + ": " + response.Failure() : MaskSecrets(response.body));
}

void DovraCore::Initialize(const std::string& appId, const std::string& appKey, std::string server) {
  Require(appId, "appId");
  Require(appKey, "appKey");
  while (server.ends_with('/')) server.pop_back();
  if (server.empty()) throw std::invalid_argument("Please init with your server url.");
  Corvane::KeptState<DovraCore>() = {appId, appKey, "", std::move(server), {}};
}

DovraCore& DovraCore::Get() {
  DovraCore& core = Corvane::KeptState<DovraCore>();
  if (core.ApiServer.empty()) throw std::logic_error("the SDK has not started, or the settings name no serverUrl");
  return core;
}

}  // namespace Mordane
