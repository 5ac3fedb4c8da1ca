/*
 * Gives the flag and its zones their looks, and only on machines where somebody watches. The looks
 * are components on the same objects as the rules, and read from them in LateUpdate() each frame,
 * so no event has to tell them of a new carrier or a change of sides. Nothing here feeds back into
 * the match.
 */
#include "match/modes/flag/flag_looks.h"

#include "effects/particle_systems_manager.h"
#include "match/modes/flag/ctf_flag.h"
#include "match/modes/flag/ctf_zones.h"
#include "match/place_looks.h"
#include "objects/component_entry.h"
#include "picture/visual.h"
#include "robot/player.h"

// The flag in its carrier's colour, with a beam that shows from afar where it is.
class FlagLook : public Component {
  MEMBERS(FlagLook);

 private:
  Ref<Visual> flag;
  Ref<MeshVisual> beam;
  Ref<Particles> aura;

  void Created() override {
    flag = Visual::Place("ctf_flag", Object());
    flag->coat = Coat();
    beam = AddBeam(Object());
    SceneObject& above = Object().AddChild("Aura");
    above.local.rotation = Along(Up, Forward);
    aura = above.Add<Particles>([](Particles& particles) { particles.effect = "FlagAura"; });
  }

  void LateUpdate() override {
    constexpr float InTheWay = 0.4f;  // of one's own aim
    const Player* holder = CTFFlag::Instance->Holder();
    // True only on the carrier's own machine, where the flag turns faint and the aura is hidden;
    // the others see both in full.
    const bool isCarriedHere = holder && holder->isMine;
    const Color colour = holder ? ColourOfTeam(holder->team) : Color();
    beam->values["color"] = colour;
    aura->mainTint = colour;
    aura->isShown = !isCarriedHere;
    // Written only when it differs, so the coat is left alone in frames without a change.
    if (flag->coat->color != colour) flag->coat->color = colour;
    const float opacity = isCarriedHere ? InTheWay : 1;
    if (flag->coat->opacity != opacity) flag->coat->opacity = opacity;
  }
};
COMPONENT(FlagLook);

// In the colour of the side that scores there.
class FlagZoneLook : public Component {
  MEMBERS(FlagZoneLook);
  std::vector<Ref<MeshVisual>> fences;

 private:
  void LateUpdate() override {
    // The zone's team defends it, so a zone of side 0 is shown in the colour of side 1.
    const Color colour = ColourOfTeam(1 - Object().Find<CTFZone>()->team);
    for (MeshVisual* fence : fences) fence->values["color"] = colour;
  }
};
COMPONENT(FlagZoneLook);
void ShowFlag(CTFFlag& flag) {
  if (ParticleSystemsManager::HasAudience()) flag.Object().Add<FlagLook>();
}

void ShowFlagZone(CTFZone& zone) {
  // Lower than the zone itself, which holds a flag up to 20 above its middle.
  constexpr float Height = 4;
  if (!ParticleSystemsManager::HasAudience()) return;
  FlagZoneLook& look = zone.Object().Add<FlagZoneLook>();
  for (MeshVisual* fence : AddFences(zone.bounds, Height, {}, zone.Object())) look.fences.push_back(fence);
}
