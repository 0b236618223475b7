/*
 * Checks how texts get their language, font and size, and how links and emojis inside them are
 * laid out and clicked. The fixture writes small bundles and script functions that stand behind
 * the text classes, and sets the language in the shared GameConfig. Fonts and pictures load over
 * several frames, so tests call Steps before they look at the result, or act before it to catch a
 * load under way. Script calls end up in the log that Heard() reads and empties.
 */
#include "mordane/engine/math/Random.h"
#include "mordane/engine/ui/Controls.h"
#include "mordane/foundation/GameConfig.h"
#include "mordane/presentation/Timeline.h"
#include "mordane/ui/texts/EmojiText.h"
#include "mordane/ui/texts/HyperlinkText.h"
#include "mordane/ui/texts/MultilanguageManager.h"
#include "shared/UIFixture.h"

namespace Mordane {
namespace {

using enum LanguageType;

class UITextTest : public UIFixture {
 protected:
  UITextTest() {
    // The font files need no real content, as the tests look just at names and sizes. There is no
    // bundle for Simplified Chinese, and one test relies on that.
    WriteBundle("font/multilanguage/en", {{"mordane_font_title_en.ttf", "."}, {"mordane_font_content_en.ttf", "."}});
    WriteBundle("font/multilanguage/th", {{"thai.ttf", "."}});
    // Picture n is n pixels wide, so the width of a sprite tells which file it came from.
    const auto picture = [](int width) {
      Texture texture;
      texture.width = width;
      texture.height = 1;
      texture.pixels.resize(static_cast<size_t>(width) * 4);
      return EncodePng(texture);
    };
    WriteBundle("emoji", {{"1.png", picture(1)}, {"2.png", picture(2)}, {"3.png", picture(3)}});
    // Each request for a text is logged before it is answered. Ids below 1 give nil, and so do
    // emoji ids outside 1 to 3.
    Lua(R"(
      function EmojiTextHelper_GetSpritePath(id) return id >= 1 and id <= 3 and "assets/res/emoji/" .. id .. ".png" or nil end
      function Multilanguage_GetMultilingualText(id)
        Hear "text"(id)
        return id > 0 and id .. " in " .. Mordane.MultilanguageManager.GetCurrentLanguageAbbreviation() or nil
      end)");
    config.Language = English;
    // The 2 is added to the size of title fonts and the 4 to that of content fonts, so 50 becomes
    // 52 and 30 becomes 34. Thai has no entry and keeps the designed size.
    config.LanguageFontConfig = {{English, 2, 4}};
    config.LanguageConfigDatas.push_back({Thai, "th", "thai.ttf", "thai.ttf"});
  }

  // Builds a text of class T from JSON, as a scene would. The fields in more stand before fontSize
  // and must therefore end in a comma.
  template <class T = MultilingualText>
  T& Designed(int size, std::string_view font = "mordane_font_content", std::string_view more = "") {
    return *Make(fmt::format(R"({{"name": "text", "components": [{{"type": "UIElement", "sizeOffset": [1000, 200]}},
                                 {{"type": "{}", {} "fontSize": {}, "font": {{"name": "{}"}}}}]}})",
                             TypeOf<T>().name, more, size, font))
                .template GetComponent<T>();
  }
  // Puts font, size and fitting range into one string. The range appears only while bestFit is on,
  // so a missing "fit" is checked as well.
  static std::string Look(const Text& text) {
    return fmt::format("{} {}", text.font ? text.font->name : "none", text.fontSize) +
           (text.bestFit ? fmt::format(" fit {}-{}", text.bestFitMinSize, text.bestFitMaxSize) : "");
  }

  // Initialized before the constructor's body runs, which already writes to it.
  GameConfig& config = GameConfig::GetInstance();
};

TEST_F(UITextTest, TheLanguageIsTheStoredOneOrThatOfTheDevice) {
  const std::pair<const char*, LanguageType> cases[] = {{"Italian", English},
                                                        {"", English},
                                                        {"Chinese", ChineseSimplified},
                                                        {"ChineseTraditional", ChineseTraditional},
                                                        {"Japanese", Japanese}};
  // The language is chosen when a GameConfig is created, so each case needs a new one. Unknown and
  // empty device names fall back to English.
  for (const auto& [device, language] : cases) {
    Application::systemLanguage = device;
    EXPECT_EQ(New<GameConfig>()->Language, language) << device;
  }
  // A stored language goes before that of the device, which is still Japanese here.
  Preferences::SetInt("local_language", 3);
  EXPECT_EQ(New<GameConfig>()->Language, Thai);
  // The device language is static and would otherwise carry over into later tests.
  Application::systemLanguage = "English";

  // Each call builds a new image, which picks its sprite by the stored number. Index 3 is the one
  // that is 3 wide, and 77 is past the end of the list and leaves no sprite.
  const auto shown = [&] {
    const Ref<Sprite> sprite = Make(R"({"name": "logo", "components": [{"type": "Image"},
        {"type": "UIMultilanguageImage", "sprites": [{}, {}, {}, {"size": [3, 3]}]}]})")
                                   .GetComponent<Image>()
                                   ->sprite;
    return sprite ? sprite->size.x : -1;
  };
  EXPECT_EQ(shown(), 3);
  Preferences::SetInt("local_language", 77);
  EXPECT_EQ(shown(), -1);
}

