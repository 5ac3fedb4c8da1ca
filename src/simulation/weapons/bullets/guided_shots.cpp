#include "weapons/bullets/guided_shots.h"

#include "base/clock.h"
#include "catalogue/weapon.h"
#include "objects/per_game.h"
#include "robot/player.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "weapons/bullets/bullet.h"

namespace {
constexpr float MasterHearsWithin = .5f;  // of a shot that was fired here, beside the time on the wire

// A copy that only lags behind meets what the true one has met. Moved ahead, it would leap through walls,
// and past a robot that is seen here some metres from where the master has it.
bool IsAstray(const Bullet& missile, Vector3 truePosition) {
  constexpr float MostLag = 30;
  return Distance(missile.flight.position, truePosition) > MostLag;
}
}  // namespace

bool GuidedShotState::IsPossible() const {
  constexpr float FarthestPlace = 20000, Fastest = 2000;
  return Length(position) < FarthestPlace && Length(velocity) < Fastest;
}

GuidedShots& GuidedShots::Current() {
  return PerGame<GuidedShots>();
}

void GuidedShots::Enter(Bullet& bullet) {
  if (bullet.weapon->UsesGuidedBullets()) guidedBullets.push_back(bullet);
  if (bullet.weapon->isLockonDistraction) lockonDistractions.push_back({bullet.owner, bullet.Object()});
}

void GuidedShots::Leave(const Bullet& bullet) {
  const auto isOver = [&](const Bullet* listed) { return !listed || listed == &bullet; };
  if (std::erase_if(guidedBullets, isOver) > 0) timeLastEnded = Clock::Now();
  std::erase_if(lockonDistractions,
                [&](const LockOnDistraction& one) { return one.object == &bullet.Object(); });
}

bool LockOnDistraction::IsEnemyOfPlayer(const Player& player) const {
  return owner && owner != &player && !owner->SameTeamAs(player);
}

// A shot's object follows its flight only where it is seen.
Vector3 LockOnDistraction::Position() const {
  const Bullet* shot = object->Find<Bullet>();
  return shot ? shot->flight.position : object->Position();
}

bool GuidedShots::IsDazzled(const Player& robot) {
  const auto& uses = Current().timeLastUsedAntiGuidedMissile;
  const auto last = uses.find(robot.playerID);
  return last != uses.end() && Clock::Since(last->second) <= GameSettings::General().flareDistractTime;
}

// A missile minds only the first decoy that it notices, and
// notices them from afar while its target burns flares.
std::optional<Vector3> GuidedShots::DecoyFor(const Bullet& missile) {
  constexpr float NoticedWithin = 90, FollowedWithin = 50, FactorOfFlares = 3;
  std::erase_if(lockonDistractions,
                [](const LockOnDistraction& one) { return !one.object || !one.object->IsActiveInScene(); });
  const float factor = missile.targetPlayer && IsDazzled(*missile.targetPlayer) ? FactorOfFlares : 1;
  for (const LockOnDistraction& decoy : lockonDistractions) {
    if (!decoy.IsEnemyOfPlayer(*missile.owner)) continue;
    const Vector3 place = decoy.Position();
    const float distance = Distance(place, missile.flight.position);
    if (distance >= NoticedWithin * factor) continue;
    if (distance < FollowedWithin * factor) return place;
    return {};
  }
  return {};
}

bool GuidedShots::IsAimedAt(const Bullet* missile, const Player& robot) {
  return missile && missile->targetPlayer == &robot;
}

bool GuidedShots::HasNews() const {
  return !guidedBullets.empty() || Clock::Since(timeLastEnded) < 2 * MasterHearsWithin;
}

std::vector<GuidedShotState> GuidedShots::States() const {
  std::vector<GuidedShotState> states;
  for (const Bullet* missile : guidedBullets)
    if (missile)
      states.push_back({missile->guidedBulletID, missile->flight.position, missile->flight.velocity});
  return states;
}

void GuidedShots::FollowMaster(const std::vector<GuidedShotState>& states, float age) {
  std::erase(guidedBullets, nullptr);
  // A shot from here takes as long to reach the master as the states took to come back.
  const float heardOfBy = MasterHearsWithin + 2 * age;
  // Backwards, since one that is killed leaves the list.
  for (size_t i = guidedBullets.size(); i-- > 0;) {
    Bullet& missile = *guidedBullets[i];
    const auto state = std::ranges::find(states, missile.guidedBulletID, &GuidedShotState::guidedBulletID);
    if (state == states.end()) {
      if (missile.wasListed || missile.flight.age > heardOfBy) missile.KillBullet();
      continue;
    }
    missile.wasListed = true;
    const Vector3 truePosition = state->position + state->velocity * age;
    if (IsAstray(missile, truePosition)) missile.Correct(truePosition, state->velocity);
  }
}
