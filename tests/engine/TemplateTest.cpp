/*
 * Builds trees of scene objects from JSON templates and loads whole scenes, with two small
 * components as probes. One records the names of the objects it wakes on, the other holds
 * references that the template gives as paths and notes whether a lamp was awake before it.
 * Together they show that building comes before waking, that each instance is wired to its own
 * parts and that a failed build leaves nothing behind. The world and the record of names are
 * shared, so the fixture empties them before each test.
 */
#include <ctime>

#include "Common.h"
#include "mordane/engine/objects/Scene.h"
#include "mordane/engine/objects/Template.h"
#include "mordane/engine/objects/World.h"

using namespace Mordane::Engine;

namespace {

constexpr const char* ScriptModule(const void*) { return "Test"; }
using Mordane::Engine::TypeInfoOf;

std::vector<std::string> awoken;

struct Lamp : Component {
  float strength = 1;
  void Awake() override { awoken.push_back(GetSceneObject().GetName()); }
};
DESCRIBE(Lamp, strength)

struct Switch : Component {
  Ref<SceneObject> whole;
  Ref<Lamp> lamp;
  List<Ref<SceneObject>> others;
  bool foundLampAwake = false;
  // Any lamp counts, also one from an earlier instance, because the list is not emptied between
  // two instances.
  void Awake() override { foundLampAwake = !awoken.empty(); }
};
DESCRIBE(Switch, whole, lamp, others)

struct TemplateTest : testing::Test {
  TemplateTest() {
    World::Clear();
    RegisterTypes(Types<Lamp, Switch>());
    awoken.clear();
  }
  ~TemplateTest() override { World::Clear(); }
};

// Paths start at the root of the template, not at the object that holds the component, so the
// switch on the table also writes Room/Table/Lamp. Both "" and "." mean the root itself. A scale
// may be an object with x, y and z as well as a list like the position.
constexpr const char* House = R"({
  "name": "House", "position": [1, 2, 3], "rotation": [0, 90, 0],
  "components": [{"type": "Switch", "whole": "", "lamp": "Room/Table/Lamp", "others": ["Room", "."]}],
  "children": [
    {"name": "Room", "layer": 3, "scale": {"x": 2, "y": 2, "z": 2}, "children": [
      {"name": "Table", "components": [{"type": "Switch", "lamp": "Room/Table/Lamp"}],
       "children": [{"name": "Lamp", "components": [{"type": "Lamp", "strength": 2.5, "enabled": false}]}]}]},
    {"name": "Cellar", "active": false, "components": [{"type": "Lamp"}]}]})";

}  // namespace

TEST_F(TemplateTest, BuildsFillsThenWakesParentsFirst) {
  const auto house = Template::Parse(House, "house.prefab");
  SceneObject& parent = SceneObject::Create("Street");
  for (int i = 0; i < 2; ++i) {  // each instance refers to its own parts
    SceneObject& object = house->Instantiate(&parent);
    const Switch& wired = *object.GetComponent<Switch>();
    Lamp* lamp = object.FindChild("Room/Table/Lamp")->GetComponent<Lamp>();
    EXPECT_EQ(wired.whole, &object);
    EXPECT_EQ(wired.lamp, lamp);
    EXPECT_EQ(wired.others[0], object.FindChild("Room"));
    EXPECT_EQ(wired.others[1], &object);
    EXPECT_EQ(lamp->strength, 2.5f);
    EXPECT_FALSE(lamp->IsEnabled());
    EXPECT_EQ(object.GetPosition(), (Vector3{1, 2, 3}));
    // A turn of 90 degrees about the vertical axis makes forward point right. Sines and cosines
    // round, so the distance is compared with a small tolerance.
    EXPECT_LT(Distance(object.GetForward(), Right), 1e-5f);
    EXPECT_EQ(object.FindChild("Room")->GetLayer(), 3);
    EXPECT_EQ(object.FindChild("Room")->localScale.x, 2);
    // In the first round the switch on the house must wake before the lamp deep below it and so
    // finds none awake. In the second it finds the lamp of the first.
    EXPECT_EQ(wired.foundLampAwake, i > 0);
  }
  // The lamp on each table wakes although its component is disabled, since its object is active.
  // An inactive object holds waking back.
  EXPECT_EQ(awoken, (std::vector<std::string>{"Lamp", "Lamp"}));  // the lamps in the cellars are inactive
}

TEST_F(TemplateTest, MakesAnotherOneOfALivePart) {
  SceneObject& object = Template::Parse(House, "house.prefab")->Instantiate();
  // The template is taken from a part inside the house, so the path to the lamp now has to start
  // at the table. The copy must find its own lamp, not the one it was copied from.
  const SceneObject& table = *object.FindChild("Room/Table");
  SceneObject& copy = table.GetTemplate()->Instantiate(&object);
  EXPECT_EQ(copy.GetComponent<Switch>()->lamp, copy.FindChild("Lamp")->GetComponent<Lamp>());
  EXPECT_NE(copy.FindChild("Lamp"), table.FindChild("Lamp"));
}

