#include "host/FightLog.h"

#include "engine/Log.h"
#include "engine/Script.h"
#include "fight/AttrComponent.h"
#include "fight/Buff.h"
#include "fight/DamageManager.h"
#include "fight/FightEventManager.h"
#include "foundation/EventSystem.h"

using namespace Mordane;

// 12345 as 12,345
static std::string Grouped(int64_t number) {
  std::string text = std::to_string(number);
  for (auto place = static_cast<ptrdiff_t>(text.size()) - 3; place > (number < 0); place -= 3)
    text.insert(static_cast<size_t>(place), ",");
  return text;
}
static std::string Seconds(int64_t ms) { return fmt::format("{:.2f}", static_cast<double>(ms) / 1000); }

FightLog::FightLog(std::FILE* out) : output(out) {
  enterListener = EventSystem::AddListener(EventType::AddCharacter, [this](EventParameter* parameter) {
    if (parameter && parameter->Character1) OnEnter(*parameter->Character1);
  });
}

FightLog::~FightLog() {
  EventSystem::RemoveListener(EventType::AddCharacter, enterListener);
  if (begin >= 0) TellSummary();
}

FightLog::Fighter* FightLog::Find(int id) {
  const auto found = fighters.find(id);
  return found == fighters.end() ? nullptr : &found->second;
}

const std::string& FightLog::NameOf(const char* table, int id) {
  std::string& name = names[{table, id}];
  if (name.empty()) Guard("FightLogName", [&] { name = CallScript<std::string>("FightLogName", table, id); });
  if (name.empty()) name = fmt::format("{} {}", std::string_view(table).substr(6), id);  // "table_skill" is "skill"
  return name;
}

void FightLog::Tell(const std::string& line) {
  const int64_t now = FightBattleManager::GetTime(Battle::GetInstance());
  if (begin < 0) begin = now;
  fmt::print(output, "{:>7}  {}\n", Seconds(now - begin), line);
}

void FightLog::OnEnter(Character& character) {
  const int id = character.CharacterID;
  Fighter& fighter = fighters[id];
  fighter.id = id;
  fighter.name = character.GetSceneObject().GetName();
  fighter.camp = character.CharacterCamp;
  fighter.enteredAt = FightBattleManager::GetTime(Battle::GetInstance());
  Tell(fighter.name + " enters");
  FightEventManager::RegisterEntityEvent(character, [this, id](FightEventArgsSkillStart& args) {
    const Fighter* target = Find(args.targetGID);
    Tell(fmt::format("{} casts {}{}", Find(id)->name, NameOf("table_skill", args.skillID),
                     target && args.targetGID != id ? " at " + target->name : ""));
  });
  FightEventManager::RegisterEntityEvent(character, [this](FightEventArgsDamage& args) { OnDamage(args); });
  FightEventManager::RegisterEntityEvent(
      character, [this, &character](FightEventArgsAfterDead& args) { OnDead(character, args.casterGID); });
}

// All targets of one strike stand in one line.
void FightLog::OnDamage(const FightEventArgsDamage& args) {
  Fighter* caster = Find(args.casterSnapshot.gid);
  std::string targets;
  for (const DamageResult& result : args.damageResults) {
    Fighter* target = Find(result.target->CharacterID);
    if (!caster || !target) continue;
    const bool isMiss = result.type == DamageResultType::Miss || result.type == DamageResultType::Flee;
    const int damage = DamageManager::GetActualDamageValue(result);
    if (!isMiss && damage == 0) continue;
    if (!targets.empty()) targets += ", ";
    targets += target->name;
    if (isMiss) {
      targets += result.type == DamageResultType::Miss ? " (missed)" : " (evaded)";
      continue;
    }
    const bool isCrit = result.type == DamageResultType::Crit;
    targets += fmt::format(" {}{}{}", Grouped(damage), isCrit ? " crit" : "", result.isBackstab ? " from behind" : "");
    if (result.shieldValue > 0) targets += fmt::format(" ({} on the shield)", Grouped(result.shieldValue));
    caster->dealt += damage;
    caster->crits += isCrit;
    ++caster->hits;
    target->taken += damage;
  }
  if (targets.empty()) return;
  lastHit = FightBattleManager::GetTime(Battle::GetInstance());
  Tell(fmt::format("  {} hits {}", caster->name, targets));
}

void FightLog::OnDead(Character& character, int killer) {
  Fighter& fighter = *Find(character.CharacterID);
  fighter.diedAt = FightBattleManager::GetTime(Battle::GetInstance());
  Fighter* by = Find(killer);
  if (by && by != &fighter) ++by->kills;
  Tell(fmt::format("{} dies{}", fighter.name, by && by != &fighter ? ", killed by " + by->name : ""));
}

void FightLog::CompareBuffs(Fighter& fighter, const Character& character) {
  std::map<int, std::string> present;
  for (const auto* list : {&character.buffComponent->buffDatas, &character.buffComponent->dynamicBuffDatas})
    for (const auto& buffData : *list)
      if (!buffData->isStop && buffData->behaviour.IsNeedDisplay())
        present[buffData->gid] = NameOf("table_buff", buffData->GetBuffID());
  for (const auto& [gid, name] : present)
    if (!fighter.buffs.contains(gid)) Tell(fmt::format("  {} gets {}", fighter.name, name));
  for (const auto& [gid, name] : fighter.buffs)
    if (!present.contains(gid)) Tell(fmt::format("  {} loses {}", fighter.name, name));
  fighter.buffs = std::move(present);
}

void FightLog::EndFrame() {
  if (begin < 0) return;
  for (auto& [id, fighter] : fighters)
    if (const Character* character = Battle::GetInstance().GetCharacter(id); character && character->buffComponent)
      CompareBuffs(fighter, *character);
}

void FightLog::TellSummary() {
  std::vector<const Fighter*> order;
  for (const auto& [id, fighter] : fighters) order.push_back(&fighter);
  std::sort(order.begin(), order.end(), [](const Fighter* a, const Fighter* b) {
    return std::tuple(a->camp, -a->dealt, a->id) < std::tuple(b->camp, -b->dealt, b->id);
  });
  fmt::print(output, "\n{:<20} {:>10} {:>10} {:>6} {:>6} {:>6} {:>8}\n", "fighter", "dealt", "taken", "hits", "crits",
             "kills", "lived");
  int camp = order.front()->camp;
  for (const Fighter* fighter : order) {
    if (std::exchange(camp, fighter->camp) != fighter->camp) fmt::print(output, "\n");
    const int64_t end = fighter->diedAt >= 0 ? fighter->diedAt : std::max(lastHit, fighter->enteredAt);
    fmt::print(output, "{:<20} {:>10} {:>10} {:>6} {:>6} {:>6} {:>7}s{}\n", fighter->name, Grouped(fighter->dealt),
               Grouped(fighter->taken), fighter->hits, fighter->crits, fighter->kills,
               Seconds(end - fighter->enteredAt), fighter->diedAt >= 0 ? " +" : "");
  }
  fmt::print(output, "\nThe fight took {} s. + died\n", Seconds(lastHit - begin));
}
