#include "host/Play.h"

#include <charconv>
#include <stdexcept>

const char* const PlayOptions::Usage =
    "play [CONTENT] [options]      plays the game in the folder CONTENT\n"
    "  --steps N      ends after N frames; otherwise the game's scripts end it\n"
    "  --step-ms MS   length of a frame, 50 by default\n"
    "  --real-time    waits between the frames instead of playing as fast as it can\n"
    "  --quiet        prints no fight log\n"
    "  --seed S       another course of the fight\n";

template <class T>
static T ParseNumber(const std::string& option, const std::string& text, T lowest) {
  T number = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  if (error != std::errc() || end != text.data() + text.size() || number < lowest)
    throw std::runtime_error(option + " takes a whole number from " + std::to_string(lowest) + ", not \"" + text +
                             "\"");
  return number;
}

PlayOptions PlayOptions::Parse(const std::vector<std::string>& arguments) {
  PlayOptions options;
  for (size_t i = 0; i < arguments.size(); ++i) {
    const std::string& argument = arguments[i];
    const auto value = [&]() -> const std::string& {
      if (++i == arguments.size()) throw std::runtime_error(argument + " takes a number");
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
    else if (argument == "--seed")
      options.seed = ParseNumber<int32_t>(argument, value(), 0);
    else if (argument.starts_with("-"))
      throw std::runtime_error("there is no option " + argument + "\n" + Usage);
    else if (options.content.empty())
      options.content = argument;
    else
      throw std::runtime_error("one content folder is played at a time, not also " + argument);
  }
  return options;
}
