/*
 * Turns a simple HTTP request into one callback with a typed result. The public operations
 * describe the request and pick a reader for the body, Start gives the work to the start object,
 * and DoRequest waits for the transfer and converts the answer. Readers report bad content by
 * throwing, so a failed transfer and an unreadable body end alike: null for text and pictures, -1
 * for the text check.
 */
#include "mordane/services/WebRequest.h"

#include <nlohmann/json.hpp>

#include "mordane/engine/Log.h"
#include "mordane/engine/NameHash.h"
#include "mordane/engine/net/Http.h"
#include "mordane/engine/script/ScriptClass.h"
#include "mordane/foundation/GameMain.h"
#include "mordane/sdk/ServiceSettings.h"
#include "mordane/sdk/bridge/SafeDictionary.h"
#include "mordane/services/PlayerModule.h"

namespace Mordane {

namespace {

// The callback gets `failed` unless the request succeeds and `read` takes its body without throwing.
template <class T>
Routine DoRequest(HttpRequest request, T (*read)(const std::string&), std::function<void(T)> callback, T failed) {
  // Taken before the request is moved away.
  const std::string host = HostOf(request.url);  // the rest of an address may hold a token, which no log should show
  const HttpTransfer transfer = Http::Send(std::move(request));
  co_await transfer.Done();
  // If anything below throws, the assignment does not happen and the fallback stays.
  T answer = std::move(failed);
  try {
    if (!transfer.GetResponse().Succeeded()) throw std::runtime_error(transfer.GetResponse().Failure());
    answer = read(transfer.GetResponse().body);
  } catch (const std::exception& error) {
    LogWarning(fmt::format("a web request to {}: {}", host.empty() ? "nowhere" : host, error.what()));
  }
  // Outside the try block, so an error in the callback is not logged as a failed request.
  if (callback) callback(std::move(answer));
}

// The default `failed` is null for the optional and Ref results.
template <class T>
void Start(HttpRequest request, T (*read)(const std::string&), std::function<void(T)> callback, T failed = {}) {
  GameMain* host = GameMain::GetInstance();
  // Thrown to the caller before anything is sent, so the callback does not run in this case.
  if (!host) throw std::logic_error("web requests need the start object");
  host->StartRoutine(DoRequest(std::move(request), read, std::move(callback), std::move(failed)));
}

std::optional<std::string> ReadText(const std::string& body) {
  constexpr std::string_view byteOrderMark = "\xEF\xBB\xBF";
  // An empty body gives an empty text, not null, so callers can tell it from a failure.
  return body.substr(body.starts_with(byteOrderMark) ? byteOrderMark.size() : 0);
}

Ref<Texture> ReadTexture(const std::string& body) { return DecodeWebPicture(body); }

Ref<Sprite> ReadSprite(const std::string& body) {
  const auto sprite = New<Sprite>();
  sprite->texture = DecodeWebPicture(body);
  // One unit per pixel: a picture of 640 x 480 gets the size {640, 480}.
  sprite->size = {static_cast<float>(sprite->texture->width), static_cast<float>(sprite->texture->height)};
  sprite->pivot = {0, 0};
  return sprite;
}

// The service may leave out a result of 0.
int ReadVerdict(const std::string& body) {
  const Json reply = ParseJson(body);
  // A missing result counts as 0, which means permission, so a reply such as [] has to be refused
  // here and becomes -1.
  if (!reply.is_object()) throw ValueError("the text check answered no JSON object");
  return SafeDictionary::GetValue<int>(reply, "result");
}

}  // namespace

void WebRequest::RequestText(const std::string& url, std::function<void(std::optional<std::string>)> callback) {
  Start({.url = url}, ReadText, std::move(callback));
}

void WebRequest::RequestTexture(const std::string& url, std::function<void(Ref<Texture>)> callback) {
  Start({.url = url, .maxBytes = LongestWebPicture}, ReadTexture, std::move(callback));
}

void WebRequest::RequestSprite(const std::string& url, std::function<void(Ref<Sprite>)> callback) {
  Start({.url = url, .maxBytes = LongestWebPicture}, ReadSprite, std::move(callback));
}

void WebRequest::RequestSibilo(const std::string& originalText, int sceneId,
                               std::function<void(int, std::optional<std::string>)> callback) {
  const TextCheckSettings& service = ServiceSettings::Get().textCheck;
  const Json data = {
      {"data_id", std::to_string(NameHash(originalText))}, {"text", originalText}, {"user_id", service.userId}};
  // A sceneId of 0 picks the first configured scene, and any other number the second.
  const HttpRequest request{.method = "POST",
                            .url = service.url + "/v2/text/check",
                            .headers = {{"Content-Type", "application/json"},
                                        {"X-Client-ID", service.clientId},
                                        {"X-Server-Secret", service.serverSecret.Reveal()}},
                            .body = DumpJson({{"data", data},
                                              {"scene", sceneId == 0 ? service.firstScene : service.secondScene},
                                              {"opt", {{"replacement", "*"}}}})};
  // Holds a copy of the text, since the caller's string may be gone when the reply comes. The
  // session is taken now, so that its end before the reply is noticed.
  const auto tell = [originalText, callback, session = PlayerModule::Session()](int code) {
    if (callback && !session.HasEnded()) callback(code, code == 0 ? std::optional(originalText) : std::nullopt);
  };
  // The fallback must be given here, because the default int would be 0 and let the text pass.
  Start<int>(request, ReadVerdict, tell, -1);
}

SCRIPT_CLASS(WebRequest, OPERATION(RequestText), OPERATION(RequestTexture), OPERATION(RequestSprite),
             OPERATION(RequestSibilo))

}  // namespace Mordane
