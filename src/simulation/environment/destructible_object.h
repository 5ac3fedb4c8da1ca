// A prop that breaks when a robot drives hard into it, as the machine sees that moves the robot, or under
// fire: then for everybody.
#pragma once
#include "objects/component.h"
#include "objects/content_call.h"
#include "objects/template.h"
#include "physics/contact.h"
#include "picture/model.h"

class Player;
class Visual;

class DestructibleObject : public Component, public ContactListener {
  MEMBERS(DestructibleObject);
  FIELD(int, objectID) = 0;  // the same on every machine
  FIELD(float, health) = 100;
  FIELD(float, destroyImpulse) = 0;  // from which a crash counts; at 0 it withstands any
  // What is left of it: itself as a loose body, in these shapes if there is one for each of its own, or
  // something else. With neither, it goes up in dust.
  FIELD(bool, becomeRigidbodyWhenDestroyed) = false;
  FIELD(std::vector<Asset<Model>>, meshesToUse);
  FIELD(Asset<Template>, gameObjectToSpawnWhenDestroyed);
  FIELD(std::vector<ContentCall>, onDestroyed);  // also where it is found broken
  bool destroyed = false;

  void GotHit(float damage);
  OPERATION(GotHit)
  void Destroyed(const Asset<Template>& dust);  // on this machine
  void Inactivate();
  OPERATION(Inactivate)
  void TellOthers();  // that it is gone

 private:
  using Component::Destroyed;  // the end of any component, which breaks nothing
  std::vector<Ref<Visual>> originalMeshes;

  void Created() override;
  void TouchBegan(const Contact& contact) override;
  void GoOn(Player& robot) const;
  void DropCopy() const;
  void RaiseDust(const Template& dust) const;
};
