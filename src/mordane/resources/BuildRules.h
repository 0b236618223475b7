#pragma once
#include <list>

#include "mordane/foundation/Modules.h"

namespace Mordane {

// What gives the bundle of an asset its name.
DESCRIBE_ENUM(BuildRuleType, int32_t,
              SpecifyPath = 0,          // a fixed path
              TopFolderPath = 1,        // the folder that the rule covers
              TopSubFolderPath = 2,     // the first folder below it
              TopSubSubFolderPath = 3,  // the second one if the rule's folder ends in "/", else the first
              FileFolderPath = 4,       // the asset's own folder
              FilePath = 5)             // the asset itself

struct BuildChildRuleConfig {
  std::string FilePath;
  BuildRuleType Type = BuildRuleType::SpecifyPath;
};
DESCRIBE(BuildChildRuleConfig, FilePath, Type)

struct BuildRuleConfig {
  std::string FilePath;
  BuildRuleType Type = BuildRuleType::SpecifyPath;
  std::vector<BuildChildRuleConfig> ChildRules;  // for folders inside it that are packed differently
};
DESCRIBE(BuildRuleConfig, FilePath, Type, ChildRules)

// The asset from which both packer and loader read the rules.
struct BuildRuleAsset : Counted {
  std::vector<BuildRuleConfig> Rules;
};
DESCRIBE(BuildRuleAsset, Rules)

class BuildRuleException : public std::runtime_error {
 public:
  using std::runtime_error::runtime_error;
};

// Names the bundle of every asset whose path contains the rule's folder, at any place.
class BuildRule {
 public:
  BuildRule(const std::string& topFolderPath, BuildRuleType ruleType, const std::string& specifyPath = "");
  void AddSubRule(const BuildRule& rule);
  // Returns the child rule that covers the file, else this rule if it covers the file, else null.
  const BuildRule* MatchRule(const std::string& filePath) const;
  std::string GetBundleName(const std::string& filePath) const;

 private:
  BuildRuleType ruleType;
  std::string specifyPath;
  std::string topFolderPath;
  std::vector<BuildRule> subRules;
};

class BuildRuleManager {
 public:
  static constexpr const char* ConfigPath = "assets/res/utility/build_rule_configs.asset";
  static constexpr const char* ConfigBundle = "assets/res/utility/build_rule_configs.orbel3d";

  // Replaces all rules.
  static void Initialize(const BuildRuleAsset& config);
  static BuildRule& AddBuildRule(const std::string& topFolderPath, BuildRuleType ruleType,
                                 const std::string& specifyPath = "");
  static void AddSubBuildRule(BuildRule& parentRule, const std::string& topFolderPath, BuildRuleType ruleType,
                              const std::string& specifyPath = "");
  static const BuildRule* MatchRule(const std::string& path);

 private:
  static inline std::list<std::pair<std::string, BuildRule>> buildRules;  // with the configured folders, in that order
};

}  // namespace Mordane
