// The components of one class that run now, so that drawing
// needn't search the scenes. In the order of their coming.
#pragma once
#include <vector>

template <class C>
class Running {
 public:
  static void Add(C& component) { all.push_back(&component); }
  static void Remove(C& component) { std::erase(all, &component); }
  static const std::vector<C*>& All() { return all; }

 private:
  static inline std::vector<C*> all;
};
