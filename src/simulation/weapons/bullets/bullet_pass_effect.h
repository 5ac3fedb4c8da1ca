// Stands beside a trigger that shots fly through, such as a fire, and marks them on their way.
#pragma once
#include "base/enumeration.h"
#include "catalogue/particle_system_type.h"
#include "objects/component.h"

class Bullet;
class Collider;

class BulletPassEffect : public Component {
  MEMBERS(BulletPassEffect);
  INNER_ENUMERATION(BulletEffect, Flaming);
  FIELD(BulletEffect, effect) = BulletEffect::Flaming;
  FIELD(ParticleSystemType, goThroughEffect){};

  static void MarkPassing(Bullet& bullet, Vector3 from, Vector3 to);  // whichever of them it crosses

 private:
  Ref<Collider> surface;

  void Created() override;
  void DidPassthrough(Vector3 worldPosition, Vector3 worldNormal) const;
};
