#include "mordane/host/api/SourceComments.h"

#include <algorithm>
#include <map>
#include <set>
#include <utility>

namespace Mordane {

namespace {

bool IsWordSign(char sign) { return std::isalnum(static_cast<unsigned char>(sign)) || sign == '_'; }

std::string_view Trimmed(std::string_view text) {
  const size_t first = text.find_first_not_of(" \n"), last = text.find_last_not_of(" \n");
  return first == text.npos ? "" : text.substr(first, last - first + 1);
}

std::string_view FirstWord(std::string_view text) {
  text = Trimmed(text);
  return text.substr(0, std::ranges::find_if_not(text, IsWordSign) - text.begin());
}
std::string_view LastWord(std::string_view text) {
  text = Trimmed(text);
  size_t first = text.size();
  while (first > 0 && IsWordSign(text[first - 1])) --first;
  return text.substr(first);
}

// Returns the place of a whole word, or npos.
size_t FindWord(std::string_view text, std::string_view word, size_t from = 0) {
  for (size_t at = text.find(word, from); at != text.npos; at = text.find(word, at + 1))
    if ((at == 0 || !IsWordSign(text[at - 1])) &&
        (at + word.size() == text.size() || !IsWordSign(text[at + word.size()])))
      return at;
  return text.npos;
}
bool HasWord(std::string_view text, std::string_view word) { return FindWord(text, word) != text.npos; }
void ReplaceWord(std::string& text, std::string_view word, std::string_view by) {
  for (size_t at = 0; (at = FindWord(text, word, at)) != text.npos; at += by.size()) text.replace(at, word.size(), by);
}

// Returns the place of the first of these signs that stands in no bracket, or npos.
size_t FindOutside(std::string_view text, std::string_view signs) {
  int depth = 0;
  for (size_t i = 0; i < text.size(); ++i) {
    if (depth == 0 && signs.find(text[i]) != signs.npos) return i;
    depth += std::string_view("(<[{").find(text[i]) != std::string_view::npos;
    depth -= std::string_view(")>]}").find(text[i]) != std::string_view::npos;
  }
  return text.npos;
}

std::vector<std::string_view> Split(std::string_view list) {
  std::vector<std::string_view> parts;
  while (!Trimmed(list).empty()) {
    const size_t comma = FindOutside(list, ",");
    parts.push_back(Trimmed(list.substr(0, comma)));
    list = comma == list.npos ? "" : list.substr(comma + 1);
  }
  return parts;
}

// The word of a parameter's type that tells most: "Character" for `const std::vector<Character*>&`.
std::string_view TypeWord(std::string_view type) {
  if (type.find("function<") != type.npos) return "function";
  while (!type.empty() && !IsWordSign(type.back())) type.remove_suffix(1);
  return LastWord(type);
}

// "Bag::size" gives "Bag.size", as scripts write it.
std::string Dotted(std::string_view name) {
  std::string dotted(name);
  for (size_t at; (at = dotted.find("::")) != dotted.npos;) dotted.replace(at, 2, ".");
  return dotted;
}

// "int id, const Ref<Item>& item = {}" gives "int id, Item item". `text` begins behind the opening bracket.
std::string ReadParameters(std::string_view text) {
  std::string parameters;
  for (const std::string_view parameter : Split(text.substr(0, FindOutside(text, ")")))) {
    const std::string_view declared = Trimmed(parameter.substr(0, FindOutside(parameter, "=")));
    if (declared.find("...") != declared.npos) break;  // any number of them
    const std::string_view name = LastWord(declared);
    const bool isNamed = name.size() < declared.size() && !name.empty();
    const std::string_view type = isNamed ? declared.substr(0, declared.size() - name.size()) : declared;
    parameters += (parameters.empty() ? "" : ", ") + std::string(TypeWord(type));
    if (isNamed) parameters += " " + std::string(name);
  }
  return parameters;
}

class Reader {
 public:
  explicit Reader(std::string_view file) : text(file) {}

  std::vector<SourceComment> found;

