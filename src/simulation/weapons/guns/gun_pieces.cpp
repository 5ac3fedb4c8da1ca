/*
 * Animates the parts of a gun's model from a table of moves. Created matches each piece's anchor
 * against the table and stores the move with the object, its rest pose and its size. Update calls
 * each stored move once a frame, then advances the time since the last shot. Shot sets that time
 * to zero, and the moves work from it, from the state of the CarGun above, and for blows from
 * reach, which has to be set for a blade or fist to go out.
 */
#include "weapons/guns/gun_pieces.h"

#include "assembly/vehicle_body_references.h"
#include "base/clock.h"
#include "base/easing.h"
#include "base/random.h"
#include "catalogue/weapon.h"
#include "objects/component_entry.h"
#include "picture/ribbons.h"
#include "picture/visual.h"
#include "robot/player.h"
#include "weapons/guns/car_gun.h"

COMPONENT(GunPieces);

void GunPieces::Created() {
  // Anchors are matched by their beginning, so barrels with something added after the name still
  // spin. A piece that matches nothing is not stored and stays at rest.
  constexpr std::pair<std::string_view, void (GunPieces::*)(const Piece&)> Moves[] = {
      {"barrels", &GunPieces::Spin},
      {"drum", &GunPieces::TurnDrum},
      {"rocket", &GunPieces::ShowWhileLoaded},
      {"larva", &GunPieces::ShowWhileLoaded},
      {"round_1", &GunPieces::ShowRound<1>},
      {"round_2", &GunPieces::ShowRound<2>},
      {"seeker", &GunPieces::Seek},
      {"lid", &GunPieces::OpenEye},
      {"bead", &GunPieces::RunToMuzzle},
      {"sparks", &GunPieces::Crackle},
      {"flame", &GunPieces::Flicker},
      {"arm", &GunPieces::Swing},
      {"blade", &GunPieces::Slash},
      {"fist", &GunPieces::Punch},
      {"firstPersonGO", &GunPieces::ShowToOwner},
      {"thirdPersonGO", &GunPieces::ShowToOthers},
      {"stickToBot", &GunPieces::StickToBot}};
  gun = Object().FindAbove<CarGun>();
  Visual& shape = *Object().Find<Visual>();
  // The index runs beside the unfolded visuals, which relies on Unfold giving them in the same
  // order as the whole shape's list of pieces.
  for (size_t i = 0; const Visual* piece : shape.Unfold()) {
    const std::string& anchor = shape.Whole()->pieces[i++].anchor;
    SceneObject& object = piece->Object();
    for (const auto& [name, move] : Moves)
      if (anchor.starts_with(name)) pieces.push_back({move, object, object.local, object.localScale});
  }
}

void GunPieces::Shot() {
  constexpr float Chambers = 5;
  sinceShot = 0;
  // Five chambers make 72 degrees a shot. The goal keeps growing and is not wrapped at 360, or the
  // drum would spin backwards at the seam.
  drumGoal += 360 / Chambers;
}

void GunPieces::Update() {
  if (!gun) return;
  // The time is advanced after the moves, so the first Update after a Shot sees exactly zero.
  for (const Piece& piece : pieces) (this->*piece.move)(piece);
  sinceShot += Clock::FrameTime();
}

bool GunPieces::IsLoaded() const {
  // Loaded again after one shot interval: .5 seconds at 120 rounds a minute. Taking at least 60
  // for the rate limits the wait to a second and keeps a rate of zero from dividing.
  return !gun->recharging && sinceShot > 60 / std::max(60.f, gun->weapon->RPM);
}

void GunPieces::ShowToOwner(const Piece& piece) {
  piece.object->SetActive(gun->player->isMine || gun->player->isCustomizationPlayer);
}

void GunPieces::ShowToOthers(const Piece& piece) {
  piece.object->SetActive(!gun->player->isMine && !gun->player->isCustomizationPlayer);
}

