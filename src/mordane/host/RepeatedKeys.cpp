#include "mordane/host/RepeatedKeys.h"

#include <fmt/format.h>

#include <algorithm>
#include <map>

#include "mordane/engine/Strings.h"

namespace Mordane {

namespace {

constexpr std::string_view Quotes = "\"'", Signs = " \t\r\n\v\f\"'+-*/%^#=~<>(){}[];:,.";

// Splits a Lua or JSON text into names, numbers, strings and signs. A copy reads ahead.
class PartReader {
 public:
  PartReader(std::string_view itsText, bool isItJson) : isJson(isItJson), text(itsText) {}
  const bool isJson;

  // Skips white space and comments. Returns an empty text at the end.
  std::string_view Next() {
    for (;;) {
      const size_t start = at = std::min(text.find_first_not_of(Engine::WhiteSpace, at), text.size());
      const bool isComment = !isJson && text.substr(at).starts_with("--");
      if (isComment) at += 2;
      if (!SkipLongBracket()) isComment ? SkipTo(text.find('\n', at)) : SkipPart();
      if (!isComment) return text.substr(start, at - start);
    }
  }

 private:
  void SkipTo(size_t place) { at = std::min(place, text.size()); }

  // Skips [[...]] or [==[...]], if it begins here.
  bool SkipLongBracket() {
    if (isJson || !text.substr(at).starts_with('[')) return false;
    const size_t second = text.find_first_not_of('=', at + 1);
    if (second == text.npos || text[second] != '[') return false;
    const std::string end = "]" + std::string(text.substr(at + 1, second - at - 1)) + "]";
    const size_t last = text.find(end, second + 1);
    SkipTo(last == text.npos ? last : last + end.size());
    return true;
  }

  void SkipPart() {
    if (at == text.size()) return;
    const char first = text[at];
    if (Signs.find(first) == Signs.npos) return SkipTo(text.find_first_of(Signs, at));
    ++at;
    if (Quotes.find(first) != Quotes.npos) {
      while (at < text.size() && text[at] != first) at += text[at] == '\\' ? 2 : 1;
      SkipTo(at + 1);
    } else if (first == '=' && text.substr(at).starts_with('=')) {
      ++at;  // "==" gives no value to a key
    }
  }

  std::string_view text;
  size_t at = 0;
};

// Returns the key of the field that begins with `part`, or an empty text. `name` gives the same key as `["name"]`.
std::string ReadKey(std::string_view part, PartReader reader) {
  if (reader.isJson) return part[0] == '"' && reader.Next() == ":" ? std::string(part) : "";
  std::string key;
  if (Signs.find(part[0]) == Signs.npos) key = fmt::format("\"{}\"", part);
  if (part == "[") {
    while ((part = reader.Next()) != "]") {
      if (part.empty() || part[0] == '(' || part[0] == '{' || part[0] == '[') return "";
      const bool isString = Quotes.find(part[0]) != Quotes.npos;
      if (isString && !key.empty()) return "";  // may be a call: [New "claw"]
      key += isString ? fmt::format("\"{}\"", part.substr(1, part.size() - 2)) : std::string(part);
    }
  }
  return reader.Next() == "=" ? key : "";
}

}  // namespace

std::vector<std::string> FindRepeatedKeys(std::string_view text, bool isJson) {
  struct Open {
    bool isTable;                                              // or else statements up to an "end"
    std::map<std::string, std::string_view::iterator> keys{};  // and where they stand
  };
  const auto lineOf = [&](auto place) { return 1 + std::count(text.begin(), place, '\n'); };
  std::vector<std::string> found;
  std::vector<Open> open;
  bool isField = false;
  PartReader reader(text, isJson);
  for (std::string_view part; !(part = reader.Next()).empty();) {
    if (const std::string key = isField ? ReadKey(part, reader) : ""; !key.empty()) {
      const auto [first, isNew] = open.back().keys.emplace(key, part.begin());
      if (!isNew)
        found.push_back(fmt::format("{}: the key {} stands in line {} already, and only the last one counts",
                                    lineOf(part.begin()), key, lineOf(first->second)));
    }
    if (part == "{" || part == "function" || part == "if" || part == "do")
      open.push_back({.isTable = part == "{"});
    else if ((part == "}" || part == "end") && !open.empty())
      open.pop_back();
    isField = !open.empty() && open.back().isTable && (part == "{" || part == "," || part == ";");
  }
  return found;
}

}  // namespace Mordane
