// For whoever changes a part's shape.
#include <array>
#include <cstdio>
#include <map>

#include "assembly/thruster_part.h"
#include "base/text.h"
#include "catalogue/body.h"
#include "catalogue/player_customizables.h"
#include "locomotion/thruster_effects.h"
#include "robot/player.h"
#include "robot/team_score.h"
#include "sheets/sheet.h"
#include "support/part_looks.h"
#include "weapons/guns/car_gun.h"

// The parts of each kind that look most alike at 40 m.
SHEET(looks) {
  // A kind must yield at least this many pairs, since first() may not ask for more than there are.
  // If every two looks make a pair, five looks give ten pairs and four would give just six.
  constexpr size_t PairsShown = 8;
  PartLooks studio;
  // Ends at the first number that has no enumerator, so a new kind is drawn without a change here.
  for (int number = 0; const std::optional<LookKind> kind = EnumeratorOf<LookKind>(number); number++) {
    const std::vector<PartLook> looks = studio.Of(*kind, HumanTeam);
    const std::vector<LookPair> pairs = MostAlikeFirst(looks);
    const std::string name(NameOf(*kind));
    // The list is sorted by likeness, so its middle entry is the median. It gives a measure for
    // the small numbers printed below it.
    std::printf("  %zu %s: the median pair differs in %d pixels\n", looks.size(), name.c_str(),
                pairs[pairs.size() / 2].pixels);
    for (const LookPair& pair : std::span(pairs).first(PairsShown))
      std::printf("    %3d %s, %s\n", pair.pixels, pair.one.c_str(), pair.other.c_str());
    std::vector<Snapshot> views;
    // The views of one part stay together, in the order of the looks.
    for (const PartLook& look : looks) views.insert(views.end(), look.views.begin(), look.views.end());
    ContactSheet(views, 9, 2).Save(SheetFile(Text("looks_", name, ".png")));
  }
}

// Every body with what it comes with: from the front, and from behind at each level of detail.
SHEET(portraits) {
  RobotStudio studio(480, 360);
  std::vector<Snapshot> pictures;
  // Four pictures for each body, so a row of eight holds two bodies.
  for (const PlayerCustomizable* body : PlayerCustomizables::All(CustomizationType::Body)) {
    studio.Stand({.bodyType = BodyType(body->customizationID)}, body->human ? HumanTeam : AlienTeam);
    pictures.push_back(studio.Portrait(-38, 14));
    for (const Detail detail : {NearDetail, MiddleDetail, FarDetail})
      pictures.push_back(studio.Portrait(160, 18, detail));
  }
  ContactSheet(pictures, 8).Save(SheetFile("portraits.png"));
}

// Guns with pieces that lie on the hull, or that only others see.
SHEET(gun_details) {
  RobotStudio studio(640, 480);
  std::vector<Snapshot> pictures;
  // Each gun fills one row of four: first as its owner sees it from two sides, then as others do.
  for (const WeaponType type : {WeaponType::HeavyMachineGun, WeaponType::Sniper})
    for (const bool isOwn : {true, false}) {
      Player& robot = studio.Stand({.bodyType = BodyType::Standard}, HumanTeam);
      // Set before the gun is changed, so that the new gun is made for the right onlooker.
      robot.isCustomizationPlayer = isOwn;
      robot.ActiveCarGun()->SetWeaponType(type);
      studio.game.Run(.2f);
      for (const float yaw : {-60.f, 140.f}) pictures.push_back(studio.Portrait(yaw, 25));
    }
  ContactSheet(pictures, 4).Save(SheetFile("gun_details.png"));
}

