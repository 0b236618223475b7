#pragma once
#include "mordane/foundation/Modules.h"

// Columns that refer to something. Scripts and files see plain numbers. The type tells the check at the start what must
// exist; 0 refers to nothing.
//
//   TimelineID laserExpID;
//   BuffIDs finishBuffIDs;
namespace Mordane {

template <const char* Table>
struct IDOf {
  int id = 0;
  constexpr operator int() const { return id; }
  IDOf& operator=(int itsID) { return id = itsID, *this; }
};
// In a list of pairs, only the first number of each pair is an id.
template <const char* Table, size_t Step = 1>
struct IDsOf : List<int> {
  using List<int>::List;
};

inline constexpr char SkillTable[] = "table_skill", BuffTable[] = "table_buff", LeveledBuffs[] = "buff with a level",
                      BulletTable[] = "table_bullet", Timelines[] = "timeline",
                      HitTimelines[] = "timeline with a hit frame", Curves[] = "curve", Attributes[] = "attribute";
using SkillID = IDOf<SkillTable>;
using SkillIDs = IDsOf<SkillTable>;
using BuffID = IDOf<BuffTable>;
using BuffIDs = IDsOf<BuffTable>;
using BuffLevels = IDsOf<LeveledBuffs, 2>;  // pairs of id and level
using BulletID = IDOf<BulletTable>;
using BulletIDs = IDsOf<BulletTable>;
using TimelineID = IDOf<Timelines>;
using HitTimelineID = IDOf<HitTimelines>;  // of a skill that acts at the hit frames (`Hud`) of this timeline
using CurveID = IDOf<Curves>;
using AttrPairs = IDsOf<Attributes, 2>;  // pairs of an AttrType and what is added to it

}  // namespace Mordane

template <const char* Table>
struct Mordane::Engine::ValueOf<Mordane::IDOf<Table>> : ValueOf<int> {
  static void Read(Input& from, Mordane::IDOf<Table>& id) { ValueOf<int>::Read(from, id.id); }
  static void Write(Output& to, Mordane::IDOf<Table> id) { to.Reference(id, Table); }
};
template <const char* Table, size_t Step>
struct Mordane::Engine::ValueOf<Mordane::IDsOf<Table, Step>> : ValueOf<List<int>> {
  static void Write(Output& to, const List<int>& ids) {
    if (ids.IsAbsent()) return to.None();
    to.List(ids.size(), [&](size_t index, Output& element) {
      index % Step == 0 ? element.Reference(ids[index], Table) : element.Number(ids[index]);
    });
  }
};