TEST_F(UITextTest, FontsAreLoadedOnceAndTextsSizedByLanguage) {
  // Before the manager is initialized a text shows what was designed, even if it has an id.
  MultilingualText& early = Designed(30, "mordane_font_content", R"("text": "designed", "MultilingualTextId": 7,)");
  EXPECT_EQ(early.GetText(), "designed");
  MultilanguageManager::Initialize();
  EXPECT_EQ(Timeline::Timeline::effectLanguage, 1);

  std::string order;
  // The callback may run after ask has returned, so who is copied, while order is shared by
  // reference.
  const auto ask = [&](char who) { MultilanguageManager::LoadCurrentFont(false, [&, who](Font*) { order += who; }); };
  for (const char who : {'a', 'b', 'c'}) ask(who);
  early.Refresh();
  MultilingualText& title = Designed(50, "mordane_font_title_en");
  // Entries may be objects or arrays. The one for Thai is skipped, and of the two for language 1
  // the first counts, so the size is 25. A size set this way is taken as it is, without fitting.
  MultilingualText& fixed =
      Designed(30, "x", R"("m_MultilingualFontConfigs": [{"Language": "Thai", "FontSize": 28}, [1, 25], [1, 9]],)");
  MultilingualText& plain = Designed(30, "x", R"("m_IsIgnoreAutoFontSize": true,)");
  // This text is gone before its font arrives, and the load must cope with that.
  Designed(30).GetSceneObject().Destroy();
  EXPECT_EQ(early.GetText(), "7 in en");
  EXPECT_EQ(order, "");
  Steps(4);
  // The font is there by now, so d is answered at once, without another frame. The first three
  // were answered in the order they asked.
  ask('d');
  EXPECT_EQ(order, "abcd");
  // The lower ends agree with size - 20 but not less than 20: 52 gives 32, while 34 would give 14
  // and is raised to 20.
  EXPECT_EQ(Look(early), "mordane_font_content_en 34 fit 20-34");
  EXPECT_EQ(Look(title), "mordane_font_title_en 52 fit 32-52");
  EXPECT_EQ(Look(fixed), "mordane_font_content_en 25");
  EXPECT_EQ(Look(plain), "mordane_font_content_en 30");

  // The fonts of Simplified Chinese are missing. Each refresh tries again to load them.
  MultilanguageManager::SetLanguage(0);
  for (int round = 0; round < 2; ++round) {
    early.Refresh();
    Steps(4);
    EXPECT_EQ(Look(early), "none 30");
    // Taking the errors out in each round proves that the second refresh really tried again.
    EXPECT_FALSE(std::exchange(errors, {}).empty());
  }
}

TEST_F(UITextTest, ATextThatTheScriptsDidNotKnowYetIsAskedForAgain) {
  MultilanguageManager::Initialize();
  // Lua evaluates the right side first, so the function is kept in answer before its global
  // becomes nil. The empty result must not be remembered for id 7.
  Lua("answer, Multilanguage_GetMultilingualText = Multilanguage_GetMultilingualText, nil");
  EXPECT_EQ(MultilanguageManager::GetText(7), "");
  Lua("Multilanguage_GetMultilingualText = answer");
  EXPECT_EQ(MultilanguageManager::GetText(7), "7 in en");
}

TEST_F(UITextTest, ALanguageThatIsSwitchedWhileAFontLoadsWins) {
  MultilanguageManager::Initialize();
  MultilingualText& text = Designed(30, "mordane_font_content", R"("MultilingualTextId": 7,)");
  MultilingualText& empty = Designed(30, "mordane_font_content", R"("text": "x", "MultilingualTextId": 0,)");
  empty.Refresh();
  EXPECT_EQ(empty.GetText(), "");
  // The switch comes while the English font is still loading. Event 8001 is the only thing here
  // that refreshes the texts again, and the log shows one such round. Language 9 is unknown and
  // gets the English title font.
  Lua(R"(
    local languages = Mordane.MultilanguageManager
    Mordane.EventSystem.AddListener(8001, function() languages.RefreshAllMultilingualTexts(Engine.SceneObject.Find "Canvas") end)
    languages.Language = 3
    languages.Clear()
    languages.SwitchFont()
    assert(languages.getLanguageFontPath(9, true) == "assets/res/font/multilanguage/en/mordane_font_title_en.ttf"))");
  Steps(8);
  EXPECT_EQ(Heard(), "text 7|text 0|text 7|text 0");
  EXPECT_EQ(text.GetText(), "7 in th");
  EXPECT_EQ(Look(text), "thai 30 fit 20-30");
  EXPECT_THROW(MultilanguageManager::Initialize(), ValueError);
}

