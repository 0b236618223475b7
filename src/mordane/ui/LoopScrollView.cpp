#include "mordane/ui/LoopScrollView.h"

#include "mordane/engine/Time.h"
#include "mordane/engine/objects/Template.h"
#include "mordane/engine/script/ScriptClass.h"

namespace Mordane {

void LoopScrollView::TakeTemplate() {
  if (!ItemTemplate) return;
  itemWidth = UIElement::Of(*ItemTemplate).GetRect().size.x;
  ItemTemplate->SetActive(false);
}

void LoopScrollView::OnDestroy() {
  items.clear();
  cache.clear();
}

void LoopScrollView::Initialize(int count, const std::function<void(int, SceneObject&)>& onCreated) {
  if (count > MostItems) throw ValueError(fmt::format("a row has at most {} items", MostItems));
  TakeTemplate();
  contentMinOffset = Step() * static_cast<float>(1 - count);
  if (ClearCache) {
    for (const auto& item : std::exchange(items, {}))
      if (item) item->GetSceneObject().Destroy();
  } else {
    CacheItems();
  }
  const int filling = ++lastFilling;  // onCreated may fill the row anew
  for (int index = 0; index < count && filling == lastFilling && !IsDestroyed(); ++index) {
    if (!Content) throw ValueError("Content is not set");
    LoopScrollViewItem& item = TakeItem();
    SceneObject& object = item.GetSceneObject();
    item.ScrollView = this;
    item.Index = index;
    items.push_back(&item);
    object.SetName(std::to_string(index));
    object.SetParent(&Content->GetSceneObject(), false);
    item.GetElement().SetAnchoredPosition({static_cast<float>(index) * Step(), 0});
    object.SetActive(true);
    if (onCreated) onCreated(index, object);
  }
}

LoopScrollViewItem& LoopScrollView::TakeItem() {
  Ref<LoopScrollViewItem> kept;
  for (; !kept && !cache.empty(); cache.pop_back()) kept = cache.back();
  if (kept) return *kept;
  const Template* made = ItemTemplate ? ItemTemplate->GetTemplate() : nullptr;
  if (!made) throw ValueError("ItemTemplate must be an object that a template made");
  return made->Instantiate().AddComponent<LoopScrollViewItem>();
}

void LoopScrollView::CacheItems() {
  for (const auto& item : std::exchange(items, {})) {
    if (!item) continue;
    SceneObject& object = item->GetSceneObject();
    cache.push_back(item);
    object.SetParent(&GetSceneObject(), false);
    object.SetActive(false);
  }
}

void LoopScrollView::FocusItem(int index) {
  autoFocusCoroutine.Stop();
  contentOffset = -static_cast<float>(index) * Step();
  Refresh(true);
}

void LoopScrollView::Refresh(bool isAtRest) {
  if (Content) Content->SetAnchoredPosition({contentOffset, 0});
  std::erase(items, nullptr);
  for (const auto& item : items) {
    const float distance = std::abs(item->GetElement().GetAnchoredPosition().x + contentOffset);
    const float scale = distance < itemWidth ? Lerp(ItemScaleMax, ItemScaleMin, distance / itemWidth) : ItemScaleMin;
    item->Scale = std::isnan(scale) ? 0 : scale;  // items are sorted by it, and NaN has no order
    item->GetSceneObject().localScale = {item->Scale, item->Scale, item->Scale};
  }
  std::ranges::sort(items, {}, [](const auto& item) { return item->Scale; });
  int place = 0;
  for (const auto& item : items) item->GetSceneObject().SetSiblingIndex(place++);
  if (!AutoHideSmallItems) return;
  for (const auto& item : std::vector(items))  // SetActive may run a script that refills the row
    if (item) item->GetSceneObject().SetActive(!isAtRest || item->Scale > AutoHideItemScale);
}

void LoopScrollView::OnDragItem(float dx) {
  contentOffset = std::max(contentMinOffset, std::min(contentOffset + dx, 0.0f));
  Refresh(false);
}

void LoopScrollView::OnEndDragItem() {
  autoFocusCoroutine.Stop();  // another finger may have started a glide already
  autoFocusCoroutine = StartRoutine(Glide());
}

Routine LoopScrollView::Glide() {
  const float place = -contentOffset / Step();
  const int whole = std::abs(place) < 1e9f ? static_cast<int>(place) : 0;  // `place` is not finite if Step() is 0
  const int index = whole + (std::isfinite(place) && place - static_cast<float>(whole) >= 0.5f);
  const float target = -static_cast<float>(index) * Step();
  const float length = std::abs(target - contentOffset);
  const float speed = Lerp(AutoMoveMinSpeed, AutoMoveMaxSpeed, std::clamp((length - 20) / 100, 0.0f, 1.0f));

  for (float move; (move = speed * Time::unscaledDelta) < std::abs(target - contentOffset); co_await NextFrame()) {
    contentOffset += target > contentOffset ? move : -move;
    Refresh(false);
  }
  contentOffset = target;
  Refresh(true);
  if (const auto callback = OnFocusCallback) callback(index);
}

void LoopScrollViewItem::OnPointer(PointerEvent event, PointerEventData& data) {
  if (!ScrollView) return;
  if (event == PointerEvent::BeginDrag)
    ScrollView->OnBeginDrag();
  else if (event == PointerEvent::Drag)
    ScrollView->OnDragItem(data.delta.x);
  else
    ScrollView->OnEndDragItem();
}

SCRIPT_CLASS(LoopScrollView, FIELD(Content), FIELD(ItemTemplate), FIELD(ItemPadding), FIELD(ItemScaleMax),
             FIELD(ItemScaleMin), FIELD(AutoMoveMaxSpeed), FIELD(AutoMoveMinSpeed), FIELD(AutoHideSmallItems),
             FIELD(AutoHideItemScale), FIELD(ClearCache), OPERATION(Initialize), OPERATION(FocusItem),
             OPERATION(SetFocusCallback), OPERATION(CacheItems))

}  // namespace Mordane
