#include "mordane/engine/TypeInfo.h"

#include "mordane/engine/Describe.h"
#include "mordane/engine/DescribedTypes.h"
#include "mordane/engine/ListFields.h"
#include "mordane/engine/NameHash.h"
#include "mordane/engine/Strings.h"
#include "mordane/engine/objects/SceneObject.h"

namespace Mordane::Engine {

namespace {

// A number as C++ writes it, shifts included: "12", "0x10", "1LL << 33".
int64_t EnumeratorNumber(std::string_view text) {
  const size_t shift = text.find("<<");
  if (shift != text.npos) return EnumeratorNumber(text.substr(0, shift)) << EnumeratorNumber(text.substr(shift + 2));
  return std::stoll(std::string(Trim(text)), nullptr, 0);
}

std::unordered_map<std::string_view, const TypeInfo*>& Registry() {
  static std::unordered_map<std::string_view, const TypeInfo*> types;
  return types;
}

// Never freed, since static types may be described at any time.
std::unordered_map<std::string, const TypeInfo*>& AllDescribed() {
  static auto& types = *new std::unordered_map<std::string, const TypeInfo*>;
  return types;
}

}  // namespace

TypeInfo::TypeInfo(const char* ownName, const char* itsModule, const TypeInfo* itsBase, Maker maker, Members ownMembers)
    : name(ownName), module(itsModule), base(itsBase), make(maker), members(std::move(ownMembers)) {
  for (size_t nested; (nested = name.find("::")) != name.npos;) name.replace(nested, 2, ".");
  for (FieldInfo& field : members.fields)
    if (!field.owner) field.owner = this;
  std::vector<const FieldInfo*> all;
  for (const TypeInfo* type = this; type; type = type->base)
    for (const FieldInfo& field : type->members.fields) all.push_back(&field);
  size_t slots = 1;
  while (slots < all.size() * 2 + 1) slots *= 2;
  fieldTable.resize(slots);
  for (const FieldInfo* field : all) {
    size_t slot = static_cast<uint32_t>(NameHash(field->name)) & (slots - 1);
    for (; fieldTable[slot]; slot = (slot + 1) & (slots - 1))
      if (fieldTable[slot]->name == field->name)
        throw std::logic_error(fmt::format("{} has two fields '{}'", name, field->name));
    fieldTable[slot] = field;
  }
  AllDescribed().try_emplace(name, this);
}

TypeInfo::TypeInfo(const char* ownName, const char* itsModule, std::string_view text)
    : name(ownName), module(itsModule), base(nullptr), make(nullptr) {
  AllDescribed().try_emplace(name, this);
  int64_t next = 0;
  while (!Trim(text).empty()) {
    const size_t comma = text.find(',');
    const std::string_view item = Trim(text.substr(0, comma));
    const size_t equals = item.find('=');
    if (equals != item.npos) next = EnumeratorNumber(item.substr(equals + 1));
    enumerators.push_back({std::string(Trim(item.substr(0, equals))), next++});
    text = comma == text.npos ? "" : text.substr(comma + 1);
  }
}

const TypeInfo* TypeInfoOf(const Counted*) {
  static const TypeInfo type("Object", ScriptModule(nullptr), nullptr, nullptr, {});
  return &type;
}

bool TypeInfo::IsA(const TypeInfo& other) const {
  for (const TypeInfo* type = this; type; type = type->base)
    if (type == &other) return true;
  return false;
}

const FieldInfo* TypeInfo::FindField(std::string_view field) const {
  if (fieldTable.empty()) return nullptr;
  for (size_t slot = static_cast<uint32_t>(NameHash(field)) & (fieldTable.size() - 1); fieldTable[slot];
       slot = (slot + 1) & (fieldTable.size() - 1))
    if (fieldTable[slot]->name == field) return fieldTable[slot];
  return nullptr;
}

const PropertyInfo* TypeInfo::FindProperty(std::string_view property) const {
  for (const TypeInfo* type = this; type; type = type->base)
    for (const PropertyInfo& one : type->members.properties)
      if (one.name == property) return &one;
  return nullptr;
}

void RegisterTypes(const TypeList& types) {
  for (const TypeInfo* type : types) {
    const auto [place, isNew] = Registry().try_emplace(type->name, type);
    if (!isNew && place->second != type) throw std::logic_error("two types are named " + type->name);
  }
}

const TypeInfo* FindDescribed(const std::string& name) {
  const auto found = AllDescribed().find(name);
  return found == AllDescribed().end() ? nullptr : found->second;
}

const TypeInfo* FindType(std::string_view name) {
  const auto found = Registry().find(name);
  return found == Registry().end() ? nullptr : found->second;
}

// Returns whether the record lacks the "type" that names its kind. Without it, the columns of the kind are unknown.
static bool LacksKind(const Input& from, const TypeInfo& type) {
  return !from.UseField("type", [](Input&) {}) &&
         std::ranges::any_of(Registry(), [&](const auto& one) { return one.second != &type && one.second->IsA(type); });
}

void ReadRecord(Input& from, const TypeInfo& type, void* record) {
  if (from.GetKind() != Input::Kind::Table) from.Reject("a table with the fields of " + type.name);
  const auto read = [&](const FieldInfo& field, Input& value) {
    try {
      field.type->read(value, static_cast<char*>(record) + field.offset);
    } catch (const ValueError& error) {
      throw error.Under(field.name);
    }
  };
  const auto set = [&](std::string_view name, Input& value) {
    const PropertyInfo* property = type.FindProperty(name);
    if (!property || !property->CanBeSet() || property->isStatic) return false;
    try {
      property->Set(record, value, PropertyInfo::Fraction::IsError);
    } catch (const ValueError& error) {
      throw error.Under(name);
    }
    return true;
  };
  size_t place = 0;
  from.ForEachElement([&](Input& value) {  // a plain struct may be given as its values in order
    if (type.make || place >= type.members.fields.size())
      throw ValueError(type.name + " takes named fields, not a list of " + std::to_string(place + 1));
    read(type.members.fields[place++], value);
  });
  from.ForEachField([&](std::string_view name, Input& value) {
    if (const FieldInfo* field = type.FindField(name))
      read(*field, value);
    else if (place > 0 && name.find_first_of("0123456789") == 0)
      return;                                      // a script table reports its elements as fields, too
    else if (name != "type" && !set(name, value))  // "type" names the class of a record, see ReadObject
      throw ValueError(
          fmt::format("{} has no field '{}'{}", type.name, name,
                      LacksKind(from, type) ? " without a 'type' that names its kind" : ", only " + ListFields(type)));
  });
}

void WriteRecord(Output& to, const TypeInfo& type, const void* record) {
  to.Table([&] {
    for (const TypeInfo* part = &type; part; part = part->base)
      for (const FieldInfo& field : part->members.fields)
        to.Field(field.name,
                 [&](Output& value) { field.type->write(value, static_cast<const char*>(record) + field.offset); });
  });
}

bool HoldsObject(Input& from, const TypeInfo& type) {
  const Counted* object = from.GetKind() == Input::Kind::Object ? from.Object() : nullptr;
  return object && object->GetType() && object->GetType()->IsA(type);
}

bool HoldsObjectOrNone(Input& from, const TypeInfo& type) {
  const Input::Kind kind = from.GetKind();
  return kind == Input::Kind::None || (kind == Input::Kind::Object && !from.Object()) || HoldsObject(from, type);
}

Counted* ReadHeldObject(Input& from, const TypeInfo& type) {
  if (from.GetKind() == Input::Kind::None) return nullptr;
  if (from.GetKind() != Input::Kind::Object) from.Reject("a " + type.name);
  Counted* object = from.Object();
  if (object && !HoldsObject(from, type)) from.Reject("a " + type.name);
  return object;
}

Ref<Counted> MakeObject(const TypeInfo& type) {
  if (type.IsA(TypeOf<Component>())) throw ValueError(type.name + " is made by AddComponent of a scene object");
  if (const PropertyInfo* instance = type.FindProperty("Instance"); instance && instance->isStatic)
    throw ValueError("there is one " + type.name + ": " + type.name + ".Instance");
  if (!type.make) throw ValueError("only the game itself makes a " + type.name);
  return Ref<Counted>::Adopt(type.make());
}

Ref<Counted> ReadObject(Input& from, const TypeInfo& type) {
  if (from.GetKind() == Input::Kind::Text)
    if (Counted* named = from.Named(type)) return named;
  if (from.GetKind() != Input::Kind::Table) return ReadHeldObject(from, type);
  const TypeInfo* made = &type;
  if (!type.FindField("type"))
    from.UseField("type", [&](Input& value) {
      if (value.GetKind() != Input::Kind::Text) value.Reject("the name of a type");
      made = FindType(value.Text());
      if (!made) throw ValueError("there is no type '" + std::string(value.Text()) + "'");
      if (!made->IsA(type)) throw ValueError(made->name + " is not a " + type.name);
    });
  const Ref<Counted> record = MakeObject(*made);
  ReadRecord(from, *made, record.Get());
  return record;
}

int64_t ReadInteger(Input& from, int64_t lowest, int64_t highest) {
  const bool isName = from.GetKind() == Input::Kind::Text && from.Text().starts_with('#');
  if (!isName && from.GetKind() != Input::Kind::Number) from.Reject("a whole number");
  const double number = isName ? NameHash(from.Text().substr(1)) : from.Number();
  // 2^63 is the first double beyond the range of int64_t.
  if (number >= static_cast<double>(lowest) && number <= static_cast<double>(highest) && number < 0x1p63) {
    const auto whole = static_cast<int64_t>(number);
    if (static_cast<double>(whole) == number) return whole;
  }
  if (number != std::floor(number)) from.Reject("a whole number");
  throw ValueError(fmt::format("the number {} is out of range", number));
}

int64_t ReadEnumerator(Input& from, const TypeInfo& type) {
  if (from.GetKind() == Input::Kind::Text) {
    for (const Enumerator& enumerator : type.enumerators)
      if (enumerator.name == from.Text()) return enumerator.value;
    throw ValueError(type.name + " has no '" + std::string(from.Text()) + "'");
  }
  return ReadInteger(from, std::numeric_limits<int64_t>::min(), std::numeric_limits<int64_t>::max());
}

void ReadElements(Input& from, FunctionRef<void(Input&)> add) {
  if (from.CountElements() == 0)
    from.ForEachField([](std::string_view name, Input&) {
      throw ValueError("expected a list, not a table with the field '" + std::string(name) + "'");
    });
  size_t place = 0;
  from.ForEachElement([&](Input& element) {
    ++place;
    try {
      add(element);
    } catch (const ValueError& error) {
      throw error.Under("[" + std::to_string(place) + "]");
    }
  });
}

void ReadFields(Input& from, FunctionRef<void(std::string_view, Input&)> add) {
  from.ForEachField([&](std::string_view name, Input& element) {
    try {
      add(name, element);
    } catch (const ValueError& error) {
      throw error.Under(name);
    }
  });
}

int64_t KeyNumber(std::string_view name) {
  if (const auto number = ToNumber<int64_t>(name)) return *number;
  throw ValueError("the key '" + std::string(name) + "' is not a whole number");
}

std::string Input::Describe() const {
  switch (GetKind()) {
    case Kind::None: return "nothing";
    case Kind::Bool: return Bool() ? "true" : "false";
    case Kind::Number: return fmt::format("the number {}", Number());
    case Kind::Text: return "the text '" + std::string(Text()) + "'";
    case Kind::Table: return "a table";
    case Kind::Object: {
      const Counted* object = Object();
      return !object ? "a destroyed object" : object->GetType() ? "a " + object->GetType()->name : "an object";
    }
    case Kind::Function: return "a function";
  }
  return "a value";
}

void Input::Reject(std::string_view wanted) const {
  throw ValueError("expected " + std::string(wanted) + ", not " + Describe());
}

}  // namespace Mordane::Engine
