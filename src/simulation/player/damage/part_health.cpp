// Single parts of a robot that break, and are whole again.
#include "assembly/player_part_collider.h"
#include "assembly/vehicle_body_references.h"
#include "base/random.h"
#include "base/text.h"
#include "language/language_manager.h"
#include "network/rooms/network_view.h"
#include "physics/rigid_body.h"
#include "picture/particles.h"
#include "picture/visual.h"
#include "robot/player.h"
#include "robot/simple_car_controller.h"
#include "room/players.h"
#include "running_gear/wheel.h"
#include "wrecks/wreck_piece.h"

namespace {
// The second number is a share of the full health: with 1000 at most, the core takes wear from 200
// downwards.
constexpr float SelfDestructDelay = 5, HealthThatShieldsCore = 0.2f;

// The copy flies off with the robot's own speed plus a random push of up to 10, and the original
// stays in place for the caller to hide.
void ThrowOffCopy(const Player& player, PlayerPartCollider& part, const Visual* piece) {
  constexpr float Speed = 10, Spin = 15, Lifetime = 10, Mass = 40;
  if (!piece) return;
  // A part has at most one loose piece lying about, so breaking again after a repair removes the
  // earlier one.
  if (part.loosePiece) part.loosePiece->Object().Destroy();
  WreckPiece& copy = WreckPiece::Place(part.piece, piece->Object().World(), {}, Lifetime);
  part.loosePiece = copy;
  copy.Object().Find<Figure>()->coat = player.figure->coat;
  copy.Wear(piece->shape, {piece->Object().World(), piece->Object().WorldScale()});
  copy.MakeSolid(copy.Bounds());
  copy.body->mass = Mass;
  copy.body->SetVelocity(player.Velocity() + Chance().InSphere() * Speed);
  copy.body->SetSpin(player.rigidbody->Spin() + Chance().InSphere() * Spin);
}

// Works both ways, for breaking and for repair. Callers use it when the state changes, since a
// second call for a broken part would throw off another copy.
void SetBroken(Player& player, PlayerPartCollider& part, bool isBroken) {
  part.destroyed = isBroken;
  // Parts outside the range of wheel numbers give an index below zero or too high, and leave
  // wheelWorking alone.
  if (const int wheel = part.partIndex - FirstWheelPart; wheel >= 0 && wheel < MostWheels)
    player.carController->wheelWorking[wheel] = !isBroken;
  if (isBroken) Effects::Play("Sparks", {part.Object().Position(), Along(Chance().InSphere())});
  if (const Wheel* wheel = part.Object().FindAbove<Wheel>()) {
    const Visual* rim = wheel->edge->FindBelow<Visual>();  // pads have none, and stay on
    // The copy is taken before the edge is switched off below, while the rim still stands where it
    // was drawn.
    if (isBroken) ThrowOffCopy(player, part, rim);
    wheel->edge->SetActive(!isBroken);
    // Without a rim the part stays active even when broken, so that it can still be hit.
    part.Object().SetActive(!isBroken || !rim);
  }
  if (part.partType == PartType::FallOff) {
    if (isBroken) ThrowOffCopy(player, part, player.vehicleBodyReferences->Piece(part.piece));
    player.vehicleBodyReferences->ShowPieces(part.piece, !isBroken);
    part.Object().SetActive(!isBroken);
  }
  if (part.partIndex != CorePart) return;
  // The old countdown is stopped in both cases: a repair calls it off, and a new break starts the
  // five seconds from the beginning. It is started just where the robot is simulated, so that the
  // other machines don't each run their own.
  player.Cancel(&Player::SelfDestruct);
  if (isBroken && player.IsSimulatedHere()) player.After(SelfDestructDelay, &Player::SelfDestruct);
}
}  // namespace

// With a full health of 50, a report of 49.95 from someone other than the master is taken as a
// repair, while one of 30 is ignored. Nothing raises a part above its full health.
void Player::TakePartHealth(int partIndex, float partHealth, bool isMastersWord) {
  constexpr float Tolerance = 0.1f;
  const auto found = playerPartColliders.find(partIndex);
  if (found == playerPartColliders.end() || !found->second) return;
  PlayerPartCollider& part = *found->second;
  // The master counts the damage, and all others may only repair.
  if (isMastersWord || std::fabs(partHealth - part.startHealth) < Tolerance)
    part.health = std::min(partHealth, part.startHealth);
  // SetBroken runs just when the state turns over, so hearing the same health again does nothing.
  if (part.destroyed != (part.health <= 0)) SetBroken(*this, part, part.health <= 0);
}

void Player::WearPart(const Player& damager, const HitReport& hit, float damage) {
  const auto found = playerPartColliders.find(hit.hitIndex);
  PlayerPartCollider* part = found == playerPartColliders.end() ? nullptr : found->second.Get();
  if (!part || !part->CanBreak() || part->destroyed || damage <= 0) return;
  // Or two hits there would be the shortest way to destroy a whole robot.
  if (hit.hitIndex == CorePart && health > HealthThatShieldsCore * maxHealthCached) return;
  // Wear beyond what is left is lost: 30 less 45 gives 0.
  part->health = std::max(part->health - damage, 0.f);
  Publish({{Text("health_", hit.hitIndex), part->health}});
  if (part->health > 0) return;
  // As destroyed is set here at once, a later TakePartHealth with zero finds nothing to change and
  // doesn't break the part a second time.
  SetBroken(*this, *part, true);
  view->Call<&Player::RpcPartDestroyed>(To::All, hit.hitIndex, damager.playerID, damage);
}

// It shows a message to the player who broke the core, on that player's machine. It carries no
// points, and other parts pass without one.
void Player::RpcPartDestroyed(int partIndex, int damagerID, float) {
  const Player* damager = Players::Find(damagerID);
  if (!damager || !damager->isMine || partIndex != CorePart) return;
  pointsEarned.Raise(
      {.reason = Text(profileName, " ", Translate("- MAIN CPU DESTROYED")), .points = 0, .scale = 1});
}
