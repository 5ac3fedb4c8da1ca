// LABELS real_time
#include <doctest/doctest.h>

#include "base/text.h"
#include "catalogue/weapon.h"
#include "network/rooms/network_view.h"
#include "room/players.h"
#include "support/shooting_range.h"
#include "support/test_clients.h"

TEST_CASE("of three machines that see a hit, the shooter's reports it, and the master's a guided one") {
  constexpr int Shooter = 1, ShooterID = 2;
  TestClients clients;
  const std::vector<std::string> reported = clients.Run(3, [](TestClient& me) {
    // The target belongs to no room, so that it stands alike on all three whatever a match would do to it.
    PlaceFloor();
    Player& target = PlaceRobot(Robots::Tank, {{100, 0, 20}});
    me.Run(.3f);
    me.EnterRoom();
    if (me.number == Shooter) NetworkView::Place("Player", {});
    me.Await([] { return Players::Find(ShooterID) != nullptr; });
    HitLog log;
    for (const WeaponType type :
         {WeaponType::MachineGun, WeaponType::Sniper, WeaponType::RPG, WeaponType::RPG11}) {
      // Full health before each of the four shots keeps damage from adding up, so that the target
      // can't die before the last weapon has had its turn.
      target.health = target.maxHealthCached;
      const Bullet& bullet =
          FireAlong(*Players::Find(ShooterID), type, target.centerPosition - Forward * 12, Forward);
      me.Await([&] { return !bullet.live; });
      const bool isSeenToHit = Distance(bullet.flight.position, target.centerPosition) < 5;
      // An instant hitscan shot is let off, as its bullet's last position needn't lie at the
      // target.
      CHECK((isSeenToHit || bullet.weapon->hitscanInstantRaycast));
    }
    std::string names;
    for (const HitLog::Report& report : log.reports) names += Text(NameOf(report.weaponType), " ");
    me.Report(names);
  });
  // One entry per machine, in order of number. Machine 0, the master, reports the guided RPG11
  // alone; machine 1 fired and reports the other three in the order of firing; machine 2 saw the
  // same four shots and reports nothing.
  CHECK(reported == std::vector<std::string>{"RPG11 ", "MachineGun Sniper RPG ", ""});
}
