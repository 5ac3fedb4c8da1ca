// Who is on my side? Four robots abreast at 20, 60 and 120 m, by their looks alone, on a red, a white and a
// violet map. The answers lie beside the picture.
#include <fstream>

#include "assembly/player_customization.h"
#include "base/random.h"
#include "base/text.h"
#include "bots/bot_loadout.h"
#include "picture/display.h"
#include "picture/quality.h"
#include "room/players.h"
#include "sheets/sheet.h"
#include "support/robot_studio.h"
#include "support/staging.h"
#include "support/test_fight.h"

namespace {
// Builds a quiz picture: two friends and two foes in a row, at three distances on three maps, with
// the answers in a text file. For each map the sheet assigns the teams, looks for an open place,
// and picks the four robots; for each distance it shuffles, refits and places them, and notes who
// is who in that same order. Views and lines of answers are added together, so they have to stay
// in step.
constexpr float Distances[] = {20, 60, 120};
constexpr float EyeHeight = 3;

std::optional<Vector3> GroundAt(Vector3 place) {
  // Starts 60 above the place and reaches 140 below it; empty where nothing is hit.
  const std::optional<Hit> ground = CastRay({place + Up * 60, -Up}, 200, {Layers::Mask({"Default"})});
  return ground ? std::optional(ground->point) : std::nullopt;
}

bool IsOpen(Vector3 eye, Vector3 place) {
  constexpr float Steepest = .05f;
  const std::optional<Vector3> ground = GroundAt(place);
  if (!ground) return false;
  const Vector3 way = *ground + Up - eye;
  // The height may differ by 1 plus a twentieth of the distance, so by about 2 at 20 m and 7 at
  // 120 m. The sight line ends 1 short of a point 1 above the ground, so the ground there does not
  // block it.
  return std::fabs(ground->y + EyeHeight - eye.y) < 1 + Steepest * Length(way) &&
         !CastRay({eye, Unit(way)}, Length(way) - 1, {Layers::Mask({"Default"})});
}

// A level place with a clear view to the north.
Vector3 OpenPlace() {
  // The places follow from the attempt's number, (-250, -300) first and (-213, -247) next, so a
  // map gives the same place each time.
  for (int attempt = 0; attempt < 20000; attempt++) {
    const Vector3 place{float(attempt * 37 % 500 - 250), 0, float(attempt * 53 % 500 - 300)};
    const std::optional<Vector3> ground = GroundAt(place);
    // Nine sight lines must be open: three distances, each straight ahead and to both sides. At 60
    // m an aside of .2 is 12 m.
    if (ground && std::ranges::all_of(Distances, [&](float metres) {
          return std::ranges::all_of(std::to_array({-.2f, 0.f, .2f}), [&](float aside) {
            return IsOpen(*ground + Up * EyeHeight, place + (Forward + Right * aside) * metres);
          });
        }))
      return place;
  }
  return {};
}

Snapshot Middle(const Snapshot& screen) {
  // Of 1280 by 720 this keeps 640 by 180, from column 320 and row 348 on.
  Snapshot part{screen.width / 2, screen.height / 4, {}};
  for (int y = 0; y < part.height; y++)
    for (int x = 0; x < part.width; x++)
      part.pixels.push_back(screen.At(x + part.width / 2, y + screen.height * 31 / 64));
  return part;
}
}  // namespace

SHEET(friend_or_foe) {
  constexpr int Width = 1280, Height = 720, Shrunk = 16;
  std::vector<Snapshot> views;
  std::string answers;
  // The other side wears the colour of the ground, where there is one.
  for (const auto& [map, ownTeam] :
       {std::pair{"NEWMARS", AlienTeam}, {"NEWWINTER", AlienTeam}, {"Rift", HumanTeam}}) {
    OfflineMatch match({.map = map, .gamemode = Gamemode::TeamDeathmatch, .bots = 7});
    match.frameTime = .1f;
    const TestDisplay display(Width / Shrunk, Height / Shrunk);
    Player& me = SpawnIn(match);
    EndProtection(match);
    // The own robot does not advance i, so the seven bots alternate: four go to the other side and
    // three to the own.
    for (int i = 0; Player * robot : Players::All())
      robot->PublishTeam(robot == &me || i++ % 2 ? ownTeam : 1 - ownTeam);
    PutOnGround(me, OpenPlace());  // faces north
    match.Run(.5f);
    std::vector<Player*> robots;
    // Each round adds the first robot of that side that is not yet chosen, which gives two friends
    // and then two foes.
    for (const bool onOwnSide : {true, true, false, false})
      for (Player* robot : onOwnSide ? me.teamList : me.enemyList)
        if (robot != &me && !std::ranges::count(robots, robot)) {
          robots.push_back(robot);
          break;
        }
    for (const float metres : Distances) {
      // Shuffled anew for each distance, so the place in the row gives nothing away.
      for (size_t i = robots.size(); i > 1; i--) std::swap(robots[i - 1], robots[Chance().Whole(0, int(i))]);
      for (int i = 0; Player * robot : robots) {
        robot->playerCustomization->Fit(DrawBotParts(robot->team, {true, true, false, false}));
        // At 20 m the robots stand at -19.5, -6.5, 6.5 and 19.5. Beyond 30 m the row narrows, to
        // half that width at 60 m and a quarter at 120 m.
        PutAhead(*robot, 13.f * (float(i++) - 1.5f) * std::min(1.f, 30 / metres), metres,
                 Chance().Real(0, 360));
        answers += robot->SameTeamAs(me) ? "friend " : "foe ";
      }
      answers += Text(int(metres), " m, ", map, "\n");
      match.Run(.5f);
      // Aims midway between the two inner robots, 1.5 up.
      AimAt(match, robots[1]->Object().Position() / 2 + robots[2]->Object().Position() / 2 + Up * 1.5f);
      match.Run(.3f);
      Display::Resize(Width, Height);
      Quality::current = Quality::Of(QualityLevel::High);
      // One more frame, now at full size and High, before the screen is read.
      match.Run(match.frameTime);
      views.push_back(Middle(Display::Read()));
      Display::Resize(Width / Shrunk, Height / Shrunk);
    }
  }
  // Nine views, three to a row: a row for each map and a column for each distance.
  ContactSheet(views, 3).Save(SheetFile("friend_or_foe.png"));
  std::ofstream(SheetFile("friend_or_foe.txt")) << answers;
}
