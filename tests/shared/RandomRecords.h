#pragma once
#include <string>

#include "mordane/engine/math/Random.h"
#include "mordane/foundation/Modules.h"

namespace Mordane {

// The record types of all kinds of skill, buff, trigger, shot and effect, without the kinds that tests have added.
TypeList AllKinds();

// Fills records of any kind with random values. Most values suit the type and the name of their column; now and then
// one is 0, negative or huge.
class RandomRecords {
 public:
  // The records refer to this many skills, buffs and shots, whose ids start at firstID, and to timelines and curves 1
  // to 3.
  static constexpr int RowCount = 4;
  // Prefers kinds with `word` in their names, because the kinds of one kit need each other.
  RandomRecords(int seed, int itsFirstID, std::string itsWord);

  Ref<Counted> Make(const TypeInfo& type);     // a record of exactly this class
  Ref<Counted> MakeAny(const TypeInfo& base);  // a record of a random class derived from `base`

 private:
  void Fill(const FieldInfo& field, void* place);
  template <class T>
  bool FillAs(const FieldInfo& field, void* place);
  template <class T>
  T ValueFor(const std::string& name, const char* table);
  int WholeFor(const std::string& name, const char* table = nullptr);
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
