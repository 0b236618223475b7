#include "mordane/engine/script/ScriptBinding.h"

#include "mordane/engine/ListFields.h"
#include "mordane/engine/objects/SceneObject.h"
#include "mordane/engine/script/ScriptClass.h"

// Objects are userdata that hold a Counted. The metatable of their class finds members by name in one table:
//   a field      its FieldInfo, as a light userdata
//   a property   its PropertyInfo, inside a userdata
//   an operation a function
// A class table holds the class-wide operations itself, and has a metatable of the same kind for the class-wide
// properties.
namespace Mordane::Engine {

namespace {

template <class T>
const T& UpValue(lua_State* lua, int place) {
  return *static_cast<const T*>(lua_touserdata(lua, lua_upvalueindex(place)));
}

template <class T>
void PushPointer(lua_State* lua, const T* pointer) {
  lua_pushlightuserdata(lua, const_cast<T*>(pointer));
}

// Runs `function`, and puts the place in front of its errors. Script errors name it already.
template <class Place, class F>
void Under(Place&& place, F&& function) {
  try {
    function();
  } catch (const ScriptError&) {
    throw;
  } catch (const std::exception& error) {
    throw ValueError(place() + ": " + error.what());
  }
}

// The object of the userdata at this stack index, destroyed or not. Null if something else is there.
Counted* ObjectAt(lua_State* lua, int place) {
  void* data = lua_touserdata(lua, place);
  return data ? *static_cast<Counted**>(data) : nullptr;
}

bool HasMember(const TypeInfo& type, std::string_view name) {
  const auto& [fields, properties, operations] = type.members;
  const auto isAmong = [name](const auto& members) {
    return std::ranges::any_of(members, [name](const auto& member) { return member.name == name; });
  };
  return isAmong(fields) || isAmong(properties) || isAmong(operations) || (type.base && HasMember(*type.base, name));
}

std::string DescribeArguments(lua_State* lua, int first, int last) {
  std::string told;
  for (int i = first; i <= last; ++i) told += (i > first ? ", " : "") + StackInput(lua, i).Describe();
  return told;
}

// Lists the parameters of each form of an operation: "(Character, integer), (Character)".
std::string DescribeForms(const OperationInfo* form, const OperationInfo* end) {
  std::vector<std::string> forms;
  for (; form != end; ++form) {
    std::vector<std::string> types;
    for (int i = 0; i < form->signature->count; ++i) types.push_back(form->signature->parameters[i]->name());
    forms.push_back(fmt::format("({})", fmt::join(types, ", ")));
  }
  return fmt::format("{}", fmt::join(forms, ", "));
}

bool IsSameOperation(const OperationInfo& a, const OperationInfo& b) {
  return a.isStatic == b.isStatic && std::string_view(a.name) == b.name;
}

// Calls the first form (overload) that fits. Upvalues: the first form, the number of forms, the type.
int CallOperation(lua_State* lua) {
  const auto* forms = &UpValue<OperationInfo>(lua, 1);
  const auto* end = forms + lua_tointeger(lua, lua_upvalueindex(2));
  const auto& type = UpValue<TypeInfo>(lua, 3);
  const auto place = [&] { return type.name + (forms->isStatic ? "." : ":") + forms->name; };

  Counted* self = nullptr;
  if (!forms->isStatic) {
    self = ObjectAt(lua, 1);
    if (!self || !self->GetType()->IsA(type))
      throw ValueError(place() + " must be called with a colon on a " + type.name);
    if (self->IsDestroyed()) throw ValueError(place() + ": the object was destroyed");
  }
  const int top = lua_gettop(lua), first = forms->isStatic ? 1 : 2;
  Under(place, [&] {
    for (const OperationInfo* form = forms; form != end; ++form) {
      Arguments arguments(lua, first, *form->signature);
      if (end - forms > 1 && !arguments.Fit()) continue;
      StackOutput results(lua);
      try {
        return form->signature->call(form->function, self, arguments, results);
      } catch (const ValueError& error) {
        if (!arguments.GetCurrent()) throw;
        throw error.Under("argument " + std::to_string(arguments.GetCurrent()));
      }
    }
    throw ValueError(
        fmt::format("no form takes ({}), only {}", DescribeArguments(lua, first, top), DescribeForms(forms, end)));
  });
  return lua_gettop(lua) - top;
}

// Reads or writes a member of an object, or of a class if `self` is null. Upvalues: the members by name, the type.
struct MemberAccess {
  lua_State* lua;
  Counted* self;