TEST_F(UITextTest, LanguagesMissingInServerTextsAreNil) {
  // An absent language and a null are both nil. Input that is not an object of strings, down to
  // the invalid UTF-8 byte "\255", counts as plain text and is returned for each language asked.
  // Notice is stricter and raises an error on broken JSON.
  Lua(R"(
    local text = Mordane.MultilingualJsonText.ParseJson '{"en": "Hello", "de": "Hallo", "kr": null}'
    assert(text.en == "Hello" and text.zh == nil and text.kr == nil)
    for _, plain in ipairs {"Good morning", "12", "[1]", '{"en": 5}', "\255"} do
      text = Mordane.MultilingualJsonText.ParseJson(plain)
      assert(text.zh == plain and text.en == plain and text.kr == plain, plain)
    end
    assert(Mordane.MultilingualJsonText.ParseJson(nil).en == nil)
    local board = Mordane.Notice.ParseJson '{"th": {"game": [{"name": "a", "content": "b", "id": 1}], "scrollNotice": "c"}}'
    assert(board.en == nil and board.th.activity == nil)
    assert(board.th.game[1].name .. board.th.game[1].content .. board.th.scrollNotice == "abc")
    assert(not pcall(Mordane.Notice.ParseJson, '{"th": ')))");
}

TEST_F(UITextTest, NilClearsAText) {
  Box<Text>("label", {});
  Box<InputField>("field", {});
  // Starting from "old" shows that nil really empties the text and is not just ignored.
  Lua(R"(
    for path, class in pairs {label = "Text", field = "InputField"} do
      local part = Part(path, class)
      part.text = "old"
      part.text = nil
      assert(part.text == "", path)
    end)");
}

