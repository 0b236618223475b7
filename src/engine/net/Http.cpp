#include "engine/net/Http.h"

#include <curl/curl.h>
#include <strings.h>

#include <charconv>

#include "engine/Log.h"
#include "engine/Strings.h"

namespace engine {

static bool IsSameName(std::string_view a, std::string_view b) {
  return a.size() == b.size() && strncasecmp(a.data(), b.data(), a.size()) == 0;
}

std::string HttpHeaders::Get(std::string_view name) const {
  for (const auto& [key, value] : *this)
    if (IsSameName(key, name)) return value;
  return {};
}

void HttpHeaders::Set(std::string name, std::string value) {
  for (auto& [key, earlier] : *this)
    if (IsSameName(key, name)) return void(earlier = std::move(value));
  emplace_back(std::move(name), std::move(value));
}

std::string HttpResponse::Failure() const {
  return !error.empty() || Succeeded() ? error : fmt::format("HTTP {}", status);
}

struct RunningTransfer {
  HttpRequest request;
  std::function<void(const HttpResponse&)> answered;
  HttpResponse response;
  bool isOver = false;  // the response is complete, but not reported yet
  bool isDone = false;
  size_t toldBytes = 0;
  CURL* easy = nullptr;
  curl_slist* headerLines = nullptr;
  curl_mime* form = nullptr;
  char errorText[CURL_ERROR_SIZE] = "";

