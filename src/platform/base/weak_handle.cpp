/*
 * Lends each object a place in a shared table, and reuses that place after the object's end.
 */
#include "base/weak_handle.h"

Trackable::Trackable() {
  if (WeakHandle::freePlaces.empty()) {
    life.place = static_cast<std::uint32_t>(WeakHandle::endings.size());
    WeakHandle::endings.push_back(0);
  } else {
    life.place = WeakHandle::freePlaces.back();
    WeakHandle::freePlaces.pop_back();
  }
  life.ending = WeakHandle::endings[life.place];
}

Trackable::~Trackable() {
  // From here on, handles with the old count are over, even once a new object has the place.
  WeakHandle::endings[life.place]++;
  WeakHandle::freePlaces.push_back(life.place);
}
