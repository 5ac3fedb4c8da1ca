// Stands beside a collider of a robot, and tells whatever hits that whom it has hit, and where.
#pragma once
#include "catalogue/player_part_stats.h"
#include "objects/component.h"

class BoxCollider;
class Collider;
class Player;
class WreckPiece;

// The keys of parts in hit reports and properties. Guns, addons and wheels count on from theirs.
constexpr int HullPart = 0, EnginePart = 1, CorePart = 2, TurretPart = 3, FirstGunPart = 4,
              FirstAddonPart = 7, FirstWheelPart = 10, FirstExtraPart = 20;

// A hit box at one of the places that the shape of a body names. Bodies without that place go without it.
struct ExtraHitBox {
  MEMBERS(ExtraHitBox);
  FIELD(std::string, place);
  FIELD(Vector3, size){1, 1, 1};
  FIELD(Vector3, outwards);  // it is moved that way until half of it lies outside of the hull's own box
  FIELD(PartType, partType) = PartType::Body;
  FIELD(int, partIndex) = FirstExtraPart;
  FIELD(float, totalDamageMultiplier) = 1;
  FIELD(float, startHealth) = 100;
};

class PlayerPartCollider : public Component {
  MEMBERS(PlayerPartCollider);
  FIELD(PartType, partType) = PartType::Body;
  FIELD(int, partIndex) = HullPart;
  FIELD(float, totalDamageMultiplier) = 1;
  FIELD(float, startHealth) = 100;
  FIELD(float, damageIsMaxAtTransformUp) = 0;  // from 0 to 1: how much less blows from aside do
  std::string piece;                           // of the body's shape, that falls off with it
  Ref<WreckPiece> loosePiece;                  // which lies about once it has
  float health = 1;
  bool destroyed = false;
  Ref<Player> player;
  Ref<Collider> collider;

  bool CanBreak() const {
    return partType == PartType::FallOff || partType == PartType::Wheel || partIndex == CorePart;
  }

  // On a new child of the part's object: a box that shots find and that stops nothing.
  static BoxCollider& AddHitBox(SceneObject& part, const Box& box, PartType type, int index);

 private:
  void Created() override;
};