  void Begin();
  void SetBody();
  void SetHeaders();
  void TakeResult(CURLcode code);
  void TellProgress();
  void Release();
};

namespace {

struct State {
  CURLM* multi = (curl_global_init(CURL_GLOBAL_DEFAULT), curl_multi_init());
  std::vector<std::shared_ptr<RunningTransfer>> running;
};
State* state = nullptr;  // made by the first request, and never freed

size_t OnBytes(char* bytes, size_t, size_t count, void* self) {
  auto& transfer = *static_cast<RunningTransfer*>(self);
  if (count > transfer.request.maxBytes - transfer.response.body.size()) {
    transfer.response.error = fmt::format("The answer is longer than {} bytes", transfer.request.maxBytes);
    return 0;
  }
  transfer.response.body.append(bytes, count);
  return count;
}

size_t OnHeaderLine(char* bytes, size_t, size_t count, void* self) {
  constexpr size_t mostHeaders = 200;
  HttpHeaders& headers = static_cast<RunningTransfer*>(self)->response.headers;
  const std::string_view line(bytes, count);
  if (line.starts_with("HTTP/")) headers.clear();  // drops those of a redirect
  if (const size_t colon = line.find(':'); colon != line.npos) {
    const size_t first = line.find_first_not_of(" \t\r\n", colon + 1), last = line.find_last_not_of(" \t\r\n");
    headers.emplace_back(line.substr(0, colon), first == line.npos ? "" : line.substr(first, last + 1 - first));
  }
  return headers.size() > mostHeaders ? 0 : count;
}

bool BreaksLine(std::string_view text) { return text.find_first_of(std::string_view("\r\n\0", 3)) != text.npos; }

bool IsLoopback(const std::string& url) {
  CURLU* parsed = curl_url();
  char* host = nullptr;
  curl_url_set(parsed, CURLUPART_URL, url.c_str(), 0);
  curl_url_get(parsed, CURLUPART_HOST, &host, 0);
  const std::string_view name = host ? host : "";
  const bool isLoopback = name == "127.0.0.1" || name == "localhost" || name == "[::1]";
  curl_free(host);
  curl_url_cleanup(parsed);
  return isLoopback;
}

}  // namespace

void RunningTransfer::Begin() {
  const auto isBroken = [](const auto& header) { return BreaksLine(header.first) || BreaksLine(header.second); };
  if (BreaksLine(request.url) || BreaksLine(request.method) || std::ranges::any_of(request.headers, isBroken)) {
    response.error = "The address or a header holds a line break";
    isOver = true;
    return;
  }
  request.url = Replace(request.url, " ", "%20");
  easy = curl_easy_init();
  curl_easy_setopt(easy, CURLOPT_PRIVATE, this);
  curl_easy_setopt(easy, CURLOPT_URL, request.url.c_str());
  curl_easy_setopt(easy, CURLOPT_PROTOCOLS_STR, "http,https");
  const bool isSecure = IsSameName(request.url.substr(0, 6), "https:");
  curl_easy_setopt(easy, CURLOPT_REDIR_PROTOCOLS_STR, isSecure ? "https" : "http,https");
  curl_easy_setopt(easy, CURLOPT_MAXREDIRS, 10L);
  if (IsLoopback(request.url)) curl_easy_setopt(easy, CURLOPT_PROXY, "");
  if (!Http::caFile.empty()) {
    curl_easy_setopt(easy, CURLOPT_CAINFO, Http::caFile.c_str());
    curl_easy_setopt(easy, CURLOPT_CAPATH, nullptr);
  }
  curl_easy_setopt(easy, CURLOPT_NOSIGNAL, 1L);
  curl_easy_setopt(easy, CURLOPT_QUICK_EXIT, 1L);  // the end of a request does not wait for a silent name server
  curl_easy_setopt(easy, CURLOPT_TIMEOUT_MS, static_cast<long>(request.timeoutMilliseconds));
  curl_easy_setopt(easy, CURLOPT_CONNECTTIMEOUT, 60L);
  curl_easy_setopt(easy, CURLOPT_LOW_SPEED_LIMIT, 1L);
  curl_easy_setopt(easy, CURLOPT_LOW_SPEED_TIME, 60L);
  curl_easy_setopt(easy, CURLOPT_BUFFERSIZE, 256L << 10);
  curl_easy_setopt(easy, CURLOPT_ERRORBUFFER, errorText);
  curl_easy_setopt(easy, CURLOPT_WRITEFUNCTION, OnBytes);
  curl_easy_setopt(easy, CURLOPT_WRITEDATA, this);
  curl_easy_setopt(easy, CURLOPT_HEADERFUNCTION, OnHeaderLine);
  curl_easy_setopt(easy, CURLOPT_HEADERDATA, this);
  SetBody();
  SetHeaders();
  curl_multi_add_handle(state->multi, easy);
}

void RunningTransfer::SetBody() {
  if (!request.parts.empty()) {
    form = curl_mime_init(easy);
    for (const HttpRequest::Part& given : request.parts) {
      curl_mimepart* part = curl_mime_addpart(form);
      curl_mime_name(part, given.name.c_str());
      curl_mime_data(part, given.bytes.data(), given.bytes.size());
      if (!given.fileName.empty()) curl_mime_filename(part, given.fileName.c_str());
      if (!given.contentType.empty() && !BreaksLine(given.contentType)) curl_mime_type(part, given.contentType.c_str());
    }
    curl_easy_setopt(easy, CURLOPT_MIMEPOST, form);
  } else if (!request.body.empty() || request.method == "POST" || request.method == "PUT") {
    curl_easy_setopt(easy, CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(request.body.size()));
    curl_easy_setopt(easy, CURLOPT_POSTFIELDS, request.body.data());
  }
  if (request.method == "HEAD")
    curl_easy_setopt(easy, CURLOPT_NOBODY, 1L);
  else if (request.method != "POST")
    curl_easy_setopt(easy, CURLOPT_CUSTOMREQUEST, request.method.c_str());
}

void RunningTransfer::SetHeaders() {
  bool mayHoldSecrets = false;
  for (const auto& [name, value] : request.headers) {
    mayHoldSecrets |= !IsSameName(name, "Content-Type");
    headerLines = curl_slist_append(headerLines, (value.empty() ? name + ";" : name + ": " + value).c_str());
  }
  headerLines = curl_slist_append(headerLines, "Expect:");  // a long body is sent without asking first
  curl_easy_setopt(easy, CURLOPT_HTTPHEADER, headerLines);
  const bool onlyReads = request.method == "GET" || request.method == "HEAD";
  curl_easy_setopt(easy, CURLOPT_FOLLOWLOCATION, onlyReads && !mayHoldSecrets ? 1L : 0L);
}

void RunningTransfer::TakeResult(CURLcode code) {
  long status = 0;
  curl_easy_getinfo(easy, CURLINFO_RESPONSE_CODE, &status);
  response.status = static_cast<int>(status);
  if (code != CURLE_OK && response.error.empty()) response.error = *errorText ? errorText : curl_easy_strerror(code);
  isOver = true;
}

void RunningTransfer::TellProgress() {
  if (!request.onProgress || response.body.size() == std::exchange(toldBytes, response.body.size())) return;
  curl_off_t total = 0;
  curl_easy_getinfo(easy, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &total);
  const auto tell = request.onProgress;  // a copy, since it may cancel the request
  Guard("download progress", [&] { tell(toldBytes, static_cast<size_t>(std::max<curl_off_t>(total, 0))); });
}

void RunningTransfer::Release() {
  isDone = true;
  if (easy) curl_multi_remove_handle(state->multi, easy);
  curl_easy_cleanup(std::exchange(easy, nullptr));
  curl_slist_free_all(std::exchange(headerLines, nullptr));
  curl_mime_free(std::exchange(form, nullptr));
  request = {};
  answered = {};
  std::erase_if(state->running, [&](const auto& one) { return one.get() == this; });
}

bool HttpTransfer::IsDone() const { return !running || running->isDone; }

const HttpResponse& HttpTransfer::GetResponse() const {
  static const HttpResponse none;
  return running ? running->response : none;
}

void HttpTransfer::Cancel() const {
  if (IsDone()) return;
  running->response.error = "The request was cancelled";
  std::shared_ptr(running)->Release();
}

HttpTransfer Http::Send(HttpRequest request, std::function<void(const HttpResponse&)> answered) {
  if (!state) state = new State;
  HttpTransfer transfer;
  transfer.running = state->running.emplace_back(std::make_shared<RunningTransfer>());
  transfer.running->request = std::move(request);
  transfer.running->answered = std::move(answered);
  transfer.running->Begin();
  return transfer;
}

Task<HttpResponse> Http::Fetch(HttpRequest request) {
  const TaskSource<HttpResponse> answer;
  Send(std::move(request), [answer](const HttpResponse& response) { answer.SetResult(response); });
  return answer.GetTask();
}

void Http::Pump() {
  if (!state || state->running.empty()) return;
  // One round reads only one buffer of each request. With a single round, the frame rate would limit a download.
  constexpr int mostRounds = 32;
  for (int round = 0, unfinished = 0, ready = 1; ready && round < mostRounds; ++round) {
    curl_multi_perform(state->multi, &unfinished);
    curl_multi_wait(state->multi, nullptr, 0, 0, &ready);
  }
  for (int left = 0; const CURLMsg* message = curl_multi_info_read(state->multi, &left);) {
    RunningTransfer* transfer = nullptr;
    curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &transfer);
    transfer->TakeResult(message->data.result);
  }
  for (const auto& transfer : std::vector(state->running)) {  // a copy, since callbacks send and cancel requests
    if (!transfer->isDone) transfer->TellProgress();
    if (transfer->isDone || !transfer->isOver) continue;
    const auto answered = std::move(transfer->answered);
    transfer->Release();
    if (answered) Guard("answer to a web request", [&] { answered(transfer->response); });
  }
}

void Http::DropAll() {
  while (state && !state->running.empty()) {
    HttpTransfer transfer;
    transfer.running = state->running.back();
    transfer.Cancel();
  }
}

std::string PercentEncode(std::string_view text) {
  const bool climbs = text == "." || text == "..";
  std::string encoded;
  for (const unsigned char c : text) {
    const bool isPlain = (c < 128 && std::isalnum(c)) || c == '-' || c == '_' || c == '~' || (c == '.' && !climbs);
    encoded += isPlain ? std::string(1, static_cast<char>(c)) : fmt::format("%{:02X}", c);
  }
  return encoded;
}

std::string PercentDecode(std::string_view text) {
  std::string decoded;
  for (size_t i = 0; i < text.size(); ++i) {
    const char* digits = text.data() + i + 1;
    uint8_t byte = 0;
    const bool isCode =
        text[i] == '%' && i + 2 < text.size() && std::from_chars(digits, digits + 2, byte, 16).ptr == digits + 2;
    decoded += isCode ? static_cast<char>(byte) : text[i];
    if (isCode) i += 2;
  }
  return decoded;
}

}  // namespace engine
