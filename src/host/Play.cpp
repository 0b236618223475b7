#include "host/Play.h"

#include <chrono>
#include <thread>

#include "engine/Application.h"
#include "engine/Log.h"
#include "engine/Strings.h"
#include "engine/files/File.h"
#include "engine/math/Random.h"
#include "engine/objects/Scene.h"
#include "engine/objects/World.h"
#include "engine/script/ScriptState.h"
#include "engine/sound/SoundEngine.h"
#include "foundation/GameMain.h"
#include "foundation/GameStateManager.h"
#include "foundation/LuaBehaviour.h"
#include "host/ContentCheck.h"
#include "host/FightLog.h"
#include "host/Interruption.h"
#include "host/Packer.h"
#include "host/SourceFolder.h"
#include "host/StartScreen.h"
#include "resources/PathHelper.h"
#include "sdk/ServiceSettings.h"
#include "start/Installation.h"
#include "start/LuaBinder.h"

using namespace Mordane;

const char* const PlayOptions::Usage =
    "play [CONTENT] [options]      plays the game in the folder CONTENT\n"
    "  --steps N      ends after N frames; otherwise the game's scripts end it\n"
    "  --step-ms MS   length of a frame, 50 by default\n"
    "  --real-time    waits between the frames instead of playing as fast as it can\n"
    "  --quiet        prints no fight log\n"
    "  --seed S       another course of the fight, 0 to 1000000\n"
    "  --verbose      prints all of the engine's log, not only what went wrong\n"
    "  --start normal starts as the game ships: splash, agreement, version check, hot fix; quick by default\n"
    "  --settings F   takes the game's servers and keys from the file F\n"
    "  --pack FOLDER  only packs the game into FOLDER/assetpack, from which hot fixes are made\n";

template <class T>
static T ParseNumber(const std::string& option, const std::string& text, T lowest,
                     T highest = std::numeric_limits<T>::max()) {
  const auto number = ToNumber<T>(text);
  if (!number || *number < lowest || *number > highest)
    throw std::runtime_error(
        fmt::format("{} takes a whole number from {} to {}, not \"{}\"", option, lowest, highest, text));
  return *number;
}

static bool ParseIsNormal(const std::string& start) {
  if (start != "normal" && start != "quick")
    throw std::runtime_error("--start takes normal or quick, not \"" + start + "\"");
  return start == "normal";
}

PlayOptions PlayOptions::Parse(const std::vector<std::string>& arguments) {
  PlayOptions options;
  for (size_t i = 0; i < arguments.size(); ++i) {
    const std::string& argument = arguments[i];
    const auto value = [&]() -> const std::string& {
      if (++i == arguments.size()) throw std::runtime_error(argument + " takes a value");
      return arguments[i];
    };
    if (argument == "--steps")
      options.steps = ParseNumber<int64_t>(argument, value(), 0);
    else if (argument == "--step-ms")
      options.stepMilliseconds = ParseNumber<int>(argument, value(), 1);
    else if (argument == "--real-time")
      options.isRealTime = true;
    else if (argument == "--quiet")
      options.isQuiet = true;
    else if (argument == "--verbose")
      options.isVerbose = true;
    else if (argument == "--seed")
      options.seed = ParseNumber<int32_t>(argument, value(), 0, 1000000);
    else if (argument == "--start")
      options.isNormalStart = ParseIsNormal(value());
    else if (argument == "--settings")
      options.settings = value();
    else if (argument == "--pack")
      options.packFolder = value();
    else if (argument.starts_with("-"))
      throw std::runtime_error("there is no option " + argument + "\n" + Usage);
    else if (options.content.empty())
      options.content = argument;
    else
      throw std::runtime_error("one content folder is played at a time, not also " + argument);
  }
  return options;
}

// Stops a game that would go on for ever because every frame fails, or because no script is called any more.
class StuckGameGuard {
 public:
  StuckGameGuard() {
    others = SetLogListener([this](LogLevel level, std::string_view message) {
      hasFailed |= level >= LogLevel::Error;
      if (others) others(level, message);
    });
  }
  ~StuckGameGuard() { SetLogListener(others); }

  void EndFrame() {
    const auto& states = GameStateManager::GetInstance().stateMachine;
    const bool isIdle =
        !states.GetCurrentState() && !states.GetCurrentGlobalState() && !SceneObject::FindAny<LuaBehaviour>();
    lostFrames = hasFailed || isIdle ? lostFrames + 1 : 0;
    if (lostFrames == Limit)
      throw std::runtime_error(isIdle ? "The scripts entered no state and did not quit."
                                      : "The game fails in every frame.");
    hasFailed = false;
  }

