// Effects that stand in a scene or template.
#pragma once
#include "base/clock.h"
#include "catalogue/part_types.h"
#include "catalogue/particle_system_type.h"
#include "objects/component.h"
#include "objects/update_order.h"
#include "picture/model.h"

class Player;

// Sets its object on the ground below a place, facing away from it, and tints the effect beside it like it.
class MoveAndRotateToGround : public Component {
  MEMBERS(MoveAndRotateToGround);
  FIELD(Ref<SceneObject>, startPos);  // else where its object was at first
  FIELD(float, maxRaycastDistance) = 5;
  FIELD(bool, colorParticles) = false;
  FIELD(bool, movesAtOnce) = true;  // in its first frame, when the map is there
  void MoveToGround();
  OPERATION(MoveToGround)

 private:
  void FirstFrame() override;
};

// Lets an effect go that has ridden along for a moment: from then on it stays behind in the world.
class ParticleInheritThenExit : public Component {
  MEMBERS(ParticleInheritThenExit);
  FIELD(float, delayToUnparent) = 0.1f;
  void StartDelay() { After(delayToUnparent, &ParticleInheritThenExit::Unparent); }
  OPERATION(StartDelay)
  void Unparent();
  OPERATION(Unparent)
};

// Another size each time that it appears.
class RandomScaleOnEnable : public Component {
  MEMBERS(RandomScaleOnEnable);
  FIELD(Vector2, randomScaleX){1, 1};
  FIELD(Vector2, randomScaleY){1, 1};
  FIELD(Vector2, randomScaleZ){1, 1};

 private:
  void Enabled() override;
};

// Keeps its object upright when what carries it leans aside; it nods and turns along.
class TransformSlack : public Component {
  MEMBERS(TransformSlack);
  static constexpr int order = UpdateOrder::Effects;

 private:
  void LateUpdate() override;
};

struct MeshScale {
  MEMBERS(MeshScale);
  FIELD(Asset<Model>, mesh);
  FIELD(float, scale) = 1;
};

// Swaps the shape beside it for the one that was made for how long its object is drawn out.
class ScaleChangeMesh : public Component {
  MEMBERS(ScaleChangeMesh);
  FIELD(Ref<SceneObject>, scaleForReference);
  FIELD(std::vector<MeshScale>, meshScales);
  void UpdateMesh();
  OPERATION(UpdateMesh)

 private:
  float lastScaleChecked = 0;
};

// Fires bursts, of shots or of one effect, as long as no garage is open.
class BulletSpawner : public Component {
  MEMBERS(BulletSpawner);
  FIELD(Ref<Player>, player);  // whose shots they are
  FIELD(WeaponType, typeOfWeapon){};
  FIELD(Vector2, delayBetweenBurstsMinMax){3, 9};
  FIELD(Vector2, burstTimeMinMax){0.4f, 1.5f};
  FIELD(float, spread) = 0;
  FIELD(bool, spawnParticles) = false;
  FIELD(ParticleSystemType, particleSystemType){};
  FIELD(int, particleVariant) = 0;
  FIELD(float, particleRPM) = 10;

 private:
  float nextBurstTime = 0, nextBurstEndTime = 0, timeLastShot = LongAgo;

  void Update() override;
  void Spawn();
  void SpawnShot(const Pose& muzzle) const;
};
