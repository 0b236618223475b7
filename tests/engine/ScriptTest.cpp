/*
 * Exercises the bridge between C++ objects and Lua scripts in both directions. The small classes
 * at the top are exposed to scripts, and each test gets a fresh script state whose modules come
 * from an in-memory map of texts. Most checks go through one helper that compiles a piece of Lua,
 * runs it and returns its text or the first line of its error, so a case is just a pair of
 * strings. The others call script functions from C++ to check how long references live, what state
 * an error leaves behind and what the limits on memory and libraries do.
 */
#include <lua.hpp>

#include "Common.h"
#include "mordane/engine/script/ScriptClass.h"
#include "mordane/engine/script/ScriptState.h"

using namespace Mordane::Engine;

namespace ScriptTest {

// The const void* parameter accepts a pointer to any object type, so this one function answers for
// the types described in this namespace. Scripts find them under this name, as in
// Test.Fight.Fighter.
constexpr const char* ScriptModule(const void*) { return "Test.Fight"; }
using Mordane::Engine::TypeInfoOf;

// The gap in the values matters to the tests: None is 0, Green 3 and Red 4. A count stored under
// the plain key 3 is therefore found again with Camp.Green, and the text 'Red' reads back as 4.
DESCRIBE_ENUM(Camp, int32_t, None, Green = 3, Red)

struct Effect : Counted {
  int id = 0;
  List<int> ratios;
};
DESCRIBE(Effect, id, ratios)

struct Wound : Effect {
  // Narrow on purpose in its range: -128 to 127 fit, so a script that writes 200 gets an error
  // instead of a wrapped number.
  int8_t small = 0;
  // A script number is a double, which holds 2^60 exactly because it is a power of two, so this
  // field can be written and read back without loss.
  int64_t mask = 0;
  Camp camp = Camp::None;
};
DESCRIBE(Wound, small, mask, camp)

struct Place {
  float x = 0, y = 0;
};
DESCRIBE(Place, x, y)

class Fighter : public Counted {
 public:
  // Not zero, so that a real fighter can be told from a null one: the pointer form of Cast logs
  // "at 7;" for the first and "at 0;" for the second.
  int id = 7;
  std::string log;
  Ref<Fighter> target;
  std::vector<Ref<Effect>> effects;
  std::map<Camp, int> counts;
  ScriptValue handler;

  // The pair of Get and Set makes Position a property that scripts can read and write. Title has a
  // getter alone, so writing to it is an error.
  const Place& GetPosition() const { return position; }
  void SetPosition(const Place& to) { position = to; }
  std::string GetTitle() const { return "fighter " + std::to_string(id); }
  static int GetCount() { return count; }
  static void SetCount(int to) { count = to; }

  // The comma operator appends to the log first and then yields true. The three forms of Cast
  // write different words, so the log shows which one a script call has chosen.
  bool Cast(int skill, bool isForced) { return log += fmt::format("skill {} {};", skill, isForced), true; }
  bool Cast(const std::string& name) { return log += "name " + name + ";", true; }
  bool Cast(Fighter* at) { return log += fmt::format("at {};", at ? at->id : 0), true; }
  // Takes a reference, so a script must pass a live Fighter here, while the pointer form of Cast
  // also accepts nil.
  void Follow(Fighter& leader) { target = &leader; }
  int Half(int8_t value) const { return value / 2; }
  // An argument the script leaves out arrives as an empty optional: Sum(1) gives 1 + 100 = 101,
  // and Sum(1, 2.5) gives 3 because the fraction is dropped.
  int Sum(int a, std::optional<int> b) { return a + b.value_or(100); }
  // An empty function stands for nil from the script and leaves the log as it was. Otherwise the
  // script receives the number and this same fighter, not a copy, so it can read who.id.
  void Ask(const std::function<int(int, Fighter&)>& question, int value) {
    if (question) log += std::to_string(question(value, *this));
  }
  // A standard exception thrown in a method reaches the script as an error with the method's name
  // in front: "Fighter:Fail: no skill".
  void Fail() { throw std::runtime_error("no skill"); }
  void CallBack() { handler.Call(); }
  // The fighter counts as destroyed from here on, and a Ref to it tests false, although its memory
  // stays as long as something still refers to it.
  void End() { MarkDestroyed(); }
  static Ref<Fighter> Create(int id) {
    auto fighter = New<Fighter>();
    fighter->id = id;
    return fighter;
  }

