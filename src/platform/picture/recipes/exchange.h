// Lets one function say how a record lies in the pack, for the baker that writes and the game that reads.
#pragma once
#include "base/parcel.h"

struct PutInto {
  ParcelWriter& parcel;
  void operator()(const auto&... values) { (parcel.Put(values), ...); }
  void List(auto& list, const auto& each) {
    parcel.Put(static_cast<std::uint32_t>(list.size()));
    for (auto& entry : list) each(entry);
  }
};

struct TakeFrom {
  ParcelReader& parcel;
  void operator()(auto&... values) { (parcel.Take(values), ...); }
  void List(auto& list, const auto& each) {
    std::uint32_t count = 0;
    parcel.Take(count);
    while (count-- && parcel.IsWhole()) each(list.emplace_back());
  }
};
