// A piece of a wreck that moves by itself: it tumbles, clatters, may burn, and fades when its time is up.
#pragma once
#include "objects/component.h"
#include "physics/contact.h"

struct Coat;
class Figure;
class Lamp;
class Particles;
class RigidBody;
class SoundSource;

class WreckPiece : public Component, public ContactListener {
  MEMBERS(WreckPiece);
  Ref<RigidBody> body;

  // Empty: what is attached to it is burnt, with that coat showing through.
  static WreckPiece& Place(std::string name, const Pose& pose, const Coat& coat, float lifetime);
  Box BoundsOf(SceneObject& part) const;  // of the shapes there and below, in this piece's own space
  void MakeSolid(const Box& box);
  void Ignite(bool isAlien, float size, Vector3 localPlace);

 private:
  Ref<Figure> figure;
  Ref<Particles> burningFire;
  Ref<Lamp> burningLight;
  Ref<SoundSource> crackle;
  float timeToGo = 0, timeLastClattered = 0;

  void MakeRoom();
  void Update() override;
  void TouchBegan(const Contact& contact) override;
};