 private:
  Place position;
  // One static number serves the whole family, so Hero.Count = Fighter.Count + 1 changes what
  // Fighter.Count returns next.
  static inline int count = 0;
};
// Cast is listed once for each of its forms, and a call picks the form that its arguments fit. The
// tuple returned by Both arrives in the script as two separate results. Chase follows target
// without a check, and with no target the script gets an error about a missing object.
DESCRIBE_CLASS(Fighter)
SCRIPT_CLASS(Fighter, FIELD(id), FIELD(log), FIELD(target), FIELD(effects), FIELD(counts), FIELD(handler),
             PROPERTY(Position), READ_ONLY(Title), PROPERTY(Count), OVERLOAD(Cast, bool(int, bool)), OPERATION(Follow),
             OVERLOAD(Cast, bool(const std::string&)), OVERLOAD(Cast, bool(Fighter*)), OPERATION(Half), OPERATION(Sum),
             OPERATION(Ask), OPERATION(Fail), OPERATION(CallBack), OPERATION(End), OPERATION(Create),
             FUNCTION("Both", [](Fighter& self) { return std::tuple(self.id, self.log); }),
             FUNCTION("Chase", [](Fighter& self) { return self.target->id; }))

class Hero : public Fighter {};
// Hero inherits the members of Fighter for scripts too, but its own Fail takes the place of the
// inherited one: Hero():Fail() returns 1 where Fighter():Fail() raises an error.
DESCRIBE_CLASS(Hero)
SCRIPT_CLASS(Hero, FUNCTION("Fail", [](Hero&) { return 1; }))

class Script : public testing::Test {
 protected:
  // Declared before the state, whose loader reads it, so it is built first and outlives it. The
  // transparent std::less<> lets find take a string_view without building a string.
  std::map<std::string, std::string, std::less<>> files;
  // The loader looks a name up at the moment a script asks for it, so a test can add files after
  // the state exists. An empty optional means that there is no such script.
  std::unique_ptr<ScriptState> state = std::make_unique<ScriptState>([this](std::string_view name) {
    const auto found = files.find(name);
    return found == files.end() ? std::nullopt : std::optional(found->second);
  });

