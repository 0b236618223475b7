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

}  // namespace engine
