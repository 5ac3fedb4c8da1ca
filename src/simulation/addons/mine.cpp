/*
 * Adds a Mine to each dropped item that is the mine weapon, and from then on timers drive it.
 * Check clears mines without a valid owner, decides whether the local player sees the marker, and
 * sets the mine off when an enemy is close. Explode reports the damage and has the item removed,
 * while the visible blast hangs on onItemClear and so doesn't depend on Explode. A reported shot
 * at the mine takes another way, through Struck to the shooter's RobotItems.
 */
#include "addons/mine.h"

#include "base/clock.h"
#include "base/random.h"
#include "camera/car_smooth_follow.h"
#include "catalogue/player_customizables.h"
#include "catalogue/weapon.h"
#include "effects/particle_systems_manager.h"
#include "items/item_pickup.h"
#include "items/robot_items.h"
#include "objects/component_entry.h"
#include "physics/collider.h"
#include "picture/particles.h"
#include "robot/player.h"
#include "room/players.h"
#include "weapons/bullets/bullet.h"
#include "weapons/bullets/hit_reports.h"

COMPONENT(Mine);

static const Weapon& MineWeapon() {
  return PlayerCustomizables::Get(WeaponType::Mine);
}

namespace {
// The one static instance subscribes as the program's globals are set up, so whoever drops a mine
// needn't add the component. Parts are compared by address, so the catalogue must keep handing out
// the same object.
struct MineArmer : Trackable {
  MineArmer() {
    ItemPickup::itemDropped.Subscribe(*this, [](DroppedItem& item) {
      if (item.customizable == &MineWeapon()) item.Object().Add<Mine>();
    });
  }
} mineArmer;
}  // namespace

// Needs ItemPickup::Instance, which MineDeploy checks before it calls. The order is that of
// droppedItems.
std::vector<DroppedItem*> Mine::LaidBy(const Player& robot) {
  std::vector<DroppedItem*> mines;
  for (DroppedItem* item : ItemPickup::Instance->droppedItems)
    if (const Mine* mine = item->Object().Find<Mine>(); mine && mine->owner == &robot) mines.push_back(item);
  return mines;
}

void Mine::Created() {
  constexpr float TimeBetweenChecks = .1f, TimeBetweenBeeps = .714f, EasyToHit = .6f;
  timeSpawned = Clock::Now();
  droppedItem = Object().Find<DroppedItem>();
  droppedItem->useUIItem = false;
  owner = LayerOf(*droppedItem->customizable, droppedItem->itemData);
  droppedItem->onItemClear.Subscribe(*this, [this] { Blast(); });
  Bullet::struck.Subscribe(*this, &Mine::Struck);
  Object().Add<SphereCollider>([](SphereCollider& body) {
    body.radius = EasyToHit;
    body.isHitBox = true;
  });
  SceneObject& lamp = Object().AddChild("Lamp");
  lamp.local = {Up * .1f, Along(Up, -Forward)};
  lamp.Add<Particles>([](Particles& blink) { blink.effect = "MineBlink"; });
  Every(TimeBetweenBeeps, &Mine::Beep);
  Every(TimeBetweenChecks, &Mine::Check);
}

void Mine::Beep() {
  ParticleSystemsManager::PlaySoundOf("MineBlink", Object().Position());
}

bool Mine::Reaches(const Player& robot) const {
  return robot.IsOnMap() && !robot.SameTeamAs(*owner) &&
         Distance(robot.Object().Position(), Object().Position()) < MineWeapon().explosionRadius;
}

// One's own side always sees it, others only with a radar.
bool Mine::ShowsTo(const Player& robot) const {
  constexpr float RadarReach = 50;
  return robot.SameTeamAs(*owner) ||
         (robot.countOfRadar > 0 && Distance(robot.Object().Position(), Object().Position()) < RadarReach);
}

void Mine::Check() {
  constexpr float ArmedAfter = 1, HighestStep = 2;
  // Whoever changes sides leaves none behind, or they would go off under those who saw them as their own.
  if (owner && side == NoTeam) side = owner->team;
  // Reaches and ShowsTo dereference the owner, so this has to come before them.
  if (!owner || owner->team != side)
    return ItemPickup::Instance->ClearItem(std::string(droppedItem->uniqueID));
  droppedItem->useUIItem = Player::LocalPlayer && ShowsTo(*Player::LocalPlayer);
  // Only the machine that simulates the owner sets the mine off, so the damage isn't reported once
  // by each.
  if (!owner->IsSimulatedHere() || Clock::Since(timeSpawned) <= ArmedAfter) return;
  const float height = Object().Position().y;
  // The height matters for the trigger alone: a robot on a bridge 3 above doesn't set it off, but
  // if another does, Explode hurts both when they are within the radius.
  if (std::ranges::any_of(Players::All(), [&](const Player* robot) {
        return Reaches(*robot) && std::abs(robot->BaseOfWheelPosition().y - height) < HighestStep;
      }))
    Explode();
}

void Mine::Explode() {
  for (Player* robot : Players::All())
    if (Reaches(*robot))
      HitReports::Send(*robot, *owner,
                       {.weaponType = WeaponType::Mine,
                        .worldHitPoint = Object().Position(),
                        .explosiveOrHitDamage = MineWeapon().maxExplosiveDamage,
                        .damageAroundPart = true});
  owner->Object().Find<RobotItems>()->RemoveItem(*droppedItem);
}

void Mine::Blast() const {
  constexpr float Shake = 12, Scatter = 2;
  const Vector3 place = Object().Position();
  if (ParticleSystemsManager::ParticleQuality >= 3)
    for (const Vector3 aside : {Vector3{}, Chance().InSphere() * Scatter})
      ParticleSystemsManager::ShowParticleSystemAtPoint(ParticleSystemType::Mine_Explosion, place + aside,
                                                        Along(Up, Forward));
  CarSmoothFollow::JoltView({.position = place, .power = Shake, .showDirtScreen = true});
}

// Other machines' copies of the shot may have missed it.
void Mine::Struck(const BulletHit& end) {
  // Each mine hears of every hit, so it has to pick out those on its own hit box.
  if (!end.isReported || !end.hit.collider || &end.hit.collider->Object() != &Object()) return;
  end.owner.Object().Find<RobotItems>()->ShootMine(*droppedItem);
}
