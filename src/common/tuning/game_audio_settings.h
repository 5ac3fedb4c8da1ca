// How the game sounds. Chances are in percent; lists "ForTeam" have an entry for each side.
#pragma once
#include <string>
#include <vector>

#include "base/curve.h"
#include "tuning/updatable_scriptable.h"

struct ReverbRow {
  MEMBERS(ReverbRow);
  FIELD(float, minDistance) = 0;
  FIELD(float, maxDistance) = 0;
  FIELD(float, gunTailDelayAdd) = 0;
  FIELD(float, gunTailVolumeMultiplier) = 1;
  FIELD(float, echoDelay) = 550;  // milliseconds
  FIELD(float, echoDecay) = 0.1f;
  FIELD(float, wetMix) = 0.25f;
  FIELD(std::string, preset);  // the name of a reverb
};

struct GameAudioSettings : UpdatableScriptable {
  MEMBERS(GameAudioSettings, UpdatableScriptable);

  // Distance
  FIELD(float, distanceMultiplierForHighPass) = 1;  // Hz a metre
  FIELD(float, distanceMultiplierForLowPass) = 1;   // Hz a metre, down from 22,000
  FIELD(float, volumeMultiplierForDistance) = 1;    // read by nothing; stored tuning holds it
  FIELD(float, maxDistanceLowPass) = 1000;
  FIELD(float, maxDistanceHighPass) = 1000;
  FIELD(float, maxVolumeForNonLocalSounds) = 10;  // likewise
  FIELD(float, soundVelocity) = 400;              // metres a second
  FIELD(float, shockwaveVelocity) = 400;          // delays the shake of an explosion

  // Hits, voices and music
  FIELD(bool, playHitmarkerSound) = false;
  FIELD(bool, playHitmarkerDeathSound) = true;
  FIELD(float, chanceToPlayMultipleKillsAudio) = 40;
  FIELD(Curve, chanceToPlayTeammateVsAngleFromCam);
  FIELD(Curve, chanceToPlaySawEnemyDiedVsAngleFromCam);
  FIELD(float, teammateDeathMaxDistanceFromCam) = 80;
  FIELD(float, enemyDeathMaxDistanceFromCam) = 80;
  FIELD(float, ingameMusicalEventsVolume) = 0.6f;
  FIELD(float, respawnMusicChance) = 100;
  FIELD(float, chanceToPlayGotKillSound) = 100;
  FIELD(float, gotKillSoundDelay) = 0.2f;
  FIELD(float, playerGotHitSoundVolume) = 0.75f;

  // Reverb and echo
  FIELD(std::string, normalReverbPreset);
  FIELD(std::string, adsReverbPreset);
  FIELD(std::string, forcefieldReverbPreset);
  FIELD(int, reverbRaycastCount) = 8;
  FIELD(float, minPercentOfRaysForEcho) = 0.75f;
  FIELD(float, echoRaycastMinDistance) = 50;
  FIELD(float, timeBetweenReverbRaycasts) = 0.1f;
  FIELD(float, reverbRaycastMaxDistance) = 500;
  FIELD(float, reverbRaycastUpMaxDistance) = 50;
  FIELD(float, reverbPositionAbovePlayer) = 3;
  FIELD(float, reverbPositionAddPerRaycast) = 0.5f;
  FIELD(float, reverbUpRaycastWeight) = 0.2f;
  FIELD(std::vector<ReverbRow>, reverbPresets);  // by how open the place is

  // Aiming
  FIELD(Curve, turretPitchVsSpeed);
  FIELD(Curve, turretVolumeVsSpeed);
  FIELD(Curve, fovVolumeVsSpeed);
  FIELD(Curve, fovPitchVsSpeed);
  FIELD(float, shotsInBurstSinWave) = 1;
  FIELD(std::vector<std::string>, adsInSoundsForTeam);
  FIELD(std::vector<std::string>, adsOutSoundsForTeam);
  FIELD(std::vector<float>, adsSoundVolumesForTeam);
  FIELD(std::vector<std::string>, adsZoomSoundsForTeam);
  FIELD(std::vector<float>, fovPitchMultiplierForTeam);

  // Engine and wheels
  FIELD(float, minForceForSuspensionSound) = 1.5f;
  FIELD(Curve, accelPitchCurve);
  FIELD(Curve, speedPitchMultiplierCurve);
  FIELD(Curve, groundAudioVolume);
  FIELD(Curve, groundAudioSideVelAdd);
  FIELD(Curve, groundAudioPitchVsSpeed);
  FIELD(float, groundAudioMinDistance) = 4.5f;
  FIELD(float, turboPitchMultiplier) = 1.5f;
  FIELD(Curve, enginePitchVsTimeSinceLastPuff);

  void Check(JsonNotes& notes) const;
};
