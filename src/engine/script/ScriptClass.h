#pragma once
#include <initializer_list>
#include <variant>

#include "engine/script/Script.h"

// The members that a class shows to the scripts, listed in its source file:
//
//   SCRIPT_CLASS(Character,
//       FIELD(CharacterID),                  // a plain data member
//       PROPERTY(Position),                  // GetPosition and SetPosition, read and written as a field
//       PROPERTY_AS(enabled, IsEnabled, SetEnabled),
//       READ_ONLY(Name),                     // GetName alone
//       READ_ONLY_AS(parent, GetParent),
//       COMPUTED("AI", [](Character& self) { return self.ai.Get(); }),   // read-only, where C++ needs no getter
//       CLASS_FIELD_AS(Limit, Character::limit),   // a variable that scripts read and write on the class table
//       OPERATION(SwitchState),              // c:SwitchState(5); a static one is called on the class table
//       SHARED(StopBuff),                    // a static one that scripts call on the instance: manager:StopBuff(...)
//       OVERLOAD(Cast, bool(int, int)),          // one form of an overloaded operation; SHARED_OVERLOAD likewise
//       FUNCTION("Cast", [](SkillComponent& self, int id) { ... }))   // a form that only the scripts need
//
// Parameters and results are described types. `T&` takes an object and refuses nil, `T*` takes nil too, a std::function
// takes a function, or a table and a function that is called with it, and a std::optional at the end may be left out.
namespace engine {

using Member = std::variant<FieldInfo, PropertyInfo, OperationInfo>;
TypeInfo::Members MembersOf(std::initializer_list<Member> members);

// Takes the arguments of one call in order.
struct ArgumentReader {
  Arguments& arguments;
  int next = 0;

