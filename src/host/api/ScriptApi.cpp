#include "host/api/ScriptApi.h"

#include <set>

#include "engine/DescribedTypes.h"
#include "engine/objects/SceneObject.h"
#include "engine/script/ScriptClass.h"
#include "start/LuaBinder.h"

using namespace Mordane;

namespace {

struct Comment {
  std::string_view name, parameters, text;
};
// Collected from the sources by the build.
constexpr Comment Comments[] = {
#include "ScriptComments.inc"
};

constexpr const char* Introduction =
    "-- What scripts can use. `battle` stands for an object of the class Battle. `number?` may be nil, `{number}` is "
    "a\n"
    "-- list, and `{[string]: number}` a table from texts to numbers. Where a function is wanted, a table and a "
    "function\n"
    "-- will do: the function then gets the table first.\n";

std::string Lower(std::string text) {
  for (char& sign : text) sign = static_cast<char>(std::tolower(static_cast<unsigned char>(sign)));
  return text;
}

// "SDKManager" gives "sdkManager", "LoadComponent.Params" gives "params".
std::string VariableFor(const TypeInfo& type) {
  std::string name = type.name.substr(type.name.rfind('.') + 1);
  size_t capitals = 0;
  while (capitals < name.size() && std::isupper(static_cast<unsigned char>(name[capitals]))) ++capitals;
  if (capitals > 1 && capitals < name.size()) --capitals;
  return Lower(name.substr(0, capitals)) + name.substr(capitals);
}

std::string Path(const TypeInfo& type) { return std::string(type.module) + "." + type.name; }

// The comment of a member, preferably of the form with so many parameters.
const Comment* FindComment(const TypeInfo& type, std::string_view member, int parameters) {
  const std::string name = member.empty() ? type.name : type.name + "." + std::string(member);
  static const auto byName = [] {
    std::multimap<std::string_view, const Comment*> all;
    for (const Comment& one : Comments) all.emplace(one.name, &one);
    return all;
  }();
  const Comment* found = nullptr;
  const auto [first, last] = byName.equal_range(name);
  for (auto one = first; one != last; ++one) {
    const std::string_view names = one->second->parameters;
    const int count = names.empty() ? 0 : static_cast<int>(std::ranges::count(names, ',')) + 1;
    if (count == parameters) return one->second;
    // A function that takes the object first names it, too.
    if (!found || count == parameters + 1) found = one->second;
  }
  return found;
}

// The comment of a column that a record has from a block of columns.
const Comment* FindColumnComment(std::string_view column) {
  static const auto byColumn = [] {
    std::map<std::string_view, const Comment*> all;
    for (const Comment& one : Comments)
      if (const size_t point = one.name.find("Columns."); point != one.name.npos)
        all.emplace(one.name.substr(point + std::string_view("Columns.").size()), &one);
    return all;
  }();
  const auto found = byColumn.find(column);
  return found == byColumn.end() ? nullptr : found->second;
}

struct Line {
  std::string name, code, comment;
};

std::string CommentText(const Comment* comment) {
  std::string text(comment ? comment->text : "");
  for (const auto& [from, to] : {std::pair("Null", "Nil"), std::pair("null", "nil")})
    for (size_t at = 0; (at = text.find(from, at)) != text.npos; ++at) text.replace(at, 4, to);
  return text;
}

std::string Parameters(const OperationInfo& operation, const Comment* comment) {
  const Signature& signature = *operation.signature;
  std::vector<std::string> names;
  for (std::string_view rest = comment ? comment->parameters : ""; !rest.empty();) {
    const size_t comma = rest.find(", ");
    names.emplace_back(rest.substr(0, comma));
    rest = comma == rest.npos ? "" : rest.substr(comma + 2);
  }
  // A function that takes the object first names it, too.
  const size_t count = static_cast<size_t>(signature.count), ahead = names.size() > count ? names.size() - count : 0;
  std::string text;
  for (size_t i = 0; i < count; ++i) {
    const std::string name = ahead + i < names.size() ? names[ahead + i] : "value";
    text += (i > 0 ? ", " : "") + name + ": " + signature.parameters[i]->name();
  }
  return text;
}

// Of a type without a class table, scripts only see what its values have.
std::vector<Line> LinesOf(const TypeInfo& type, bool isVisible) {
  std::vector<Line> lines;
  const std::string path = Path(type), object = VariableFor(type);
  const auto owner = [&](bool isStatic) { return isStatic ? path : object; };
  for (const Enumerator& one : type.enumerators)
    lines.push_back({one.name, fmt::format("{}{} = {}", isVisible ? path + "." : "", one.name, one.value),
                     CommentText(FindComment(type, one.name, 0))});
  const auto& [fields, properties, operations] = type.members;
  const bool hasNew = std::ranges::any_of(
      operations, [](const OperationInfo& one) { return one.isStatic && std::string_view(one.name) == "New"; });
  const PropertyInfo* instance = type.FindProperty("Instance");
  if (isVisible && type.make && !hasNew && !(instance && instance->isStatic) && !type.IsA(TypeOf<Component>()))
    lines.push_back({"New", fmt::format("{}.New(fields: table?): {}", path, type.name), ""});
  for (const PropertyInfo& one : properties) {
    if (one.isStatic && !isVisible) continue;
    const std::string comment = CommentText(FindComment(type, one.name, 0));
    lines.push_back({one.name, fmt::format("{}.{}: {}", owner(one.isStatic), one.name, one.reading->result()),
                     one.CanBeSet()    ? comment
                     : comment.empty() ? "read-only"
                                       : "read-only; " + comment});
  }
  const auto addField = [&](const FieldInfo& one, const Comment* comment) {
    lines.push_back({one.name, fmt::format("{}.{}: {}", object, one.name, one.type->name()), CommentText(comment)});
  };
  for (const FieldInfo& one : fields) addField(one, FindComment(type, one.name, 0));
  // A base that shares its name with its own base adds blocks of columns to it.
  for (const TypeInfo* part = type.base; part && part->base && part->name == part->base->name; part = part->base)
    for (const FieldInfo& one : part->members.fields) addField(one, FindColumnComment(one.name));
  for (const OperationInfo& one : operations) {
    if (one.isStatic && !isVisible) continue;
    const Comment* comment = FindComment(type, one.name, one.signature->count);
    const std::string result = one.signature->result();
    lines.push_back({one.name,
                     fmt::format("{}{}{}({}){}", owner(one.isStatic), one.isStatic ? "." : ":", one.name,
                                 Parameters(one, comment), result.empty() ? "" : ": " + result),
                     CommentText(comment)});
  }
  return lines;
}

// Scripts meet some types only as values: plain tables, numbers with names, and objects without a class table.
std::string Heading(const TypeInfo& type, bool isVisible) {
  if (isVisible) return Path(type);
  if (!type.enumerators.empty()) return type.name + ", a number";
  return type.name + (type.IsA(TypeOf<Counted>()) ? ", an object" : ", a table");
}

void Print(std::string& to, const TypeInfo& type, const std::vector<Line>& lines, bool isVisible) {
  to += "\n" + Heading(type, isVisible);
  if (type.base && type.base != &TypeOf<Counted>()) to += ", with all of " + type.base->name;
  if (const std::string comment = CommentText(FindComment(type, "", 0)); !comment.empty()) to += "  -- " + comment;
  to += "\n";
  size_t width = 0;
  for (const Line& line : lines)
    if (!line.comment.empty() && line.code.size() <= 80) width = std::max(width, line.code.size());
  for (const Line& line : lines)
    to += line.comment.empty() ? "  " + line.code + "\n"
                               : fmt::format("  {:{}}  -- {}\n", line.code, width, line.comment);
}

// Adds the types that a line mentions.
void AddNamedTypes(TypeList& types, const std::string& code) {
  const auto isWord = [](unsigned char sign) {
    return std::isalnum(sign) || std::string_view("_.<>").find(static_cast<char>(sign)) != std::string_view::npos;
  };
  for (auto first = code.begin(); first != code.end();) {
    first = std::find_if(first, code.end(), isWord);
    const auto last = std::find_if_not(first, code.end(), isWord);
    if (const TypeInfo* type = FindDescribed({first, last})) types.push_back(type);
    first = last;
  }
}

}  // namespace

std::string ListScriptApi(const std::string& word) {
  const std::string wanted = Lower(word);
  const auto fits = [&](const std::string& name) { return Lower(name).find(wanted) != std::string::npos; };
  std::string text;
  const TypeList visible = LuaBinder::VisibleTypes();
  TypeList types = visible;
  std::set<const TypeInfo*> listed;
  for (size_t i = 0; i < types.size(); ++i) {
    const TypeInfo& type = *types[i];
    if (!listed.insert(&type).second) continue;
    std::vector<Line> lines = LinesOf(type, i < visible.size());
    for (const Line& line : lines) AddNamedTypes(types, line.code);
    const bool isWhole = wanted.empty() || Lower(type.name) == wanted;
    if (!isWhole) std::erase_if(lines, [&](const Line& line) { return !fits(line.name); });
    if (isWhole || !lines.empty() || fits(type.name)) Print(text, type, lines, i < visible.size());
  }
  return text.empty() ? text : Introduction + text;
}