// A message leads from the file to the object, then the component, the field and the reason. The
// root has a valid lamp, so the empty list at the end also shows that no part wakes before the
// whole tree is built.
TEST_F(TemplateTest, NamesFileAndCulpritAndLeavesNothing) {
  const struct {
    const char* component;
    const char* error;
  } cases[] = {
      {R"({"type": "Candle"})", "a.prefab: Child: there is no component 'Candle'"},
      {R"({"type": "SceneObject"})", "a.prefab: Child: there is no component 'SceneObject'"},
      {R"({"strength": 1})", "a.prefab: Child: there is no component ''"},
      {R"({"type": "Lamp", "colour": 1})", "a.prefab: Child: Lamp: Lamp has no field 'colour', only strength, enabled"},
      {R"({"type": "Lamp", "strength": "much"})",
       "a.prefab: Child: Lamp: strength: expected a number, not the text 'much'"},
      {R"({"type": "Switch", "whole": "Attic"})",
       "a.prefab: Child: Switch: whole: there is no object 'Attic' in the template"},
      {R"({"type": "Switch", "lamp": "Child"})", "a.prefab: Child: Switch: lamp: 'Child' has no Lamp"},
      {R"({"type": "Switch", "lamp": {"strength": 1}})",
       "a.prefab: Child: Switch: lamp: Lamp is made by AddComponent of a scene object"},
  };
  for (const auto& c : cases) {
    const std::string json = R"({"name": "Root", "components": [{"type": "Lamp"}],
                                 "children": [{"name": "Child", "components": [)" +
                             std::string(c.component) + "]}]}";
    try {
      Template::Parse(json, "a.prefab")->Instantiate();
      ADD_FAILURE() << c.component << " is taken";
    } catch (const ValueError& error) {
      EXPECT_STREQ(error.what(), c.error);
    }
  }
  // A misspelt field is already refused by Parse, before there is anything to instantiate.
  EXPECT_THROW(Template::Parse(R"({"nmae": "Root"})", "a.prefab"), ValueError);
  EXPECT_THROW(Template::Parse(R"({"name": "Root", "children": [null]})", "a.prefab")->Instantiate(), ValueError);
  const auto endless = New<Template>();  // a script can build a template that contains itself
  // The long name makes it costly to repeat at every level. The message must hold it once, and the
  // failure must come within a second of processor time.
  endless->name = std::string(30'000, 'z');
  endless->children = {endless};
  const std::clock_t start = std::clock();
  try {
    endless->Instantiate();
    ADD_FAILURE();
  } catch (const std::invalid_argument& error) {
    EXPECT_EQ(error.what(), "'" + endless->name + "' is nested too deeply");
  }
  EXPECT_LT(std::clock() - start, CLOCKS_PER_SEC);
  // The template holds a reference to itself, so without this it would not be freed.
  endless->children.clear();
  auto shared = New<Template>();  // in 2^40 places
  // Each round wraps the last template in a new one that lists it twice. After 40 rounds 41
  // templates describe more than 2^40 objects, so Instantiate has to give up instead of building
  // them.
  for (int i = 0; i < 40; ++i) {
    const auto inner = std::exchange(shared, New<Template>());
    shared->children = {inner, inner};
  }
  EXPECT_THROW(shared->Instantiate(), ValueError);
  // Checked after all the failures above, so a single object left by any of them would show.
  EXPECT_TRUE(SceneObject::Roots().empty());
  EXPECT_TRUE(awoken.empty());
}

TEST_F(TemplateTest, LoadsScenesInPlaceOfOthersOrBesideThem) {
  SceneObject::Create("Loose");
  SceneObject::Create("Kept").KeepAcrossScenes();
  const auto names = [] {
    std::string all;
    // A space follows every name, also the last, hence the space at the end of the expected texts.
    for (const auto& root : SceneObject::Roots()) all += root->GetName() + " ";
    return all;
  };
  // With false the new scene replaces what was there: Loose goes, while Kept stays because it was
  // marked to. Paths in a scene start with the name of a root, so the wall can refer to a lamp
  // under the ceiling.
  const Ref<Scene> first = &Scene::Load(R"({"name": "first", "roots": [
      {"name": "Wall", "components": [{"type": "Switch", "lamp": "Ceiling/Lamp"}]},
      {"name": "Ceiling", "children": [{"name": "Lamp", "components": [{"type": "Lamp"}]}]}]})",
                                        "first.scene", false);
  EXPECT_EQ(names(), "Kept Wall Ceiling ");
  EXPECT_EQ(SceneObject::Find("Wall")->GetComponent<Switch>()->lamp, SceneObject::FindAny<Lamp>());
  // With true the scene is added beside the first, which stays the active one until Activate is
  // called.
  const Ref<Scene> second = &Scene::Load(R"({"name": "second", "roots": [{"name": "Garden"}]})", "second.scene", true);
  EXPECT_EQ(Scene::GetActive(), first.Get());
  second->Activate();
  // New objects go to the active scene, so the second one now has Garden and Tree as its roots.
  SceneObject::Create("Tree");
  EXPECT_EQ(second->GetRoots().size(), 2u);
  SceneObject::Find("Lamp")->SetParent(nullptr);  // the lamp leaves the ceiling, but stays in its scene
  EXPECT_EQ(second->GetRoots().size(), 2u);
  // Takes Garden and Tree with it. The lamp stays as a root of its own, because it still belongs
  // to the first scene.
  second->Unload();
  EXPECT_EQ(names(), "Kept Wall Ceiling Lamp ");
  EXPECT_FALSE(second);

  // This load would replace the first scene, but it fails on an unknown component, and the old
  // objects must still be there afterwards.
  EXPECT_THROW(Scene::Load(R"({"name": "third", "roots": [{"name": "A", "components": [{"type": "B"}]}]})",
                           "third.scene", false),
               ValueError);
  EXPECT_EQ(names(), "Kept Wall Ceiling Lamp ");
  // A scene without roots is valid and still replaces the others, so only the kept object remains.
  Scene::Load(R"({"name": "fourth"})", "fourth.scene", false);
  EXPECT_FALSE(first);
  EXPECT_EQ(names(), "Kept ");
}
