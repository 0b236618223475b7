#include "mordane/engine/files/Json.h"

#include <nlohmann/json.hpp>

#include "mordane/engine/files/JsonValue.h"

namespace Mordane::Engine {

struct JsonText {
  std::string file;
  Json root;
};

namespace {

class JsonInput final : public Input {
 public:
  // The text that contains this value, and what finds the objects that it names; null if texts name no objects.
  struct Source {
    std::shared_ptr<const JsonText> text;
    const JsonPart::Finder* find = nullptr;
  };
  JsonInput(const Json& value, const Source& from) : json(value), source(from) {}
  Kind GetKind() const override {
    switch (json.type()) {
      case Json::value_t::boolean: return Kind::Bool;
      case Json::value_t::number_integer:
      case Json::value_t::number_unsigned:
      case Json::value_t::number_float: return Kind::Number;
      case Json::value_t::string: return Kind::Text;
      case Json::value_t::array:
      case Json::value_t::object: return Kind::Table;
      default: return Kind::None;
    }
  }
  bool Bool() const override { return json.get<bool>(); }
  double Number() const override { return json.get<double>(); }
  std::string_view Text() const override { return json.get_ref<const std::string&>(); }
  Counted* Named(const TypeInfo& type) const override { return source.find ? (*source.find)(Text(), type) : nullptr; }
  size_t CountElements() const override { return json.is_array() ? json.size() : 0; }
  void ForEachElement(FunctionRef<void(Input&)> use) const override {
    if (!json.is_array()) return;
    for (const Json& element : json) {
      JsonInput input(element, source);
      use(input);
    }
  }
  void ForEachField(FunctionRef<void(std::string_view, Input&)> use) const override {
    if (!json.is_object()) return;
    for (const auto& [name, value] : json.items()) {
      JsonInput input(value, source);
      use(name, input);
    }
  }
  bool UseField(const char* name, FunctionRef<void(Input&)> use) const override {
    const auto found = json.is_object() ? json.find(name) : json.end();
    if (found == json.end()) return false;
    JsonInput input(*found, source);
    use(input);
    return true;
  }

  const Json& json;
  const Source& source;
};

class JsonOutput final : public Output {
 public:
  Json json;
  void None() override { json = nullptr; }
  void Bool(bool value) override { json = value; }
  void Number(double value) override {
    if (value == std::floor(value) && std::abs(value) < 0x1p63)
      json = static_cast<int64_t>(value);
    else
      json = value;
  }
  void Text(std::string_view value) override { json = value; }
  void Object(Counted& value, const TypeInfo& type) override {
    const TypeInfo& real = value.GetType() ? *value.GetType() : type;
    WriteRecord(*this, real, &value);
    if (&real != &type && !real.FindField("type")) json["type"] = real.name;  // a column of this name stays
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

void Write(Output& to, const Json& json) {
  if (json.is_boolean()) return to.Bool(json.get<bool>());
  if (json.is_number()) return to.Number(json.get<double>());
  if (json.is_string()) return to.Text(json.get_ref<const std::string&>());
  if (json.is_array()) return to.List(json.size(), [&](size_t index, Output& element) { Write(element, json[index]); });
  if (!json.is_object()) return to.None();
  to.Table([&] {
    for (const auto& [name, value] : json.items()) to.Field(name, [&](Output& field) { Write(field, value); });
  });
}

// Calls `read`, and puts the file's name in front of its errors.
template <class F>
auto ReadFrom(const std::string& file, F&& read) {
  try {
    return read();
  } catch (const ValueError& error) {
    throw error.Under(file);
  }
}

template <class F>
auto ReadText(std::string_view text, const std::string& file, F&& read) {
  return ReadFrom(file, [&] {
    const JsonInput::Source source{std::make_shared<const JsonText>(file, ParseJsonOrThrow(text)), nullptr};
    JsonInput input(source.text->root, source);
    return read(input);
  });
}

}  // namespace

void JsonPart::Read(FunctionRef<void(Input&)> use, const Finder* find) const {
  ReadFrom(text->file, [&] {
    const JsonInput::Source source{text, find};
    JsonInput input(*static_cast<const Json*>(part), source);
    use(input);
  });
}

void ValueOf<JsonPart>::Read(Input& from, JsonPart& value) {
  const auto* json = dynamic_cast<const JsonInput*>(&from);
  if (!json) from.Reject("a value from a JSON file");
  value.text = json->source.text;
  value.part = &json->json;
}

void ValueOf<JsonPart>::Write(Output& to, const JsonPart& value) {
  value.part ? Engine::Write(to, *static_cast<const Json*>(value.part)) : to.None();
}

void ReadJson(std::string_view text, const std::string& file, const ValueType& type, void* value) {
  ReadText(text, file, [&](Input& input) { type.read(input, value); });
}

Ref<Counted> ReadJsonRecord(std::string_view text, const std::string& file, const TypeInfo& type) {
  return ReadText(text, file, [&](Input& input) { return ReadObject(input, type); });
}

std::string WriteJson(const ValueType& type, const void* value) {
  JsonOutput output;
  type.write(output, value);
  return output.json.dump(2, ' ', false, Json::error_handler_t::replace);
}

}  // namespace Mordane::Engine
