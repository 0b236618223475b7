#pragma once
#include "Mordane.h"
#include "engine/ui/Widget.h"

namespace Mordane {

class LoopScrollViewItem;

// A row of equal items that is dragged sideways. The item in the middle is the largest and lies on top. After a drag
// the row glides to the nearest item and tells its index.
class LoopScrollView : public Component {
 public:
  static constexpr int MostItems = 10000;

  // Fills the row anew, and calls back with each item. Scales and order follow at the next focus or drag.
  void Initialize(int count, const std::function<void(int index, SceneObject& item)>& onCreated);
  void CacheItems();          // empties the row and keeps its items for the next filling
  void FocusItem(int index);  // at once, without a callback
  void SetFocusCallback(std::function<void(int)> callback) { OnFocusCallback = std::move(callback); }

  void OnBeginDrag() { autoFocusCoroutine.Stop(); }
  void OnDragItem(float dx);
  void OnEndDragItem();

  void Awake() override;
  void OnDestroy() override;

  Ref<UIElement> Content;         // the row
  Ref<SceneObject> ItemTemplate;  // an object of the same template as the view; it is hidden
  float ItemPadding = 0;
  float ItemScaleMax = 1, ItemScaleMin = 0.75f;      // in the middle, and from one item's width away
  float AutoMoveMaxSpeed = 1, AutoMoveMinSpeed = 1;  // units a second, for long and for short glides
  bool AutoHideSmallItems = false;                   // at rest, those whose scale is at most AutoHideItemScale
  float AutoHideItemScale = 0;
  bool ClearCache = true;  // a filling destroys the old items, and does not use them again

 private:
  float Step() const { return itemWidth + ItemPadding; }
  LoopScrollViewItem& TakeItem();
  void Refresh(bool isAtRest);
  Routine Glide();

  std::function<void(int)> OnFocusCallback;
  float itemWidth = 0;
  float contentOffset = 0, contentMinOffset = 0;  // 0 has the first item in the middle
  RoutineHandle autoFocusCoroutine;
  std::vector<Ref<LoopScrollViewItem>> items, cache;
};
DESCRIBE_CLASS(LoopScrollView)

// Hands the drags of one item to its view.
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