  const std::string& TypeName() const { return UpValue<TypeInfo>(lua, 2).name; }
  std::string Place() const { return TypeName() + "." + std::string(StackInput(lua, 2).Text()); }

  int Find(bool isWritten) const {  // pushes the member and returns its Lua type
    lua_pushvalue(lua, 2);
    lua_rawget(lua, lua_upvalueindex(1));
    const int kind = lua_type(lua, -1);
    if (kind != LUA_TNIL) return kind;
    const auto& type = UpValue<TypeInfo>(lua, 2);
    const std::string_view name = StackInput(lua, 2).Text();
    std::string others = self && isWritten ? ListFields(type) : "";
    if (!self && HasMember(type, name))
      others = type.FindProperty("Instance") ? type.name + ".Instance does" : "its objects do";
    throw ValueError(
        fmt::format("{} has no member '{}'{}{}", type.name, name, others.empty() ? "" : ", only ", others));
  }
  const FieldInfo& Field() const { return *static_cast<const FieldInfo*>(lua_touserdata(lua, -1)); }
  const PropertyInfo& Property() const { return **static_cast<const PropertyInfo**>(lua_touserdata(lua, -1)); }

  void RefuseDestroyed() const {
    if (self && self->IsDestroyed()) throw ValueError(Place() + ": the object was destroyed");
  }

  int Read() const {
    const int kind = Find(false);
    if (kind == LUA_TFUNCTION) return 1;
    RefuseDestroyed();
    StackOutput result(lua);
    if (kind == LUA_TLIGHTUSERDATA)
      Field().type->write(result, reinterpret_cast<const char*>(self) + Field().offset);
    else
      Under([&] { return Place(); }, [&] { Property().Get(self, result); });
    return 1;
  }

