#pragma once
#include <string>

#include "Mordane.h"
#include "engine/math/Random.h"

namespace Mordane {

// The records of all kinds of all families that have a member.
TypeList AllKinds();

// Fills records of any kind by their descriptions, with values that suit the names of their columns, and now and then
// with 0, a negative or a huge one.
class RandomRecords {
 public:
  // Rows name the skills, buffs and shots from firstID on, so many of each, and the timelines and curves 1 to 3.
  static constexpr int RowCount = 4;
  // Kinds with `word` in their names are preferred, since those of one kit need each other.
  RandomRecords(int seed, int itsFirstID, std::string itsWord);

  Ref<Counted> Make(const TypeInfo& type);     // of this very class
  Ref<Counted> MakeAny(const TypeInfo& base);  // of any class that stands for it

 private:
  void Fill(const FieldInfo& field, void* place);
  template <class T>
  bool FillAs(const FieldInfo& field, void* place);
  template <class T>
  T ValueFor(const std::string& name);
  int WholeFor(const std::string& name);
  float FloatFor(const std::string& name);
  bool Chance(int percent) { return random.Range(0, 100) < percent; }
  template <class T>
  T OneOf(const std::vector<T>& values) {
    return values[static_cast<size_t>(random.Range(0, static_cast<int>(values.size())))];
  }

  Random random;
  const int firstID;
  const std::string word;
  int depth = 0;
};

}  // namespace Mordane
