// Shows that a robot has used its class's ability, and how far that reaches. Each class has its own look.
#include "catalogue/body.h"
#include "catalogue/body_class.h"
#include "core/colors.h"
#include "effects/particle_systems_manager.h"
#include "objects/component_entry.h"
#include "objects/content_call.h"
#include "picture/particles.h"
#include "robot/player.h"

class AbilityOnPlayer : public Component {
 public:
  struct Ability {
    MEMBERS(Ability);
    FIELD(ClassType, classType){};
    FIELD(Ref<SceneObject>, radiusScalable);  // what reaches a metre far at a scale of 1
    FIELD(std::vector<ContentCall>, onUse);   // begin at that object
  };
  MEMBERS(AbilityOnPlayer);
  FIELD(std::vector<Ability>, abilities);

 private:
  void Created() override {
    Player::usedAbility.Subscribe(*this, [this](Player& robot) {
      if (&robot.Object() == &Object()) UsedAbility(robot);
    });
  }

  void UsedAbility(const Player& player) const {
    const Colors& colors = Colors::Current();
    for (const Ability& ability : abilities) {
      if (ability.classType != player.body->bodyClass->classType) continue;
      SceneObject& reach = *ability.radiusScalable;
      const float radius = player.AbilityLevel().abilityTeamRadius;
      reach.localScale = {radius, radius, radius};
      for (Particles* particles : reach.AllBelow<Particles>()) {
        particles->mainTint = player.SameTeamAsLocalPlayer ? colors.teamColor : colors.enemyColor;
        particles->isOwn = player.isMine;
        ParticleSystemsManager::PlaySoundOf(particles->effect, player.centerPosition);
      }
      for (const ContentCall& call : ability.onUse) call.Run(reach);
    }
  }
};
COMPONENT(AbilityOnPlayer);
