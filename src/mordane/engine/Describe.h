#pragma once
#include <cmath>
#include <functional>
#include <limits>
#include <map>
#include <optional>
#include <string>
#include <tuple>
#include <type_traits>
#include <unordered_map>
#include <utility>
#include <vector>

#include "mordane/engine/List.h"
#include "mordane/engine/Ref.h"
#include "mordane/engine/TypeInfo.h"
#include "mordane/engine/script/ScriptValue.h"

// Describing types, so that scripts, config rows, JSON files and tests read and write them by name:
//
//   struct WeaponConf : Counted { int id = 0; List<int> skills; };
//   DESCRIBE(WeaponConf, id, skills)                     // a record: after the struct, in its header
//
//   DESCRIBE_ENUM(CampType, int32_t, Green = 1, Red = 2)  // defines the enumeration as well
//
//   DESCRIBE_CLASS(Battle)                                // a class with operations: in its header;
//                                                         // its members are listed in its source, see ScriptClass.h
//
//   DESCRIBE_AS(Fighter, Character)                       // a base that scripts see only as the class derived from it
//
// The base is found automatically: it is the nearest one that was described before. For scripts, records that derive
// from Counted are objects, and plain structs are tables.
namespace Mordane::Engine {

// The scripts' module of the types in this namespace. Other namespaces take a pointer, so that theirs is preferred.
constexpr const char* ScriptModule(...) { return "Engine"; }

inline const TypeInfo* TypeInfoOf(const void*) { return nullptr; }
const TypeInfo* TypeInfoOf(const Counted*);  // the base of all classes: a parameter of type Counted& takes any object

template <class T>
const TypeInfo& TypeOf() {
  return *TypeInfoOf(static_cast<const T*>(nullptr));
}

// Makes a shared object. Scripts see it as its nearest described class.
template <class T, class... Args>
Ref<T> New(Args&&... args) {
  T* object = new T(std::forward<Args>(args)...);
  // The cast is needed, since records may have a field "type".
  static_cast<Counted*>(object)->type = TypeInfoOf(static_cast<const T*>(object));
  if constexpr (requires { object->template OnNew<T>(); }) object->template OnNew<T>();
  return Ref<T>(object);
}

template <class T>
constexpr TypeInfo::Maker MakerOf() {
  if constexpr (std::is_base_of_v<Counted, T> && std::is_default_constructible_v<T>)
    return [] { return static_cast<Counted*>(New<T>().Release()); };
  else
    return nullptr;
}

template <class T>
concept Described = !std::is_same_v<decltype(TypeInfoOf(static_cast<const T*>(nullptr))), void> &&
                    (std::is_class_v<T> || std::is_enum_v<T>);

// Reads and writes values of type T, tells whether an input fits, and names the type for the authors of scripts. One
// specialization for each kind of type.
template <class T>
struct ValueOf;

template <class T>
void ReadValue(Input& from, void* value) {
  ValueOf<T>::Read(from, *static_cast<T*>(value));
}
template <class T>
void WriteValue(Output& to, const void* value) {
  ValueOf<T>::Write(to, *static_cast<const T*>(value));
}
template <class T>
inline constexpr ValueType ValueTypeOf{ReadValue<T>, WriteValue<T>, ValueOf<T>::Name,
                                       std::is_integral_v<T> && !std::is_same_v<T, bool>};

template <>
struct ValueOf<bool> {
  static bool Fits(Input& from) { return from.GetKind() == Input::Kind::Bool; }
  static void Read(Input& from, bool& value) {
    if (!Fits(from)) from.Reject("true or false");
    value = from.Bool();
  }
  static void Write(Output& to, bool value) { to.Bool(value); }
  static std::string Name() { return "boolean"; }
};

template <class T>
  requires std::is_integral_v<T>
struct ValueOf<T> {
  static bool Fits(Input& from) { return from.GetKind() == Input::Kind::Number; }
  static void Read(Input& from, T& value) {
    constexpr auto highest = std::numeric_limits<T>::max();
    constexpr int64_t limit = sizeof(T) < 8 ? static_cast<int64_t>(highest) : std::numeric_limits<int64_t>::max();
    value = static_cast<T>(ReadInteger(from, static_cast<int64_t>(std::numeric_limits<T>::min()), limit));
  }
  static void Write(Output& to, T value) { to.Number(static_cast<double>(value)); }
  static std::string Name() { return "integer"; }
};

template <class T>
  requires std::is_floating_point_v<T>
struct ValueOf<T> {
  static bool Fits(Input& from) { return from.GetKind() == Input::Kind::Number; }
  static void Read(Input& from, T& value) {
    if (!Fits(from)) from.Reject("a number");
    value = static_cast<T>(from.Number());
    if (std::isinf(value) && !std::isinf(from.Number())) from.Reject("a number in range");
  }
  static void Write(Output& to, T value) { to.Number(static_cast<double>(value)); }
  static std::string Name() { return "number"; }
};

template <class T>
T InRange(int64_t number) {
  if (!std::in_range<T>(number)) throw ValueError("the number " + std::to_string(number) + " is out of range");
  return static_cast<T>(number);
}

template <class T>
  requires std::is_enum_v<T>
struct ValueOf<T> {
  static bool Fits(Input& from) { return from.GetKind() == Input::Kind::Number; }
  static void Read(Input& from, T& value) {
    value = static_cast<T>(InRange<std::underlying_type_t<T>>(ReadEnumerator(from, TypeOf<T>())));
  }
  static void Write(Output& to, T value) { to.Number(static_cast<double>(value)); }
  static std::string Name() { return TypeOf<T>().name; }
};

template <class T>
struct ValueOfText {
  static bool Fits(Input& from) { return from.GetKind() == Input::Kind::Text; }
  static void Read(Input& from, T& value) {
    if (!Fits(from)) from.Reject("a text");
    value = from.Text();
  }
  static void Write(Output& to, std::string_view value) { to.Text(value); }
  static std::string Name() { return "string"; }
};
template <>
struct ValueOf<std::string> : ValueOfText<std::string> {};
// An argument of this type is valid only during the call.
template <>
struct ValueOf<std::string_view> : ValueOfText<std::string_view> {};
template <>
struct ValueOf<const char*> {
  static void Write(Output& to, const char* value) { to.Text(value); }
  static std::string Name() { return "string"; }
};

template <>
struct ValueOf<ScriptValue> {
  static bool Fits(Input& from) {
    return from.GetKind() == Input::Kind::Table || from.GetKind() == Input::Kind::Function;
  }
  static void Read(Input& from, ScriptValue& value);  // nil reads as absent
  static void Write(Output& to, const ScriptValue& value) { to.Script(value); }
  static std::string Name() { return "table|function"; }
};

// Passes each element of a list to `add`. Errors name the element. A record in place of the list is an error, too.
void ReadElements(Input& from, FunctionRef<void(Input&)> add);
void ReadFields(Input& from, FunctionRef<void(std::string_view name, Input&)> add);  // the same for a table

template <class T, bool MarksGiven>
struct ValueOfList {
  static bool Fits(Input& from) { return from.GetKind() == Input::Kind::Table; }
  static void Read(Input& from, auto& list) {
    if constexpr (MarksGiven) {
      list = {};
      if (from.GetKind() == Input::Kind::None) return;
      list.MarkGiven();
    }
    if (!Fits(from)) from.Reject("a list");
    list.clear();
    ReadElements(from, [&](Input& element) {
      T value{};
      ValueOf<T>::Read(element, value);
      list.push_back(std::move(value));  // only now, so that a wrong element adds nothing
    });
  }
  static void Write(Output& to, const auto& list) {
    to.List(list.size(), [&](size_t index, Output& element) { ValueOf<T>::Write(element, list[index]); });
  }
  static std::string Name() { return "{" + ValueOf<T>::Name() + "}"; }
};
template <class T>
struct ValueOf<std::vector<T>> : ValueOfList<T, false> {};
template <class T>
struct ValueOf<List<T>> : ValueOfList<T, true> {
  static bool Fits(Input& from) { return from.GetKind() == Input::Kind::None || from.GetKind() == Input::Kind::Table; }
  static void Write(Output& to, const List<T>& list) {
    if (list.IsAbsent()) return to.None();
    ValueOfList<T, true>::Write(to, list);
  }
};

int64_t KeyNumber(std::string_view name);  // the key of a table as a whole number; throws if it is none

template <class Map>
struct ValueOfMap {
  using Key = typename Map::key_type;
  static Key ToKey(std::string_view name) {
    if constexpr (std::is_same_v<Key, std::string>)
      return std::string(name);
    else if constexpr (std::is_enum_v<Key>)
      return static_cast<Key>(InRange<std::underlying_type_t<Key>>(KeyNumber(name)));
    else
      return InRange<Key>(KeyNumber(name));
  }
  static bool Fits(Input& from) { return from.GetKind() == Input::Kind::Table; }
  static void Read(Input& from, Map& map) {
    if (!Fits(from)) from.Reject("a table");
    map.clear();
    ReadFields(from, [&](std::string_view name, Input& element) {
      ValueOf<typename Map::mapped_type>::Read(element, map[ToKey(name)]);
    });
  }
  static void Write(Output& to, const Map& map) {
    to.Table([&] {
      for (const auto& [key, value] : map) {
        const auto write = [&](Output& field) { ValueOf<typename Map::mapped_type>::Write(field, value); };
        if constexpr (std::is_same_v<Key, std::string>)
          to.Field(key, write);
        else
          to.Entry(static_cast<int64_t>(key), write);
      }
    });
  }
  static std::string Name() {
    return "{[" + ValueOf<Key>::Name() + "]: " + ValueOf<typename Map::mapped_type>::Name() + "}";
  }
};
template <class K, class V>
struct ValueOf<std::map<K, V>> : ValueOfMap<std::map<K, V>> {};
template <class K, class V>
struct ValueOf<std::unordered_map<K, V>> : ValueOfMap<std::unordered_map<K, V>> {};

template <class T>
struct ValueOf<std::optional<T>> {
  static bool Fits(Input& from) { return from.GetKind() == Input::Kind::None || ValueOf<T>::Fits(from); }
  static void Read(Input& from, std::optional<T>& value) {
    value.reset();
    if (from.GetKind() != Input::Kind::None) ValueOf<T>::Read(from, value.emplace());
  }
  static void Write(Output& to, const std::optional<T>& value) { value ? ValueOf<T>::Write(to, *value) : to.None(); }
  static std::string Name() { return ValueOf<T>::Name() + "?"; }
};

// A shared record: the one that a script holds, or a new one from a plain table.
template <class T>
struct ValueOf<Ref<T>> {
  static bool Fits(Input& from) { return from.GetKind() == Input::Kind::Table || HoldsObjectOrNone(from, TypeOf<T>()); }
  static void Read(Input& from, Ref<T>& value) {
    const Ref<Counted> object = ReadObject(from, TypeOf<T>());
    value = Ref<T>(static_cast<T*>(object.Get()));
  }
  static void Write(Output& to, const Ref<T>& value) { ValueOf<T*>::Write(to, value.Get()); }
  static std::string Name() { return TypeOf<T>().name; }
};

// An object that is passed for the length of a call.
template <class T>
struct ValueOf<T*> {
  static bool Fits(Input& from) { return HoldsObjectOrNone(from, TypeOf<T>()); }
  static void Read(Input& from, T*& value) { value = static_cast<T*>(ReadHeldObject(from, TypeOf<T>())); }
  static void Write(Output& to, T* value) {
    value ? to.Object(const_cast<std::remove_const_t<T>&>(*value), TypeOf<T>()) : to.None();
  }
  static std::string Name() { return TypeOf<T>().name + "?"; }
};

// A plain struct: a table with its fields, or a list of their values in order.
template <class T>
  requires(std::is_class_v<T> && !std::is_base_of_v<Counted, T>)
struct ValueOf<T> {
  static bool Fits(Input& from) { return from.GetKind() == Input::Kind::Table; }
  static void Read(Input& from, T& value) { ReadRecord(from, TypeOf<T>(), &value); }
  static void Write(Output& to, const T& value) { WriteRecord(to, TypeOf<T>(), &value); }
  static std::string Name() { return TypeOf<T>().name; }
};
// A shared record held by value.
template <class T>
  requires std::is_base_of_v<Counted, T>
struct ValueOf<T> {
  static void Read(Input& from, T& value) { ReadRecord(from, TypeOf<T>(), &value); }
  static void Write(Output& to, const T& value) { WriteRecord(to, TypeOf<T>(), &value); }
  static std::string Name() { return TypeOf<T>().name; }
};

// Whether DESCRIBE names this very class, and not only one of its bases, to which an ExactPointer does not convert.
template <class Class>
struct ExactPointer {
  template <class T>
    requires std::is_same_v<T, Class>
  operator const T*() const;
};
template <class Class>
concept HasOwnDescription = requires(ExactPointer<Class> pointer) { TypeInfoOf(pointer); };

template <class... T>
TypeList Types() {
  static_assert((HasOwnDescription<T> && ...), "one of these classes has no DESCRIBE of its own");
  return {&TypeOf<T>()...};
}

// A record that also has the fields of some plain structs: groups of columns that many records share.
template <class Base, class... Blocks>
struct Joined : Base, Blocks... {};

template <class Base, class... Blocks>
const TypeInfo* TypeInfoOf(const Joined<Base, Blocks...>*) {
  static const TypeInfo type = [] {
    const Joined<Base, Blocks...> sample;
    TypeInfo::Members members;
    const auto add = [&](const auto& block, const TypeInfo* blockType) {
      const auto offset = reinterpret_cast<const char*>(&block) - reinterpret_cast<const char*>(&sample);
      for (; blockType; blockType = blockType->base)
        for (FieldInfo field : blockType->members.fields) {
          field.offset += static_cast<uint32_t>(offset);
          members.fields.push_back(field);
        }
    };
    (add(static_cast<const Blocks&>(sample), &TypeOf<Blocks>()), ...);
    return TypeInfo(TypeOf<Base>().name.c_str(), TypeOf<Base>().module, &TypeOf<Base>(), nullptr, std::move(members));
  }();
  return &type;
}

}  // namespace Mordane::Engine

