#pragma once
#include <cstddef>
#include <initializer_list>
#include <vector>

namespace Mordane::Engine {

// A list that a table or file may leave out. An absent list is empty, but differs from one that was given as empty.
template <class T>
class List : public std::vector<T> {
 public:
  List() = default;
  List(std::initializer_list<T> values) : std::vector<T>(values), given(true) {}
  bool IsAbsent() const { return !given && this->empty(); }
  void MarkGiven() { given = true; }

 private:
  bool given = false;
};

// Returns the element at an index, or an empty value if the index is outside the list.
template <class T>
const T& ElementAt(const std::vector<T>& list, int index) {
  static const T none{};
  return index >= 0 && static_cast<size_t>(index) < list.size() ? list[static_cast<size_t>(index)] : none;
}

}  // namespace Mordane::Engine
