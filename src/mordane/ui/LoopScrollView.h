#pragma once
#include "mordane/engine/ui/Widget.h"
#include "mordane/foundation/Modules.h"

namespace Mordane {

class LoopScrollViewItem;

// A row of equal items that is dragged sideways. The item in the middle is the largest and lies on top. After a drag
// the row glides until the nearest item is in the middle, and then calls the focus callback with its index.
class LoopScrollView : public Component {
 public:
  static constexpr int MostItems = 10000;

  // Fills the row with `count` items, and calls `onCreated` with each. The next focus or drag sets their scales and
  // order.
  void Initialize(int count, const std::function<void(int index, SceneObject& item)>& onCreated);
  void CacheItems();          // empties the row and keeps its items for the next Initialize
  void FocusItem(int index);  // puts the item in the middle at once, without calling the focus callback
  // Calls the function with the index of the item on which a glide has ended.
  void SetFocusCallback(std::function<void(int)> callback) { OnFocusCallback = std::move(callback); }

  void OnBeginDrag() { autoFocusCoroutine.Stop(); }
  void OnDragItem(float dx);
  void OnEndDragItem();

  void Awake() override { TakeTemplate(); }
  void DropCallbacks() override { OnFocusCallback = {}; }
  void OnDestroy() override;

  Ref<UIElement> Content;           // the row
  Ref<SceneObject> ItemTemplate;    // the model for all items, itself hidden; must have been made by a template
  float ItemPadding = 0;            // between two items
  float ItemScaleMax = 1;           // of the item in the middle
  float ItemScaleMin = 0.75f;       // of items that are one item's width or more away from the middle
  float AutoMoveMaxSpeed = 1;       // of long glides, in units a second
  float AutoMoveMinSpeed = 1;       // of short glides, in units a second
  bool AutoHideSmallItems = false;  // hides items up to AutoHideItemScale while the row is at rest
  float AutoHideItemScale = 0;
  bool ClearCache = true;  // Initialize destroys the old items instead of reusing them

 private:
  void TakeTemplate();  // measures and hides it
  float Step() const { return itemWidth + ItemPadding; }
  LoopScrollViewItem& TakeItem();
  void Refresh(bool isAtRest);
  Routine Glide();

  std::function<void(int)> OnFocusCallback;
  float itemWidth = 0;
  float contentOffset = 0, contentMinOffset = 0;  // 0 puts the first item in the middle
  int lastFilling = 0;                            // number of the last call of Initialize
  RoutineHandle autoFocusCoroutine;
  std::vector<Ref<LoopScrollViewItem>> items, cache;
};
DESCRIBE_CLASS(LoopScrollView)

// Passes the drags of one item on to its view.
class LoopScrollViewItem : public Widget {
 public:
  bool Handles(PointerEvent event) const override { return IsDragEvent(event); }
  void OnPointer(PointerEvent event, PointerEventData& data) override;

  Ref<LoopScrollView> ScrollView;
  int Index = 0;
  float Scale = 0;
};
DESCRIBE(LoopScrollViewItem, Index, Scale)

}  // namespace Mordane
