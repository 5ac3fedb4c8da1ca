// Burning decoys, which missiles take for their target. While they are out, nobody can lock on the robot.
#include "addons/usable.h"
#include "base/clock.h"
#include "objects/component_entry.h"
#include "physics/rigid_body.h"
#include "picture/visual.h"
#include "robot/player.h"
#include "sound/sound_source.h"
#include "weapons/bullets/guided_shots.h"
#include "wrecks/pool_manager.h"

// One that was launched. It sinks slowly, and goes out by itself.
class Flare : public Component {
  MEMBERS(Flare);
  FIELD(float, seconds) = 5;
  float gravityMultiplier = 0;

 private:
  void Enabled() override {
    // Flares come from a pool and are enabled again, so a timer left from an earlier launch must
    // not put this one out too soon.
    Cancel(&Flare::GoOut);
    After(seconds, &Flare::GoOut);
  }
  void GoOut() { Object().SetActive(false); }

  void PhysicsStep() override {
    constexpr Vector3 Gravity{0, -9.8f, 0};
    // With the 0.25 that Flares hands over by default, the pull is 9.8 * 0.25 = 2.45.
    Object().Find<RigidBody>()->Push(Gravity * gravityMultiplier, PushKind::Acceleration);
  }
};
COMPONENT(Flare);

class Flares : public Usable {
  MEMBERS(Flares, Usable);
  FIELD(GameObjectPoolManager::PooledObjectType,
        pooledObjectType) = GameObjectPoolManager::PooledObjectType::Flare;
  FIELD(Ref<SoundSource>, audioSource);
  FIELD(float, launchSpeed) = 15;
  FIELD(int, countOfBursts) = 1;
  FIELD(float, timeBetweenEachFlare) = 0.15f;
  FIELD(float, timeBetweenBursts) = 0.5f;
  FIELD(float, gravityMultiplier) = 0.25f;

  void Use() override {
    Usable::Use();
    GuidedShots::Current().timeLastUsedAntiGuidedMissile[owner->playerID] = Clock::Now();
    // The delay runs on through all bursts. With two tubes, two bursts and the default times,
    // flares leave at 0, 0.15, 0.8 and 0.95 seconds.
    float delay = 0;
    for (int burst = 0; burst < countOfBursts; burst++, delay += timeBetweenBursts)
      for (SceneObject* tube : Tubes()) {
        // Holds a Ref, as the tube may be gone by the time its turn comes.
        After(delay, [this, tube = Ref<SceneObject>(tube)] {
          if (tube) Launch(*tube);
        });
        delay += timeBetweenEachFlare;
      }
  }

  // Drops the launches still waiting; flares already out burn on.
  void Stop() override { CancelAll(); }

 private:
  // The shape's anchors forwards_1, forwards_2 and so on.
  std::vector<SceneObject*> Tubes() const {
    // Counts from 1 and ends at the first gap: with forwards_1, forwards_2 and forwards_4 there
    // are two tubes.
    std::vector<SceneObject*> tubes;
    Visual* shape = Object().Find<Visual>();
    while (SceneObject* tube = shape ? shape->Node(Text("forwards_", tubes.size() + 1)) : nullptr)
      tubes.push_back(tube);
    return tubes;
  }

  void Launch(const SceneObject& tube) {
    if (audioSource) audioSource->Play();
    SceneObject& launched = GameObjectPoolManager::Create(pooledObjectType, tube.Position());
    launched.Find<Flare>()->gravityMultiplier = gravityMultiplier;
    launched.Find<RigidBody>()->SetVelocity(addonOnVehicle->Upright(tube.Ahead()) * launchSpeed +
                                            owner->Velocity());
    std::vector<LockOnDistraction>& decoys = GuidedShots::Current().lockonDistractions;
    // A pooled object may still be listed from its last launch, perhaps for another owner, so that
    // entry goes before the new one is added.
    std::erase_if(decoys, [&](const LockOnDistraction& one) { return one.object == &launched; });
    decoys.push_back({owner, launched});
  }
};
COMPONENT(Flares);