TEST_F(UITextTest, LinksAreClickedWhereTheyStand) {
  HyperlinkText& text = Designed<HyperlinkText>(20, "x", R"("m_HyperlinkColor": "#00ff00",)");
  text.SetText("Read <a href=u1>the terms</a> and <a href=u2>policy</a>");
  // Taps the middle between two opposite corners of a letter's quad. Mesh positions count from the
  // center of the screen, hence the added (960, 540).
  const auto tap = [&](size_t quad) {
    const Vector2 middle = (text.GetMesh().at(4 * quad).position + text.GetMesh().at(4 * quad + 2).position) * 0.5f;
    Tap(middle + Vector2{960, 540});
  };
  const auto& links = text.GetHyperlinkInfos();
  // Spaces have no quad, so 21 letters make 84 vertices. Link indices count vertices and include
  // the last: "Read" takes 0 to 15, and the 8 letters of "the terms" take 16 to 47.
  ASSERT_EQ(text.GetMesh().size(), 84u);
  EXPECT_EQ(fmt::format("{} {} {} {}", links[0].StartIndex, links[0].EndIndex, links[1].StartIndex, links[1].EndIndex),
            "16 47 60 83");
  EXPECT_EQ(text.GetMesh()[16].color, (Color{0, 1, 0, 1}));

  Application::openedUrls.clear();
  // Quad 4 is the "t" of "the". Without a callback the address is opened, and once one is set it
  // is called instead. Quad 13 lies in "and", outside both links.
  tap(4);
  Lua(R"(Part("text", "HyperlinkText"):SetHyperlinkClick({"table"}, Hear "link"))");
  tap(15);
  tap(13);
  EXPECT_EQ(Application::openedUrls, std::vector<std::string>{"u1"});
  EXPECT_EQ(Heard(), "link table u2");

  text.GetElement().SetSizeOffset({100, 40});  // only two lines fit: "Read the t" and "erms and p"
  // The first link is split over two lines and needs a box on each. Quad 7 ends the first line and
  // quad 8 starts the second.
  EXPECT_EQ(text.GetHyperlinkInfos()[0].Boxes.size(), 2u);
  tap(4);
  tap(8);
  tap(0);
  EXPECT_EQ(Heard(), "link table u1|link table u1");
  text.GetElement().SetSizeOffset({100, 20});
  EXPECT_TRUE(text.GetHyperlinkInfos()[1].Boxes.empty());

  // An address with a space, an empty address and a missing end tag each leave no link.
  for (const char* broken : {"<a href=a b>c</a>", "<a href=>c</a>", "<a href=a>c"}) {
    text.SetText(broken);
    EXPECT_TRUE(text.GetHyperlinkInfos().empty()) << broken;
  }
}

TEST_F(UITextTest, EmojisStandWhereTheirTagsAre) {
  EmojiText& text = Designed<EmojiText>(32, "x", R"("text": "Hi {icon=3} you",)");
  EXPECT_EQ(text.GetText(), "Hi <quad size=32 width=1> you");
  Steps(4);
  const Image& image = *text.GetElements().at(0).image;
  // The text starts at -500. "Hi " takes three characters of 16, and the middle of the 32 pixel
  // emoji is 16 further on.
  ExpectNear(image.GetSceneObject().GetLocalPosition(), {-500 + 48 + 16, 100 - 16, 0});
  EXPECT_EQ(image.GetElement().GetRect().size, (Vector2{32, 32}));
  EXPECT_EQ(image.sprite->size.x, 3);

  struct Case {
    const char* text;
    bool isRich;
    std::vector<size_t> starts;
  };
  // StartIndex counts shown characters, so rich tags drop out and stand for 8 characters when
  // richText is off. In the third case 2 + 18 + 7 = 27, because the overflowing and the empty
  // number stay text. Id 7 has no picture but still gets its place.
  for (const Case& c : std::vector<Case>{{"<b>A</b>{icon=1}{icon=2}", true, {1, 2}},
                                         {"<b>A</b>{icon=1}", false, {8}},
                                         {"你好{icon=99999999999}{icon=}{icon=7}", true, {27}},
                                         {"", true, {}}}) {
    text.richText = c.isRich;
    text.SetText(c.text);
    std::vector<size_t> starts;
    for (const auto& element : text.GetElements()) starts.push_back(element.StartIndex);
    EXPECT_EQ(starts, c.starts) << c.text;
    EXPECT_EQ(text.GetSceneObject().GetChildren().size(), starts.size());
  }
  // At most two images were in use at a time, and they are kept here for reuse instead of growing
  // with each text.
  EXPECT_EQ(SceneObject::Find("EmojiImageRoot")->GetChildren().size(), 2u);
}

TEST_F(UITextTest, AnImageThatWentOnToAnotherTextIgnoresItsOldLoad) {
  EmojiText& first = Designed<EmojiText>(32, "x", R"("text": "{icon=2}",)");
  Steps(4);
  // Starts a load of picture 1 that is still running when the image passes to the next text. If
  // its late result were accepted, the width would be 1 instead of 2.
  first.SetText("{icon=1}");
  const Ref<Image> image = first.GetElements().at(0).image;
  first.GetSceneObject().DestroyImmediate();
  EXPECT_EQ(Designed<EmojiText>(32, "x", R"("text": "{icon=2}",)").GetElements().at(0).image, image);
  Steps(4);
  EXPECT_EQ(image->sprite->size.x, 2);
}

TEST_F(UITextTest, NoTextOfAnotherPlayerRaisesAnError) {
  Text* const texts[] = {&Designed<EmojiText>(32), &Designed<HyperlinkText>(32)};
  // Fragments of tags, huge numbers, broken UTF-8 and a NUL byte. The NUL needs its length given,
  // or the string would be empty.
  const std::vector<std::string> pieces = {"{icon=",   "}",           "1",        "99999999999999999999",
                                           "<a href=", "</a>",        ">",        "<",
                                           " ",        "\n",          "<size=",   "0",
                                           "</size>",  "<color=#",    "ff00ff",   "</color>",
                                           "中",       "\x80",        "{icon=2}", "<a href=x>",
                                           "\xf0",     "<quad size=", " width=",  {"\0", 1},
                                           "<b>",      "{}"};
  // The fixed seed makes a failing round repeatable.
  Random random(1);
  for (int round = 0; round < 500; ++round) {
    std::string said;
    for (int count = random.Range(0, 25); count > 0; --count)
      said += ElementAt(pieces, random.Range(0, static_cast<int>(pieces.size())));
    for (Text* text : texts) {
      text->richText = round % 3 > 0;
      text->bestFit = round % 5 == 0;
      text->SetText(said);
    }
    // This pixel is 10 inside the upper left corner of the 1000x200 text, where a link may begin.
    Tap({470, 630});
  }
  // 12500 pieces of 24 characters whose tags are never closed. A search that ran to the end of the
  // text from each of them would take quadratic time.
  std::string flood;
  while (flood.size() < 300'000) flood += "<a href=x><size=1{icon=1";
  for (Text* text : texts) {
    text->SetText(flood);
    EXPECT_FALSE(text->GetMesh().empty());
  }
}

}  // namespace
}  // namespace Mordane
