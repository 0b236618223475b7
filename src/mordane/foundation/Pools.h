#pragma once
#include <memory>
#include <unordered_map>
#include <vector>

#include "mordane/foundation/Singleton.h"

namespace Mordane {

// Lends containers that keep their memory between uses.
template <class Container>
class ContainerPool {
 public:
  static Container Pop() {  // always empty
    if (pool.empty()) return {};
    Container container = std::move(pool.back());
    pool.pop_back();
    return container;
  }
  static void Push(Container&& container) {
    container.clear();
    pool.push_back(std::move(container));
  }

 private:
  static inline std::vector<Container> pool;
};
template <class T>
using ListPool = ContainerPool<std::vector<T>>;
template <class Key, class Value>
using DictionaryPool = ContainerPool<std::unordered_map<Key, Value>>;

// Lends objects that reset themselves in `MRecycleObject`. It stores those that come back, at most 64.
template <class T>
class MObjectPool : public Corvane::Singleton<MObjectPool<T>> {
 public:
  static constexpr int InitCount = 8;
  static constexpr int MaxCount = 64;

  MObjectPool() { Fill(InitCount); }

  std::unique_ptr<T> Create() {
    if (objs.empty()) {
      // Makes room for twice as many: one new object is returned at once, the others are stored.
      const int added = std::min(room, MaxCount - room);
      room += added;
      Fill(added - 1);
      return std::make_unique<T>();
    }
    std::unique_ptr<T> object = std::move(objs.back());
    objs.pop_back();
    return object;
  }

  // An object that finds no room is deleted without a reset.
  void Destroy(std::unique_ptr<T> object) {
    if (static_cast<int>(objs.size()) == room) return;
    object->MRecycleObject();
    objs.push_back(std::move(object));
  }

 private:
  void Fill(int count) {
    for (int i = 0; i < count; ++i) objs.push_back(std::make_unique<T>());
  }

  std::vector<std::unique_ptr<T>> objs;
  int room = InitCount;
};

}  // namespace Mordane
