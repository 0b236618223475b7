#include "mordane/resources/BuildRules.h"

#include "mordane/resources/PathHelper.h"

namespace Mordane {

namespace {

bool Contains(const std::string& path, const std::string& part) { return path.find(part) != path.npos; }

}  // namespace

BuildRule::BuildRule(const std::string& top, BuildRuleType type, const std::string& specified)
    : ruleType(type), topFolderPath(type == BuildRuleType::TopSubFolderPath ? top + "/" : top) {
  if (type == BuildRuleType::SpecifyPath) specifyPath = specified;
}

void BuildRule::AddSubRule(const BuildRule& rule) {
  if (!Contains(rule.topFolderPath, topFolderPath))
    throw BuildRuleException("子规则不属于父规则，添加子规则失败 (the child rule is for a folder outside its parent)");
  for (const BuildRule& other : subRules)
    if (Contains(rule.topFolderPath, other.topFolderPath) || Contains(other.topFolderPath, rule.topFolderPath))
      throw BuildRuleException("存在重叠规则，添加子规则失败 (two child rules cover the same files)");
  subRules.push_back(rule);
}

const BuildRule* BuildRule::MatchRule(const std::string& filePath) const {
  if (!Contains(filePath, topFolderPath)) return nullptr;
  for (const BuildRule& rule : subRules)
    if (const BuildRule* match = rule.MatchRule(filePath)) return match;
  return this;
}

std::string BuildRule::GetBundleName(const std::string& filePath) const {
  const std::string extension = PathHelper::AbExtension;
  switch (ruleType) {
    case BuildRuleType::SpecifyPath: return specifyPath + extension;
    case BuildRuleType::TopFolderPath: return topFolderPath + extension;
    case BuildRuleType::FileFolderPath: return PathHelper::GetDirectoryName(filePath) + extension;
    case BuildRuleType::FilePath: return PathHelper::ReplaceExtension(filePath, extension);
    case BuildRuleType::TopSubFolderPath: {
      const std::string inner = PathHelper::GetDirectoryName(PathHelper::Remove(filePath, topFolderPath));
      return topFolderPath + inner.substr(0, inner.find('/')) + extension;
    }
    case BuildRuleType::TopSubSubFolderPath: {
      const std::string relative = PathHelper::Remove(filePath, topFolderPath);
      const std::string inner = PathHelper::GetDirectoryName(relative);
      const size_t second = inner.find('/') + 1;
      if (second == 0)
        throw BuildRuleException("filePath = " + relative +
                                 ", 打包规则错误，该文件不能使用EBuildRule.TopSubFolderPath规则 "
                                 "(the rule needs files in a deeper folder)");
      return topFolderPath + inner.substr(second, inner.find('/', second) - second) + extension;
    }
  }
  return filePath + extension;
}

void BuildRuleManager::Initialize(const BuildRuleAsset& config) {
  buildRules.clear();
  for (const BuildRuleConfig& rule : config.Rules) {
    BuildRule& parent = AddBuildRule(rule.FilePath, rule.Type);
    for (const BuildChildRuleConfig& child : rule.ChildRules) AddSubBuildRule(parent, child.FilePath, child.Type);
  }
}

BuildRule& BuildRuleManager::AddBuildRule(const std::string& topFolderPath, BuildRuleType ruleType,
                                          const std::string& specifyPath) {
  for (const auto& [folder, rule] : buildRules)
    if (Contains(topFolderPath, folder) || Contains(folder, topFolderPath))
      throw BuildRuleException("重复设置打包规则 path = " + topFolderPath +
                               " (a build rule covers these files already)");
  return buildRules.emplace_back(topFolderPath, BuildRule(topFolderPath, ruleType, specifyPath)).second;
}

void BuildRuleManager::AddSubBuildRule(BuildRule& parentRule, const std::string& topFolderPath, BuildRuleType ruleType,
                                       const std::string& specifyPath) {
  parentRule.AddSubRule(BuildRule(topFolderPath, ruleType, specifyPath));
}

const BuildRule* BuildRuleManager::MatchRule(const std::string& path) {
  for (const auto& [folder, rule] : buildRules)
    if (const BuildRule* match = rule.MatchRule(path)) return match;
  return nullptr;
}

}  // namespace Mordane
