/*
 * Turns the cloud's JSON text into typed values and back. Reading first builds plain values with
 * ValueOfJson, and a separate call of Decoded then replaces the maps that have a known "__type" by
 * dates, records and so on. Writing runs through Encode, which puts the "__type" maps back. The
 * readers Text, Elements and Entries answer a wrong type with a shared empty object, so lookups
 * can be chained through missing keys.
 */
#include "mordane/sdk/cloud/DovraValue.h"

#include <fmt/chrono.h>

#include <nlohmann/json.hpp>

#include "mordane/engine/files/Encoding.h"
#include "mordane/engine/files/JsonValue.h"
#include "mordane/sdk/cloud/DovraObject.h"

namespace Mordane {

namespace {

// The empty object of each type is made on first use and never deleted, so a reference to it stays
// valid even while the program shuts down.
template <class T>
const T& OrEmpty(const T* found) {
  static const T& empty = *new T();
  return found ? *found : empty;
}

// Goes down through objects and lists. Whatever is no object, list, text, boolean or number, such
// as null, becomes none.
DovraValue ValueOfJson(const Json& json) {
  if (json.is_object()) {
    DovraMap map;
    map.reserve(json.size());
    for (const auto& [key, field] : json.get_ref<const Json::object_t&>()) map.emplace_back(key, ValueOfJson(field));
    return map;
  }
  if (json.is_array()) {
    DovraList list;
    list.reserve(json.size());
    for (const Json& element : json) list.push_back(ValueOfJson(element));
    return list;
  }
  if (json.is_string()) return json.get<std::string>();
  if (json.is_boolean()) return json.get<bool>();
  if (!json.is_number()) return {};
  // An unsigned number above the int64_t range is caught here, because reading it as int64_t would
  // make it negative. A float keeps about seven digits, so 16777217.0 becomes 16777216.
  if (json.is_number_float() || (json.is_number_unsigned() && !std::in_range<int64_t>(json.get<uint64_t>())))
    return json.get<float>();
  const auto number = json.get<int64_t>();
  // 2147483647 still gets 32 bits, 2147483648 gets 64.
  return std::in_range<int32_t>(number) ? DovraValue(static_cast<int32_t>(number)) : DovraValue(number);
}

// Lists and maps recurse, but a record is written with only its class and id, so records that
// refer to each other can't cause an endless descent. An ACL gets no "__type" and would therefore
// come back from Decoded as a plain map.
Json Encode(const DovraValue& value) {
  if (const auto* list = value.As<DovraList>()) {
    Json elements = Json::array();
    for (const DovraValue& element : *list) elements.push_back(Encode(element));
    return elements;
  }
  if (const auto* map = value.As<DovraMap>()) {
    Json fields = Json::object();
    // Appending to the object's underlying sequence keeps the map's order and skips the search for
    // an equal key, so the keys must already be unique.
    for (const auto& [key, field] : *map) fields.get_ref<Json::object_t&>().emplace_back(key, Encode(field));
    return fields;
  }
  if (const auto* access = value.As<DovraACL>()) {
    Json fields = Json::object();
    for (const auto& [who, may] : access->entries) fields[who] = {{"read", may.read}, {"write", may.write}};
    return fields;
  }
  if (const auto* date = value.As<DovraDate>()) return {{"__type", "Date"}, {"iso", date->ToIso()}};
  if (const auto* data = value.As<DovraBytes>()) return {{"__type", "Bytes"}, {"base64", EncodeBase64(data->bytes)}};
  if (const auto* point = value.As<DovraGeoPoint>())
    return {{"__type", "GeoPoint"}, {"latitude", point->latitude}, {"longitude", point->longitude}};
  if (const auto* relation = value.As<DovraRelation>())
    return {{"__type", "Relation"}, {"className", relation->targetClass}};
  if (const auto object = value.Object())
    return {{"__type", "Pointer"}, {"className", object->ClassName}, {"objectId", object->ObjectId}};
  if (value.As<std::string>()) return value.Text();
  if (value.As<bool>()) return value.IsTrue();
  if (value.As<int32_t>() || value.As<int64_t>()) return value.Long();
  return value.IsNone() ? Json() : Json(value.Number());
}

}  // namespace

// Rounding down instead of towards zero keeps the rest between 0 and 999 before 1970, too: -1 ms
// gives the second -1 and the rest 999, so "1969-12-31T23:59:59.999Z".
std::string DovraDate::ToIso() const {
  using namespace std::chrono;
  const auto whole = floor<seconds>(std::chrono::milliseconds(milliseconds));
  return fmt::format("{:%Y-%m-%dT%H:%M:%S}.{:03}Z", fmt::gmtime(whole.count()), milliseconds - whole.count() * 1000);
}

// Reads the fields as UTC, whatever the local time zone. The text must end right after the "Z";
// one with an offset such as "+08:00" gives nothing.
std::optional<DovraDate> DovraDate::FromIso(const std::string& text) {
  std::tm time{};
  const char* rest = strptime(text.c_str(), "%Y-%m-%dT%H:%M:%S", &time);
  if (!rest) return {};
  DovraDate date{int64_t{timegm(&time)} * 1000};
  // Each digit is worth a tenth of the one before: ".25" adds 200 and 50. After three digits the
  // worth is 0, so finer digits are read but add nothing.
  if (*rest == '.')
    for (int worth = 100; *++rest >= '0' && *rest <= '9'; worth /= 10) date.milliseconds += (*rest - '0') * worth;
  if (std::string_view(rest) != "Z") return {};
  return date;
}

// Searches from the front, so the first of several equal keys wins. The pointer is valid only
// until the map grows or is changed.
const DovraValue* DovraMap::Find(std::string_view key) const {
  for (const auto& [name, value] : *this)
    if (name == key) return &value;
  return nullptr;
}

const DovraValue& DovraMap::operator[](std::string_view key) const { return OrEmpty(Find(key)); }

// A replaced value keeps its place in the order. The cast is allowed because Set itself runs on a
// map that may be changed.
void DovraMap::Set(std::string key, DovraValue value) {
  if (const DovraValue* earlier = Find(key))
    *const_cast<DovraValue*>(earlier) = std::move(value);
  else
    emplace_back(std::move(key), std::move(value));
}

DovraValue::DovraValue() = default;
DovraValue::DovraValue(bool flag) : value(flag) {}
DovraValue::DovraValue(int32_t number) : value(number) {}
DovraValue::DovraValue(int64_t number) : value(number) {}
DovraValue::DovraValue(float number) : value(number) {}
DovraValue::DovraValue(double number) : value(number) {}
// Without this overload a literal would become a bool, since C++ prefers that conversion of a
// pointer to making a std::string. The pointer must not be null.
DovraValue::DovraValue(const char* text) : value(std::string(text)) {}
DovraValue::DovraValue(std::string text) : value(std::move(text)) {}
DovraValue::DovraValue(DovraList list) : value(std::move(list)) {}
DovraValue::DovraValue(DovraMap map) : value(std::move(map)) {}
DovraValue::DovraValue(DovraDate date) : value(date) {}
DovraValue::DovraValue(DovraBytes bytes) : value(std::move(bytes)) {}
DovraValue::DovraValue(DovraGeoPoint point) : value(point) {}
DovraValue::DovraValue(DovraRelation relation) : value(std::move(relation)) {}
DovraValue::DovraValue(DovraACL access) : value(std::move(access)) {}
DovraValue::DovraValue(const DovraValue& other) = default;
DovraValue::DovraValue(DovraValue&& other) noexcept = default;
DovraValue::~DovraValue() = default;
// The parameter is a finished copy before the old content goes away, so a value can be assigned
// one of its own elements, as in v = v["a"].
DovraValue& DovraValue::operator=(DovraValue other) noexcept {
  value = std::move(other.value);
  return *this;
}

// Long covers both integer types and gives 0 for everything that is not a number. Integers beyond
// 2^53 may be rounded.
double DovraValue::Number() const {
  if (As<double>()) return *As<double>();
  return As<float>() ? static_cast<double>(*As<float>()) : static_cast<double>(Long());
}

const std::string& DovraValue::Text() const { return OrEmpty(As<std::string>()); }
const DovraList& DovraValue::Elements() const { return OrEmpty(As<DovraList>()); }
const DovraMap& DovraValue::Entries() const { return OrEmpty(As<DovraMap>()); }

// Tells an empty text from a missing one, which Text can't.
std::optional<std::string> DovraValue::TextOrNone() const {
  return As<std::string>() ? std::optional(Text()) : std::nullopt;
}

// Only texts and maps are looked at. A value that already holds a DovraDate has no entries and
// gives nothing; use As for that.
std::optional<DovraDate> DovraValue::Date() const {
  return DovraDate::FromIso(As<std::string>() ? Text() : (*this)["iso"].Text());
}

std::string DovraValue::ToJson() const { return DumpJson(Encode(*this)); }

// Builds a new value and leaves this one unchanged. A map with no "__type", or one not listed
// here, stays a map, and its fields are decoded in turn.
DovraValue DovraValue::Decoded() const {
  if (As<DovraList>()) {
    DovraList list;
    for (const DovraValue& element : Elements()) list.push_back(element.Decoded());
    return list;
  }
  if (!As<DovraMap>()) return *this;
  const DovraMap& map = Entries();
  const std::string& type = map["__type"].Text();
  if (type == "Pointer" || type == "Object") return DovraObject::Decode(map["className"].Text(), map);
  if (type == "File") return DovraObject::Decode("_File", map);
  if (type == "Relation") return DovraRelation{map["className"].Text()};
  if (type == "GeoPoint") return DovraGeoPoint{map["latitude"].Number(), map["longitude"].Number()};
  // A date or Base64 text that can't be read falls through to the end, so the map survives with
  // its "__type" and no data is lost.
  if (type == "Date")
    if (const auto date = Date()) return *date;
  if (type == "Bytes")
    if (auto bytes = DecodeBase64(map["base64"].Text())) return DovraBytes{std::move(*bytes)};
  DovraMap decoded;
  for (const auto& [key, field] : map) decoded.emplace_back(key, field.Decoded());
  return decoded;
}

DovraValue DovraJsonConverter::Read(std::string_view text) { return ValueOfJson(ParseJson(text)); }

}  // namespace Mordane