// It stays on the hull's deck while the gun turns, and feeds that by a belt.
void GunPieces::StickToBot(const Piece& piece) {
  constexpr float Sag = .06f, Top = .22f;
  const VehicleBodyReferences* hull = gun->player->vehicleBodyReferences;
  // Looked up until found, then kept. Until then the piece stays hidden, as it has no place to
  // stand.
  if (!botStickPoint && hull) botStickPoint = hull->Node(Text("botStickPoints_", gun->slotNumber));
  piece.object->SetActive(botStickPoint);
  if (!botStickPoint) return;
  piece.object->MoveTo(botStickPoint->World());
  if (!belt)
    belt = Object().Add<LineRibbon>([](LineRibbon& made) {
      made.isLight = false;
      made.sprite = "tread";
      made.tileLength = .22f;
      made.width = .18f;
      made.tint = {.30f, .17f, .03f};
    });
  // The belt runs in world space from the top of the piece on the hull to where the piece would
  // rest on the gun, with its middle point let down a little. It is laid anew each frame because
  // both ends move.
  const Vector3 from = piece.object->Position() + piece.object->Above() * Top;
  const Vector3 to = Object().ToWorld(piece.rest.position);
  belt->points.assign({from, Blend(from, to, .5f) - Up * Sag, to});
}

void GunPieces::Spin(const Piece& piece) {
  constexpr float FullSpeed = 1300;  // degrees a second: at more, six barrels would seem to stand
  // Driven barrels gain speed at rate 8 but lose it at 2, so they run on for a while after the
  // last shot. The .15 seconds bridge the gaps between shots.
  const bool isDriven = gun->isChargingUp || sinceShot < .15f;
  barrelSpeed = Damp(barrelSpeed, isDriven ? FullSpeed : 0, isDriven ? 8 : 2, Clock::FrameTime());
  // Wrapping is harmless here, since the angle is used directly and not eased towards a goal.
  barrelAngle = std::fmod(barrelAngle + barrelSpeed * Clock::FrameTime(), 360.f);
  piece.object->local.rotation = piece.rest.rotation * About(Forward, barrelAngle);
}

void GunPieces::TurnDrum(const Piece& piece) {
  drumAngle = Damp(drumAngle, drumGoal, 14, Clock::FrameTime());
  piece.object->local.rotation = piece.rest.rotation * About(Forward, drumAngle);
}

void GunPieces::ShowWhileLoaded(const Piece& piece) {
  piece.object->SetActive(IsLoaded());
}

template <int Number>
void GunPieces::ShowRound(const Piece& piece) {
  // With one shot left the second round is gone and the first still shows. A reload hides both
  // until it is done.
  piece.object->SetActive(!gun->recharging && gun->shotsRemainingInCharge >= Number);
}

// Null as soon as the gun is laid aside or its robot dies, which sends the eye back to its sweep
// and closes the lid.
const Player* GunPieces::Prey() const {
  return gun->IsActiveGun() && gun->player->IsAlive() ? gun->player->playerLockingOnto.Get() : nullptr;
}

void GunPieces::Seek(const Piece& piece) {
  constexpr float Sweep = 40, SweepRate = 1.7f, TurnRate = 14;
  SceneObject& eye = *piece.object;
  // Without prey the eye swings 40 degrees to either side, there and back in about 3.7 seconds.
  // With prey, the goal is worked out in the parent's space because it is set as a local rotation.
  const Rotation goal = Prey() ? Along(eye.Parent()->ToLocal(Prey()->centerPosition))
                               : piece.rest.rotation * About(Up, Sweep * std::sin(SweepRate * Clock::Now()));
  eye.local.rotation = Damp(eye.local.rotation, goal, TurnRate, Clock::FrameTime());
}

void GunPieces::OpenEye(const Piece& piece) {
  constexpr float WideOpen = -46, WakeRate = 5;
  ShowWhileLoaded(piece);  // the lid is part of its larva
  const Rotation goal = piece.rest.rotation * About(Right, Prey() ? WideOpen : 0);
  piece.object->local.rotation = Damp(piece.object->local.rotation, goal, WakeRate, Clock::FrameTime());
}

void GunPieces::RunToMuzzle(const Piece& piece) {
  constexpr float Way = .4f, Seconds = .12f;
  // Half way, at .06 seconds, the bead is .2 out and at 65% of its size. When the time is over the
  // share drops to 0, and it is back at its start at full size.
  const float share = sinceShot < Seconds ? sinceShot / Seconds : 0;
  piece.object->local.position = piece.rest * (Forward * (Way * share));
  piece.object->localScale = piece.size * (1 - share * .7f);
}

void GunPieces::Crackle(const Piece& piece) {
  const bool isCharged = gun->isChargingUp || sinceShot < .2f;
  piece.object->SetActive(isCharged);
  // A new random turn every frame makes one still shape look like crackling.
  if (isCharged) piece.object->local.rotation = piece.rest.rotation * About(Forward, Chance().Real(0, 360));
}

