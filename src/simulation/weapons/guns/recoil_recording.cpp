/*
 * Gathers one point for each shot of a burst and, when the burst ends, logs them and makes them
 * the gun's pattern. Shot and BurstEnded share one Recording for the game, so the bursts of two
 * guns must not overlap. A gun that has been recorded once is left alone afterwards.
 */
#include "weapons/guns/recoil_recording.h"

#include <set>

#include "base/easing.h"
#include "base/log.h"
#include "catalogue/player_customizables.h"
#include "catalogue/weapon.h"
#include "core/frame_context.h"
#include "objects/game.h"
#include "objects/per_game.h"
#include "robot/player.h"
#include "weapons/guns/car_gun.h"

namespace {
constexpr const char* Option = "--record-recoil";
const bool isEntered = StartOption::Enter(
    {Option, "", "logs the recoil that the view's way in the next burst of each own gun stands for"});

struct Recording {
  std::set<WeaponType> made;
  std::vector<Vector3> recoilMakeAngles;  // pitch and yaw since the first shot, and the spread
  Vector3 recoilPatternMakeStartAngles;
};
}  // namespace

bool RecoilRecording::IsMaking(const CarGun& gun) {
  return Game::Options().Last(Option) && gun.player->isMine &&
         !PerGame<Recording>().made.contains(gun.weaponType);
}

void RecoilRecording::Shot(const CarGun& gun) {
  if (!IsMaking(gun)) return;
  auto& recording = PerGame<Recording>();
  const Vector3 view = EulerOf(FrameContext::Current().cameraPose.rotation);
  // The first shot sets the start, so the first point has no pitch or yaw.
  if (recording.recoilMakeAngles.empty()) recording.recoilPatternMakeStartAngles = view;
  const Vector3 way = view - recording.recoilPatternMakeStartAngles;
  // Without normalizing, a turn from 359 to 1 degrees would count as -358 instead of 2.
  recording.recoilMakeAngles.push_back({NormalizeAngle(way.x), NormalizeAngle(way.y), gun.weapon->minSpread});
}

void RecoilRecording::BurstEnded(const CarGun& gun) {
  auto& recording = PerGame<Recording>();
  // A burst without shots must not count as made, or the gun would get an empty pattern.
  if (!IsMaking(gun) || recording.recoilMakeAngles.empty()) return;
  std::string lines;
  for (const Vector3& point : recording.recoilMakeAngles)
    lines += Text(point.x, "f,", point.y, "f,", point.z, "f\n");
  Log::Info("RECOIL ", gun.weapon->name, ": ");
  Log::Info(lines);
  // The exchange also empties the list, by which the next gun's first shot knows that it has to
  // set a new start.
  PlayerCustomizables::Get(gun.weaponType).recoilPattern = std::exchange(recording.recoilMakeAngles, {});
  PlayerCustomizables::Rules().useRecoilPatterns = true;  // so that it can be tried at once
  recording.made.insert(gun.weaponType);
}