  // Reads declarations up to the end of the scope. `owner` is the class around them, if there is one.
  void ReadScope(const std::string& owner) {
    while (SkipToCode()) {
      if (text[at] == '}') {
        newest = found.size();  // a comment beside the bracket belongs to nobody
        return void(++at);
      }
      ReadDeclaration(owner);
    }
  }

 private:
  // Collects comments on the way. Those beside a declaration belong to it, and may go on in further lines.
  bool SkipToCode() {
    bool isBeside = at > 0;
    while (at < text.size()) {
      const std::string_view rest = text.substr(at);
      if (rest.starts_with("\n\n") || rest.starts_with("\n#")) above.clear();
      if (rest.starts_with("#")) {
        SkipLine();
      } else if (rest.starts_with("//")) {
        const size_t line = text.rfind('\n', at) + 1;
        isBeside = isBeside && (Trimmed(text.substr(line, at - line)).empty() ? at - line > column + 4 : true);
        std::string words(Trimmed(text.substr(at + 2, text.find('\n', at) - at - 2)));
        for (size_t i = isBeside ? newest : found.size(); i < found.size(); ++i) Append(found[i].text, words);
        if (!isBeside) Append(above, words);
        SkipLine();
      } else if (rest[0] == ' ' || rest[0] == '\n' || rest[0] == end) {
        ++at;
      } else {
        return true;
      }
    }
    return false;
  }
  void SkipLine() {
    do at = std::min(text.size(), text.find('\n', at));
    while (at < text.size() && text[at - 1] == '\\' && ++at);
  }
  // An empty line of a comment becomes a line break.
  static void Append(std::string& to, std::string_view words) {
    to += (to.empty() ? "" : words.empty() ? "\n" : " ") + std::string(words);
  }

  // Moves behind the sign at this place, or behind the comment or literal that begins there, and returns it as code.
  std::string_view TakeCode() {
    const size_t first = at;
    const char sign = text[at++];
    if (sign == '/' && text.substr(at).starts_with('/')) return SkipLine(), "";
    if (sign == '"' || (sign == '\'' && !IsWordSign(text[first - 1]))) {
      while (at < text.size() && text[at] != sign) at += text[at] == '\\' ? 2 : 1;
      ++at;
    }
    return text.substr(first, at - first);
  }
  void SkipBraces() {
    for (int depth = 0; at < text.size();) {
      const std::string_view code = TakeCode();
      depth += (code == "{") - (code == "}");
      if (depth == 0) return;
    }
  }

  void ReadDeclaration(const std::string& owner) {
    newest = found.size();
    column = at - (text.rfind('\n', at) + 1);
    // What follows an empty line is only for readers of the source.
    const std::string comment = above.substr(0, above.find('\n'));
    above.clear();
    std::string head;
    for (int depth = 0; at < text.size();) {
      const char sign = text[at];
      if (depth == 0 && (sign == end || sign == ')')) break;
      if (depth == 0 && sign == ':' && (head == "public" || head == "protected" || head == "private"))
        return void(++at);
      if (depth == 0 && sign == '}') return;
      if (depth == 0 && sign == '{') {
        const bool isValue = FindOutside(head, "=") != head.npos && !HasWord(head, "operator"),
                   isFunction = FindOutside(head, "(") != head.npos;
        if (head.starts_with("namespace") || head.starts_with("extern")) return ++at, ReadScope(owner);
        if (!isValue && !isFunction && !HasWord(head, "enum") && IsClass(head)) {
          const std::string name = (owner.empty() ? "" : owner + ".") + ClassName(head);
          found.push_back({name, "", comment, ""});
          AddNamedRecord(head, comment);
          return ++at, ReadScope(name);
        }
        SkipBraces();
        if (isFunction && !isValue) break;
        continue;
      }
      const std::string_view code = TakeCode();
      if (code == "(" && (head.starts_with("DESCRIBE") || head == "SCRIPT_CLASS")) return ReadList(head, comment);
      if (code == "(" && head == "CORRECTS") return ReadItems(owner);
      depth += (code == "(") - (code == ")");
      head += code == "\n" ? " " : code;
      if (depth == 0 && code == ")" && end == ';' && IsMacro(head)) return;
    }
    if (isScriptClass)
      AddScriptMember(owner, head, comment);
    else if (!owner.empty())
      AddMembers(owner, head, comment);
    else
      AddNamedRecord(head, comment);
  }

