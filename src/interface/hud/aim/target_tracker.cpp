/*
 * Turns one sighting per call into a stage: time spent on the held robot adds up to Acquired, and
 * losing a known one shows as Lost for under a second.
 */
#include "hud/aim/target_tracker.h"

TargetStage TargetTracker::Advance(std::optional<TargetSighting> sighting, float seconds) {
  constexpr float Leeway = 3, TimeToAcquire = 0.9f, LostShows = 1;
  if (sighting && sighting->playerID == held && sighting->angle < Leeway * sighting->closeAngle) {
    timeAimingAtSameTarget += seconds;
    timeSinceLostTarget = 0;
    return stage = timeAimingAtSameTarget < TimeToAcquire ? TargetStage::Acquiring : TargetStage::Acquired;
  }
  held.reset();
  if (sighting && sighting->angle < sighting->closeAngle) held = sighting->playerID;
  // The call that picks a new robot counts no time yet.
  timeAimingAtSameTarget = 0;
  timeSinceLostTarget += seconds;
  const bool wasKnown = stage == TargetStage::Acquired || stage == TargetStage::Lost;
  return stage = wasKnown && timeSinceLostTarget < LostShows ? TargetStage::Lost : TargetStage::None;
}
