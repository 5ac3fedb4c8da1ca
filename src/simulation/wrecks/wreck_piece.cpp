/*
 * Carries one loose piece of burnt debris from being dressed to being put away. Created builds
 * body, collider and figure once; Begin resets them for a use, after which the caller adds shapes
 * with Wear, collision with MakeSolid and perhaps flames with Ignite. Begin switches the collider
 * off, so the piece meets nothing until MakeSolid gets a box that isn't empty. Update then counts
 * down to timeToGo: the fire dies, the piece fades, and it is switched off or destroyed.
 */
#include "wrecks/wreck_piece.h"

#include "assembly/hide_when_invisible.h"
#include "assembly/small_behaviours.h"
#include "assembly/visibility_checker.h"
#include "base/clock.h"
#include "base/easing.h"
#include "base/random.h"
#include "catalogue/pooled_object.h"
#include "core/math_utils.h"
#include "effects/decal_manager.h"
#include "effects/particle_systems_manager.h"
#include "effects/sound_player.h"
#include "objects/component_entry.h"
#include "objects/layers.h"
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
#include "wrecks/pool_manager.h"

COMPONENT(WreckPiece);

namespace {
constexpr float FadeTime = 0.5f, FireDiesWithin = 3;  // its last smoke has thinned by the end
constexpr float HeavyFrom = 500;                      // a hull
constexpr float Friction = 1.1f, Drag = 0, AngularDrag = 0.05f;

// Only the fields named here come over; the others, opacity among them, start at their defaults.
// Zero speed holds the camouflage still.
Coat Burnt(const Coat& coat) {
  return {.paint = coat.paint,
          .color = coat.color,
          .camo = coat.camo,
          .camoSpeed = 0,
          .camoRamp = coat.camoRamp,
          .camoRampLight = coat.camoRampLight,
          .camoYMult = coat.camoYMult,
          .camoYAdd = coat.camoYAdd,
          .burn = BurnOfWrecks};
}
}  // namespace

void WreckPiece::Created() {
  Object().layer = Layers::Number("DestroyedPart");
  figure = Object().Add<Figure>();
  body = Object().Add<RigidBody>([](RigidBody& made) {
    made.isInterpolated = true;
    made.drag = Drag;
    made.angularDrag = AngularDrag;
  });
  solid = Object().Add<BoxCollider>([](BoxCollider& made) {
    made.friction = Friction;
    made.frictionMix = SurfaceMix::Maximum;
  });
  // Begin switches these off together on a carrier. Without a display there is no
  // VisibilityChecker, so MakeSolid has to look for one first.
  whileAlone = {*body, Object().Add<FixRigidbodyWhenFarAway>()};
  if (!Display::IsOpen()) return;
  whileAlone.push_back(Object().Add<VisibilityChecker>());
  whileAlone.push_back(Object().Add<HideWhenInvisible>());
}

WreckPiece& WreckPiece::Place(std::string name, const Pose& pose, const Coat& coat, float lifetime) {
  WreckPiece& piece = Scenes::Active().Add(std::move(name)).Add<WreckPiece>();
  piece.Begin(pose, coat, lifetime);
  return piece;
}

void WreckPiece::Begin(const Pose& pose, const Coat& coat, float lifetime, WreckPiece* carrier) {
  Object().SetActive(false);  // it may still be somebody else's
  Strip();
  Object().MoveTo(pose);
  figure->coat = Burnt(coat);
  figure->isCarried = carrier != nullptr;
  if (carrier) Object().AttachTo(carrier->Object());
  for (Component* component : whileAlone) component->SetEnabled(!carrier);
  solid->SetEnabled(false);
  // With the end of an earlier use left in place, the next Update would put the piece away at
  // once.
  timeToGo = Clock::Now() + lifetime;
  timeLastClattered = 0;
  Object().SetActive(true);
  body->SetVelocity({});
  body->SetSpin({});
}

// Undoes what an earlier use left. Other pooled objects below are switched off and cleaned up,
// while worn shapes and the fire are only hidden, for Wear and HoldFire to use again.
void WreckPiece::Strip() {
  for (PooledObject* other : Object().AllBelow<PooledObject>(Which::InactiveToo)) {
    if (&other->Object() == &Object()) continue;
    other->Object().SetActive(false);
    other->Cleanup();
  }
  for (Visual* visual : worn) visual->Object().SetActive(false);
  for (Visual* visual : Object().AllBelow<Visual>(Which::InactiveToo)) visual->SetEnabled(true);
  wornCount = 0;
  if (fire) fire->SetActive(false);
}

// Takes the next hidden shape and makes a new one only when all are in use: with two left from
// before, the third call adds one. As the placement is in world space, Begin must come first.
void WreckPiece::Wear(const Asset<Model>& shape, const Placement& inWorld) {
  if (wornCount == worn.size()) worn.emplace_back(Object().AddChild("Worn").Add<Visual>());
  Visual& visual = *worn[wornCount++];
  visual.shape = shape;
  visual.Object().MoveTo(inWorld.pose);
  SetGlobalScale(visual.Object(), inWorld.scale);
  visual.Object().SetActive(true);
}

