// Where the flag is brought to. A map has one or more sets of zones; one set at a time is in use, which the
// room's property CurrentCTFZones names.
#pragma once
#include <optional>
#include <vector>

#include "objects/component.h"

class CTFZone : public Component {
  MEMBERS(CTFZone);
  int team = 0;  // that defends it
  int set = 0;
  Box bounds;

  bool IsInUse() const { return Object().IsActiveInScene(); }
};

class CTFZones : public Component {
  MEMBERS(CTFZones);
  static inline Ref<CTFZones> Instance;  // none in other modes
  std::vector<Ref<CTFZone>> allCTFZones;

  void PlaceThoseOfMap();
  void RandomizeZones();  // by the master
  const CTFZone* GetZoneOf(int team) const;
  const CTFZone* ZoneAround(Vector3 place) const;
  std::optional<Vector3> Middle() const;  // of those in use

 private:
  void Created() override;
  void Refresh();
};