  Input& Take() { return arguments.At(next++); }
  // True for a function, or for a table and the function to call with it. Nil, or a table and nil, also fit; they mean
  // no function.
  bool FunctionFits();
  struct Callback {
    ScriptValue table, function;
  };
  Callback TakeFunction();
};

// A target for std::function that calls a script function. Does nothing once the script state is closed.
template <class Signature>
struct ScriptFunction;
template <class R, class... Args>
struct ScriptFunction<R(Args...)> {
  ArgumentReader::Callback callback;
  R operator()(Args... args) const {
    if (!callback.function) return R();
    return callback.table ? callback.function.Call<R>(callback.table, args...) : callback.function.Call<R>(args...);
  }
};

// Holds one parameter between reading it and the call.
template <class P, class Plain = std::remove_cvref_t<P>>
struct Parameter {
  Plain value{};
  static bool Fits(ArgumentReader& from) { return ValueOf<Plain>::Fits(from.Take()); }
  void Read(ArgumentReader& from) { ValueOf<Plain>::Read(from.Take(), value); }
  P Get() { return static_cast<P>(value); }
};
// Whole-number arguments lose their fraction, since scripts compute them; in records a fraction is an error.
template <class P, class Plain>
  requires(std::is_integral_v<Plain> && !std::is_same_v<Plain, bool>)
struct Parameter<P, Plain> {
  Plain value{};
  static bool Fits(ArgumentReader& from) { return ValueOf<Plain>::Fits(from.Take()); }
  void Read(ArgumentReader& from) {
    value = static_cast<Plain>(ReadWhole(from.Take(), sizeof(Plain) * 8, std::is_signed_v<Plain>));
  }
  P Get() { return value; }
};
int64_t ReadWhole(Input& from, int bits, bool isSigned);

template <class P, class T>
struct Parameter<P, std::optional<T>> {
  std::optional<T> value;
  static bool IsLeftOut(ArgumentReader& from) { return from.arguments.At(from.next).GetKind() == Input::Kind::None; }
  static bool Fits(ArgumentReader& from) { return IsLeftOut(from) ? ++from.next > 0 : Parameter<T>::Fits(from); }
  void Read(ArgumentReader& from) {
    if (IsLeftOut(from)) {
      ++from.next;
    } else {
      Parameter<T> given;
      given.Read(from);
      value = given.Get();
    }
  }
  P Get() { return static_cast<P>(value); }
};

template <class P, class Plain>
  requires(std::is_base_of_v<Counted, Plain> && std::is_reference_v<P>)
struct Parameter<P, Plain> {
  Plain* value = nullptr;
  static bool Fits(ArgumentReader& from) { return HoldsObject(from.Take(), TypeOf<Plain>()); }
  void Read(ArgumentReader& from) {
    Input& input = from.Take();
    value = static_cast<Plain*>(ReadHeldObject(input, TypeOf<Plain>()));
    if (!value) input.Reject("a " + TypeOf<Plain>().name);
  }
  P Get() { return *value; }
};
template <class P, class Signature>
struct Parameter<P, std::function<Signature>> {
  std::function<Signature> value;
  static bool Fits(ArgumentReader& from) { return from.FunctionFits(); }
  void Read(ArgumentReader& from) {
    auto callback = from.TakeFunction();
    if (callback.function) value = ScriptFunction<Signature>{std::move(callback)};
  }
  P Get() { return static_cast<P>(value); }
};

template <class R>
void WriteResult(Output& to, R&& result) {
  using Plain = std::remove_cvref_t<R>;
  if constexpr (std::is_base_of_v<Counted, Plain>)
    ValueOf<Plain*>::Write(to, const_cast<Plain*>(&result));
  else
    ValueOf<Plain>::Write(to, result);
}
template <class... R>
void WriteResult(Output& to, std::tuple<R...>&& results) {  // several results, one after the other
  std::apply([&](auto&... result) { (WriteResult(to, result), ...); }, results);
}

// Calls `function` with the arguments that the script gave.
template <class R, class... P, class F>
void CallWith(F&& function, Arguments& arguments, Output& results) {
  ArgumentReader reader{arguments};
  std::tuple<Parameter<P>...> parameters;
  [[maybe_unused]] const auto read = [&](auto& parameter) {
    try {
      parameter.Read(reader);
    } catch (const ValueError& error) {
      throw error.Under("argument " + std::to_string(reader.next));
    }
  };
  std::apply(
      [&](auto&... parameter) {
        (read(parameter), ...);
        if constexpr (std::is_void_v<R>)
          function(parameter.Get()...);
        else
          WriteResult(results, function(parameter.Get()...));
      },
      parameters);
}
template <class... P>
bool FitsAll(Arguments& arguments) {
  ArgumentReader reader{arguments};
  return (Parameter<P>::Fits(reader) && ...) && reader.next >= arguments.Count();
}

template <auto F, class Signature = decltype(F)>
struct Operation;
template <auto F, class C, class R, class... P>
struct Operation<F, R (C::*)(P...)> {
  static OperationInfo Info(const char* name) {
    return {name, false, FitsAll<P...>, [](void* self, Arguments& arguments, Output& results) {
              CallWith<R, P...>([&](auto&&... p) -> R { return (static_cast<C*>(self)->*F)(static_cast<P>(p)...); },
                                arguments, results);
            }};
  }
};
template <auto F, class C, class R, class... P>
struct Operation<F, R (C::*)(P...) const> {
  static OperationInfo Info(const char* name) {
    return {name, false, FitsAll<P...>, [](void* self, Arguments& arguments, Output& results) {
              CallWith<R, P...>([&](auto&&... p) -> R { return (static_cast<C*>(self)->*F)(static_cast<P>(p)...); },
                                arguments, results);
            }};
  }
};
template <auto F, class R, class... P>
struct Operation<F, R (*)(P...)> {
  static OperationInfo Info(const char* name) {
    return {name, true, FitsAll<P...>,
            [](void*, Arguments& arguments, Output& results) { CallWith<R, P...>(F, arguments, results); }};
  }
};

// A lambda without captures. If its first parameter is `Self&`, it is an operation of the object, otherwise of the
// class.
template <class Self, class F, class Signature = decltype(+std::declval<F>())>
struct Function;
template <class Self, class F, class R, class... P>
struct Function<Self, F, R (*)(P...)> {
  static OperationInfo Info(const char* name) {
    return {name, true, FitsAll<P...>,
            [](void*, Arguments& arguments, Output& results) { CallWith<R, P...>(F{}, arguments, results); }};
  }
};
template <class Self, class F, class R, class... P>
struct Function<Self, F, R (*)(Self&, P...)> {
  static OperationInfo Info(const char* name) {
    return {name, false, FitsAll<P...>, [](void* self, Arguments& arguments, Output& results) {
              CallWith<R, P...>([&](auto&&... p) -> R { return F{}(*static_cast<Self*>(self), static_cast<P>(p)...); },
                                arguments, results);
            }};
  }
};

template <class S, class C>
constexpr auto FormOf(S C::* member) {
  return member;
}
template <class S>
constexpr auto FormOf(S* function) {
  return function;
}

template <class Self, auto Get>
void ReadProperty(void* self, Output& to) {
  if constexpr (std::is_member_function_pointer_v<decltype(Get)>)
    WriteResult(to, (static_cast<Self*>(self)->*Get)());
  else
    WriteResult(to, Get());
}
template <class Self, class F>
constexpr PropertyInfo ComputedProperty(const char* name) {
  if constexpr (std::is_invocable_v<F>)  // the property belongs to the class
    return {name, true, [](void*, Output& to) { WriteResult(to, F{}()); }, nullptr};
  else
    return {name, false, [](void* self, Output& to) { WriteResult(to, F{}(*static_cast<Self*>(self))); }, nullptr};
}
constexpr OperationInfo OnInstance(OperationInfo operation) {
  operation.isStatic = false;
  return operation;
}
template <auto Set, class Signature = decltype(Set)>
struct Setter;
template <auto Set, class C, class R, class P>
struct Setter<Set, R (C::*)(P)> {
  static void Write(void* self, Input& from) {
    std::remove_cvref_t<P> value{};
    ValueOf<std::remove_cvref_t<P>>::Read(from, value);
    (static_cast<C*>(self)->*Set)(value);
  }
};
template <auto Set, class R, class P>
struct Setter<Set, R (*)(P)> {
  static void Write(void*, Input& from) {
    std::remove_cvref_t<P> value{};
    ValueOf<std::remove_cvref_t<P>>::Read(from, value);
    Set(value);
  }
};
template <auto Get>
constexpr bool IsOfClass = !std::is_member_function_pointer_v<decltype(Get)>;

}  // namespace engine

