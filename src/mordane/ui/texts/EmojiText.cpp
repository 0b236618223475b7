/*
 * Shows icons within a text, written as marks such as {icon=12}. SetText has Process replace each
 * mark by an empty square and take an image from a pool; BuildMesh later moves the images onto
 * those squares. Sprites are loaded once per id and shared. Pools, loader and sprites are common
 * to all texts, and RecycleImages gives a text's images back before it is processed anew.
 */
#include "mordane/ui/texts/EmojiText.h"

#include <charconv>

#include "mordane/engine/Log.h"
#include "mordane/engine/script/Script.h"
#include "mordane/foundation/Singleton.h"
#include "mordane/resources/LoadComponent.h"

namespace Mordane {

namespace {

struct Mark {
  std::string_view before;
  int id = 0;
};

// Removes the first mark and the text before it from `text`, and returns both. A mark whose number does not fit an int
// is plain text.
std::optional<Mark> TakeMark(std::string_view& text) {
  constexpr std::string_view opening = "{icon=";
  // From "hi {icon=12}!" this takes "hi " and 12 and leaves "!". Marks without digits or without a
  // closing brace are skipped too, and the search goes on one character later.
  for (size_t start = 0; (start = text.find(opening, start)) != text.npos; ++start) {
    Mark mark{text.substr(0, start)};
    std::string_view rest = text.substr(start + opening.size());
    const std::string_view digits = TakeDigits(rest);
    if (std::from_chars(digits.data(), digits.data() + digits.size(), mark.id).ec != std::errc()) continue;
    if (!TakePrefix(rest, "}")) continue;
    // Changed only on success, so the caller still has the whole remainder when no mark is left.
    text = rest;
    return mark;
  }
  return {};
}

// Remembers the sprite that was asked for last, since a pooled image may serve another text before its load ends.
struct EmojiImage : Image {
  int wantedId = 0;
};
DESCRIBE(EmojiImage)

struct Pools {
  Ref<Corvane::LoadComponent> imageLoader;  // its object is the parent of the free images
  std::vector<Ref<Image>> imagePool;
  std::unordered_map<int, Ref<Sprite>> spritePool;
};
Pools& GetPools() { return Corvane::KeptState<Pools>(); }

Corvane::LoadComponent& GetLoader() {
  Ref<Corvane::LoadComponent>& loader = GetPools().imageLoader;
  if (!loader) loader = &Corvane::LoadComponent::CreateKept("EmojiImageRoot");
  return *loader.Raw();
}

}  // namespace

void EmojiText::Awake() {
  MultilingualText::Awake();
  // Until this is set, SetText stores texts unprocessed. Now the text that is already there goes
  // through SetText again, this time with its marks replaced.
  m_OriginalText = "";
  SetText(std::string(GetText()));
}

void EmojiText::SetText(const std::string& value) {
  if (!m_OriginalText) return Text::SetText(value);
  // An unchanged text keeps its images.
  if (value == m_OriginalText) return;
  m_OriginalText = value;
  Text::SetText(Process(value));
}

void EmojiText::LateUpdate() {
  // Images get their places in BuildMesh, so a text with icons asks for its mesh in each frame.
  if (!m_ElementDatas.empty()) GetMesh();
}

void EmojiText::RecycleImages() {
  for (const EmojiElement& element : std::exchange(m_ElementDatas, {}))
    if (element.image) EmojiTextHelper::RecycleImage(*element.image);
}

// Counts visible characters to learn where each square stands. In "a{icon=3}b{icon=5}" the squares
// are the characters 1 and 3, since a square counts as one character itself.
std::string EmojiText::Process(std::string_view rest) {
  RecycleImages();
  const int size = std::max(fontSize, 0);
  std::string processed;
  size_t visibleCount = 0;
  while (const auto mark = TakeMark(rest)) {
    visibleCount += static_cast<size_t>(CountVisibleCharacters(mark->before, richText));
    Image& image = EmojiTextHelper::GetImage(GetSceneObject(), mark->id);
    image.GetElement().SetSizeOffset({static_cast<float>(size), static_cast<float>(size)});
    m_ElementDatas.push_back({&image, visibleCount++});
    processed += fmt::format("{}<quad size={} width=1>", mark->before, size);
  }
  return processed += rest;
}

std::vector<TextVertex> EmojiText::BuildMesh(const TextSettings& settings) {
  if (!font) return {};
  std::vector<TextVertex> vertices = MultilingualText::BuildMesh(settings);
  // The text's own alpha wins over any that the base class has put into the vertices.
  for (TextVertex& vertex : vertices) vertex.color.a = color.a;
  for (const auto& [image, startIndex] : m_ElementDatas) {
    // Each visible character has four vertices, so character 3 owns 12 to 15. If the text was cut
    // before it, later icons are missing as well, because the indices rise.
    if (4 * startIndex >= vertices.size()) break;
    Vector2 sum;
    for (size_t corner = 0; corner < 4; ++corner) {
      TextVertex& vertex = vertices[4 * startIndex + corner];
      vertex.uv = {1, 1};  // an empty pixel of the font
      sum = sum + vertex.position;
    }
    // The mean of the four corners is the middle of the square.
    if (image) image->GetSceneObject().SetLocalPosition({sum.x / 4, sum.y / 4, 0});
  }
  return vertices;
}

Image& EmojiTextHelper::GetImage(SceneObject& parent, int spriteId) {
  auto& pool = GetPools().imagePool;
  Ref<Image> image;
  // Pooled images may have been destroyed meanwhile; those are thrown away until a living one
  // turns up.
  for (; !image && !pool.empty(); pool.pop_back()) image = pool.back();
  if (!image) image = &SceneObject::Create("Image").AddComponent<EmojiImage>();
  image->GetSceneObject().SetParent(&parent, false);
  LoadSprite(*image.Raw(), spriteId);
  return *image.Raw();
}

void EmojiTextHelper::LoadSprite(Image& image, int id) {
  // Null for an image that does not come from this pool. Such an image takes any sprite that
  // arrives.
  auto* const pooled = dynamic_cast<EmojiImage*>(&image);
  if (pooled) pooled->wantedId = id;
  auto& sprites = GetPools().spritePool;
  if (const auto known = sprites.find(id); known != sprites.end() && known->second) {
    image.sprite = known->second;
    return;
  }
  const auto show = [image = Ref(&image), pooled, id](Sprite* loaded) {
    if (!loaded) return;
    Ref<Sprite>& kept = GetPools().spritePool[id];
    // If two loads of one id overlap, the first sprite stays, so that all images share it.
    if (!kept) kept = loaded;
    // An image that asked for 3 and now serves 5 ignores the late 3, which is still kept for
    // others.
    if (image && (!pooled || pooled->wantedId == id)) image->sprite = kept;
  };
  // The id may come from another player, so an error in the script must not keep the text from being shown.
  Guard("EmojiTextHelper_GetSpritePath", [&] {
    const auto path = CallScript<std::string>("EmojiTextHelper_GetSpritePath", id);
    if (!path.empty()) GetLoader().Load<Sprite>(path, show);
  });
}

void EmojiTextHelper::RecycleImage(Image& image) {
  // At the end of the world GetLoader might create a new object, so nothing is pooled any more.
  if (World::isEnding) return;
  // Moved away from the text, so that the image outlives it.
  image.GetSceneObject().SetParent(&GetLoader().GetSceneObject(), false);
  GetPools().imagePool.push_back(&image);
}

}  // namespace Mordane
