#include "wrecks/wreck_piece.h"

#include <deque>

#include "assembly/hide_when_invisible.h"
#include "assembly/small_behaviours.h"
#include "assembly/visibility_checker.h"
#include "base/clock.h"
#include "base/easing.h"
#include "effects/decal_manager.h"
#include "effects/particle_systems_manager.h"
#include "effects/sound_player.h"
#include "objects/component_entry.h"
#include "objects/layers.h"
#include "objects/per_game.h"
#include "objects/scene.h"
#include "physics/collider.h"
#include "physics/rigid_body.h"
#include "picture/burn.h"
#include "picture/display.h"
#include "picture/particles.h"
#include "picture/quality.h"
#include "picture/surroundings.h"
#include "picture/visual.h"
#include "sound/sound_source.h"

COMPONENT(WreckPiece);

namespace {
constexpr float FadeTime = 0.5f, FireDiesWithin = 3;  // its last smoke has thinned by the end
constexpr float HeavyFrom = 500;                      // a hull
constexpr float Friction = 1.1f, Drag = 0, AngularDrag = 0.05f;

struct Pieces {
  std::deque<Ref<WreckPiece>> all;  // oldest first
};
}  // namespace

WreckPiece& WreckPiece::Place(std::string name, const Pose& pose, const Coat& coat, float lifetime) {
  SceneObject& object = Scenes::Active().Add(std::move(name));
  object.layer = Layers::Number("DestroyedPart");
  object.MoveTo(pose);
  WreckPiece& piece = object.Add<WreckPiece>();
  piece.timeToGo = Clock::Now() + lifetime;
  piece.MakeRoom();
  piece.figure = object.Add<Figure>([&](Figure& figure) {
    figure.coat = {.paint = coat.paint,
                   .color = coat.color,
                   .camo = coat.camo,
                   .camoSpeed = 0,
                   .camoRamp = coat.camoRamp,
                   .camoRampLight = coat.camoRampLight,
                   .camoYMult = coat.camoYMult,
                   .camoYAdd = coat.camoYAdd,
                   .burn = BurnOfWrecks};
  });
  piece.body = object.Add<RigidBody>([](RigidBody& body) {
    body.isInterpolated = true;
    body.drag = Drag;
    body.angularDrag = AngularDrag;
  });
  object.Add<FixRigidbodyWhenFarAway>();
  return piece;
}

// However many robots end at once, the oldest pieces give way.
void WreckPiece::MakeRoom() {
  constexpr size_t MostPieces = 250;  // of a full room, all blown apart
  std::deque<Ref<WreckPiece>>& all = PerGame<Pieces>().all;
  std::erase_if(all, [](const Ref<WreckPiece>& piece) { return !piece; });
  if (all.size() >= MostPieces) {
    all.front()->timeToGo = Clock::Now();
    all.pop_front();
  }
  all.push_back(*this);
}

Box WreckPiece::BoundsOf(SceneObject& part) const {
  Box all;
  for (const Visual* visual : part.AllBelow<Visual>()) {
    if (!visual->shape || !visual->IsEnabled() || visual->shape->levels[0].indices.empty()) continue;
    const auto [low, high] = visual->shape->bounds;
    for (int corner = 0; corner < 8; corner++) {
      const Vector3 place{corner & 1 ? low.x : high.x, corner & 2 ? low.y : high.y,
                          corner & 4 ? low.z : high.z};
      all.Grow(Object().ToLocal(visual->Object().ToWorld(place)));
    }
  }
  return all;
}

void WreckPiece::MakeSolid(const Box& box) {
  constexpr float Snugness = 0.85f, Thinnest = 0.15f;  // no shape fills its box's corners
  if (box.IsEmpty()) return;
  const Vector3 size = box.Size() * Snugness;
  Object().Add<BoxCollider>([&](BoxCollider& collider) {
    collider.middle = box.Middle();
    collider.size = {std::max(size.x, Thinnest), std::max(size.y, Thinnest), std::max(size.z, Thinnest)};
    collider.friction = Friction;
    collider.frictionMix = SurfaceMix::Maximum;
  });
  if (Display::IsOpen()) {
    Object().Add<VisibilityChecker>([&](VisibilityChecker& checker) {
      checker.middle = box.Middle();
      checker.size = box.Size();
    });
    Object().Add<HideWhenInvisible>();
  }
  figure->size = box.Size();
  figure->foot = box.low.y;
  figure->darkensGround = body->mass > HeavyFrom;
}

void WreckPiece::Ignite(bool isAlien, float size, Vector3 localPlace) {
  constexpr float FullScale = 1.15f, HeardFullyWithin = 5, LitWithin = 7;
  if (!ParticleSystemsManager::HasAudience()) return;
  SceneObject& fire = Object().AddChild("Fire");
  fire.MoveTo({Object().ToWorld(localPlace), Along(Up, -Forward)});
  burningFire = fire.Add<Particles>([&](Particles& flames) {
    flames.effect = isAlien ? "WreckFire_Alien" : "WreckFire";
    flames.scale = size * FullScale;
    flames.isOnFloor = false;
  });
  if (Quality::current.level != QualityLevel::Low)
    burningLight = fire.AddChild("Light").Add<Lamp>([&](Lamp& lamp) {
      lamp.Object().local.position = Forward * (FullScale * size);
      lamp.color = isAlien ? Color{0.45f, 0.15f, 1} : Color{1, 0.4f, 0.1f};
      lamp.range = LitWithin * size;
    });
  crackle = fire.Add<SoundSource>([&](SoundSource& source) {
    source.sound = Sound::Named("burning");
    source.isLooped = source.playsAtOnce = true;
    source.volume = size;
    source.minDistance = HeardFullyWithin;
  });
}

void WreckPiece::Update() {
  const float left = timeToGo - Clock::Now();
  figure->coat.opacity = Clamp01(left / FadeTime);
  if (left <= 0) Object().Destroy();
  if (!burningFire) return;
  burningFire->Object().TurnTo(Along(Up, -Forward));
  const float flicker = 0.7f + 0.2f * std::sin(17 * left) * std::sin(7 * left);
  if (burningLight) burningLight->brightness = flicker * Clamp01(left - FireDiesWithin + 1);
  if (left > FireDiesWithin) return;
  burningFire->Stop();
  crackle->volume = Toward(crackle->volume, 0, Clock::FrameTime());
}

void WreckPiece::TouchBegan(const Contact& contact) {
  constexpr float QuietBelow = 3, LoudestAt = 15, Pause = 0.3f;
  const float speed = Dot(contact.relativeVelocity, contact.normal);
  if (speed < QuietBelow || Clock::Now() - timeLastClattered < Pause ||
      !ParticleSystemsManager::HasAudience())
    return;
  timeLastClattered = Clock::Now();
  const bool isHeavy = body->mass > HeavyFrom;
  SoundPlayer::On(Object()).PlayAudioClip(isHeavy ? "collision" : "wreck_piece",
                                          {.priority = 170, .volume = Clamp01(speed / LoudestAt)});
  if (!isHeavy) return;
  ParticleSystemsManager::ShowParticleSystemAtPoint(ParticleSystemType::Sparks, contact.point,
                                                    Along(contact.normal));
  // It spills its oil where it comes down. On a slope the mark could stand out over an edge.
  if (!contact.other.Body() && contact.normal.y > .7f)
    DecalManager::CreateBloodDecal(contact.point, contact.normal);
}