  static std::string_view WithoutTemplate(std::string_view head) {
    if (!head.starts_with("template")) return head;
    const size_t open = head.find('<');
    return Trimmed(head.substr(std::min(head.size(), open + 2 + FindOutside(head.substr(open + 1), ">"))));
  }
  static bool IsClass(std::string_view head) {
    const std::string_view first = FirstWord(WithoutTemplate(head));
    return first == "class" || first == "struct" || first == "union";
  }
  static std::string ClassName(std::string_view head) {
    head = WithoutTemplate(head);
    head.remove_prefix(FirstWord(head).size());
    if (const size_t attributes = head.find("]]"); attributes != head.npos) head.remove_prefix(attributes + 2);
    return std::string(FirstWord(head));
  }
  static bool IsMacro(std::string_view head) {
    const std::string_view name = FirstWord(head);
    return name.size() > 3 && std::ranges::none_of(name, [](unsigned char sign) { return std::islower(sign); });
  }

  // A kind without columns has only the name of a record: Named<BuffTriggerConfOf<1>, "BuffTriggerConfAdd">. The
  // comment of its class or alias tells about that record. An alias may also hand the name to a template that needs it.
  void AddNamedRecord(std::string_view head, const std::string& comment) {
    const size_t quote = head.find('"', head.starts_with("using") ? 0 : FindWord(head, "Named"));
    if (quote != head.npos) found.push_back({std::string(FirstWord(head.substr(quote + 1))), "", comment, "described"});
  }

  void AddMembers(const std::string& owner, std::string_view head, const std::string& comment) {
    head = WithoutTemplate(head);
    const size_t open = FindOutside(head, "(="), at = open == head.npos ? head.size() : open;
    if (at < head.size() && head[at] == '(') {
      found.push_back(
          {owner + "." + std::string(LastWord(head.substr(0, at))), ReadParameters(head.substr(at + 1)), comment, ""});
    } else {
      for (const std::string_view field : Split(head))
        found.push_back(
            {owner + "." + std::string(LastWord(field.substr(0, FindOutside(field, "=[{")))), "", comment, ""});
    }
  }

  // DESCRIBE_ENUM(Camp, int, Green = 1, Red = 2), SCRIPT_CLASS(Battle, OPERATION(Clear)): what these macros list may
  // have comments, as members of a class do.
  void ReadList(const std::string& macro, const std::string& comment) {
    if (macro == "DESCRIBE_AS") {
      const size_t end = text.find(')', at);
      const std::vector<std::string_view> names = Split(text.substr(at, end - at));
      found.push_back({std::string(names.front()), std::string(names.back()), "", "seen as"});
      return void(at = end + 1);
    }
    const std::string type = Dotted(Trimmed(text.substr(at, text.find_first_of(",)", at) - at)));
    found.push_back({type, "", macro.find("ENUM") == macro.npos ? "" : comment, "described"});
    isScriptClass = macro == "SCRIPT_CLASS";
    ReadItems(type);
    isScriptClass = false;
  }
  // The rest of a macro's list, item by item.
  void ReadItems(const std::string& owner) {
    for (end = ','; SkipToCode() && text[at] != ')';) ReadDeclaration(owner);
    end = ';';
    ++at;
  }