 private:
  static constexpr int Limit = 100;
  LogListener others;
  bool hasFailed = false;
  int lostFrames = 0;
};

// Cleans up what a game leaves behind, however it ended.
struct CleanEnd {
  ~CleanEnd() {
    World::Clear();
    Corvane::ResetSingletons();
    SoundEngine::recorder = nullptr;
  }
};

// If the settings name no resource server, the folder `standIn` serves as one that has the packed version and nothing
// newer.
static void PrepareNormalStart(const std::string& standIn) {
  const ServiceSettings& settings = ServiceSettings::Get();
  // A subfolder, since a new version of the program empties it.
  if (!settings.saveFolder.empty()) Application::persistentFolder = settings.saveFolder + "/persistent";

  std::string address = settings.resourceServer.empty() ? standIn : settings.resourceServer;
  if (address.ends_with('/')) address.pop_back();
  static const auto builtIn = PathHelper::resourceServers;
  Corvane::OnResetSingletons([] { PathHelper::resourceServers = builtIn; });
  for (ResourceServer& server : PathHelper::resourceServers) server.address = address;
  if (settings.resourceServer.empty())
    WriteFile(PathHelper::GetResourceServerPath() + Installation::VersionFile,
              ReadFile(PathHelper::GetAssetsUrl() + Installation::VersionFile));
}

static void PrepareQuickStart(const std::string& mainScene) {
  GameMain::GetInstance()->IsDevelopmentMode = true;
  Scene::Load(ReadFile(mainScene), mainScene, false);
}

int Play(const PlayOptions& options) {
  const std::string sample = SourceFolder() + "/content", resources = SourceFolder() + "/resources";
  const std::vector<std::string> content = {options.content.empty() ? sample : options.content, sample};
  if (!options.packFolder.empty()) return PackContent(content, options.packFolder), 0;

  const Interruption interruption;
  std::clearerr(stdout);
  const TemporaryFolder folder;  // for this game alone: others may run beside it
  Application::packagedFolder = folder / "packaged";
  Application::persistentFolder = folder / "persistent";
  Application::resourcesFolder = resources;
  Application::exitCode.reset();
  const AssetSources sources = PackContent(content, Application::packagedFolder);

  const CleanEnd end;
  if (options.isVerbose) SoundEngine::recorder = [](const std::string& line) { LogInformation("sound: " + line); };
  if (!options.settings.empty()) ServiceSettings::Load(options.settings);
  if (options.isNormalStart) PrepareNormalStart(folder / "server");
  Random::Host().Seed(options.seed);
  World::Step(static_cast<float>(options.seed) / 1000);  // a fight takes its seed from the clock

  LuaBinder::RegisterAllTypes();
  const std::string scene = resources + "/start.json";
  Scene::Load(ReadFile(scene), scene, false);
  std::optional<StartScreen> screen;
  if (options.isNormalStart)
    screen.emplace(stdout);
  else
    PrepareQuickStart(sources.at(GameMain::MainScenePath));
  StuckGameGuard patience;
  std::optional<FightLog> log;
  if (!options.isQuiet) log.emplace(stdout);
  const std::chrono::milliseconds length(options.stepMilliseconds);
  bool isChecked = false;
  auto next = std::chrono::steady_clock::now();
  for (int64_t step = 0; step != options.steps && !Application::exitCode; ++step) {
    if (options.isRealTime)
      std::this_thread::sleep_until(next += length);
    else if (screen && screen->WaitsForServers())
      std::this_thread::sleep_for(length);
    World::Step(static_cast<float>(options.stepMilliseconds) / 1000);
    // Only now that the scripts have started, since they make the rows.
    if (ScriptState::Current() && !std::exchange(isChecked, true)) CheckContent(sources);
    if (screen) screen->EndFrame();
    if (log) log->EndFrame();
    if (interruption.GetSignal()) Application::Quit(128 + interruption.GetSignal());
    const bool isStarting = screen && !screen->IsStartOver();  // the start may wait for its servers for any time
    if (!options.steps && !Application::exitCode && !isStarting) patience.EndFrame();
  }
  if (log) log->TellSums();
  const int exitCode = Application::exitCode.value_or(0);
  if (exitCode == 0 && (std::fflush(stdout) != 0 || std::ferror(stdout)))
    throw std::runtime_error("What the game printed could not be written.");
  return exitCode;
}
