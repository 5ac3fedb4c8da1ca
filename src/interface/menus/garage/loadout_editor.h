// Changes the garage's robot, and keeps what is saved for its side legal. Anything can be tried on; only what
// the player may keep is saved, and only what is saved ever drives.
#pragma once
#include "menus/garage/loadout_rules.h"

class CustomizedPart;
class Player;

class LoadoutEditor {
 public:
  explicit LoadoutEditor(Player& robot) : robot(robot) {}

  Fitting FittingOf(const CustomizedPart& slot) const;
  const PlayerCustomizable* SavedIn(const CustomizedPart& slot) const;  // none if the catalogue has lost it

  void ResetToSaved();
  void SetCustomization(CustomizedPart& slot, const PlayerCustomizable& part, bool isKept = true);
  void Randomize();
  // For a robot that needn't be the one on the stand. A camo brings its effects.
  static void Keep(const PlayerCustomizable& part, int slot, int team, BodyType body);

  // For the part in the slot. It counts for the robot until none is tried any more.
  void TryOption(const CustomizedPart& slot, const Customization* option);
  void ChooseOption(const CustomizedPart& slot, const Customization& option);  // saved if it is available

 private:
  Player& robot;

  void ValidateCustomizations();
  void Validate(CustomizedPart& slot, bool savesRepairs);
  void ReportIllegal(const CustomizedPart& slot, const PlayerCustomizable& saved) const;
};
