#pragma once
#include <initializer_list>
#include <vector>

namespace engine {

// A list that a table or file may leave out: an absent list is empty too, but can be told from one given as empty.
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

// An element by its place; an empty value outside the list.
template <class T>
const T& ElementAt(const std::vector<T>& list, int index) {
  static const T none{};
  return index >= 0 && static_cast<size_t>(index) < list.size() ? list[static_cast<size_t>(index)] : none;
}

}  // namespace engine
