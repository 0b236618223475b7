#pragma once
#include <optional>
#include <vector>

#include "mordane/characters/FightTypes.h"
#include "mordane/engine/FunctionRef.h"
#include "mordane/engine/objects/SceneObject.h"
#include "mordane/fight/battle/Budget.h"
#include "mordane/foundation/Modules.h"

namespace Mordane {

class AttrComponent;
class Fighter;

// A fighter as the target queries see it.
struct FightEntry {
  Vector3 position;
  float radius = 0;                     // ColliderComponent::LogicCollisionRadius
  Fighter* character = nullptr;         // null if it has left
  const AttrComponent* attr = nullptr;  // its attributes, or null
  float reach = 0;                      // distance at which it can be hit: its radius, or the corners of its box
  FightCampType campType{};             // copied from its attributes
  bool isBox = false;
};

// Finds the fighters near a place without going through all of them. Each fighter has a number, in order of entry. The
// ground is divided into squares, which repeat every 512 meters. The few fighters that are too large for a square, or
// that move with a parent, are part of every search.
class FighterGrid final : MoveWatcher {
 public:
  FighterGrid();

  void Add(Fighter& fighter);  // gives it the next number
  void SetSize(size_t number, float radius, const Vector3& box);
  void SetAttr(size_t number, const AttrComponent* attr);
  void Remove(size_t number);  // leaves a hole
  void CloseHoles();           // renumbers the others

  // All entries, including holes.
  const std::vector<FightEntry>& GetAll();
  // Calls `use` for each fighter that may reach into this circle, and for some that don't, in order of entry. `use` may
  // search again, but no fighter may enter, leave or move meanwhile.
  template <class F>
  void ForEachNear(const Vector3& center, float radius, F&& use) {
    const size_t first = found.size();
    const bool isWide = !FindNear(center, radius);
    Reaction::CountWork(1 + static_cast<int64_t>(isWide ? entries.size() : found.size() - first) / 4);
    if (isWide) {
      for (const FightEntry& entry : GetAll())
        if (entry.character) use(entry);
      return;
    }
    for (size_t i = first, end = found.size(); i < end; ++i) use(entries[found[i]]);
    found.resize(first);
  }
  // Calls `use` for the fighters within a squared distance, the nearest squares first, and leaves out the camp
  // `except`. `use` returns the squared distance within which the search goes on. It may do no more than in
  // ForEachNear.
  using UseWithin = FunctionRef<float(const FightEntry&, float squaredDistance)>;
  void ForEachOutwards(const Vector3& center, float squaredDistance, std::optional<FightCampType> except,
                       UseWithin use);

 private:
  // The fighters of one square form a list, whose links contain everything that a search reads.
  struct Link {
    float x = 0, z = 0, reach = 0;
    int next = None;
  };
  struct Seat {
    int square = None, previous = None;
  };
  // How many fighters stand in a block: in a single square, or in four blocks of the next smaller size.
  struct Block {
    int all = 0, green = 0, red = 0;
    bool HasOthersThan(std::optional<FightCampType> camp) const {
      return all > (camp == FightCampType::Green ? green : camp == FightCampType::Red ? red : 0);
    }
  };
  struct Search;
  static constexpr int None = -1;

  void OnMoved(int number) override;
  void Place(int number, int square);
  bool FindNear(const Vector3& center, float radius);  // appends to `found`; false if going through all is cheaper
  void FollowParents();
  void Count(int number, int change);  // adds to the counts of the blocks in which the fighter stands
  void VisitBlock(Search& search, int size, int column, int row);
  void VisitSquare(Search& search, int square);

  std::vector<FightEntry> entries;
  std::vector<Link> links;
  std::vector<Seat> seats;
  std::vector<int> firsts;                 // first fighter of each square
  std::vector<std::vector<Block>> blocks;  // of each size: single squares first, the whole grid last
  std::vector<int> found;
};

}  // namespace Mordane