  // PROPERTY(Position), FUNCTION("GetTime", [](Battle& self) {...}), STATIC_ON_INSTANCE(StopBuff), FORWARD(KelvGCommon, TrackRole)
  void AddScriptMember(const std::string& type, std::string_view member, const std::string& comment) {
    member = Trimmed(member);
    const size_t open = member.find('(');
    if (open == member.npos) return;
    const std::string_view macro = Trimmed(member.substr(0, open));
    const std::vector<std::string_view> parts = Split(member.substr(open + 1, member.size() - open - 2));
    if (parts.empty()) return;
    std::string name(parts[0]), source = type + "." + name, parameters;
    if (macro == "PROPERTY" || macro == "READ_ONLY") source = type + ".Get" + name;
    if (macro.ends_with("_AS") && parts.size() > 1) source = Place(type, parts[1]);
    if (macro == "FORWARD" && parts.size() > 1) name = parts[1], source = std::string(parts[0]) + "." + name;
    if (name.starts_with('"')) {
      name = name.substr(1, name.size() - 2);
      source = type + "." + name;
      const size_t lambda = member.find("[](");
      if (lambda != member.npos) parameters = ReadParameters(member.substr(lambda + 3));
      if (parts.size() > 1 && parts[1].starts_with('&')) source = Place(type, parts[1].substr(1));
    }
    found.push_back({type + "." + name, parameters, comment, source});
  }

  // GetName, Self::GetName or Other::GetName
  static std::string Place(const std::string& type, std::string_view member) {
    if (member.starts_with("Self::")) member.remove_prefix(6);
    return member.find("::") == member.npos ? type + "." + std::string(member) : Dotted(member);
  }

  const std::string_view text;
  size_t at = 0;
  std::string above;  // the comment that was read since the last declaration
  size_t newest = 0;  // the first entry of the last declaration
  size_t column = 0;  // where that declaration began
  char end = ';';     // of a declaration
  bool isScriptClass = false;
};

}  // namespace

std::vector<SourceComment> ReadComments(std::string_view file) {
  Reader reader(file);
  reader.ReadScope("");
  // The comment of a class counts in the file that describes it. Elsewhere, a helper may have the same name.
  std::set<std::string> described;
  for (const SourceComment& one : reader.found)
    if (one.source == "described" || one.source == "seen as") described.insert(one.name);
  std::erase_if(reader.found, [&](const SourceComment& one) {
    return one.source.empty() && one.name.find('.') == one.name.npos && !described.contains(one.name);
  });
  return std::move(reader.found);
}

std::vector<SourceComment> JoinComments(std::vector<SourceComment> all) {
  // Scripts know some bases only by the name of the class that derives from them.
  std::vector<SourceComment> bases;
  std::ranges::copy_if(all, std::back_inserter(bases), [](const auto& one) { return one.source == "seen as"; });
  std::erase_if(all, [](const auto& one) { return one.source == "seen as"; });
  for (const SourceComment& base : bases)
    for (SourceComment& one : all)
      ReplaceWord(one.name, base.name, base.parameters), ReplaceWord(one.parameters, base.name, base.parameters);

  std::set<std::string, std::less<>> described;
  std::multimap<std::string, const SourceComment*> byName;
  for (const SourceComment& one : all) {
    if (one.source == "described") described.insert(one.name);
    if (one.source.empty()) byName.emplace(one.name, &one);
  }
  std::vector<SourceComment> joined;
  std::set<std::pair<std::string, std::string>> known;
  const auto add = [&](const SourceComment& one, const SourceComment& origin) {
    const std::string_view owner = std::string_view(one.name).substr(0, one.name.rfind('.'));
    if (!described.contains(owner) && !described.contains(one.name)) return;
    const std::string& parameters = one.parameters.empty() ? origin.parameters : one.parameters;
    const std::string& text = one.text.empty() ? origin.text : one.text;
    if (known.emplace(one.name, parameters).second && (!text.empty() || !parameters.empty()))
      joined.push_back({one.name, parameters, text, ""});
  };
  // What a class lists for the scripts comes first: it hides members that only C++ sees.
  for (const SourceComment& one : all) {
    if (one.source.empty() || (one.source == "described" && one.text.empty())) continue;
    const auto [first, last] = byName.equal_range(one.source);
    if (first == last) add(one, one);
    for (auto origin = first; origin != last; ++origin) add(one, *origin->second);
  }
  for (const SourceComment& one : all)
    if (one.source.empty()) add(one, one);
  return joined;
}

}  // namespace Mordane