// Takes the eight corners of each shape's box into the piece's space, as shapes may be turned
// against it. The bits of corner choose the ends: 5 means low x, high y, low z.
Box WreckPiece::Bounds() const {
  Box all;
  for (const Visual* visual : Object().AllBelow<Visual>()) {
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

// A plate of 2 by 0.1 by 1 gets a collider of 1.7 by 0.15 by 0.85, while checker and figure get
// the full size. Set the mass before, as it decides whether the ground is darkened.
void WreckPiece::MakeSolid(const Box& box) {
  constexpr float Snugness = 0.85f, Thinnest = 0.15f;  // no shape fills its box's corners
  if (box.IsEmpty()) return;
  const Vector3 size = box.Size() * Snugness;
  solid->middle = box.Middle();
  solid->size = {std::max(size.x, Thinnest), std::max(size.y, Thinnest), std::max(size.z, Thinnest)};
  solid->SetEnabled(true);
  if (VisibilityChecker* checker = Object().Find<VisibilityChecker>()) {
    checker->middle = box.Middle();
    checker->size = box.Size();
  }
  figure->size = box.Size();
  figure->foot = box.low.y;
  figure->darkensGround = body->mass > HeavyFrom;
}

void WreckPiece::HoldFire(const Asset<Template>& kind) {
  if (!ParticleSystemsManager::HasAudience() || (fire && fireKind == kind)) return;
  if (fire) fire->Discard();
  fireKind = kind;
  fire = kind->PlaceUnder(Object());
  fire->SetActive(false);
  burningFire = fire->FindBelow<Particles>(Which::InactiveToo);
  burningLight = fire->FindBelow<Lamp>(Which::InactiveToo);
  crackle = fire->Find<SoundSource>();
}

void WreckPiece::Ignite(const Asset<Template>& kind, float size, Vector3 localPlace) {
  constexpr float FullScale = 1.15f, LitWithin = 7;
  HoldFire(kind);
  if (!fire) return;
  // The flames point up in the world however the piece lies; Update repeats this while it tumbles.
  fire->MoveTo({Object().ToWorld(localPlace), Along(Up, -Forward)});
  SetGlobalScale(*fire, Vector3{1, 1, 1} * (size * FullScale));
  burningLight->Object().SetActive(Quality::current.level != QualityLevel::Low);
  burningLight->range = LitWithin * size;
  crackle->volume = size;
  fire->SetActive(true);
}

void WreckPiece::Update() {
  const float left = timeToGo - Clock::Now();
  figure->coat.opacity = Clamp01(left / FadeTime);
  if (left <= 0) Object().FindAbove<PooledObject>() ? Object().SetActive(false) : Object().Destroy();
  if (!fire || !fire->IsActiveInScene()) return;
  fire->TurnTo(Along(Up, -Forward));
  // Swings between 0.5 and 0.9. The factor below it is 1 until three seconds are left and 0 from
  // two on; at 2.5 it is 0.5.
  const float flicker = 0.7f + 0.2f * std::sin(17 * left) * std::sin(7 * left);
  burningLight->brightness = flicker * Clamp01(left - FireDiesWithin + 1);
  if (left > FireDiesWithin) return;
  burningFire->Stop();
  crackle->volume = Toward(crackle->volume, 0, Clock::FrameTime());
}

// Only speed along the normal counts, so mere sliding stays quiet. A speed of 3 gives a volume of
// 0.2, and 15 or more the full one. The pause keeps a tumbling piece from rattling.
void WreckPiece::TouchBegan(const Contact& contact) {
  constexpr float QuietBelow = 3, LoudestAt = 15, Pause = 0.3f;
  const float speed = Dot(contact.relativeVelocity, contact.normal);
  if (speed < QuietBelow || Clock::Since(timeLastClattered) < Pause || !ParticleSystemsManager::HasAudience())
    return;
  timeLastClattered = Clock::Now();
  const bool isHeavy = body->mass > HeavyFrom;
  SoundPlayer::On(Object()).PlayAudioClip(
      isHeavy ? OneOf(GameObjectPoolManager::Current().impactSounds) : Sound::Named("wreck_piece"),
      {.priority = 170, .volume = Clamp01(speed / LoudestAt)});
  if (!isHeavy) return;
  ParticleSystemsManager::ShowParticleSystemAtPoint(ParticleSystemType::Sparks, contact.point,
                                                    Along(contact.normal));
  // It spills its oil where it comes down. On a slope the mark could stand out over an edge.
  if (contact.normal.y > .7f)
    DecalManager::CreateBloodDecal({&contact.other, contact.point, contact.normal, 0});
}
