#include "mordane/engine/files/Encoding.h"
#include "mordane/engine/render/Picture.h"
#include "mordane/sdk/common/Net.h"
#include "mordane/services/WebRequest.h"
#include "shared/ServiceFixture.h"

namespace Mordane {
namespace {

struct WebRequests : ServiceFixture {
  HttpServer server;
};

// A red picture of 16 x 8 pixels, in Base64.
constexpr const char* Jpeg =
    "/9j/2wBDAAgGBgcGBQgHBwcJCQgKDBQNDAsLDBkSEw8UHRofHh0aHBwgJC4nICIsIxwcKDcpLDAxNDQ0Hyc5PTgyPC4zNDL/"
    "2wBDAQkJCQwLDBgNDRgyIRwhMjIyMjIyMjIyMjIyMjIyMjIyMjIyMjIyMjIyMjIyMjIyMjIyMjIyMjIyMjIyMjIyMjL/"
    "wAARCAAIABADASIAAhEBAxEB/8QAFQABAQAAAAAAAAAAAAAAAAAAAAb/xAAUEAEAAAAAAAAAAAAAAAAAAAAA/"
    "8QAFQEBAQAAAAAAAAAAAAAAAAAABgf/xAAUEQEAAAAAAAAAAAAAAAAAAAAA/9oADAMBAAIRAxEAPwCLAGVxf//Z";

TEST_F(WebRequests, DownloadsAnswerOnceWithTheThingOrNothing) {
  Texture wide;
  wide.width = 256;
  wide.height = 128;
  wide.pixels.resize(256 * 128 * 4);
  const std::string jpeg = *DecodeBase64(Jpeg);
  server.On("GET /text", {.body = "hello"});
  server.On("GET /png", {.body = EncodePng(wide)});
  server.On("GET /jpeg", {.body = jpeg});
  server.On("GET /half", {.body = jpeg.substr(0, jpeg.size() - 4)});
  const std::pair<const char*, const char*> cases[] = {
      {"Text(url .. '/text', {'T'}, Hear 'a')", "a T hello"},
      {"Text(url .. '/missing?token=hush', Hear 'a')", "a nil"},
      {"Texture(url .. '/text', Hear 'a')", "a nil"},
      {"Sprite(url .. '/half', Hear 'a')", "a nil"},
      {"Sprite(url .. '/png', function(s) Hear 'a'(s.size.x, s.size.y, s.pivot.x, s.pivot.y) end)", "a 256 128 0 0"},
      {"Texture(url .. '/jpeg', function(t) Hear 'a'(t.width, t.height) end)", "a 16 8"},
  };
  for (const auto& [call, heard] : cases) {
    Lua(fmt::format("url = '{}' Mordane.WebRequest.Request{}", server.Url(), call));
    EXPECT_EQ(Heard(1), heard) << call;
  }
  EXPECT_TRUE(Logged("a web request to 127.0.0.1: HTTP 404") && !Logged("hush"));
  const Color red = SampleTexture(*DecodePicture(jpeg), 0.5f, 0.5f);
  EXPECT_TRUE(red.r > 0.95f && red.b < 0.05f && red.a == 1);
}

TEST_F(WebRequests, PicturesFromTheWebTakeALimitedMemory) {
  Texture picture;
  const auto serve = [&](int width) {
    picture.width = width;
    picture.height = 2048;
    picture.pixels.resize(size_t{2048 * 4} * static_cast<size_t>(width));
    server.On("GET /face", {.body = EncodePng(picture)});
  };
  Lua(R"(
    local heard = Hear "face"
    shown = {}
    function Show(url)
      Mordane.WebRequest.RequestTexture(url, function(face) shown[#shown + 1] = face heard(face and face.width) end)
    end)");
  const auto show = [&] {
    CallScript("Show", server.Url("/face"));
    return Heard(1);
  };
  serve(2049);
  EXPECT_EQ(show(), "face nil");
  picture.width = picture.height = 1;
  picture.pixels.resize(4);
  server.On("GET /face", {.body = EncodePng(picture) + std::string(LongestWebPicture, 'x')});
  EXPECT_EQ(show(), "face nil");
  serve(2048);
  for (int i = 0; i < 16; ++i) EXPECT_EQ(show(), "face 2048");
  EXPECT_EQ(show(), "face nil");
  Lua("shown = {}");
  show();
  EXPECT_EQ(show(), "face 2048") << "what is shown no more gives its memory back";
}

TEST_F(WebRequests, TheTextCheckPassesOnlyWhatTheServicePasses) {
  ServiceSettings::Get().textCheck = {server.Url(), "client", {"hush"}, "user", "chat", "name"};
  const std::pair<HttpServer::Reply, const char*> cases[] = {
      {{.body = R"({"result":0,"filtered_text":"**"})"}, "a 0 é\""},
      {{.body = "{}"}, "a 0 é\""},
      {{.body = R"({"result":1})"}, "a 1 nil"},
      {{.body = R"({"result":"maybe"})"}, "a -1 nil"},
      {{.body = "<html>"}, "a -1 nil"},
      {{500, "{}"}, "a -1 nil"},
  };
  int scene = 0;
  for (const auto& [reply, heard] : cases) {
    server.On("POST /v2/text/check", reply);
    Lua(fmt::format(R"(Mordane.WebRequest.RequestSibilo('é"', {}, Hear "a"))", scene--));
    EXPECT_EQ(Heard(1), heard) << reply.body;
  }
  const HttpServer::Request& first = server.requests[0];
  EXPECT_EQ(first.body.substr(first.body.find(R"(","text")")),
            R"(","text":"é\"","user_id":"user"},"scene":"chat","opt":{"replacement":"*"}})");
  EXPECT_EQ(first.headers.Get("X-Client-ID") + first.headers.Get("X-Server-Secret"), "clienthush");
  EXPECT_EQ(ParseJson(server.requests[1].body)["scene"], "name");
  EXPECT_FALSE(Logged("hush"));
}

TEST_F(WebRequests, TheSdkHelperEncodesItsQueryAndLogsNoToken) {
  server.On("* /ok", {.body = R"({"access_token":"hush"})"});
  server.On("* /empty", HttpServer::Reply());
  Texts told;
  const auto result = [&](const std::string& text) { told.push_back(text); };
  const auto error = [&](int code, const std::string& why) { told.push_back(fmt::format("{} {}", code, why)); };
  const auto next = [&] { return StepUntil([&] { return !told.empty(); }) ? std::exchange(told, {}) : told; };
  Net& net = Net::Instance();

  net.GetRequest("", result, error);
  EXPECT_EQ(next(), Texts{"-1 empty url"});
  net.GetRequest(server.Url("/ok"), {{"q", "a&b"}, {"n", 2}, {"none", nullptr}, {"token", "hush"}}, result, error);
  EXPECT_EQ(next(), Texts{R"({"access_token":"hush"})"});
  EXPECT_EQ(server.requests.back().target, "/ok?q=a%26b&n=2&none=&token=hush");
  net.GetRequest(server.Url("/missing"), result, error);
  EXPECT_EQ(next(), Texts{"-1 Network Error"});
  net.PostRequest(server.Url("/empty"), {{"content-type", "text/plain"}}, nullptr, result, error);
  EXPECT_EQ(next(), Texts{"-1 Network Error"});
  EXPECT_EQ(server.requests.back().body + server.requests.back().headers.Get("Content-Type"), "{}text/plain");
  EXPECT_TRUE(Logged("发起Get请求：") && !Logged("hush"));
}

}  // namespace
}  // namespace Mordane