  int Write() const {
    const int kind = Find(true);
    if (kind == LUA_TFUNCTION || (kind == LUA_TUSERDATA && !Property().CanBeSet()))
      throw ValueError(Place() + " can only be read");
    RefuseDestroyed();
    Under([&] { return Place(); },
          [&] {
            StackInput value(lua, 3);
            if (kind == LUA_TLIGHTUSERDATA) {
              const FieldInfo& field = Field();
              // A setter gets a fraction cut, and so does a component's plain whole number. Rows stay strict.
              const double number = value.GetKind() == Input::Kind::Number ? value.Number() : 0;
              if (number != std::trunc(number) && field.type->isWholeNumber &&
                  self->GetType()->IsA(TypeOf<Component>())) {
                lua_pushnumber(lua, std::trunc(number));
                lua_replace(lua, 3);
              }
              field.type->read(value, reinterpret_cast<char*>(self) + field.offset);
            } else {
              Property().Set(self, value, PropertyInfo::Fraction::IsCut);
            }
          });
    return 0;
  }
};

// Returns the object on which an accessor was called. Throws for an object of another type: a script may take the
// accessor from one type and call it on an object of another.
Counted* CheckedObject(lua_State* lua) {
  const auto& type = UpValue<TypeInfo>(lua, 2);
  Counted* object = ObjectAt(lua, 1);
  if (!object || !object->GetType()->IsA(type)) throw ValueError("expected a " + type.name);
  return object;
}

int ReadOfObject(lua_State* lua) { return MemberAccess{lua, CheckedObject(lua)}.Read(); }
int WriteOfObject(lua_State* lua) { return MemberAccess{lua, CheckedObject(lua)}.Write(); }
int ReadOfClass(lua_State* lua) { return MemberAccess{lua, nullptr}.Read(); }
int WriteOfClass(lua_State* lua) { return MemberAccess{lua, nullptr}.Write(); }

int DropObject(lua_State* lua) {
  ObjectAt(lua, 1)->DropHolder();
  return 0;
}

int TellObject(lua_State* lua) {
  const Counted* object = ObjectAt(lua, 1);
  lua_pushfstring(lua, object->IsDestroyed() ? "%s (destroyed)" : "%s: %p", object->GetType()->name.c_str(), object);
  return 1;
}

// The default for the operation "New": makes an object with its initial values, or with the fields of a table.
int NewObject(lua_State* lua) {
  const auto& type = UpValue<TypeInfo>(lua, 1);
  const Ref<Counted> made = MakeObject(type);
  StackInput fields(lua, 1);
  if (lua_gettop(lua) > 0) Under([&] { return type.name; }, [&] { ReadRecord(fields, type, made.Get()); });
  PushObject(lua, *made);
  return 1;
}

// Calling a class table calls its operation "New".
int CallClass(lua_State* lua) {
  lua_getfield(lua, 1, "New");
  lua_replace(lua, 1);
  lua_call(lua, lua_gettop(lua) - 1, LUA_MULTRET);
  return lua_gettop(lua);
}

// Fills the table on top of the stack with the members of a type, by name. Those of its bases come first, so that its
// own replace them.
void AddMembers(lua_State* lua, const TypeInfo& type, bool isStatic) {
  if (type.base) AddMembers(lua, *type.base, isStatic);
  if (isStatic) {  // "New" of the base would make an object of the base
    lua_pushnil(lua);
    lua_setfield(lua, -2, "New");
  }
  const auto& [fields, properties, operations] = type.members;
  for (const FieldInfo& field : fields) {
    if (isStatic) break;
    PushPointer(lua, &field);
    lua_setfield(lua, -2, field.name);
  }
  for (const PropertyInfo& property : properties) {
    if (property.isStatic != isStatic) continue;
    *static_cast<const PropertyInfo**>(lua_newuserdata(lua, sizeof(void*))) = &property;
    lua_setfield(lua, -2, property.name);
  }
  for (auto first = operations.begin(), next = first; first != operations.end(); first = next) {
    next =
        std::find_if(first, operations.end(), [&](const OperationInfo& one) { return !IsSameOperation(*first, one); });
    if (first->isStatic != isStatic) continue;
    PushPointer(lua, &*first);
    lua_pushinteger(lua, next - first);
    PushPointer(lua, &type);
    lua_pushcclosure(lua, Guarded<CallOperation>, 3);
    lua_setfield(lua, -2, first->name);
  }
}

// Gives the metatable on top a function that finds members in the table below it.
void SetAccess(lua_State* lua, const TypeInfo& type, const char* event, lua_CFunction access) {
  lua_pushvalue(lua, -2);
  PushPointer(lua, &type);
  lua_pushcclosure(lua, access, 2);
  lua_setfield(lua, -2, event);
}

// Pushes what Keep has stored for this pointer.
void PushKept(lua_State* lua, RegistrySlot slot, const void* key) {
  lua_rawgeti(lua, LUA_REGISTRYINDEX, slot);
  PushPointer(lua, key);
  lua_rawget(lua, -2);
  lua_remove(lua, -2);
}

// Stores the value on top of the stack for this pointer, and leaves it on the stack.
void Keep(lua_State* lua, RegistrySlot slot, const void* key) {
  lua_rawgeti(lua, LUA_REGISTRYINDEX, slot);
  PushPointer(lua, key);
  lua_pushvalue(lua, -3);
  lua_rawset(lua, -3);
  lua_pop(lua, 1);
}

void PushMetatable(lua_State* lua, const TypeInfo& type) {
  PushKept(lua, MetatablesSlot, &type);
  if (!lua_isnil(lua, -1)) return;
  lua_pop(lua, 1);
  lua_newtable(lua);
  AddMembers(lua, type, false);
  lua_newtable(lua);
  SetAccess(lua, type, "__index", Guarded<ReadOfObject>);
  SetAccess(lua, type, "__newindex", Guarded<WriteOfObject>);
  lua_pushcfunction(lua, DropObject);
  lua_setfield(lua, -2, "__gc");
  lua_pushcfunction(lua, TellObject);
  lua_setfield(lua, -2, "__tostring");
  lua_pushstring(lua, type.name.c_str());
  lua_setfield(lua, -2, "__metatable");  // what getmetatable answers: scripts can't change the real one
  lua_remove(lua, -2);
  Keep(lua, MetatablesSlot, &type);
}

// Pushes the table at this path below the globals, and makes missing tables.
void PushTable(lua_State* lua, std::string_view path) {
  lua_pushvalue(lua, LUA_GLOBALSINDEX);
  while (!path.empty()) {
    const std::string name(path.substr(0, path.find('.')));
    path.remove_prefix(std::min(path.size(), name.size() + 1));
    lua_pushstring(lua, name.c_str());
    lua_rawget(lua, -2);
    if (!lua_istable(lua, -1)) {
      lua_pop(lua, 1);
      lua_newtable(lua);
      lua_pushstring(lua, name.c_str());
      lua_pushvalue(lua, -2);
      lua_rawset(lua, -4);
    }
    lua_remove(lua, -2);
  }
}

// Turns the table on top, which may hold nested classes already, into the class table of the type.
void FillClass(lua_State* lua, const TypeInfo& type) {
  for (const Enumerator& enumerator : type.enumerators) {
    lua_pushnumber(lua, static_cast<double>(enumerator.value));
    lua_setfield(lua, -2, enumerator.name.c_str());
  }
  if (type.enumerators.empty()) {
    PushPointer(lua, &type);
    lua_pushcclosure(lua, Guarded<NewObject>, 1);
    lua_setfield(lua, -2, "New");
  }
  lua_newtable(lua);
  AddMembers(lua, type, true);
  for (lua_pushnil(lua); lua_next(lua, -2); lua_pop(lua, 1))
    if (lua_isfunction(lua, -1)) {  // copied, so that the class table has it without a metatable call
      lua_pushvalue(lua, -2);
      lua_pushvalue(lua, -2);
      lua_rawset(lua, -6);
    }
  lua_newtable(lua);
  SetAccess(lua, type, "__index", Guarded<ReadOfClass>);
  SetAccess(lua, type, "__newindex", Guarded<WriteOfClass>);
  lua_pushcfunction(lua, CallClass);
  lua_setfield(lua, -2, "__call");
  lua_pushstring(lua, type.name.c_str());
  lua_setfield(lua, -2, "__metatable");
  lua_setmetatable(lua, -3);
  lua_pop(lua, 1);
}

}  // namespace

Member::Member(const FieldInfo& info) : field(info) {}
Member::Member(const PropertyInfo& info) : property(info) {}
Member::Member(const OperationInfo& info) : operation(info) {}

OperationInfo OnInstance(OperationInfo operation) {
  operation.isStatic = false;
  return operation;
}

PropertyInfo Property(const OperationInfo& get, const OperationInfo& set) {
  return {get.name, get.isStatic, get.function, set.function, get.signature, set.signature};
}

TypeInfo::Members MembersOf(std::initializer_list<Member> all) {
  TypeInfo::Members members;
  for (const auto& [field, property, operation] : all) {
    if (field.name) members.fields.push_back(field);
    if (property.name) members.properties.push_back(property);
    if (!operation.name) continue;
    // The forms of one operation must be neighbors.
    auto& operations = members.operations;
    const auto last = std::find_if(operations.rbegin(), operations.rend(),
                                   [&](const OperationInfo& one) { return IsSameOperation(one, operation); });
    operations.insert(last == operations.rend() ? operations.end() : last.base(), operation);
  }
  return members;
}

Arguments::Arguments(lua_State* state, int firstPlace, const Signature& itsSignature)
    : lua(state), first(firstPlace), given(lua_gettop(state) + 1 - firstPlace), signature(&itsSignature) {
  if (signature->count > MostParameters) throw std::logic_error("an operation has too many parameters");
  int place = 0;
  for (int i = 0; i < signature->count; ++i) {
    places[i] = static_cast<int8_t>(place++);
    if (signature->parameters[i]->fits) continue;
    // A function may come with a table in front of it, or with nil for no table.
    const Input::Kind kind = At(places[i]).GetKind();
    const bool isPair = given > signature->count || At(place).GetKind() == Input::Kind::Function;
    if (kind == Input::Kind::Table || (kind == Input::Kind::None && isPair)) ++place;
  }
  places[signature->count] = static_cast<int8_t>(place);
}

StackInput Arguments::At(int place) const {
  return {lua, place < given ? first + place : lua_upvalueindex(200)};  // an upvalue that does not exist reads as nil
}

bool Arguments::Fit() const {
  for (int i = 0; i < signature->count; ++i) {
    StackInput from = At(places[i]);
    const auto fits = signature->parameters[i]->fits;
    if (fits ? !fits(from) : !FunctionFits(i)) return false;
  }
  return places[signature->count] >= given;
}

bool Arguments::FunctionFits(int parameter) const {
  // The last of its one or two arguments. A table and nil also fit; they mean no function.
  const Input::Kind kind = At(places[parameter + 1] - 1).GetKind();
  return kind == Input::Kind::None || kind == Input::Kind::Function;
}

Input& Arguments::Begin(int parameter) {
  if (single) return *single;
  current = places[parameter] + 1;
  return input = At(places[parameter]);
}

bool Arguments::IsLeftOut(int parameter) const {
  return (single ? single->GetKind() : At(places[parameter]).GetKind()) == Input::Kind::None;
}

int64_t Arguments::TakeWhole(int parameter, int bits, bool isSigned) {
  Input& from = Begin(parameter);
  const double limit = std::ldexp(1.0, isSigned ? bits - 1 : bits), lowest = isSigned ? -limit : 0.0;
  const bool isNumber = from.GetKind() == Input::Kind::Number;
  if (single && !(isNumber && fractionOfSingle == PropertyInfo::Fraction::IsCut))
    return ReadInteger(from, static_cast<int64_t>(lowest),
                       limit < 0x1p63 ? static_cast<int64_t>(limit) - 1 : std::numeric_limits<int64_t>::max());
  if (!isNumber) from.Reject("a number");
  const double number = std::trunc(from.Number());
  if (!(number >= lowest && number < limit)) {
    if (single) throw ValueError(fmt::format("the number {} is out of range", from.Number()));
    from.Reject("a number in range");
  }
  End();
  return number < 0x1p63 ? static_cast<int64_t>(number) : static_cast<int64_t>(static_cast<uint64_t>(number));
}

Counted& Arguments::TakeObject(int parameter, const TypeInfo& type) {
  Input& from = Begin(parameter);
  Counted* object = ReadHeldObject(from, type);
  if (!object) from.Reject("a " + type.name);
  End();
  return *object;
}

Arguments::Callback Arguments::TakeFunction(int parameter) {
  Callback callback;
  Input* from = &Begin(parameter);
  if (!single && places[parameter + 1] - places[parameter] > 1) {
    callback.table = from->Script();
    ++current;
    from = &(input = At(places[parameter] + 1));
  }
  if (from->GetKind() != Input::Kind::None) {
    if (from->GetKind() != Input::Kind::Function) from->Reject("a function");
    callback.function = from->Script();
  }
  End();
  return callback;
}

void PropertyInfo::Get(void* self, Output& to) const {
  StackInput none(nullptr, 0);
  Arguments arguments(none, Fraction::IsCut);
  reading->call(getter, self, arguments, to);
}

void PropertyInfo::Set(void* self, Input& from, Fraction fraction) const {
  Arguments arguments(from, fraction);
  StackOutput none(nullptr);
  writing->call(setter, self, arguments, none);
}

std::string JoinNames(std::initializer_list<std::string> names) { return fmt::format("{}", fmt::join(names, ", ")); }

std::string NameOfFunction(std::initializer_list<std::string> parameters, const std::string& result) {
  return "function(" + JoinNames(parameters) + ")" + (result.empty() ? "" : ": " + result);
}

void OpenObjects(lua_State* lua) {
  for (const RegistrySlot slot : {ObjectsSlot, MetatablesSlot, ClassesSlot}) {
    lua_newtable(lua);
    lua_rawseti(lua, LUA_REGISTRYINDEX, slot);
  }
  // The table is weak: an object that no script refers to any more leaves it.
  lua_rawgeti(lua, LUA_REGISTRYINDEX, ObjectsSlot);
  lua_newtable(lua);
  lua_pushliteral(lua, "v");
  lua_setfield(lua, -2, "__mode");
  lua_setmetatable(lua, -2);
  lua_pop(lua, 1);
}

void PushObject(lua_State* lua, Counted& object) {
  PushKept(lua, ObjectsSlot, &object);
  if (!lua_isnil(lua, -1)) return;
  lua_pop(lua, 1);
  if (!object.GetType()) throw std::logic_error("an object that New did not make can't be given to scripts");
  PushMetatable(lua, *object.GetType());
  *static_cast<Counted**>(lua_newuserdata(lua, sizeof(void*))) = &object;
  object.AddHolder();
  lua_insert(lua, -2);
  lua_setmetatable(lua, -2);
  Keep(lua, ObjectsSlot, &object);
}

void ScriptState::Register(const TypeList& types) {
  lua_State* const lua = running;
  lua_checkstack(lua, LUA_MINSTACK);
  for (const TypeInfo* type : types) {
    PushKept(lua, ClassesSlot, type);
    if (lua_isnil(lua, -1)) {
      PushTable(lua, std::string(type->module) + "." + type->name);
      FillClass(lua, *type);
      Keep(lua, ClassesSlot, type);
      lua_pop(lua, 1);
    }
    lua_pop(lua, 1);
  }
}

void ScriptState::RegisterAlias(std::string_view path, const TypeInfo& type) {
  Register({&type});
  const size_t point = path.rfind('.');
  PushTable(running, path.substr(0, point));
  PushKept(running, ClassesSlot, &type);
  lua_setfield(running, -2, std::string(path.substr(point + 1)).c_str());
  lua_pop(running, 1);
}

}  // namespace Mordane::Engine
