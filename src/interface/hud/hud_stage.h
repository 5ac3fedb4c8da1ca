// Which of the HUD's screens the player is on. It follows from the state of the match in every frame, so no
// screen can be left standing.
#pragma once

enum class HUDStage { Waiting, Driving, Killed, ChoosingSpawn, Spectating, FreeCamera, MatchOver };

struct StageFacts {
  bool hasRobot = true, isAlive = false;
  bool hasJustDied = false;  // the killed screen's time has not run out
  bool mayComeIn = false;
  bool isMatchOver = false;
  bool choseToWatch = false, fliesCamera = false;
};

HUDStage StageOf(const StageFacts& facts);
