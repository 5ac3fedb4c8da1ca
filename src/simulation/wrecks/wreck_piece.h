// A piece of a wreck that moves by itself: it tumbles, clatters, may burn, and fades when its time is up.
// Those that were made in advance then wait to be used again.
#pragma once
#include "objects/component.h"
#include "objects/template.h"
#include "physics/contact.h"

struct Coat;
struct Placement;
class BoxCollider;
class Figure;
class Lamp;
class Model;
class Particles;
class RigidBody;
class SoundSource;
class Visual;

class WreckPiece : public Component, public ContactListener {
  MEMBERS(WreckPiece);
  Ref<RigidBody> body;

  // One that nobody made in advance.
  static WreckPiece& Place(std::string name, const Pose& pose, const Coat& coat, float lifetime);
  // As if it were new: burnt, with that coat showing through, at
  // rest and not solid yet. On a carrier it does not move by itself.
  void Begin(const Pose& pose, const Coat& coat, float lifetime, WreckPiece* carrier = nullptr);
  void Wear(const Asset<Model>& shape, const Placement& inWorld);  // beside its own
  Box Bounds() const;                                              // of its shapes, in its own space
  void MakeSolid(const Box& box);
  void HoldFire(const Asset<Template>& kind);  // to be lit at once
  void Ignite(const Asset<Template>& kind, float size, Vector3 localPlace);

 private:
  Ref<Figure> figure;
  Ref<BoxCollider> solid;
  std::vector<Ref<Component>> whileAlone;  // what it needs only where it hangs on nothing
  std::vector<Ref<Visual>> worn;
  size_t wornCount = 0;

  Asset<Template> fireKind;
  Ref<SceneObject> fire;
  Ref<Particles> burningFire;
  Ref<Lamp> burningLight;
  Ref<SoundSource> crackle;
  float timeToGo = 0, timeLastClattered = 0;

  void Created() override;
  void Update() override;
  void TouchBegan(const Contact& contact) override;
  void Strip();
};
