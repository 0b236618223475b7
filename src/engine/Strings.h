#pragma once
#include <string>
#include <string_view>

// Texts as bytes: only ASCII has a case or counts as white space.
namespace engine {

inline constexpr std::string_view WhiteSpace = " \t\r\n\v\f";

std::string_view Trim(std::string_view text);
std::string ToLower(std::string_view text);
// Every `part`, which is not empty.
std::string Replace(std::string_view text, std::string_view part, std::string_view by);

}  // namespace engine