  void SetUp() override {
    RegisterTypes(Types<Wound>());
    state->Register(Types<Camp, Effect, Wound, Fighter, Hero>());
    // Gives the classes short global names, so that the cases below can write Fighter() instead of
    // Test.Fight.Fighter().
    state->RunText(
        "Fighter, Hero, Wound, Camp = Test.Fight.Fighter, Test.Fight.Hero, Test.Fight.Wound, Test.Fight.Camp", "names");
  }
  void TearDown() override {
    // Closing the state first gives up the references that scripts still hold. Only then can
    // EmptyBin clear away the objects that nothing else refers to.
    state.reset();
    Counted::EmptyBin();
  }
  // Runs `body` as a function. Returns its result as text, or the first line of its error.
  std::string Eval(const std::string& body) {
    try {
      // The body starts on the same line as the function header, so its first line is reported as
      // eval:1 and a body with a line break continues at eval:2.
      state->RunText("function eval() " + body + "\nend", "eval");
      // The result must be text, which is why the cases join numbers with .. or wrap them in
      // tostring.
      return CallScript<std::string>("eval");
    } catch (const ScriptError& error) {
      // The error text goes on with a stack traceback after the first line break. Without a line
      // break find returns npos, and substr keeps the whole text.
      return std::string(error.what()).substr(0, std::string_view(error.what()).find('\n'));
    }
  }
};

// Results are joined into one string, so read them piece by piece: "142" is the mask 2^60 / 2^60 =
// 1, then the camp Red = 4, then 2 effects. In the Cast case 3.9 becomes 3 for the integer form,
// 'cut' takes the text form, and a fighter and nil both take the pointer form.
TEST_F(Script, ReadsAndWritesMembersAndChoosesForms) {
  // A function parameter takes either one function, or an object followed by a function that gets
  // it as self. The first call of Ask adds 1 + 7 = 8 and the second 10 + 1 = 11, hence "811". With
  // nil as the object the function is called without self, and with nil for both nothing is
  // called. A list that fails halfway keeps the elements read before the failure, so {Wound(), 5}
  // leaves one effect.
  const std::pair<const char*, const char*> cases[] = {
      {"local f = Fighter() f.id = 9 f.Position = {1.5, 2} return f.id .. f.Title .. f.Position.y", "9fighter 92"},
      {"local f = Hero() f.counts = {[3] = 5} return f.counts[Camp.Green] .. f.counts[3]", "55"},
      {"local f = Fighter() f.effects = {Wound{id = 1, mask = 2^60}, {type = 'Wound', id = 2, camp = 'Red'}} "
       "return f.effects[1].mask / 2^60 .. f.effects[2].camp .. #f.effects",
       "142"},
      {"local f = Hero() f:Cast(3.9, true) f:Cast('cut') f:Cast(f) f:Cast(nil) return f.log",
       "skill 3 true;name cut;at 7;at 0;"},
      {"return Fighter():Sum(1, 2.5) .. Fighter():Sum(1)", "3101"},
      {"return select('#', Fighter():Both()) .. Fighter.Create(4).id", "24"},
      {"Fighter.Count = 5 Hero.Count = Fighter.Count + 1 return tostring(Fighter.Count)", "6"},
      {"return tostring(Hero():Fail())", "1"},
      {"local f = Fighter() f:Ask(function(n, who) return n + who.id end, 1) "
       "f:Ask({add = 10, id = 1}, function(self, n) return self.add + n end, 1) return f.log",
       "811"},
      {"local f = Fighter() f:Ask(nil, function(n, who) return n + who.id end, 1) f:Ask(nil, nil, 1) return f.log",
       "8"},
      {"local f = Fighter() pcall(function() f.effects = {Wound(), 5} end) return tostring(#f.effects)", "1"},
      {"local d = Wound() local was = d.ratios d.ratios = {} return tostring(was) .. #d.ratios", "nil0"},
      {"local f = Fighter() f.handler = function() f.id = 80 end f:CallBack() return tostring(f.id)", "80"},
  };
  for (const auto& [body, result] : cases) EXPECT_EQ(Eval(body), result) << body;
}

// A message runs from the outside in: script line, class and member, then the place within the
// value, then the reason. Places in lists count from 1 as in Lua, so {1, 'x'} fails at [2]. Fields
// are listed with those of the class itself before those of its base.
TEST_F(Script, ErrorsNameTypeMemberAndValue) {
  // A dot stands before fields and properties and a colon before methods. A missing argument is
  // called "nothing". In the last case the table contains itself, but Wound has no field
  // 'effects', so reading stops there instead of going round in circles.
  const std::pair<const char*, const char*> cases[] = {
      {"Wound().small = 200", "eval:1: Wound.small: the number 200 is out of range"},
      {"Wound().ratios = {1, 'x'}", "eval:1: Wound.ratios: [2]: expected a whole number, not the text 'x'"},
      {"Wound().ratios = {n = 1}", "eval:1: Wound.ratios: expected a list, not a table with the field 'n'"},
      {"Wound().rato = 1", "eval:1: Wound has no member 'rato', only small, mask, camp, id, ratios"},
      {"return Wound().rato", "eval:1: Wound has no member 'rato'"},
      {"Fighter:Half(3)", "eval:1: Fighter has no member 'Half', only its objects do"},
      {"Fighter().effects = {{type = 'Wound', small = {}}}",
       "eval:1: Fighter.effects: [1]: small: expected a whole number, not a table"},
      {"Fighter().Title = 'x'", "eval:1: Fighter.Title can only be read"},
      {"Fighter():Half(200)", "eval:1: Fighter:Half: argument 1: expected a number in range, not the number 200"},
      {"Fighter():Follow(Wound())", "eval:1: Fighter:Follow: argument 1: expected a Fighter, not a Wound"},
      {"Fighter():Follow()", "eval:1: Fighter:Follow: argument 1: expected a Fighter, not nothing"},
      {"Fighter():Cast(1, 'x')",
       "eval:1: Fighter:Cast: no form takes (the number 1, the text 'x'), only (integer, boolean), (string), "
       "(Fighter?)"},
      {"Fighter():Chase()", "eval:1: Fighter:Chase: an object that is needed here is missing or was destroyed"},
      {"Fighter().Half(3)", "eval:1: Fighter:Half must be called with a colon on a Fighter"},
      {"Fighter():Fail()", "eval:1: Fighter:Fail: no skill"},
      {"return Camp.Blue", "eval:1: Camp has no member 'Blue'"},
      {"local t = {} t.effects = {t} t.type = 'Wound' Fighter().effects = {t}",
       "eval:1: Fighter.effects: [1]: Wound has no field 'effects', only small, mask, camp, id, ratios"},
  };
  for (const auto& [body, message] : cases) EXPECT_EQ(Eval(body), message) << body;
}

// Scripts may use an object as a table key, so the same C++ object must arrive as the same Lua
// value however it is passed. Here it goes in as a reference, as a Ref and later as a plain
// reference to the destroyed object, and the count under its key rises from 1 to 3.
TEST_F(Script, OneObjectIsOneKeyUntilItIsDestroyed) {
  auto fighter = New<Hero>();
  // Needed because the Ref reads as null once the script has ended the fighter, while the object
  // itself is still in memory.
  Hero* raw = fighter.Get();
  state->RunText(
      "seen = {} function see(f) seen[f] = (seen[f] or 0) + 1 return seen[f] end "
      "function test(f) return f.id, f.target == f end",
      "see");
  EXPECT_EQ(CallScript<int>("see", *fighter), 1);
  state->CollectGarbage();
  EXPECT_EQ(CallScript<int>("see", fighter), 2);

  // The fighter now holds a reference to itself. It has to be cleared again further down, or the
  // object would keep itself alive.
  fighter->target = fighter;
  state->RunText("kept = next(seen) assert(kept.target == kept) kept:End()", "end");
  EXPECT_FALSE(fighter);
  EXPECT_EQ(CallScript<int>("see", *raw), 3);  // scripts can still find their entry for it, to clean up
  // A method error names the class that declares the method, Fighter, while an error about a field
  // or property names the class of the object, Hero.
  EXPECT_EQ(Eval("kept:Sum(1)"), "eval:1: Fighter:Sum: the object was destroyed");
  EXPECT_EQ(Eval("kept.id = 1"), "eval:1: Hero.id: the object was destroyed");
  EXPECT_EQ(Eval("return kept.id"), "eval:1: Hero.id: the object was destroyed");
  EXPECT_EQ(Eval("return kept.Title"), "eval:1: Hero.Title: the object was destroyed");
  // A destroyed object passed for a pointer arrives as null, so the log shows 0 and not 7.
  EXPECT_EQ(Eval("local f = Fighter() f:Cast(kept) return f.log"), "at 0;");

  // The object stays in memory until the scripts drop their last reference to it.
  raw->target = nullptr;
  // With the C++ references gone, the script variables kept and seen are what still holds the
  // object. It therefore survives EmptyBin, and tostring can still name its type.
  fighter = nullptr;
  Counted::EmptyBin();
  EXPECT_EQ(Eval("return tostring(kept)"), "Hero (destroyed)");
  state->RunText("kept = nil seen = nil", "drop");
  state->CollectGarbage();
}

// An error here crosses the border several times: C++ calls outer, which calls the C++ method
// CallBack, which calls the Lua function inner, which fails. The text of the innermost error must
// come out at the far end, both in C++ and in a pcall, also when the call runs inside a coroutine.
TEST_F(Script, ErrorsPassBothWaysAndLeaveTheStackAsItWas) {
  state->RunText(
      "function outer(f) f.handler = inner; f:CallBack() end\n"
      "function inner() error('deep') end\n"
      "function catch(f) local ok, text = pcall(outer, f) return text end\n"
      "function wrapped(f) return coroutine.wrap(function() return catch(f) end)() end\n"
      "function endless(f) f.handler = function() f:CallBack() end f:CallBack() end\n"
      "function files() return pcall(coroutine.wrap(function() dofile('broken') end)) end",
      "calls");
  // The error value is an empty table instead of a text, so this checks that such a value also
  // passes through dofile and a coroutine as a failure.
  files["broken"] = "error({})";
  auto fighter = New<Fighter>();
  lua_State* const lua = ScriptState::running;
  // Compared with the height after the loop. A hundred rounds make even one forgotten stack slot
  // per call show up.
  const int top = lua_gettop(lua);
  for (int i = 0; i < 100; ++i) {
    try {
      CallScript("outer", fighter);
      ADD_FAILURE();
    } catch (const ScriptError& error) {
      const std::string_view text = error.what();
      EXPECT_TRUE(text.starts_with("calls:2: deep\nstack traceback:")) << text;
      EXPECT_NE(text.find("\tcalls:1: in function"), text.npos) << text;
      // The first traceback starts at position 14, right after "calls:2: deep" and its line break.
      // Searching from 40 therefore finds only a second one, which would mean that each border had
      // added its own.
      EXPECT_EQ(text.find("stack traceback", 40), text.npos) << text;
    }
    EXPECT_TRUE(CallScript<std::string>("catch", fighter).starts_with("calls:2: deep"));
    EXPECT_TRUE(CallScript<std::string>("wrapped", fighter).starts_with("calls:2: deep"));
    EXPECT_FALSE(CallScript<bool>("files"));
    // tostring returns the text "1", which is not accepted as a whole number.
    EXPECT_THROW(CallScript<int>("tostring", 1), ValueError);
    EXPECT_THROW(CallScript("catch", Fighter()), std::logic_error);  // scripts cannot keep a temporary object
    // The handler is the function inner, left there by outer, and has no methods to call.
    EXPECT_THROW(fighter->handler.CallMethod("none"), ScriptError);
  }
  // The handler and CallBack call each other without end. The recursion has to end as a script
  // error rather than overflow the C++ stack.
  EXPECT_THROW(CallScript("endless", fighter), ScriptError);
  // A coroutine runs on a lua_State of its own, so the running one must be set back after every
  // way out, errors included.
  EXPECT_EQ(ScriptState::running, lua);
  EXPECT_EQ(lua_gettop(lua), top);
}

// A ScriptValue may outlive its state, for instance inside a callback. From then on it tests
// false, and calling through it does nothing and returns the default, 0 for int.
TEST_F(Script, ReferencesReadAsAbsentOnceTheStateIsClosed) {
  state->RunText(
      "t = setmetatable({n = 1}, {__index = {add = function(self, by) self.n = self.n + by return self.n end}})",
      "table");
  ScriptValue table = state->Global("t"), copy = table;
  // Captures a copy of the reference, not of the table. The calls through copy and late change the
  // same n: 1 + 5 = 6, then 6 + 1 = 7.
  const std::function<int()> late = [table] { return table.CallMethod<int>("add", 1); };
  // add is found through the metatable's __index, so inherited methods count. n exists but is a
  // number, so it is no method.
  EXPECT_TRUE(table.HasMethod("add"));
  EXPECT_FALSE(table.HasMethod("n"));
  EXPECT_EQ(copy.CallMethod<int>("add", 5), 6);
  EXPECT_EQ(late(), 7);
  EXPECT_EQ(state->Global("t"), table);
  EXPECT_FALSE(state->Global("tostring") == table);
  EXPECT_FALSE(state->Global("none"));
  CallScript("none");

  state.reset();
  EXPECT_FALSE(table || copy);
  EXPECT_EQ(late(), 0);
  EXPECT_EQ(CallScript<int>("see"), 0);
  // A new state does not bring old references back to life, even if it should take the place of
  // the old one in memory.
  state = std::make_unique<ScriptState>(nullptr);
  EXPECT_FALSE(table);
  EXPECT_EQ(late(), 0);
}

// Calling a function that no script defines is allowed when the caller wants nothing back. When it
// asks for a result it gets the default and a line in the log.
TEST_F(Script, AMissingFunctionIsReportedIfItsResultIsNeeded) {
  std::string told;
  const int listener = AddLogListener([&](LogLevel, std::string_view message) { told += message; });
  CallScript("none");
  EXPECT_EQ(told, "");
  EXPECT_EQ(CallScript<int>("none"), 0);
  EXPECT_EQ(told, "there is no function 'none' in the running scripts");
  // The listener writes to a local string, so it must go before that string does.
  RemoveLogListener(listener);
}

// The table has weak values, so it does not keep its entry alive by itself. The count stays 1 as
// long as the C++ value refers to the entry.
TEST_F(Script, DroppedReferencesAreReleased) {
  state->RunText(
      "weak = setmetatable({}, {__mode = 'v'}) weak[1] = {} function count() return #weak end "
      "function first() return weak[1] end",
      "weak");
  auto value = CallScript<ScriptValue>("first");
  state->CollectGarbage();
  EXPECT_EQ(CallScript<int>("count"), 1);
  value = {};
  // Giving up the C++ value and releasing it in Lua are two steps. The release has to come before
  // the collection for the entry to be collected in it.
  state->ReleaseDropped();
  state->CollectGarbage();
  EXPECT_EQ(CallScript<int>("count"), 0);
}

// Covers what scripts can load and which library functions are absent. The file 'silent' returns
// nothing, so require yields true and indexing it fails. The message adds a hint when the variable
// is named like the script, whatever its case, which is why 'other' gets none.
TEST_F(Script, LoadsModulesAndKeepsTheMachineOutOfReach) {
  files["common.util"] = "return {twice = function(n) return n * 2 end}";
  files["bad"] = "return +";
  files["silent"] = "local own = {}";
  // 1LL is a LuaJIT number that belongs to its ffi library, yet require('ffi') must still fail
  // after it. Text loads even with mode 'b', while the output of string.dump is refused.
  // getmetatable gives just the type's name, and debug.getinfo gives positions but no functions.
  const std::pair<const char*, const char*> cases[] = {
      {"return tostring(require('common.util').twice(4))", "8"},
      {"require 'none'", "eval:1: module 'none' not found:"},
      {"require 'bad'", "bad.lua:1: unexpected symbol near '+'"},
      {"local Silent = require 'silent' Silent.Open()",
       "eval:1: attempt to index local 'Silent' (a boolean value): the script 'silent' returns nothing"},
      {"local silent = require 'silent' error(select(2, xpcall(function() silent.Open() end, debug.traceback)), 0)",
       "eval:1: attempt to index upvalue 'silent' (a boolean value): the script 'silent' returns nothing"},
      {"local other = require 'silent' other.Open()", "eval:1: attempt to index local 'other' (a boolean value)"},
      {"local n = 1LL return tostring(pcall(require, 'ffi'))", "false"},
      {"return tostring(pcall(require, 'string.buffer'))", "false"},
      {"return tostring(io or os.execute or os.remove or debug.getregistry or package.loadlib or newproxy)", "nil"},
      {"return tostring(load(string.dump(function() end)) or loadstring(string.dump(function() end)))", "nil"},
      {"return load('return x', 'name', 'b', {x = 'own'})() .. loadstring('return 1')()", "own1"},
      {"return tostring(loadfile('none') or loadfile('/etc/passwd'))", "nil"},
      {"return tostring(os.time() > 0 and debug.traceback('a') ~= nil)", "true"},
      {"return getmetatable(Fighter()) .. getmetatable(Fighter)", "FighterFighter"},
      {"return tostring(jit.attach or jit.opt or package.loaded['jit.opt'])", "nil"},
      {"local reached load(function() reached = debug.getinfo(2, 'f').func end) return tostring(reached)", "nil"},
      {"local here = debug.getinfo(1, 'Slf') return here.short_src .. here.currentline", "eval1"},
      {"local info = debug.getinfo(coroutine.create(function() end), 0) return tostring(info and info.func)", "nil"},
      {"local u = {} u.handler = u Fighter().handler = 5",
       "eval:1: Fighter.handler: expected a table or function, not the number 5"},
  };
  for (const auto& [body, result] : cases) EXPECT_EQ(Eval(body), result) << body;
  EXPECT_THROW(state->RunFile("none"), ScriptError);
  EXPECT_THROW(state->RunText("x =", "text"), ScriptError);
}

TEST_F(Script, ALoopThatTakesAllMemoryIsNamed) {
  // The limit is shared by all states, so the old value is kept here and put back at the end.
  const int before = std::exchange(ScriptState::mostMegabytes, 50);
  // Covers tables, strings and closures, since a loop can fill memory with any of them. Lua stores
  // equal strings once, so #kept makes every string one character longer than the last and
  // therefore a new one.
  for (const char* made : {"{ health = 100 }", "('x'):rep(1e6 + #kept)", "function() return kept end"}) {
    const std::string loop = fmt::format("local kept = {{}}\nwhile true do kept[#kept + 1] = {} end", made);
    EXPECT_EQ(Eval(loop), "eval:2: the scripts take too much memory, perhaps in a loop without end") << made;
    state->ReleaseDropped();
  }
  // The task still holds what it has made, but its caller goes on.
  EXPECT_EQ(Eval("local task = coroutine.create(function() local kept = {}\n"
                 "while true do kept[#kept + 1] = {} end end)\nreturn select(2, coroutine.resume(task))"),
            "eval:2: the scripts take too much memory, perhaps in a loop without end");
  // A million tables are made, but only the latest can be reached, so collecting the others must
  // keep this under the limit.
  EXPECT_EQ(Eval("local many for i = 1, 1e6 do many = { i } end return 'garbage does not count'"),
            "garbage does not count");
  ScriptState::mostMegabytes = before;
}

// Wound has an id as well, but at its own place in memory. An accessor of Fighter that took any
// object would read or overwrite the wrong bytes, so it must check the type of its first argument
// itself.
TEST_F(Script, AMembersAccessorRefusesObjectsOfOtherTypes) {
  // Takes an accessor to where no script should find it.
  lua_State* const lua = ScriptState::running;
  state->RunText("victim = Wound{id = 5}", "victim");
  for (const char* event : {"__index", "__newindex"}) {
    lua_getglobal(lua, "Fighter");
    lua_call(lua, 0, 1);
    // getmetatable shows scripts just a name, so the accessor is fetched through the C API.
    // lua_setglobal takes it off the stack and lua_pop removes the fighter, which leaves the stack
    // as it was.
    luaL_getmetafield(lua, -1, event);
    lua_setglobal(lua, event);
    lua_pop(lua, 1);
  }
  for (const char* victim : {"victim", "nil", "5", "{}", "Fighter"})
    for (const char* use : {"__index({}, 'id')", "__newindex({}, 'id', 9)"})
      EXPECT_EQ(Eval("return (" + fmt::format(fmt::runtime(use), victim) + ")"), "eval:1: expected a Fighter")
          << victim << use;
  EXPECT_EQ(Eval("return tostring(victim.id)"), "5");
}

// The first three bytes can be checked by hand: field 1 as a varint has the tag 1 * 8 + 0 = 8, and
// 300 = 2 * 128 + 44 is written as 44 + 128 = 172, then 2. Fixed-width values come back raw,
// because the wire does not say whether they are floats or integers, so pb.number is told the
// kind.
TEST_F(Script, ProtobufFieldsComeBackAsWritten) {
  EXPECT_EQ(Eval(R"(local pb = require 'protobuf.c'
    local buffer = pb.varint(1, 300) .. pb.varint(2, -2) .. pb.bytes(3, 'a\0b') .. pb.float(4, 1.5) .. pb.double(16, 0.1) ..
                   pb.fixed32(5, 2^32 - 1) .. pb.fixed64(6, 2^40)
    assert(buffer:sub(1, 3) == '\8\172\2')
    local told = {}
    for field, value, wire in pb.fields(buffer) do told[#told + 1] = {field, value, wire} end
    assert(#told == 7 and told[1][2] == 300 and told[2][2] == -2 and told[3][2] == 'a\0b' and told[5][1] == 16)
    assert(pb.number('float', told[4][2]) == 1.5 and pb.number('double', told[5][2]) == 0.1)
    assert(pb.number('fixed32', told[6][2]) == 2^32 - 1 and pb.number('fixed64', told[7][2]) == 2^40)
    return 'good')"),
            "good");
  // A double holds whole numbers exactly only up to 2^53, so larger ones travel as text in both
  // directions. The number 2^53 itself is refused, since 2^53 + 1 would round to it. The text for
  // 2^64 - 1 has the same 64 bits as -1, and 2^64 no longer fits.
  EXPECT_EQ(Eval(R"(local pb = require 'protobuf.c'
    for _, whole in ipairs {2^53 - 1, 1 - 2^53, '9007199254740993', '-9007199254740993', '-9223372036854775808'} do
      for _, value in pb.fields(pb.varint(1, whole)) do assert(value == whole) end
      for _, value in pb.fields(pb.fixed64(1, whole)) do assert(pb.number('fixed64', value) == whole) end
    end
    assert(pb.varint(1, '18446744073709551615') == pb.varint(1, -1) and pb.varint(1, '5') == pb.varint(1, 5))
    for _, wrong in ipairs {2^53, -2^63, 1.5, 0 / 0, '18446744073709551616', '5 apples'} do
      assert(not pcall(pb.varint, 1, wrong) and not pcall(pb.fixed64, 1, wrong), wrong)
    end
    assert(not pcall(pb.fixed32, 1, 2^32) and not pcall(pb.fixed32, 1, -2^31 - 1))
    return 'good')"),
            "good");
  // In turn: a tag without a value, a varint that does not end, a length of 5 with one byte left,
  // a group, and a 32-bit value with three bytes. fields is called outside pcall, so it must
  // accept the buffer and leave the error to the first step of its iterator.
  for (const char* broken :
       {"\\8", "\\8\\255\\255\\255\\255\\255\\255\\255\\255\\255\\255\\255", "\\26\\5a", "\\11", "\\13abc"})
    EXPECT_EQ(Eval(fmt::format("return tostring(pcall(require('protobuf.c').fields('{}')))", broken)), "false")
        << broken;
}

}  // namespace ScriptTest
