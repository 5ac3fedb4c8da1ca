#include "weapons/bullets/guided_shots.h"

#include "base/clock.h"
#include "catalogue/weapon.h"
#include "objects/per_game.h"
#include "player/player.h"
#include "weapons/bullets/bullet.h"

namespace {
constexpr float MasterHearsWithin = .5f;  // of a shot that was fired here, beside the time on the wire
}

bool GuidedShotState::IsPossible() const {
  constexpr float FarthestPlace = 20000, Fastest = 2000;
  return Length(position) < FarthestPlace && Length(velocity) < Fastest;
}

GuidedShots& GuidedShots::Current() {
  return PerGame<GuidedShots>();
}

void GuidedShots::Enter(Bullet& bullet) {
  if (bullet.weapon->UsesGuidedBullets()) guidedBullets.push_back(bullet);
  if (bullet.weapon->isLockonDistraction) lockonDistractions.push_back(bullet);
}

void GuidedShots::Leave(const Bullet& bullet) {
  const auto isOver = [&](const Bullet* listed) { return !listed || listed == &bullet; };
  if (std::erase_if(guidedBullets, isOver) > 0) timeLastEnded = Clock::Now();
  std::erase_if(lockonDistractions, isOver);
}

// A missile minds only the first decoy that it notices.
const Bullet* GuidedShots::DecoyFor(const Bullet& missile) const {
  constexpr float NoticedWithin = 90, FollowedWithin = 50;
  for (const Bullet* decoy : lockonDistractions) {
    if (!decoy || !decoy->owner || decoy->owner == missile.owner || decoy->owner->SameTeamAs(*missile.owner))
      continue;
    const float distance = Distance(decoy->flight.position, missile.flight.position);
    if (distance < NoticedWithin) return distance < FollowedWithin ? decoy : nullptr;
  }
  return nullptr;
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
    if (state != states.end())
      missile.Correct(state->position + state->velocity * age, state->velocity);
    else if (missile.flight.age > heardOfBy)
      missile.KillBullet();
  }
}
