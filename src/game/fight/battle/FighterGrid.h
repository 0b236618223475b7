#pragma once
#include <vector>

#include "Mordane.h"
#include "characters/FightTypes.h"
#include "engine/FunctionRef.h"
#include "engine/objects/SceneObject.h"

namespace Mordane {

class AttrComponent;
class Character;

// A fighter as the target queries see it.
struct FightEntry {
  Vector3 position;
  float radius = 0;                     // ColliderComponent::LogicCollisionRadius
  Character* character = nullptr;       // none for one that has left
  const AttrComponent* attr = nullptr;  // its own, or none
  float reach = 0;           // how far from its position it can be met: the radius, or the corners of its box
  FightCampType campType{};  // that of its attributes
  bool isBox = false;
};

// Where the fighters of a battle stand, so that a question about one place need not ask them all. Each has a number, in
// order of entry. The ground is cut into squares that repeat after some hundred steps; the few who are too large for a
// square, or move with a parent, are always asked.
class FighterGrid final : MoveWatcher {
 public:
  FighterGrid();

  void Add(Character& character);  // with the next number
  void SetSize(size_t number, float radius, const Vector3& box);
  void SetAttr(size_t number, const AttrComponent* attr);
  void Remove(size_t number);  // leaves a hole
  void CloseHoles();           // the others move up

  // All, holes too.
  const std::vector<FightEntry>& GetAll();
  // Calls `use` in order of entry for each fighter that may reach into this circle, and for some that don't. It may ask
  // again, but no fighter may come, go or move meanwhile.
  template <class F>
  void ForEachNear(const Vector3& center, float radius, F&& use) {
    const size_t first = found.size();
    if (!FindNear(center, radius)) {
      for (const FightEntry& entry : GetAll())
        if (entry.character) use(entry);
      return;
    }
    for (size_t i = first, end = found.size(); i < end; ++i) use(entries[found[i]]);
    found.resize(first);
  }

 private:
  // Those of one square form a list, whose links hold all that a search reads.
  struct Link {
    float x = 0, z = 0, reach = 0;
    int next = None;
  };
  struct Seat {
    int square = None, previous = None;
  };
  static constexpr int None = -1;

  void OnMoved(int number) override;
  void Place(int number, int square);
  bool FindNear(const Vector3& center, float radius);  // appends to `found`; false when asking all is cheaper
  void FollowParents();

  std::vector<FightEntry> entries;
  std::vector<Link> links;
  std::vector<Seat> seats;
  std::vector<int> firsts;  // of each square
  std::vector<int> found;
};

}  // namespace Mordane
