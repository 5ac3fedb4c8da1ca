/*
 * Picks one stage from the frame's facts; the first test that holds wins, so a finished match
 * outranks a free camera.
 */
#include "hud/hud_stage.h"

HUDStage StageOf(const StageFacts& facts) {
  using enum HUDStage;
  if (!facts.hasRobot) return Waiting;
  if (facts.isMatchOver) return MatchOver;
  if (facts.fliesCamera) return FreeCamera;
  if (facts.choseToWatch) return Spectating;
  if (facts.isAlive) return Driving;
  if (facts.hasJustDied) return Killed;
  return facts.mayComeIn ? ChoosingSpawn : Spectating;
}