// Short names for the game and for programs that use the library: Mordane::Vector3, not Mordane::Engine::Vector3.
namespace Mordane {
using namespace Engine;
using Engine::TypeInfoOf;
constexpr const char* ScriptModule(const void*) { return "Mordane"; }
}  // namespace Mordane

// Expands `macro(with, item)` for up to 340 items.
#define ENGINE_AGAIN_1(...) ENGINE_AGAIN_2(ENGINE_AGAIN_2(ENGINE_AGAIN_2(ENGINE_AGAIN_2(__VA_ARGS__))))
#define ENGINE_AGAIN_2(...) ENGINE_AGAIN_3(ENGINE_AGAIN_3(ENGINE_AGAIN_3(ENGINE_AGAIN_3(__VA_ARGS__))))
#define ENGINE_AGAIN_3(...) ENGINE_AGAIN_4(ENGINE_AGAIN_4(ENGINE_AGAIN_4(ENGINE_AGAIN_4(__VA_ARGS__))))
#define ENGINE_AGAIN_4(...) __VA_ARGS__
#define ENGINE_PARENTHESES ()
#define ENGINE_EACH(macro, with, ...) __VA_OPT__(ENGINE_AGAIN_1(ENGINE_EACH_STEP(macro, with, __VA_ARGS__)))
#define ENGINE_EACH_STEP(macro, with, item, ...) \
  macro(with, item) __VA_OPT__(ENGINE_EACH_NEXT ENGINE_PARENTHESES(macro, with, __VA_ARGS__))