// Every body on every movement part of its side, with other guns, turrets and addons each time.
SHEET(combinations) {
  RobotStudio studio(320, 240);
  for (const int team : {HumanTeam, AlienTeam}) {
    std::vector<Snapshot> pictures;
    std::map<CustomizationType, size_t> taken;
    // Deals out the parts of a kind in turn. The count goes on from call to call and wraps round:
    // with five parts, a count of 7 tries index 2. Parts with the ID 0, with another equipType or
    // that don't fit are passed over but counted. At least one part has to qualify, or the loop
    // would not end.
    const auto next = [&](CustomizationType kind, BodyType body, int equipType = 0) {
      const auto all = PlayerCustomizables::All(kind);
      for (;;) {
        const PlayerCustomizable& part = *all[taken[kind]++ % all.size()];
        if (part.customizationID != 0 && part.Fits(body, team) && part.extraID == equipType)
          return part.customizationID;
      }
    };
    // Counted anew for each body, and the last count sets the width of the sheet. A body gets a
    // row of its own as long as the bodies of a side fit equally many movements.
    size_t columns = 0;
    for (const PlayerCustomizable* body : PlayerCustomizables::All(CustomizationType::Body)) {
      if (!body->SuitsTeam(team)) continue;
      const auto type = BodyType(body->customizationID);
      columns = 0;
      for (const PlayerCustomizable* movement : PlayerCustomizables::All(CustomizationType::Movement)) {
        if (!movement->Fits(type, team)) continue;
        columns++;
        using enum CustomizationType;
        // Values in braces are worked out from left to right, so the same robots come out on each
        // run. The two addons are successive picks from one count.
        studio.Stand({.bodyType = type,
                      .movementType = MovementType(movement->customizationID),
                      .turretType = TurretType(next(Turret, type)),
                      .weapons = {WeaponType(next(Weapon, type)), WeaponType(next(Weapon, type, 1))},
                      .addons = {AddonType(next(Addon, type)), AddonType(next(Addon, type))}},
                     team);
        // The count has already gone up, so the first, third and fifth robots are seen from the
        // front and those between from behind.
        pictures.push_back(studio.Portrait(columns % 2 ? -38 : 145, 14));
      }
    }
    ContactSheet(pictures, int(columns)).Save(SheetFile(Text("combinations_", team, ".png")));
  }
}

// Two pictures for each camo, one on either side's body, so a row of eight shows four camos.
SHEET(camos) {
  RobotStudio studio(480, 360);
  std::vector<Snapshot> pictures;
  for (const CamoType camo : Enumerators<CamoType>()) {
    studio.Stand({.bodyType = BodyType::StandardV2Big, .camo = camo}, HumanTeam);
    pictures.push_back(studio.Portrait(-38, 14));
    studio.Stand({.bodyType = BodyType::AngledLegacy, .camo = camo}, AlienTeam);
    pictures.push_back(studio.Portrait(-38, 14));
  }
  ContactSheet(pictures, 8).Save(SheetFile("camos.png"));
}

// Turbo and jets in the colours of each thruster, on both sides.
SHEET(flames) {
  RobotStudio studio(480, 360);
  std::vector<Snapshot> pictures;
  for (const int team : {HumanTeam, AlienTeam})
    for (const ThrusterType thruster : Enumerators<ThrusterType>()) {
      const BodyType body = team == HumanTeam ? BodyType::Standard : BodyType::Bot02;
      Player& robot = studio.Stand({.bodyType = body, .thruster = thruster}, team);
      // Both effects are started by hand, as nobody drives this robot. The 0.4 s that follow give
      // the flames time to grow.
      robot.Object().FindBelow<ThrusterPart>()->SetBurning(true);
      robot.Object().Find<ThrusterEffects>()->TakeOff();
      studio.game.Run(.4f);
      pictures.push_back(studio.Portrait(140, 10));
    }
  ContactSheet(pictures, 6).Save(SheetFile("flames.png"));
}

// Each gun on two turrets of its side, from the front and from behind.
SHEET(guns) {
  RobotStudio studio(400, 300);
  std::vector<Snapshot> pictures;
  for (const PlayerCustomizable* gun : PlayerCustomizables::All(CustomizationType::Weapon)) {
    // Leaves out the entry with the ID 0 and guns that are not in use.
    if (!gun->enabledForUse || gun->customizationID == 0) continue;
    const int team = gun->human ? HumanTeam : AlienTeam;
    const BodyType body = team == HumanTeam ? BodyType::StandardV2 : BodyType::Bot;
    for (const TurretType turret : team == HumanTeam
                                       ? std::array{TurretType::Mini, TurretType::Armored}
                                       : std::array{TurretType::Bulbous, TurretType::Skeleton}) {
      const auto type = WeaponType(gun->customizationID);
      // The same gun goes into both slots, so no other gun gets into the picture.
      studio.Stand({.bodyType = body, .turretType = turret, .weapons = {type, type}}, team);
      // The first turret of either side is shown from the front, the second from behind. That
      // makes two pictures for a gun and four guns in a row of eight.
      pictures.push_back(
          studio.Portrait(turret == TurretType::Mini || turret == TurretType::Bulbous ? -38 : 125, 14));
    }
  }
  ContactSheet(pictures, 8).Save(SheetFile("guns.png"));
}
