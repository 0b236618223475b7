#pragma once
#include <cstdint>
#include <cstring>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "mordane/engine/Value.h"

namespace Mordane::Engine {

// How the values of one C++ type are read and written. One exists for each type of field, not for each record.
struct ValueType {
  void (*read)(Input& from, void* value);
  void (*write)(Output& to, const void* value);
  std::string (*name)();  // as the authors of scripts know it: "number", "{SceneObject}"
  bool isWholeNumber;     // and no enumeration
};

struct FieldInfo {
  const char* name;
  uint32_t offset;
  const ValueType* type;
  const struct TypeInfo* owner = nullptr;  // declares the field; a record may have it from a block of columns
};

// The address of any function or member function. Whoever calls it must know its type.
class FunctionAddress {
 public:
  FunctionAddress() = default;
  template <class F>
  explicit FunctionAddress(F function) {
    static_assert(sizeof(F) <= sizeof(bytes) && std::is_trivially_copyable_v<F>);
    std::memcpy(bytes, &function, sizeof(F));
  }
  template <class F>
  F As() const {
    F function;
    std::memcpy(&function, bytes, sizeof(F));
    return function;
  }

 private:
  alignas(void*) char bytes[2 * sizeof(void*)] = {};
};

// The parameters of C++ functions of one type, and how scripts call them: see ScriptClass.h.
struct Signature;

// Operations of the same name are tried in order; the first one that fits the arguments runs.
struct OperationInfo {
  const char* name = nullptr;
  bool isStatic = false;  // called on the class, not on an object
  FunctionAddress function;
  const Signature* signature = nullptr;
};

// A value that is computed, or that belongs to the class.
struct PropertyInfo {
  const char* name = nullptr;
  bool isStatic = false;
  FunctionAddress getter, setter;
  const Signature* reading = nullptr;  // how to call the getter
  const Signature* writing = nullptr;  // how to call the setter; null if the value can only be read

  bool CanBeSet() const { return writing != nullptr; }
  void Get(void* self, Output& to) const;
  // A fraction for a whole number is cut if a script computed it, and otherwise an error.
  enum class Fraction { IsCut, IsError };
  void Set(void* self, Input& from, Fraction fraction) const;
};

struct Enumerator {
  std::string name;
  int64_t value;
};

// What scripts, config rows, JSON files and tests know about a C++ type. Made by the macros of Describe.h.
struct TypeInfo {
  struct Members {
    std::vector<FieldInfo> fields;
    std::vector<PropertyInfo> properties;
    std::vector<OperationInfo> operations;
  };
  using Maker = Counted* (*)();

  TypeInfo(const char* name, const char* module, const TypeInfo* base, Maker make, Members members);
  // An enumeration, read from its source text: "A = 1, B, C = 1 << 4".
  TypeInfo(const char* name, const char* module, std::string_view enumerators);
  TypeInfo(const TypeInfo&) = delete;

  bool IsA(const TypeInfo& other) const;
  // Finds a field or property of this type or of its bases. Null if there is none.
  const FieldInfo* FindField(std::string_view name) const;
  const PropertyInfo* FindProperty(std::string_view name) const;

  std::string name;      // "LoadComponent.Params" for a nested type
  const char* module;    // the script table that contains the class: "Mordane"
  const TypeInfo* base;  // nearest described base, or null
  Maker make;            // null for plain structs and for classes that only C++ makes
  Members members;       // its own, without those of the bases
  std::vector<Enumerator> enumerators;

 private:
  std::vector<const FieldInfo*> fieldTable;  // hash table of all fields, bases included
};

using TypeList = std::vector<const TypeInfo*>;

// Makes types known by name, to JSON files and to records that scripts give as plain tables. Registering a type again
// does nothing.
void RegisterTypes(const TypeList& types);
// The registered type of this name, or null.
const TypeInfo* FindType(std::string_view name);

// Reads a table into the fields and properties of a record. An unknown field or a wrong value throws a ValueError that
// names it.
void ReadRecord(Input& from, const TypeInfo& type, void* record);
void WriteRecord(Output& to, const TypeInfo& type, const void* record);
// Makes an object for a script or a file. Throws if the type must be made in another way.
Ref<Counted> MakeObject(const TypeInfo& type);
// The record that a script holds, or a new one from a plain table, whose "type" may name a subclass of `type`.
Ref<Counted> ReadObject(Input& from, const TypeInfo& type);
// The object that a script holds. Null for nil and for a destroyed object; throws if it is not of this type.
Counted* ReadHeldObject(Input& from, const TypeInfo& type);
bool HoldsObject(Input& from, const TypeInfo& type);
bool HoldsObjectOrNone(Input& from, const TypeInfo& type);  // a destroyed object counts as none

// Reads a whole number, or a name as its hash: "#run".
int64_t ReadInteger(Input& from, int64_t lowest, int64_t highest);
// An enumerator by number or by name.
int64_t ReadEnumerator(Input& from, const TypeInfo& type);

}  // namespace Mordane::Engine