#define ENGINE_EACH_NEXT() ENGINE_EACH_STEP

#define ENGINE_FIELD(T, field) {#field, offsetof(T, field), &::Mordane::Engine::ValueTypeOf<decltype(T::field)>},

// BaseInfoOf comes before the overload of TypeInfoOf for T, so its call finds the overload for the nearest base.
#define ENGINE_BASE(T) \
  inline const ::Mordane::Engine::TypeInfo* BaseInfoOf(const T* self) { return TypeInfoOf(self); }

#define DESCRIBE(T, ...)                                                                                  \
  ENGINE_BASE(T)                                                                                          \
  inline const ::Mordane::Engine::TypeInfo* TypeInfoOf(const T* self) {                                   \
    static const ::Mordane::Engine::TypeInfo type(#T, ScriptModule(nullptr), BaseInfoOf(self),            \
                                                  ::Mordane::Engine::MakerOf<T>(),                        \
                                                  {{ENGINE_EACH(ENGINE_FIELD, T, __VA_ARGS__)}, {}, {}}); \
    return &type;                                                                                         \
  }

// EnumeratorsOf(T()) returns the list as text, for tables that are built from it at compile time.
#define DESCRIBE_ENUM(T, underlying, ...)                                                         \
  enum class T : underlying { __VA_ARGS__ };                                                      \
  constexpr const char* EnumeratorsOf(T) { return #__VA_ARGS__; }                                 \
  inline const ::Mordane::Engine::TypeInfo* TypeInfoOf(const T*) {                                \
    static const ::Mordane::Engine::TypeInfo type(#T, ScriptModule(nullptr), EnumeratorsOf(T())); \
    return &type;                                                                                 \
  }

// The same for members that are plain numbers in C++: EventType::SDKLogin is an int32_t.
#define DESCRIBE_PLAIN_ENUM(T, underlying, ...)                                             \
  struct T {                                                                                \
    enum : underlying { __VA_ARGS__ };                                                      \
  };                                                                                        \
  inline const ::Mordane::Engine::TypeInfo* TypeInfoOf(const T*) {                          \
    static const ::Mordane::Engine::TypeInfo type(#T, ScriptModule(nullptr), #__VA_ARGS__); \
    return &type;                                                                           \
  }

#define DESCRIBE_CLASS(T) \
  ENGINE_BASE(T)          \
  const ::Mordane::Engine::TypeInfo* TypeInfoOf(const T* self);

#define DESCRIBE_AS(T, Derived)                                       \
  ENGINE_BASE(T)                                                      \
  const ::Mordane::Engine::TypeInfo* TypeInfoOf(const Derived* self); \
  inline const ::Mordane::Engine::TypeInfo* TypeInfoOf(const T*) {    \
    return TypeInfoOf(static_cast<const Derived*>(nullptr));          \
  }
