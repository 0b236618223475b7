/*
 * Sends GET and POST requests to JSON services and hands the text of the reply to a callback. Each
 * public call builds its HttpRequest at once and starts the coroutine Exchange, which waits for
 * the transfer, logs the outcome and picks the callback. Bodies and GET parameters are masked for
 * the log only; the service and the callbacks get them unchanged.
 */
#include "mordane/sdk/common/Net.h"

#include <nlohmann/json.hpp>

#include "mordane/engine/Log.h"
#include "mordane/foundation/Singleton.h"
#include "mordane/sdk/Secrets.h"

namespace Mordane {

static HttpRequest JsonRequest(const char* method, std::string url) {
  return {.method = method,
          .url = std::move(url),
          .headers = {{"Content-Type", "application/json;charset=utf-8"}},
          .timeoutMilliseconds = Net::TimeoutMilliseconds};
}

// `address` is the request's address without secrets, for the log.
static Routine Exchange(HttpRequest request, std::string address, Net::OnResult onResult, Net::OnError onError) {
  // The parameters are taken by value because this coroutine can outlive the call that started it,
  // and references to the caller's strings could dangle.
  const HttpTransfer transfer = Http::Send(request);
  co_await transfer.Done();
  const HttpResponse& response = transfer.GetResponse();
  const std::string text = MaskSecrets(response.body);
  const bool isGet = request.method == "GET";
  if (!response.Succeeded()) {
    const std::string failed = fmt::format("数据失败：\n{}\n\n{}", address, text);
    const std::string reason = response.Failure() + " (the request failed)";
    LogInformation(isGet ? failed + "\n\n失败信息:" + reason : failed);
    if (!isGet) LogInformation("ERROR 信息：" + reason);
  } else if (response.body.empty()) {
    LogInformation("请求失败，response 为空。url: " + address + " (the answer is empty)");
  } else {
    LogInformation(isGet ? fmt::format("发起Get请求：{}\n\n响应结果：{}", address, text)
                         : fmt::format("发起Post请求：{}\n\nbody参数：{}\n\n响应结果：{}", address,
                                       MaskSecrets(request.body), text));
    // Returning here leaves onError to the two other branches, so an empty body counts as a
    // network error even if the request succeeded.
    co_return onResult(response.body);
  }
  onError(-1, "Network Error");
}

Net& Net::Instance() {
  Ref<Net>& instance = Corvane::KeptState<Ref<Net>>();
  if (!instance) {
    instance = &SceneObject::Create("KelvGSDKNet").AddComponent<Net>();
    instance->GetSceneObject().KeepAcrossScenes();
  }
  return *instance;
}

void Net::GetRequest(const std::string& url, const Json& parameters, OnResult onResult, OnError onError) {
  if (url.empty()) return onError(-1, "empty url");
  // The masking works on JSON text, so the parameters are dumped, masked and parsed again before
  // they become the logged query.
  const std::string shown = url + "?" + DictToQueryString(ParseJson(MaskSecrets(DumpJson(parameters))));
  StartRoutine(Exchange(JsonRequest("GET", url + "?" + DictToQueryString(parameters)), shown, onResult, onError));
}

void Net::GetRequest(const std::string& url, OnResult onResult, OnError onError) {
  GetRequest(url, nullptr, std::move(onResult), std::move(onError));
}

void Net::PostRequest(const std::string& url, const HttpHeaders& headers, const Json& parameters, OnResult onResult,
                      OnError onError) {
  if (url.empty()) return onError(-1, "empty url");
  HttpRequest request = JsonRequest("POST", url);
  // Null parameters still send a valid JSON body, an empty object.
  request.body = parameters.is_null() ? "{}" : DumpAsciiJson(parameters);
  for (const auto& [name, value] : headers) request.headers.Set(name, value);
  StartRoutine(Exchange(request, url, onResult, onError));
}

void Net::PostRequest(const std::string& url, const Json& parameters, OnResult onResult, OnError onError) {
  PostRequest(url, {}, parameters, std::move(onResult), std::move(onError));
}

// Strings go in without quotes, null as an empty value and other values as their JSON text:
// {"a":null,"b":true} gives "a=&b=true". A null dictionary has no items and gives an empty string.
std::string Net::DictToQueryString(const Json& dictionary) {
  std::string query;
  for (const auto& [key, value] : dictionary.items()) {
    const std::string text = value.is_string() ? value.get<std::string>() : value.is_null() ? "" : DumpJson(value);
    query += (query.empty() ? "" : "&") + PercentEncode(key) + "=" + PercentEncode(text);
  }
  return query;
}

}  // namespace Mordane