void GunPieces::Flicker(const Piece& piece) {
  const float time = Clock::Now();
  // Only the length changes, between .65 and 1.35 of its size. The two speeds do not fit together
  // evenly, so the flicker shows no plain rhythm.
  piece.object->localScale =
      Scale(piece.size, {1, 1, 1 + .2f * std::sin(time * 31) + .15f * std::sin(time * 53)});
}

void GunPieces::Swing(const Piece& piece) {
  // Keys are seconds since the shot and degrees: it lifts by 22, comes down to 50 at the strike,
  // stays there briefly and is back at .6 seconds.
  static const Curve degrees({{0, 0}, {.07f, -22}, {TimeToStrike, 50}, {.26f, 46}, {.6f, 0}});
  piece.object->local.rotation = piece.rest.rotation * About(Right, degrees.At(sinceShot));
  Lunge(piece);
}

// At rest it lies level already, so its stroke is mostly the way back from above. It comes from outside, or
// who looks along it would see nothing of its trail.
void GunPieces::Slash(const Piece& piece) {
  constexpr Vector3 ForLeftSide{.6f, .8f, 0}, ForRightSide{.6f, -.8f, 0};
  static const Curve degrees({{0, 0}, {.09f, -60}, {TimeToStrike, 14}, {.26f, 12}, {.5f, 0}});
  // The gun's side is read from its place in the robot's space, and the axis is mirrored to match.
  // Both axes have length 1, as .6 and .8 give.
  const bool isOnLeft = gun->player->Object().ToLocal(Object().Position()).x < 0;
  piece.object->local.rotation =
      piece.rest.rotation * About(isOnLeft ? ForLeftSide : ForRightSide, degrees.At(sinceShot));
  Lunge(piece);
  LeaveTrail(*piece.object);
}

void GunPieces::LeaveTrail(SceneObject& blade) {
  constexpr float Begins = .08f;
  // One frame is added so that the trail still grows in the frame that reaches the end of the
  // stroke.
  const bool isCutting = sinceShot > Begins && sinceShot < TimeToStrike + Clock::FrameTime();
  // A trail that still exists is switched on or off again. A new one is made only if a cut is
  // under way and none is left.
  if (edge) edge->emit = isCutting;
  if (!isCutting || edge) return;
  // The child from an earlier stroke is used again, so that strokes do not pile up objects on the
  // blade.
  SceneObject* present = blade.At("Edge");
  SceneObject& middle = present ? *present : blade.AddChild("Edge");
  middle.local = {{0, 0, .9f}, About(Right, 90)};
  edge = middle.Add<TrailThing>([](TrailThing& made) {
    made.lifeTime = .18f;
    made.maxAngle = 4;
    made.width = 2.2f;
    made.colors = Gradient({{0, {.5f, 1, .9f, .55f}}, {1, {.2f, .3f, 1, 0}}});
    made.core = .1f;
  });
}

void GunPieces::Punch(const Piece& piece) {
  // The fist is fully out at the shot and comes back fast: after a tenth of a second about 37% of
  // the reach is left.
  ThrustOut(piece, reach * std::exp(-10 * sinceShot));
}

// A blade is shorter than its robot's nose, so it swells and goes out to what it strikes.
void GunPieces::Lunge(const Piece& piece) {
  constexpr float Swelling = .8f;
  static const Curve stroke({{.06f, 0}, {TimeToStrike, 1}, {.26f, 1}, {.5f, 0}});
  const float share = stroke.At(sinceShot);
  piece.object->localScale = piece.size * (1 + Swelling * share);
  // Swelling already covers .8 of the way, so a reach of 3 moves the blade by 2.2. A reach below
  // .8 does not move it out at all, and without the max it would go backwards.
  ThrustOut(piece, std::max(0.f, reach - Swelling) * share);
}

void GunPieces::ThrustOut(const Piece& piece, float metres) {
  // Metres become local units, so a scaled gun still reaches as far in the world.
  const float out = metres / Object().WorldScale().z;
  piece.object->local.position = piece.rest.position + Forward * out;
  if (!chain)
    chain = Object().Add<LineRibbon>([](LineRibbon& made) {
      made.isInWorld = made.isLight = false;
      made.width = .12f;
      made.tint = {.05f, .05f, .05f};
    });
  // Both ends are in local space, as the ribbon is not in the world. It is hidden near rest, where
  // it would be a mere stub.
  chain->points.assign({piece.rest.position, piece.object->local.position});
  chain->SetEnabled(out > .05f);
}
