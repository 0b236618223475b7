#include "Common.h"
#include "mordane/engine/files/Json.h"
#include "mordane/engine/script/ScriptClass.h"

using namespace Mordane::Engine;

namespace {

constexpr const char* ScriptModule(const void*) { return "Test"; }
using Mordane::Engine::TypeInfoOf;

DESCRIBE_ENUM(Element, int32_t, None, Fire = 4, Ice, Storm = 1 << 6)

struct Point {
  float x = 0, y = 0;
};
DESCRIBE(Point, x, y)

struct Effect : Counted {
  int id = 0;
};
DESCRIBE(Effect, id)

struct Damage : Effect {
  int64_t mask = 0;
  int8_t small = 0;
  Element element = Element::None;
  List<int> ratios;
  Point point;
};
DESCRIBE(Damage, mask, small, element, ratios, point)

struct DamageWithTwoMasks : Damage {
  int mask = 0;
};
DESCRIBE(DamageWithTwoMasks, mask)

struct Shot : Effect {
  int type = 0;  // a column of its own, although "type" names the class of a record
};
DESCRIBE(Shot, type)

struct Skill : Counted {
  std::string name;
  std::vector<Ref<Effect>> effects;
  std::map<int, int> attributes;
};
DESCRIBE(Skill, name, effects, attributes)

}  // namespace

TEST(Describe, ReadsARecordWithSubclassesFromJson) {
  RegisterTypes(Types<Effect, Damage>());
  const auto skill = FromJson<Ref<Skill>>(R"({
    "name": "cut", "attributes": {"7": 70},
    "effects": [{"id": "#run"}, {"type": "Damage", "id": 2, "mask": 1152921504606846976, "element": "Ice",
                            "ratios": [], "point": [1.5, 2]}]})",
                                          "cut.json");
  ASSERT_EQ(skill->effects.size(), 2u);
  const auto& damage = dynamic_cast<Damage&>(*skill->effects[1]);
  EXPECT_EQ(damage.id, 2);
  EXPECT_EQ(skill->effects[0]->id, 718098122);  // files contain such hashes, so the hash function must never change
  EXPECT_EQ(damage.mask, int64_t{1} << 60);
  EXPECT_EQ(damage.element, Element::Ice);
  EXPECT_FALSE(damage.ratios.IsAbsent());
  EXPECT_TRUE(Damage().ratios.IsAbsent());
  EXPECT_EQ(damage.point.x, 1.5f);
  EXPECT_EQ(skill->attributes.at(7), 70);
  EXPECT_EQ(TypeOf<Damage>().base, &TypeOf<Effect>());
  EXPECT_EQ(TypeOf<Element>().enumerators.back().value, 64);

  const auto copy = FromJson<Ref<Skill>>(ToJson(skill), "copy");
  EXPECT_EQ(ToJson(copy), ToJson(skill));

  const auto shot = New<Shot>();
  shot->type = 7;
  EXPECT_EQ(FromJson<Ref<Shot>>(ToJson(Ref<Effect>(shot)), "shot")->type, 7);
}

// A row would fill only one of them.
TEST(Describe, RefusesARecordWithTwoFieldsOfTheSameName) {
  EXPECT_THROW(TypeOf<DamageWithTwoMasks>(), std::logic_error);
}

TEST(Describe, ErrorsNameFileRecordAndField) {
  RegisterTypes(Types<Effect, Damage>());
  const std::pair<const char*, const char*> cases[] = {
      {R"({"nme": "x"})", "cut.json: Skill has no field 'nme', only name, effects, attributes"},
      {R"({"name": 5})", "cut.json: name: expected a text, not the number 5"},
      {R"({"effects": [{"type": "Damage", "small": 128}]})",
       "cut.json: effects: [1]: small: the number 128 is out of range"},
      {R"({"effects": [{"id": 1.5}]})", "cut.json: effects: [1]: id: expected a whole number, not the number 1.5"},
      {R"({"effects": [{"type": "Damage", "element": 4294967300}]})",
       "cut.json: effects: [1]: element: the number 4294967300 is out of range"},
      {R"({"effects": [{"type": "Damage", "point": [1, 1e300]}]})",
       "cut.json: effects: [1]: point: y: expected a number in range, not the number 1e+300"},
      {R"({"effects": {"id": 1}})", "cut.json: effects: expected a list, not a table with the field 'id'"},
      {R"({"attributes": {"7": "x"}})", "cut.json: attributes: 7: expected a whole number, not the text 'x'"},
      {R"({"attributes": {"4294967303": 1}})",
       "cut.json: attributes: 4294967303: the number 4294967303 is out of range"},
      {R"({"effects": [{"type": "Spell"}]})", "cut.json: effects: [1]: there is no type 'Spell'"},
  };
  for (const auto& [text, message] : cases) {
    try {
      FromJson<Ref<Skill>>(text, "cut.json");
      ADD_FAILURE() << text;
    } catch (const ValueError& error) {
      EXPECT_STREQ(error.what(), message);
    }
  }
  EXPECT_THROW(FromJson<Ref<Skill>>("{", "cut.json"), ValueError);
  EXPECT_THROW(FromJson<Ref<Skill>>(std::string(100'000, '['), "cut.json"), ValueError);  // too deep for any stack
}
