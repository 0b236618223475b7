/*
 * Joins described types to JSON text through nlohmann's library. For reading, ReadWith parses the
 * text and hands a JsonInput over the tree to the type's reader, which gets fields and elements as
 * nested inputs. For writing, the type drives a JsonOutput, where each list element and field
 * fills an output of its own that is then moved into its parent. ordered_json keeps the fields in
 * the order of their writing.
 */
#include "engine/Json.h"

#include <nlohmann/json.hpp>

namespace engine {

namespace {

using Json = nlohmann::ordered_json;

// Only refers to its JSON value, which must outlive it. The inputs that callbacks get live on the
// stack for that one call, so a callback must not keep them. Text on a value that is no string
// throws the library's error, which ReadWith turns into a ValueError.
class JsonInput final : public Input {
 public:
  explicit JsonInput(const Json& value) : json(value) {}
  Kind GetKind() const override {
    switch (json.type()) {
      case Json::value_t::boolean: return Kind::Bool;
      case Json::value_t::number_integer:
      case Json::value_t::number_unsigned:
      case Json::value_t::number_float: return Kind::Number;
      case Json::value_t::string: return Kind::Text;
      // Arrays and objects are both a Table. ForEachElement does nothing on an object and
      // ForEachField nothing on an array, so a reader may try either.
      case Json::value_t::array:
      case Json::value_t::object: return Kind::Table;
      default: return Kind::None;
    }
  }
  bool Bool() const override { return json.get<bool>(); }
  double Number() const override { return json.get<double>(); }
  std::string_view Text() const override { return json.get_ref<const std::string&>(); }
  void ForEachElement(FunctionRef<void(Input&)> use) const override {
    if (!json.is_array()) return;
    for (const Json& element : json) {
      JsonInput input(element);
      use(input);
    }
  }
  void ForEachField(FunctionRef<void(std::string_view, Input&)> use) const override {
    if (!json.is_object()) return;
    for (const auto& [name, value] : json.items()) {
      JsonInput input(value);
      use(name, input);
    }
  }
  // A field that holds null still counts as there: `use` runs on an input of Kind::None, and the
  // result is true.
  bool UseField(const char* name, FunctionRef<void(Input&)> use) const override {
    const auto found = json.is_object() ? json.find(name) : json.end();
    if (found == json.end()) return false;
    JsonInput input(*found);
    use(input);
    return true;
  }

 private:
  const Json& json;
};

class JsonOutput final : public Output {
 public:
  Json json;
  void None() override { json = nullptr; }
  void Bool(bool value) override { json = value; }
  void Number(double value) override {
    // 3.0 is written as 3, while 2.5 stays a fraction. The bound keeps the cast within int64_t;
    // infinity fails it, and NaN fails the first test, so neither is cast.
    if (value == std::floor(value) && std::abs(value) < 0x1p63)
      json = static_cast<int64_t>(value);
    else
      json = value;
  }
  void Text(std::string_view value) override { json = value; }
  void Object(Counted& value, const TypeInfo& type) override {
    const TypeInfo& real = value.GetType() ? *value.GetType() : type;
    WriteRecord(*this, real, &value);
    // The name is added only when the object's own type differs from the declared one, as the
    // reader could not tell the subclass otherwise.
    if (&real != &type) json["type"] = real.name;
  }
  void List(size_t count, FunctionRef<void(size_t, Output&)> write) override {
    json = Json::array();
    for (size_t i = 0; i < count; ++i) {
      JsonOutput element;
      write(i, element);
      json.push_back(std::move(element.json));
    }
  }
  void Table(FunctionRef<void()> write) override {
    json = Json::object();
    write();
  }
  void Field(std::string_view name, FunctionRef<void(Output&)> write) override {
    JsonOutput field;
    write(field);
    json[std::string(name)] = std::move(field.json);
  }
};

// Reads a text with `read`; its errors name the file.
template <class F>
auto ReadWith(std::string_view text, const std::string& file, F&& read) {
  try {
    // The tree dies when this function returns, so `read` must copy any text that it wants to
    // keep.
    const Json json = Json::parse(text);
    JsonInput input(json);
    return read(input);
  } catch (const Json::exception& error) {
    throw ValueError(file + ": " + error.what());
  } catch (const ValueError& error) {
    throw error.Under(file);
  }
}

}  // namespace

void ReadJson(std::string_view text, const std::string& file, const ValueType& type, void* value) {
  ReadWith(text, file, [&](Input& input) { type.read(input, value); });
}

Ref<Counted> ReadJsonRecord(std::string_view text, const std::string& file, const TypeInfo& type) {
  return ReadWith(text, file, [&](Input& input) { return ReadObject(input, type); });
}

std::string WriteJson(const ValueType& type, const void* value) {
  JsonOutput output;
  type.write(output, value);
  // Indents by two spaces; text that is not valid UTF-8 makes it throw.
  return output.json.dump(2);
}

}  // namespace engine
