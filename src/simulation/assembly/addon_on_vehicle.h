// The slot of an addon. Most stand on it; ploughs and claws go to the hull's
// front, blades and armour around it, and a stand below the turret. One that
// stands in the way of the turning guns leans aside until they have passed.
#pragma once
#include "assembly/customized_part.h"
#include "base/clock.h"
#include "base/event.h"

struct Addon;

class AddonOnVehicle : public CustomizedPart {
  MEMBERS(AddonOnVehicle, CustomizedPart);
  // Persons and bots ask through these. RobotAddons decides, and lets the addon do its work.
  static inline Event<AddonOnVehicle&> useWanted, releaseWanted;
  static inline Event<const AddonOnVehicle&> used;  // on every machine
  static inline Event<AddonOnVehicle&> renewed;     // the same: another of its kind has taken its place
  void Use() { useWanted.Raise(*this); }
  void ReleaseButton() { releaseWanted.Raise(*this); }

  float timeLastUsed = LongAgo, timeReady = LongAgo, timeLastReceivedNewUse = LongAgo;
  int usesRemaining = 0;  // in this life
  void ResetAddon();
  void GotKill();              // shortens its cooldown
  void RefillUses();           // in each frame
  bool HasUses() const;        // rather than working by being there
  float CooldownLeft() const;  // seconds
  float RefillLeft() const;    // seconds until the next use; endless where none comes in this life

  const Addon& Definition() const;
  void RecalculatePositions() override;
  Vector3 ScaledObjSize() const override { return Object().WorldScale(); }
  bool IsOnHull() const;                     // rather than on its slot, so that it makes the robot larger
  Vector3 Upright(Vector3 direction) const;  // of something on it, as it would be if the addon didn't lean

 private:
  float lean = 0;  // degrees

  void Fitted() override;
  void LateUpdate() override;
  void PlaceOnHull();
  float LeastWidening() const;
  float DepthOfThoseBehind() const;
};

// Degrees by which a thing on the deck must lean away to stay below the guns while they point at it.
float LeanFromGuns(const Player& robot, const SceneObject& foot, float height);
// For addons whose first customValue says for how many seconds they work. A robot may wear two of the kind.
bool IsAtWork(const Player& robot, AddonType type);
bool HasBurnerLit(const Player& robot);  // its shots burn
