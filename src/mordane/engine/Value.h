#pragma once
#include <cstdint>
#include <stdexcept>
#include <string>
#include <string_view>

#include "mordane/engine/FunctionRef.h"
#include "mordane/engine/Ref.h"

namespace Mordane::Engine {

// Thrown for a value that does not fit its place. The message names the place: "table_skill 1001: resultConf.ratio:
// ...".
class ValueError : public std::runtime_error {
 public:
  using std::runtime_error::runtime_error;
  ValueError Under(std::string_view place) const { return ValueError(std::string(place) + ": " + what()); }
};

class ScriptValue;

// One value that a script or a JSON file gives. Every readable type is read from here, whatever the source.
class Input {
 public:
  enum class Kind { None, Bool, Number, Text, Table, Object, Function };
  virtual Kind GetKind() const = 0;
  virtual bool Bool() const = 0;
  virtual double Number() const = 0;
  virtual std::string_view Text() const = 0;           // valid as long as the source
  virtual Counted* Object() const { return nullptr; }  // the object that a script holds; null once it is destroyed
  // The object that a text refers to, as paths do in a template. Null where texts are only texts.
  virtual Counted* Named(const TypeInfo&) const { return nullptr; }
  virtual ScriptValue Script() const;  // the table or function, to be kept
  virtual size_t CountElements() const = 0;
  // The elements of a list in order. A table with named fields has none.
  virtual void ForEachElement(FunctionRef<void(Input&)> use) const = 0;
  virtual void ForEachField(FunctionRef<void(std::string_view name, Input&)> use) const = 0;
  // Passes the named field of a table to `use`. Returns false if there is none.
  virtual bool UseField(const char* name, FunctionRef<void(Input&)> use) const = 0;

  std::string Describe() const;                             // "the text 'x'"
  [[noreturn]] void Reject(std::string_view wanted) const;  // throws "expected a number, not the text 'x'"

 protected:
  ~Input() = default;
};

// Where a value is written: a script's stack or a JSON tree.
class Output {
 public:
  virtual void None() = 0;
  virtual void Bool(bool value) = 0;
  virtual void Number(double value) = 0;
  // The number of something in the table `to`. It is written like other numbers.
  virtual void Reference(int number, const char* /*to*/) { Number(number); }
  virtual void Text(std::string_view value) = 0;
  virtual void Object(Counted& value, const TypeInfo& type) = 0;
  virtual void Script(const ScriptValue& value);
  virtual void List(size_t count, FunctionRef<void(size_t index, Output&)> write) = 0;
  // `write` calls Field for each field.
  virtual void Table(FunctionRef<void()> write) = 0;
  virtual void Field(std::string_view name, FunctionRef<void(Output&)> write) = 0;
  // A field whose name is a number.
  virtual void Entry(int64_t key, FunctionRef<void(Output&)> write) { Field(std::to_string(key), write); }

 protected:
  ~Output() = default;
};

}  // namespace Mordane::Engine
