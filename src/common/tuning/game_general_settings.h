// The rules and figures that belong to no part and no mode. Times are in seconds.
#pragma once
#include <string>
#include <vector>

#include "base/curve.h"
#include "catalogue/part_types.h"
#include "physics/collision_detection.h"
#include "tuning/updatable_scriptable.h"

// Holds figures only and works nothing out from them. Check tests four: fixedUpdateTime, maxMines,
// afkTime and the length of defaultBodyTypesForTeams. A new field that something divides by, loops
// over or uses as an index needs a rule there too.
struct GameGeneralSettings : UpdatableScriptable {
  MEMBERS(GameGeneralSettings, UpdatableScriptable);

  // Spawning and dying
  FIELD(int, playerCountForFFASpawnInTeamsModes) = 30;
  FIELD(float, forcefieldTimeForBaseSpawn) = 8;
  FIELD(float, forcefieldTimeForPointSpawn) = 5;
  FIELD(float, regularForcefieldTime) = 5;
  FIELD(float, forcefieldTimeToAllowShoot) = 1.5f;
  // A longer time here calls for a look at the least afkTime that Check allows, which is 10 for
  // the sake of someone who has just died.
  FIELD(float, deathScreenTime) = 5;
  FIELD(float, timeToShowLocalPlayerWhenKilled) = 1.5f;
  FIELD(float, timeToFocusOnLocalPlayerWhenKilled) = 0.4f;

  // Conquest
  FIELD(float, timeBetweenConquestGainPerConquestPoint) = 0.8f;
  FIELD(float, pointsForTeamPerConquestGain) = 1;
  FIELD(float, teamXPPerConquestGain) = 100;
  FIELD(float, conquestCaptureSpeedPerPlayer) = 0.05f;  // how fast a point drifts back
  // Read at the lead and not at the head count: five players against three read the curve at 2.
  FIELD(Curve, conquestCaptureSpeedVsPlayersCurve);     // by how many more one side has there
  FIELD(int, pointsPerCaptureTick) = 20;
  FIELD(int, pointsForCapturing) = 200;

  // Points
  FIELD(float, pointsFeedKillDelay) = 1;
  FIELD(int, pointsFor360) = 120;  // a full spin in the air
  FIELD(int, pointsForAirtime) = 20;
  FIELD(float, pointsPerKillPerHP) = 1;
  FIELD(int, pointsPerKillConstant) = 100;
  FIELD(int, pointsPerKillAssist) = 50;

  // Rooms and teams
  FIELD(float, afkTime) = 90;
  FIELD(int, noobMatchMaxLevel) = 10;  // -1: no beginners' rooms
  FIELD(bool, forceNoobsToNotPlayWithPros) = true;
  FIELD(int, offlineGamesToPlayBeforeCanPlayOnline) = 1;
  FIELD(Curve, roomPlayerCountVsWeight);  // how much a search likes a room
  FIELD(std::string, tutorialScene) = "NEWWINTER";
  FIELD(float, minSkillDifferenceToBalanceTeams) = 20;
  FIELD(float, timeBetweenSkillBalance) = 60;
  FIELD(float, skillBalanceCooldown) = 120;
  FIELD(float, switchTeamsCooldown) = 60;
  FIELD(Curve, skillPointsInTeamBalanceVSRank);
  // They see all rooms in the list, and may have all members of one fetch new tuning.
  FIELD(std::vector<std::string>, privilegedAccountNames);

  // Menus and garage
  FIELD(int, minKillsForRate) = 1;
  FIELD(int, minDeathsForRate) = 2;
  FIELD(int, matchesCompleteBeforeRegistrationRequired) = 5;
  FIELD(bool, separateLoadoutSavesByTeam) = false;
  FIELD(Gradient, botWeightGradient);
  FIELD(float, topSpeedUI) = 50;  // fills the garage's speed bar
  FIELD(bool, showPopupOnMenuLoad) = false;
  // Check wants two entries, one for each side. The list starts out empty, so a record that
  // nothing has filled gets a note.
  FIELD(std::vector<BodyType>, defaultBodyTypesForTeams);
  FIELD(int, minLevelToShowAccessories) = 10;
  FIELD(float, timeBetweenWatchAds) = 60;
  FIELD(bool, showXPBoostScreen) = true;
  // Ten minutes by default.
  FIELD(float, xpBoostScreenDelay) = 600;
  FIELD(bool, showLuckyBoxScreen) = true;

