#pragma once
#include "mordane/engine/Log.h"
#include "mordane/foundation/ConfigMgr.h"
#include "mordane/foundation/FixedText.h"

namespace Mordane {

// What GetData does with the id 0: asks the scripts, or returns null.
enum class RowZero { MayExist, NeverExists };

// The rows of one table. The scripts fill a row when it is first used. After that all callers share it until the game
// ends.
template <class Row, FixedText Table, RowZero Zero = RowZero::MayExist>
struct ConfigRows {
  // Returns null if the table has no such row, and asks the scripts again next time. If the scripts fail to fill a row,
  // the error is logged once and the row counts as missing, so that a fight goes on.
  static Row* GetData(int id) {
    if (const auto found = All().find(id); found != All().end()) return found->second.Get();
    if (id == 0 && Zero == RowZero::NeverExists) return nullptr;
    const auto row = New<Row>();
    try {
      ConfigMgr::GetInstance().GetConfigData(Table.text, id, *row);
    } catch (const ScriptError& error) {
      LogError(error.what());
      return Keep(id, nullptr);
    }
    return row->id == 0 ? nullptr : Keep(id, row);
  }

 private:
  struct Rows : std::unordered_map<int, Ref<Row>> {};
  static Rows& All() { return Corvane::KeptState<Rows>(); }
  static Row* Keep(int id, const Ref<Row>& row) { return All().emplace(id, row).first->second.Get(); }
};

}  // namespace Mordane
