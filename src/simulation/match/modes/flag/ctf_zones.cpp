/*
 * Builds the map's flag zones and keeps just one set of them active. The master draws a set into
 * the room's CurrentCTFZones, and Refresh() switches the zone objects to match it, on every change
 * of the room's state. The queries skip zones that are switched off, so their answers depend on
 * Refresh() having run.
 */
#include "match/modes/flag/ctf_zones.h"

#include "base/log.h"
#include "base/random.h"
#include "environment/map_scene.h"
#include "match/modes/flag/flag_looks.h"
#include "objects/component_entry.h"
#include "room/room_state.h"

COMPONENT(CTFZone);
COMPONENT(CTFZones);

void CTFZones::Created() {
  Instance = this;
  RoomState::changed.Subscribe(*this, &CTFZones::Refresh);
}

void CTFZones::PlaceThoseOfMap() {
  constexpr float Depth = 6, Height = 20;
  const MapScene* map = MapScene::Current();
  if (!map || map->Places().flags.empty()) return Log::WarnOnce("the map has no zones for a flag");
  for (const MapPlaces::Flag& place : map->Places().flags) {
    // The area is flat, so its y is depth along the world's z. An area of 10 by 8 reaches 5 to
    // each side in x and 4 in z.
    const Vector3 middle = place.area.middle, half{place.area.size.x / 2, 0, place.area.size.y / 2};
    SceneObject& object = Object().AddChild("Flag zone");
    object.MoveTo({middle});
    CTFZone& zone = object.Add<CTFZone>();
    zone.team = place.team;
    zone.set = place.set;
    zone.bounds = {middle - half - Up * Depth, middle + half + Up * Height};
    ShowFlagZone(zone);
    allCTFZones.push_back(zone);
  }
  Refresh();
}

void CTFZones::Refresh() {
  for (CTFZone* zone : allCTFZones)
    zone->Object().SetActive(zone->set == RoomState::Current().CurrentCTFZones);
}

void CTFZones::RandomizeZones() {
  if (allCTFZones.empty()) return;
  // A zone is drawn and its set taken, so a set with more zones comes up more often, and the
  // present one may come again.
  RoomState::Set(&RoomState::CurrentCTFZones, OneOf(allCTFZones)->set);
  // Not left to the room's event, as callers go on to reset the flag at once.
  Refresh();
}

const CTFZone* CTFZones::GetZoneOf(int team) const {
  for (const CTFZone* zone : allCTFZones)
    if (zone->IsInUse() && zone->team == team) return zone;
  return nullptr;
}

const CTFZone* CTFZones::ZoneAround(Vector3 place) const {
  for (const CTFZone* zone : allCTFZones)
    if (zone->IsInUse() && zone->bounds.Holds(place)) return zone;
  return nullptr;
}

std::optional<Vector3> CTFZones::Middle() const {
  Vector3 sum;
  float count = 0;
  for (const CTFZone* zone : allCTFZones) {
    if (!zone->IsInUse()) continue;
    sum += zone->bounds.Middle();
    count++;
  }
  // The mean of the zones' centres, or nothing when none is in use, which also avoids a division
  // by zero.
  return count > 0 ? std::optional(sum / count) : std::nullopt;
}