  // HUD
  FIELD(float, damagePercentToShowFullHurtOverlay) = 0.2f;
  FIELD(int, hurtIndicatorCount) = 8;
  FIELD(bool, showHitPoints) = false;
  FIELD(bool, showEnemyBox) = false;
  FIELD(bool, showRangeBoxHip) = true;
  FIELD(bool, onlyShowRangeBoxWhenAimingOnPlayer) = true;
  FIELD(float, hurtYArrowYDifferenceMin) = 15;
  FIELD(bool, hurtYUseDot) = true;
  // Between directions of length 1, a dot product of 0.2 is an angle of about 78 degrees. A higher
  // value means a narrower angle.
  FIELD(float, hurtYMinDot) = 0.2f;
  FIELD(bool, useCameraPlaneYHurtArrow) = false;
  FIELD(float, maxDistanceToShowAimBlock) = 50;
  FIELD(float, timeAimBlockedBeforeShow) = 0.05f;
  FIELD(float, aimBlockedMinDifferenceDistance) = 3;
  FIELD(float, aimBlockedOnlyIfAngleGreaterThan) = 1;
  FIELD(bool, showHurtIndicator) = true;
  FIELD(bool, showHurtUpDownArrow) = true;

  // Aiming and the camera
  FIELD(bool, aimAssistAllowed) = false;
  FIELD(float, freeSpectatorSpeed) = 35;
  FIELD(bool, scopeAutoZoomsToDefault) = true;
  FIELD(float, defaultScopeZoom) = 0.3f;
  FIELD(Curve, maxScopeZoomVsDistance);

  // Collisions
  FIELD(Vector3, lerpValuesVelocityKeepWhenCollidedFromVelocityMult){1, 1, 1};
  FIELD(Vector3, lerpValuesVelocityKeepWhenCollided){1, 1, 1};
  FIELD(Vector3, lerpValuesAngularVelocityKeepWhenCollided){1, 1, 1};
  FIELD(Vector3, lerpValuesVelocityKeepWhenStuck){1, 1, 1};
  FIELD(float, lerpKeepRotationLastUpdateWhenCollided) = 0;
  FIELD(float, minSpeedForContinuousCollision) = 15;  // read by nothing; stored tuning holds it
  FIELD(CollisionDetection, collisionDetectionModeContinuous) = CollisionDetection::Continuous;
  FIELD(bool, pauseWhenStuck) = false;
  FIELD(Curve, collisionSpeedVSDamageWheels);
  FIELD(Curve, collisionSpeedVSDamageLegs);
  FIELD(Curve, collisionScreenShakeVSDamage);
  FIELD(float, collisionMinAngleToCountAsCollision) = 50;
  FIELD(float, collisionMinAngleBetweenVehicleAndCollision) = 30;
  FIELD(float, ramPlayerDamageVSVelocity) = 1;
  FIELD(float, ramPlayerDamageVSVelocityFlying) = 0.2f;

