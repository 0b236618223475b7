#include <bit>
#include <charconv>
#include <cstring>

#include "mordane/engine/script/ScriptBinding.h"

// The module "protobuf.c": single fields of protocol buffers, from which scripts build and read messages.
//   pb.varint(field, number)   pb.fixed32(field, number)   pb.fixed64(field, number)
//   pb.float(field, number)    pb.double(field, number)    pb.bytes(field, text)      each returns the encoded field
//   for field, value, wire in pb.fields(buffer) do         numbers for wire type 0, texts for 1, 2 and 5
//   pb.number(kind, text)      the number in the 4 or 8 bytes of a field; kind is "fixed32", "fixed64", "float" or
//   "double"
// A number of the scripts is exact only below 2^53. Larger whole numbers are texts, both as arguments and as results:
// pb.varint(1, "9223372036854775807").
namespace Mordane::Engine {

namespace {

enum WireType { Varint = 0, Fixed64 = 1, Bytes = 2, Fixed32 = 5 };

void AddVarint(std::string& to, uint64_t number) {
  for (; number >= 0x80; number >>= 7) to += static_cast<char>(number | 0x80);
  to += static_cast<char>(number);
}

template <class T>
void AddRaw(std::string& to, T value) {
  static_assert(std::endian::native == std::endian::little);
  to.append(reinterpret_cast<const char*>(&value), sizeof(value));
}

int Push(lua_State* lua, std::string_view text) {
  lua_pushlstring(lua, text.data(), text.size());
  return 1;
}

constexpr double FirstInexact = 0x1p53;

uint64_t WholeAt(lua_State* lua, int place) {
  if (lua_type(lua, place) == LUA_TSTRING) {
    const std::string_view text = lua_tostring(lua, place);
    const auto parse = [&](auto whole) -> std::optional<uint64_t> {
      const auto [end, error] = std::from_chars(text.begin(), text.end(), whole);
      return error == std::errc() && end == text.end() ? std::optional(static_cast<uint64_t>(whole)) : std::nullopt;
    };
    if (const auto whole = text.starts_with('-') ? parse(int64_t{}) : parse(uint64_t{})) return *whole;
  }
  const double number = luaL_checknumber(lua, place);
  if (number != std::floor(number)) throw ValueError("expected a whole number");
  if (std::abs(number) >= FirstInexact) throw ValueError("a number from 2^53 on is not exact: give it as a text");
  return static_cast<uint64_t>(static_cast<int64_t>(number));
}

void PushWhole(lua_State* lua, int64_t whole) {
  const auto number = static_cast<double>(whole);
  std::abs(number) < FirstInexact ? lua_pushnumber(lua, number) : void(Push(lua, std::to_string(whole)));
}

std::string Key(lua_State* lua, WireType wire) {
  const uint64_t field = WholeAt(lua, 1);
  if (field < 1 || field >= 1u << 29) throw ValueError("the number of a field is out of range");
  std::string key;
  AddVarint(key, field << 3 | wire);
  return key;
}

int EncodeVarint(lua_State* lua) {
  std::string text = Key(lua, Varint);
  AddVarint(text, WholeAt(lua, 2));
  return Push(lua, text);
}

template <class T>
int EncodeRaw(lua_State* lua) {
  std::string text = Key(lua, sizeof(T) == 4 ? Fixed32 : Fixed64);
  if constexpr (std::is_integral_v<T>) {
    const auto whole = static_cast<int64_t>(WholeAt(lua, 2));
    if (sizeof(T) == 4 && (whole < INT32_MIN || whole > UINT32_MAX))
      throw ValueError("the number needs more than 4 bytes");
    AddRaw(text, static_cast<T>(whole));
  } else {
    AddRaw(text, static_cast<T>(luaL_checknumber(lua, 2)));
  }
  return Push(lua, text);
}

int EncodeBytes(lua_State* lua) {
  std::string text = Key(lua, Bytes);
  size_t length = 0;
  const char* bytes = luaL_checklstring(lua, 2, &length);
  AddVarint(text, length);
  text.append(bytes, length);
  return Push(lua, text);
}

// What is left of a buffer while its fields are read.
struct Reader {
  std::string_view rest;

