#include "mordane/host/FightLog.h"

#include <unistd.h>

#include <cstdlib>

#include "mordane/characters/EventSystem.h"
#include "mordane/engine/Log.h"
#include "mordane/engine/script/Script.h"
#include "mordane/fight/DamageManager.h"
#include "mordane/fight/battle/AttrComponent.h"
#include "mordane/fight/battle/Battle.h"
#include "mordane/fight/battle/FightBattleManager.h"
#include "mordane/fight/battle/FightEvents.h"
#include "mordane/fight/records/Buff.h"
#include "mordane/fight/records/BuffComponent.h"
#include "mordane/fight/records/BuffData.h"
#include "mordane/kits/cow/Events.h"
#include "mordane/kits/dog/Events.h"
#include "mordane/kits/leopard/Events.h"
#include "mordane/kits/tiger/Events.h"
#include "mordane/kits/wolf/Events.h"

namespace Mordane {

// Ignores write errors, since the reader may have closed the pipe: "./play | head".
template <class... Args>
static void Print(std::FILE* to, fmt::format_string<Args...> text, Args&&... args) {
  std::fputs(fmt::format(text, std::forward<Args>(args)...).c_str(), to);
}

// 12345 as 12,345
static std::string Grouped(int64_t number) {
  std::string text = std::to_string(number);
  for (auto place = static_cast<ptrdiff_t>(text.size()) - 3; place > (number < 0); place -= 3)
    text.insert(static_cast<size_t>(place), ",");
  return text;
}
static std::string Seconds(int64_t ms) { return fmt::format("{:.2f}", static_cast<double>(ms) / 1000); }
static int64_t Now() { return FightBattleManager::GetTime(); }
static void Append(std::string& list, const std::string& item) { list += (list.empty() ? "" : ", ") + item; }

// A terminal inside an editor may call itself dumb, and would show the codes of the colors as text.
static bool ShowsColors(std::FILE* out) {
  const char* terminal = std::getenv("TERM");
  return isatty(fileno(out)) && terminal && terminal != std::string_view("dumb");
}

FightLog::FightLog(std::FILE* out, bool onlyTable) : output(out), isColored(ShowsColors(out)), isOnlyTable(onlyTable) {
  enterListener =
      EventSystem::AddListener(EventType::AddCharacter, [this, life = std::weak_ptr(life)](EventParameter* parameter) {
        if (!life.expired() && parameter && parameter->Character1) OnEnter(*parameter->Character1);
      });
}

FightLog::~FightLog() { EventSystem::RemoveListener(EventType::AddCharacter, enterListener); }

const std::string& FightLog::NameOf(const char* table, int id) {
  std::string& name = names[{table, id}];
  if (name.empty())
    Guard("FightLogName", [&] { name = RunScript<std::string>(ScriptCall("FightLogName"), table, id); });
  if (name.empty()) name = fmt::format("{} {}", std::string_view(table).substr(6), id);  // without "table_"
  return name;
}

// What happens

void FightLog::OnEnter(Fighter& fighter) {
  const int id = fighter.CharacterID;
  Tally& tally = fighters[id];
  tally.id = id;
  tally.name = fighter.GetSceneObject().GetName();
  tally.camp = fighter.CharacterCamp;
  tally.enteredAt = Now();
  tally.leftAt = -1;
  tally.isDead = false;
  if (begin < 0) begin = Now();
  nameWidth = std::max(nameWidth, tally.name.size());
  Append(newcomers, tally.name);
  listeners.erase(id);  // it may have left and come back within the frame
  FightRecord& record = listeners[id];

  const AttrComponent* attr = fighter.attrComponent.Get();
  if (!attr) return;
  tally.hp = attr->attrs[AttrType::HP];
  const auto on = [&](auto handler) { record.On(this, fighter, handler); };
  on([this, &tally](FightEventArgsSkillStart& args) { OnCast(tally, args.skillID, args.targetGID); });
  on([this](FightEventArgsBeDamaged& args) { OnResult(args, args.damageResult); });
  // Only the attacker is told about misses.
  on([this](FightEventArgsDamage& args) {
    for (const DamageResult& result : args.damageResults)
      if (result.type == DamageResultType::Miss || result.type == DamageResultType::Flee) OnResult(args, result);
  });
  on([&tally, attr](FightEventArgsHPRatioChange&) {
    const int hp = attr->attrs[AttrType::HP];
    tally.healed += std::max(0, hp - std::exchange(tally.hp, hp));
    if (hp > 0 && std::exchange(tally.isDead, false)) tally.leftAt = -1;  // brought back to life
  });
  on([this, &tally](FightEventArgsSoldierTiredState& args) {
    if (args.state == SoldierTiredState::TiredLeave) return Tell(tally, "is back on its feet");
    tally.healed = 0;  // what saved it does not count as recovery
    Tell(tally, "is worn out");
  });
  on([this, &tally](FightEventArgsAfterDead& args) { OnDead(tally, args.casterGID); });
  ListenToKits(fighter, tally);
}

void FightLog::ListenToKits(Fighter& fighter, const Tally& tally) {
  const auto on = [&, &record = listeners[tally.id]](auto handler) { record.On(this, fighter, handler); };
  on([this, &tally](FightEventArgsHeroDogRageCost&) { Tell(tally, "spends its rage"); });
  on([this, &tally](FightEventArgsHeroDogCatchAxe&) { Tell(tally, "picks up an axe"); });
  on([this, &tally](FightEventArgsHeroCowShieldCost& args) {
    Tell(tally, fmt::format("puts {} shield into its blow", Grouped(args.shieldCostValue)));
  });
  on([this, &tally](FightEventArgsHeroCowBulletFlyShieldReturn&) { Tell(tally, "calls its shields back"); });
  on([this, &tally](FightEventArgsHeroWolfBulletMomentEnterSelf&) { Tell(tally, "slows the world down"); });
  on([this, &tally](FightEventArgsHeroWolfBulletMomentLeaveSelf&) { Tell(tally, "lets the world catch up"); });
  on([this](FightEventArgsHeroTigerParalysisStateEnterTarget& args) {
    Tell(fighters[args.target.CharacterID], "is paralyzed");
  });
  on([this, &tally](FightEventArgsHeroLeopardArrowRecycleFinish&) { Tell(tally, "calls its arrows back"); });
}

template <class Args>
void FightLog::OnResult(const Args& args, const DamageResult& result) {
  const int casterID = args.casterSnapshot.gid;
  Tally &caster = fighters[casterID], &target = fighters[result.target->CharacterID];
  // A burn that a skill or shot sets off counts as damage of a buff, but of none in particular.
  const std::string name = args.skillID != 0                                 ? NameOf("table_skill", args.skillID)
                           : args.buffID != 0                                ? NameOf("table_buff", args.buffID)
                           : args.damageSourceType == DamageSourceType::Buff ? "A buff"
                                                                             : "A shot";
  if (strike.caster != casterID || strike.skill != name) {
    TellStrike();
    strike = {.caster = casterID, .skill = name, .opening = Open(caster)};
  }

  const int damage = DamageManager::GetActualDamageValue(result);
  if (damage == 0) return Append(strike.misses, target.name);
  const bool isCrit = result.type == DamageResultType::Crit;
  std::string hit = fmt::format("{} for {}", target.name, Grouped(damage));
  if (isCrit) hit += "!";
  if (result.isBackstab) hit += " from behind";
  if (result.shieldValue > 0) hit += fmt::format(" ({} on the shield)", Grouped(result.shieldValue));
  Append(strike.hits, hit);

  target.taken += damage;
  for (Deeds* deeds : {&caster.all, &caster.skills[name]}) {
    deeds->dealt += damage;
    ++deeds->hits;
    deeds->crits += isCrit;
  }
  lastHit = Now();
}

void FightLog::OnCast(Tally& tally, int id, int targetID) {
  const std::string& skill = NameOf("table_skill", id);
  for (Deeds* deeds : {&tally.all, &tally.skills[skill]}) ++deeds->casts;
  const auto target = fighters.find(targetID);
  const bool hasTarget = target != fighters.end() && &target->second != &tally;
  Tell(tally, fmt::format("casts {}{}", skill, hasTarget ? " at " + target->second.name : ""));
}

void FightLog::OnDead(Tally& tally, int killer) {
  tally.leftAt = Now();
  tally.isDead = true;
  const auto by = fighters.find(killer);
  if (by != fighters.end()) ++by->second.kills;
  Tell(tally, by == fighters.end() ? "dies" : "dies, killed by " + by->second.name);
}

// Compares buffs by name: a second one of the same name is not reported.
void FightLog::CompareBuffs(Tally& tally, const Fighter& fighter) {
  std::set<std::string> present;
  for (const auto* list : {&fighter.buffComponent->buffDatas, &fighter.buffComponent->dynamicBuffDatas})
    for (const auto& buff : *list) {
      if (buff->isStop || buff->GetBuffConf().iconID.empty()) continue;
      const std::string& name = NameOf("table_buff", buff->GetBuffID());
      if (!present.insert(name).second || tally.buffs.contains(name)) continue;
      const auto caster = fighters.find(buff->GetCasterGID());
      const bool isOwn = caster == fighters.end() || &caster->second == &tally;
      Tell(tally, fmt::format("gets {}{}", name, isOwn ? "" : " from " + caster->second.name));
    }
  for (const std::string& name : tally.buffs)
    if (!present.contains(name)) Tell(tally, "loses " + name);
  tally.buffs = std::move(present);
}

void FightLog::EndFrame() {
  const Battle& battle = Battle::GetInstance();
  std::erase_if(listeners, [&](const auto& entry) {
    if (battle.GetCharacter(entry.first)) return false;
    if (Tally& gone = fighters[entry.first]; !gone.isDead) gone.leftAt = Now();
    return true;
  });
  TellStrike();
  // Between two fights. Somebody who has left may still hit with a shot or a cast.
  const FightBattleComponent& fight = battle.fightBattleComponent;
  if (listeners.empty() && fight.bulletDatas.empty() && fight.skillDatas.empty()) SumUp();
  if (isOnlyTable) return;
  for (const auto& [id, record] : listeners) {
    Tally& tally = fighters[id];
    const Fighter* fighter = battle.GetCharacter(id);
    if (fighter->buffComponent) CompareBuffs(tally, *fighter);
    if (const int healed = std::exchange(tally.healed, 0)) Tell(tally, "recovers " + Grouped(healed));
  }
}

// Lines

std::string FightLog::Paint(std::string text, const Tally& tally) const {
  if (!isColored) return text;
  const int color = tally.camp == static_cast<int>(FightCampType::Green) ? 32 : 31;
  return fmt::format("\033[{}m{}\033[0m", color, text);
}

std::string FightLog::Open(const Tally& tally) const {
  const Fighter* fighter = Battle::GetInstance().GetCharacter(tally.id);
  const int health = fighter && fighter->attrComponent ? (fighter->attrComponent->GetHPRatio() + 99) / 100 : 0;
  return fmt::format("{:>7}  {} {:>3}%", Seconds(Now() - begin),
                     Paint(fmt::format("{:<{}}", tally.name, nameWidth), tally), health);
}

void FightLog::Tell(const Tally& tally, const std::string& line) {
  if (isOnlyTable) return;
  TellStrike();
  Print(output, "{}  {}\n", Open(tally), line);
}

void FightLog::TellStrike() {
  const auto [caster, skill, opening, hits, misses] = std::exchange(strike, {});
  const std::string entered = std::exchange(newcomers, {});
  if (isOnlyTable) return;
  if (!skill.empty())
    Print(output, "{}  {}{}{}{}{}\n", opening, skill, hits.empty() ? "" : " hits ", hits,
          misses.empty() ? ""
          : hits.empty() ? " misses "
                         : "; misses ",
          misses);
  if (!entered.empty()) Print(output, "{:>7}  Enter {}\n", Seconds(Now() - begin), entered);
}

void FightLog::TellDeeds(const std::string& name, const Deeds& deeds, const std::string& rest) {
  Print(output, "{} {:>9} {:>6} {:>6} {:>6}{}\n", name, Grouped(deeds.dealt), deeds.casts, deeds.hits, deeds.crits,
        rest);
}

void FightLog::Deeds::Add(const Deeds& more) {
  casts += more.casts;
  hits += more.hits;
  crits += more.crits;
  dealt += more.dealt;
}

bool FightLog::Tally::IsSameAs(const Tally& later) const {
  return name == later.name && camp == later.camp && leftAt >= 0 && leftAt <= later.enteredAt;
}

void FightLog::Tally::Add(const Tally& later) {
  taken += later.taken;
  kills += later.kills;
  enteredAt += later.enteredAt - leftAt;  // as if it had never been away
  leftAt = later.leftAt;
  isDead = later.isDead;
  all.Add(later.all);
  for (const auto& [skill, deeds] : later.skills) skills[skill].Add(deeds);
}

void FightLog::SumUp() {
  for (auto& [id, tally] : std::exchange(fighters, {})) {
    std::vector<Tally>& known = sums[tally.name];
    const auto same = std::ranges::find_if(known, [&](const Tally& earlier) { return earlier.IsSameAs(tally); });
    same == known.end() ? known.push_back(std::move(tally)) : same->Add(tally);
  }
}

void FightLog::TellSums() {
  if (lastHit == 0) return;
  listeners.clear();
  SumUp();
  std::vector<Tally> order;
  for (auto& [name, known] : sums) std::ranges::move(known, std::back_inserter(order));
  std::ranges::sort(order, {}, [](const Tally& one) { return std::tuple(one.camp, -one.all.dealt, one.id); });
  Print(output, "\n{:<22} {:>9} {:>6} {:>6} {:>6} {:>7} {:>5} {:>7}\n", "", "dealt", "casts", "hits", "crits!", "taken",
        "kills", "seconds");
  for (const Tally& tally : order) {
    const int64_t end = tally.leftAt >= 0 ? tally.leftAt : std::max(lastHit, tally.enteredAt);
    TellDeeds(Paint(fmt::format("{:<22}", tally.name), tally), tally.all,
              fmt::format(" {:>7} {:>5} {:>7}{}", Grouped(tally.taken), tally.kills, Seconds(end - tally.enteredAt),
                          tally.isDead ? " dead" : ""));
    std::vector<std::pair<std::string, Deeds>> skills(tally.skills.begin(), tally.skills.end());
    std::ranges::sort(skills, {}, [](const auto& skill) { return std::pair(-skill.second.dealt, skill.first); });
    for (const auto& [name, deeds] : skills) TellDeeds(fmt::format("  {:<20}", name), deeds, "");
  }
}

}  // namespace Mordane