  // Weapons, damage and health
  FIELD(float, damageDropoffMoveToZeroPercentage) = 0;
  FIELD(float, flareDistractTime) = 5;
  FIELD(bool, healthRegen) = true;
  FIELD(bool, anythingCanDamageThroughShield) = false;
  FIELD(float, applyDamageWithDotFactor) = 0.5f;      // how much the angle of a hit counts
  // Despite Percent in the name, 1 is the whole and 0.5 is half.
  FIELD(float, explosiveDamageOwnPlayerPercent) = 1;  // a share
  FIELD(float, explodeDistanceNetworkDelay) = 0.2f;
  FIELD(Curve, damageVsRegenDelayAdd);
  // Check notes anything below 1, so that there is room for at least one mine.
  FIELD(int, maxMines) = 4;
  FIELD(float, allSizeHPMultiplier) = 0.1f;
  FIELD(float, totalSizeScalePow) = 2;
  FIELD(float, wheelRadiusAsSizeOne) = 0.4f;
  FIELD(bool, hpBasedOffSize) = true;
  FIELD(float, tutorialHPMult) = 0.4f;
  FIELD(bool, blockExplosionsThroughWalls) = false;
  FIELD(float, globalFlinchMultiplier) = 1;
  FIELD(float, flinchADSMultiplier) = 1;
  FIELD(float, killAddonReloadReduceTime) = 0.5f;

  // Physics
  FIELD(Vector3, gravityForNaturalThings){0, -9.8f, 0};
  // Y points up, so falling is negative. This is about twice the pull of gravityForNaturalThings,
  // and the two are set apart, so a change to one leaves the other. Over one step of 0.018 seconds
  // it adds 20 * 0.018 = 0.36 to the speed of a fall.
  FIELD(Vector3, gravity){0, -20, 0};
  // The default gives about 56 steps a second, and Check asks for at least 0.002. A shorter step
  // costs more work for each second of play, and anything applied once a step rather than by
  // elapsed time changes its strength with it.
  FIELD(float, fixedUpdateTime) = 0.018f;  // the physics step
  // A solver that works by repeated passes brings contacts and joints closer to exact with each
  // one, and each adds to the cost of a step.
  FIELD(int, playerSolverIterations) = 4;
  FIELD(int, playerVelocitySolverIterations) = 2;
  FIELD(float, syncRotationLerpSpeed) = 13;
  FIELD(bool, applyWheelPositionsPerFixedUpdate) = false;
  // Between 4096 and 8192 neighbouring floats are 1/2048 apart, so with metres as the unit a
  // position this far out is still exact to about half a millimetre. Ten times the distance would
  // make that about 8 millimetres.
  FIELD(float, rigidbodyMaxDistanceFromWorldCenter) = 8000;

  // Walking
  FIELD(bool, allowLegsMidAirMovement) = true;
  FIELD(float, legsMidAirMovementMultiplier) = 0.1f;
  FIELD(float, legsMidAirMovementLerpMultiplier) = 1;
  FIELD(float, legsHeightFromGroundToCountAsGrounded) = 0.7f;
  // Lower than the limit above by default, so a height of 0.5 is within that one but not within
  // this. Raising it past the other would turn that order round.
  FIELD(float, legsHeightFromGroundToCountAsGroundedAbleToMove) = 0.4f;

  // Weight
  FIELD(float, botWeightFinalSpeedMultiplier) = 0.75f;
  // Read at a ratio and not at a weight: a robot of 30 on a body whose optimal weight is 20 reads
  // the curve at 1.5, and 1 is exactly the optimum.
  FIELD(Curve, botAccelVsWeightOfMaxWeight);  // by weight over the body's optimal weight

  // Driving
  FIELD(float, wheelRotateZToZeroAmount) = 0;
  FIELD(float, timeToHaveSteerControlSinceUngrounded) = 0.1f;
  // Counts frames and not seconds, so the time it spans depends on how long those frames last.
  FIELD(float, steerVelocityRollAverageFrameCt) = 5;
  FIELD(Curve, cancelSidewaysVelocityForGroundAngle);
  FIELD(Curve, accelVsMaxAngleMult);
  FIELD(Curve, steerXVsDifferenceAngleGrounded);
  FIELD(Curve, steerXVsDifferenceAngleInAir);
  FIELD(Curve, steerXVsDifferenceFlying);
  FIELD(bool, addDownForceWhenHandbraking) = false;
  FIELD(Curve, maxSidewaysVelocityToCancelCurve);
  FIELD(float, wheelForceMoveToCenter) = 0;

  // Adds a note for each rule that fails and changes no field, so a value out of range stays as it
  // was.
  void Check(JsonNotes& notes) const;
};
