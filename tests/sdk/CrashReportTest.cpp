/*
 * Puts plain functions in the place of the native crash agent and checks what ZundOrrin passes to
 * them. The fixture offers their addresses through PhoneSystem, InitORRIN starts the reporting,
 * and from then on logged errors reach Report, which appends a line to the shared list of reports.
 * The tests compare that list.
 */
#include "mordane/engine/tasks/Task.h"
#include "mordane/sdk/crash/ZundOrrin.h"
#include "shared/ServiceFixture.h"

namespace Mordane {
namespace {

std::vector<std::string> reports;

void AddField(const char* key, const char* value) { reports.push_back(fmt::format("{}={}", key, value)); }
void Report(const char* name, const char* reason, const char* stack, int type, bool quits) {
  reports.push_back(fmt::format("{}|{}|{}|{} {}", name, reason, stack, type, quits));
  LogError("the agent has reported " + reports.back());  // must not cause another report
}
void Refuse(const char*) { throw std::runtime_error("broken"); }
void Debug(bool) {}

class CrashReports : public ServiceFixture {
 protected:
  CrashReports() {
    reports.clear();
    Offer("addCustomField", AddField);
    Offer("ReportCustomMessage", Refuse);
    Offer("ReportException", Report);
    Offer("EventTracking", Refuse);
    Offer("EnableDebugMode", Debug);
  }
  // The address travels as decimal text and loses its type on the way, so a function offered here
  // must have exactly the signature its caller will use.
  static void Offer(const std::string& name, auto* function) {
    PhoneSystem::answers["com.qir.orrin.Orrin.get_proc_" + name] = [function](const PhoneSystem::Call&) {
      return std::to_string(reinterpret_cast<uintptr_t>(function));
    };
  }
};

TEST_F(CrashReports, MessagesAreTakenApartAndTheirStacksCleaned) {
  ORRINInit::InitORRIN();
  using enum LogSeverity;
  // The type in front of the colon becomes the report's name and the rest its reason; where no
  // type is found, the severity names it. A Lua traceback moves from the message to the end of the
  // stack. Stack lines of ORRIN, of std and of constructors are dropped, and the path is cut
  // before /Assets. An empty report means that nothing is sent.
  const struct {
    LogSeverity severity;
    std::string message, stack, report;
  } cases[] = {
      {LogError, "fight.lua:12: attempt to index a nil value\nstack traceback:\n\tfight.lua:12: in function 'Hit'",
       "Mordane.LuaCall:Run (String) (at D:/work/Assets/Scripts/LuaCall.cpp:88)\n\nORRIN.Hook:Run ()",
       "EngineLogError|fight.lua:12: attempt to index a nil value|Mordane.LuaCall.Run (String) (at "
       "/Assets/Scripts/LuaCall.cpp.88)\n\nlua_stack_traceback:\n\tfight.lua:12: in function 'Hit'\n"},
      {LogException, "DovraException:  no such user ", "", "DovraException|no such user|Empty"},
      {LogException, "it broke: Exception", "std::map::at()\n Game::Hero::Hero(int)\n Hit (at src/a.cpp:3)",
       "EngineLogException|it broke: Exception|Hit (at src/a.cpp.3)\n"},
      {LogError,
       "Unhandled Exception: Game.BadException: too far at A.Run () [0x00000] in <filename unknown>:0 at B.Go ()", "",
       "BadException|too far|A.Run ()\nB.Go ()\n"},
      {LogError, "Unhandled Exception: LuaScriptException: a.lua:1: no\nstack traceback:\n\ta.lua:1: here", "",
       "LuaScriptException|a.lua:1: no\n|\nlua_stack_traceback:\n\ta.lua:1: here\n"},
      {LogWarning, "only a warning", "", ""},
      {LogError, "ORRIN: its own", "", ""},
  };
  for (const auto& one : cases) {
    ZundOrrin::OnLog(one.message, one.stack, one.severity);
    EXPECT_EQ(std::exchange(reports, {}), one.report.empty() ? Texts{} : Texts{one.report + "|1 false"});
  }
}

TEST_F(CrashReports, TheLogIsReportedFromTheStartToTheUnregistering) {
  ZundOrrin::SetGamePlayer("early");
  LogError("early");
  ORRINInit::InitORRIN();
  ORRINInit::InitORRIN();
  ZundOrrin::SetGamePlayer("ann");
  Detach([]() -> Task<> { co_return throw std::out_of_range("far"); }());
  ZundOrrin::ConfigDebugMode(true);
  ZundOrrin::EventTracking("x");
  // An agent function that throws ends up in the log. That line starts with ORRIN:, which keeps it
  // from being reported itself.
  EXPECT_TRUE(Logged("ORRIN: ZundOrrin: EventTracking Error broken"));
  ZundOrrin::UnregisterExceptionHandler();
  LogError("late");
  ZundOrrin::ExceptionReport(ValueError("bad"), "while loading");
  // The early calls came before the start and late after the unregistering, so they are missing;
  // the second InitORRIN doubles nothing. ExceptionReport still gets through, with type 2.
  EXPECT_EQ(reports, (Texts{"playerinfo=ann", "out_of_range|far|Empty|1 false",
                            "ValueError|bad***while loading|Empty|2 false"}));
}

TEST_F(CrashReports, TheReportAfterWhichTheGameQuitsIsTheLast) {
  ORRINInit::InitORRIN();
  ZundOrrin::ConfigAutoQuitApplication(true);
  LogError("first");
  LogError("second");
  EXPECT_EQ(reports, Texts{"EngineLogError|first|Empty|1 true"});
}

TEST_F(CrashReports, AnExceptionThatEndsTheProcessIsReported) {
  ORRINInit::InitORRIN();
  const auto crash = []() noexcept { std::function([] { throw std::logic_error("the end"); })(); };
  GTEST_FLAG_SET(death_test_style, "fast");
  // The dot stands for the bar in the reported text, which a regular expression would read as a
  // choice between two patterns.
  EXPECT_DEATH(crash(), "the agent has reported logic_error.the end");
}

}  // namespace
}  // namespace Mordane
