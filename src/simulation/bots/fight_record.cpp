#include "bots/fight_record.h"

#include <algorithm>

#include "assembly/addon_on_vehicle.h"
#include "bots/bot_lookout.h"
#include "bots/offline_player.h"
#include "environment/destructible_objects.h"
#include "items/item_pickup.h"
#include "match/match_manager.h"
#include "match/modes/flag/ctf_flag.h"
#include "match/points/conquest_point.h"
#include "objects/component_entry.h"
#include "physics/cast.h"
#include "robot/player.h"
#include "room/players.h"
#include "weapons/guns/car_gun.h"

COMPONENT(FightRecord);

float FightFigures::Median(std::vector<float> values) {
  std::ranges::sort(values);
  return values.empty() ? 0 : values[values.size() / 2];
}

void FightRecord::Created() {
  Player::gotHit.Subscribe(*this, &FightRecord::CountHit);
  Player::died.Subscribe(*this, &FightRecord::CountDeath);
  Player::respawned.Subscribe(*this, [this](Player& robot) { lives.erase(robot.playerID); });
  CarGun::fired.Subscribe(*this, [this](const CarGun&, const GunShot&) { figures.shots++; });
  AddonOnVehicle::used.Subscribe(*this, [this](const AddonOnVehicle&) { figures.addonUses++; });
  ConquestPoint::ownerChanged.Subscribe(
      *this, [this](ConquestPoint& point, int) { figures.captures += point.OwnerTeam != NoTeam; });
  CTFFlag::delivered.Subscribe(*this, [this](int) { figures.flagCaptures++; });
  ItemPickup::pickedUp.Subscribe(*this, [this](Player&) { figures.pickups++; });
  DestructibleObjects::propBroken.Subscribe(*this, [this] { figures.propsBroken++; });
}

static bool IsAlone(const Player& robot) {
  return std::ranges::none_of(Players::All(), [&](const Player* other) {
    return IsLivingEnemy(robot, *other) && IsWayClear(robot.centerPosition, other->centerPosition);
  });
}

void FightRecord::LateUpdate() {
  constexpr float LookInterval = 0.5f;
  if (MatchManager::ShootingDisabled()) return;
  const bool looks = look.Every(LookInterval);
  for (const Player* robot : Players::All()) {
    if (!robot->IsOnMap()) continue;
    const Vector3 place = robot->Object().Position();
    const auto [life, isNew] = lives.try_emplace(robot->playerID, Trace{place, place});
    if (isNew) life->second.brain = robot->Object().Find<OfflinePlayer>();
    Follow(*robot, life->second);
    if (looks && IsAlone(*robot)) figures.secondsAlone += LookInterval;
  }
}

void FightRecord::Follow(const Player& robot, Trace& life) {
  constexpr float StandingSpeed = 1.5f, Headway = 3, StuckAfter = 4, LeastUprightness = 0.4f;
  const float seconds = Clock::FrameTime();
  const Vector3 place = robot.Object().Position();
  const float way = Distance(std::exchange(life.place, place), place);
  life.age += seconds;
  figures.secondsAlive += seconds;
  figures.metresDriven += way;
  if (way < StandingSpeed * seconds) figures.secondsStanding += seconds;
  if ((robot.Object().WorldRotation() * Up).y < LeastUprightness) figures.secondsOverturned += seconds;

  if (!life.brain || !life.brain->wantsToMove || Distance(place, life.placeOfHeadway) > Headway) {
    life.placeOfHeadway = place;
    life.secondsSinceHeadway = 0;
    return;
  }
  // Once it counts as stuck, it has been so from the start.
  const bool wasStuck = life.secondsSinceHeadway > StuckAfter;
  life.secondsSinceHeadway += seconds;
  if (life.secondsSinceHeadway > StuckAfter)
    figures.secondsStuck += wasStuck ? seconds : life.secondsSinceHeadway;
}

void FightRecord::CountHit(const RobotHit& hit) {
  if (hit.victim.SameTeamAs(hit.damager)) return;
  for (const Player* robot : {&hit.victim, &hit.damager}) {
    const auto life = lives.find(robot->playerID);
    if (life != lives.end() && !std::exchange(life->second.hasFought, true))
      figures.secondsToFirstHit.push_back(life->second.age);
  }
}

void FightRecord::CountDeath(const Death& death) {
  if (!death.killer || death.killer == &death.victim) {
    figures.accidents++;
    return;
  }
  figures.kills++;
  figures.killsOfTeam[death.killer->team]++;
  if (death.killer->IsAlive())
    figures.killRanges.push_back(Distance(death.killer->centerPosition, death.position));
}