  std::string_view Take(uint64_t length) {
    if (length > rest.size()) throw ValueError("the buffer ends inside a field");
    const std::string_view taken = rest.substr(0, length);
    rest.remove_prefix(length);
    return taken;
  }
  uint64_t TakeVarint() {
    uint64_t number = 0;
    for (int shift = 0; shift < 64; shift += 7) {
      const auto byte = static_cast<uint8_t>(Take(1)[0]);
      number |= static_cast<uint64_t>(byte & 0x7f) << shift;
      if (byte < 0x80) return number;
    }
    throw ValueError("a number of the buffer is too long");
  }
};

// Upvalues: the buffer, and the offset of the next field.
int NextField(lua_State* lua) {
  size_t length = 0;
  const char* buffer = lua_tolstring(lua, lua_upvalueindex(1), &length);
  Reader reader{std::string_view(buffer, length).substr(static_cast<size_t>(lua_tointeger(lua, lua_upvalueindex(2))))};
  if (reader.rest.empty()) return 0;
  const uint64_t key = reader.TakeVarint();
  lua_pushnumber(lua, static_cast<double>(key >> 3));
  switch (key & 7) {
    case Varint: PushWhole(lua, static_cast<int64_t>(reader.TakeVarint())); break;
    case Fixed64: Push(lua, reader.Take(8)); break;
    case Bytes: Push(lua, reader.Take(reader.TakeVarint())); break;
    case Fixed32: Push(lua, reader.Take(4)); break;
    default: throw ValueError("the buffer has a field of unknown kind");
  }
  lua_pushinteger(lua, key & 7);
  lua_pushinteger(lua, static_cast<lua_Integer>(length - reader.rest.size()));
  lua_replace(lua, lua_upvalueindex(2));
  return 3;
}

int Fields(lua_State* lua) {
  luaL_checkstring(lua, 1);
  lua_settop(lua, 1);
  lua_pushinteger(lua, 0);
  lua_pushcclosure(lua, Guarded<NextField>, 2);
  return 1;
}

template <class T>
T NumberIn(std::string_view bytes) {
  T value;
  if (bytes.size() != sizeof(value)) throw ValueError(fmt::format("expected {} bytes", sizeof(value)));
  std::memcpy(&value, bytes.data(), sizeof(value));
  return value;
}

int ToNumber(lua_State* lua) {
  const std::string_view kind = luaL_checkstring(lua, 1);
  size_t length = 0;
  const char* data = luaL_checklstring(lua, 2, &length);
  const std::string_view bytes(data, length);
  if (kind == "fixed32")
    lua_pushnumber(lua, NumberIn<uint32_t>(bytes));
  else if (kind == "fixed64")
    PushWhole(lua, NumberIn<int64_t>(bytes));
  else if (kind == "float")
    lua_pushnumber(lua, static_cast<double>(NumberIn<float>(bytes)));
  else if (kind == "double")
    lua_pushnumber(lua, NumberIn<double>(bytes));
  else
    throw ValueError("there is no kind '" + std::string(kind) + "'");
  return 1;
}

}  // namespace

int OpenProtobuf(lua_State* lua) {
  constexpr luaL_Reg functions[] = {
      {"varint", Guarded<EncodeVarint>},
      {"fixed32", Guarded<EncodeRaw<uint32_t>>},
      {"fixed64", Guarded<EncodeRaw<uint64_t>>},
      {"float", Guarded<EncodeRaw<float>>},
      {"double", Guarded<EncodeRaw<double>>},
      {"bytes", Guarded<EncodeBytes>},
      {"fields", Guarded<Fields>},
      {"number", Guarded<ToNumber>},
  };
  lua_newtable(lua);
  for (const auto& [name, function] : functions) {
    lua_pushcfunction(lua, function);
    lua_setfield(lua, -2, name);
  }
  return 1;
}

}  // namespace Mordane::Engine