#define FIELD(field) \
  ::engine::FieldInfo { #field, offsetof(Self, field), &::engine::ValueTypeOf<decltype(Self::field)> }
#define PROPERTY(name) PROPERTY_AS(name, Get##name, Set##name)
#define PROPERTY_AS(name, get, set)                                                   \
  ::engine::PropertyInfo {                                                            \
    #name, ::engine::IsOfClass<&Self::get>, ::engine::ReadProperty<Self, &Self::get>, \
        ::engine::Setter<&Self::set>::Write                                           \
  }
#define READ_ONLY(name) READ_ONLY_AS(name, Get##name)
#define READ_ONLY_AS(name, get) \
  ::engine::PropertyInfo { #name, ::engine::IsOfClass<&Self::get>, ::engine::ReadProperty<Self, &Self::get>, nullptr }
#define COMPUTED(name, ...) ::engine::ComputedProperty<Self, decltype(__VA_ARGS__)>(name)
#define CLASS_FIELD_AS(name, place)                                                     \
  ::engine::PropertyInfo {                                                              \
    #name, true, [](void*, ::engine::Output& to) { ::engine::WriteResult(to, place); }, \
        [](void*, ::engine::Input& from) {                                              \
          ::engine::ValueOf<std::remove_cvref_t<decltype(place)>>::Read(from, place);   \
        }                                                                               \
  }
#define SHARED(name) ::engine::OnInstance(OPERATION(name))
#define SHARED_OVERLOAD(name, ...) ::engine::OnInstance(OVERLOAD(name, __VA_ARGS__))
#define OPERATION(name) ::engine::Operation<&Self::name>::Info(#name)
#define OVERLOAD(name, ...) ::engine::Operation<::engine::FormOf<__VA_ARGS__>(&Self::name)>::Info(#name)
#define FUNCTION(name, ...) ::engine::Function<Self, decltype(__VA_ARGS__)>::Info(name)

#define SCRIPT_CLASS(T, ...)                                                                         \
  const ::engine::TypeInfo* TypeInfoOf(const T* self) {                                              \
    using Self = T;                                                                                  \
    static const ::engine::TypeInfo type(#T, ScriptModule, BaseInfoOf(self), ::engine::MakerOf<T>(), \
                                         ::engine::MembersOf({__VA_ARGS__}));                        \
    return &type;                                                                                    \
  }
