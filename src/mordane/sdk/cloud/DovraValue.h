#pragma once
#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace Mordane {

class DovraObject;
class DovraValue;

struct DovraDate {
  int64_t milliseconds = 0;  // since 1970, UTC

  std::string ToIso() const;  // "2023-11-14T22:13:20.000Z"
  static std::optional<DovraDate> FromIso(const std::string& text);
  bool operator==(const DovraDate&) const = default;
};
struct DovraBytes {
  std::string bytes;
};
struct DovraGeoPoint {
  double latitude = 0, longitude = 0;
};
// A field that stands for many records of one class.
struct DovraRelation {
  std::string targetClass;
  // The record and the field that contain it, set by DovraObject::Get.
  std::string parentClass = {}, parentId = {}, key = {};
};
// Who may read and write a record: by user id, "*" for everybody, or "role:" and the name of a role.
struct DovraACL {
  struct Access {
    bool read = false, write = false;
  };
  std::map<std::string, Access> entries;
};

using DovraList = std::vector<DovraValue>;

// Keeps the order of its keys.
struct DovraMap : std::vector<std::pair<std::string, DovraValue>> {
  using vector::vector;
  const DovraValue* Find(std::string_view key) const;
  const DovraValue& operator[](std::string_view key) const;  // none for a missing key
  void Set(std::string key, DovraValue value);               // replaces an earlier value, or appends
};

// A value that is sent to the cloud back end or received from it: JSON, or a type that is written as a JSON object with
// a "__type". Reading a value as another type than its own gives none, empty or 0, so replies are read without checks.
class DovraValue {
 public:
  DovraValue();
  DovraValue(bool flag);
  DovraValue(int32_t number);
  DovraValue(int64_t number);
  DovraValue(float number);
  DovraValue(double number);
  DovraValue(const char* text);
  DovraValue(std::string text);
  DovraValue(DovraList list);
  DovraValue(DovraMap map);
  DovraValue(DovraDate date);
  DovraValue(DovraBytes bytes);
  DovraValue(DovraGeoPoint point);
  DovraValue(DovraRelation relation);
  DovraValue(DovraACL access);
  template <class T>
  DovraValue(std::shared_ptr<T> object) : DovraValue() {
    if (object) value = std::shared_ptr<DovraObject>(std::move(object));
  }
  DovraValue(const DovraValue& other);
  DovraValue(DovraValue&& other) noexcept;
  DovraValue& operator=(DovraValue other) noexcept;
  ~DovraValue();

  template <class T>
  const T* As() const {
    return std::get_if<T>(&value);
  }
  bool IsNone() const { return As<std::monostate>(); }
  bool IsTrue() const { return As<bool>() && *As<bool>(); }
  int32_t Int() const { return As<int32_t>() ? *As<int32_t>() : 0; }
  int64_t Long() const { return As<int64_t>() ? *As<int64_t>() : Int(); }
  double Number() const;  // of any number type
  const std::string& Text() const;
  std::optional<std::string> TextOrNone() const;
  std::optional<DovraDate> Date() const;  // from an ISO text, or a map with one
  const DovraList& Elements() const;
  const DovraMap& Entries() const;
  const DovraValue& operator[](std::string_view key) const { return Entries()[key]; }
  template <class T = DovraObject>
  std::shared_ptr<T> Object() const {
    const auto* object = As<std::shared_ptr<DovraObject>>();
    return object ? std::dynamic_pointer_cast<T>(*object) : nullptr;
  }

  // Compact UTF-8; a record is written as a reference.
  std::string ToJson() const;
  // Returns the value with its maps that have a "__type" turned into dates, records and so on.
  DovraValue Decoded() const;

 private:
  std::variant<std::monostate, bool, int32_t, int64_t, float, double, std::string, DovraList, DovraMap, DovraDate,
               DovraBytes, DovraGeoPoint, DovraRelation, DovraACL, std::shared_ptr<DovraObject>>
      value;
};

struct DovraJsonConverter {
  // Integers get 32 bits if they fit, else 64. All other numbers become floats. Returns none if the text is not JSON.
  static DovraValue Read(std::string_view text);
};

}  // namespace Mordane
