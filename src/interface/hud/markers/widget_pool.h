// Copies of a layout that are placed when first needed and then used again and again.
#pragma once
#include "assembly/instantiation_pool.h"
#include "objects/template.h"

// Item is the component at the layout's root.
template <class Item>
class WidgetPool {
 public:
  // The first ones can be placed at once, or their first use would cost a frame in a fight.
  void Use(Asset<Template> itemLayout, SceneObject& itemsParent, size_t inAdvance = 0) {
    layout = std::move(itemLayout);
    parent = itemsParent;
    if (inAdvance > 0) (*this)[inAdvance - 1];
    HideFrom(0);
  }

  // As active as it was left, or as the layout says.
  Item& operator[](size_t index) {
    while (items.size() <= index)
      items.push_back(GameObjectInstantiationPool::Instantiate(layout->name, *parent).template Find<Item>());
    return *items[index];
  }
  Item& Show(size_t index) {
    Item& item = (*this)[index];
    item.Object().SetActive(true);
    return item;
  }
  // The one that was taken longest ago, once there are so many.
  Item& ShowNextOf(size_t count) { return Show(taken++ % std::max<size_t>(count, 1)); }
  void HideFrom(size_t first) {
    for (size_t i = first; i < items.size(); i++) items[i]->Object().SetActive(false);
  }

  size_t size() const { return items.size(); }
  auto begin() const { return items.begin(); }
  auto end() const { return items.end(); }

 private:
  Asset<Template> layout;
  Ref<SceneObject> parent;
  std::vector<Item*> items;  // they go with their parent, as the pool's owner does
  size_t taken = 0;
};
