/*
 * Turns sides, robots, distances and times into the colours, icon names and strings that the HUD
 * shows. The name, icon and points of a team treat whatever is not AlienTeam as the human side.
 * OwnTeam reads the local player afresh on each call and so decides which side gets the friendly
 * colour. The two clocks with fractions share one step that clamps and rounds.
 */
#include "hud/hud_look.h"

#include "backend/account/rank_tables.h"
#include "base/easing.h"
#include "base/text.h"
#include "catalogue/body.h"
#include "catalogue/movement.h"
#include "core/colors.h"
#include "language/language_manager.h"
#include "menus/loading/map_picture.h"
#include "picture/display.h"
#include "robot/player.h"
#include "room/room_state.h"
#include "tuning/game_graphics_settings.h"
#include "tuning/game_settings.h"
#include "weapons/guns/car_gun.h"
#include "widgets/image.h"
#include "widgets/text/letters.h"

namespace {
constexpr float Hour = 3600;

std::string Padded(int number, size_t digits = 2) {
  const std::string text = Text(number);
  // The min keeps the unsigned subtraction from wrapping: 7 becomes "07", while 123 stays whole.
  return std::string(digits - std::min(digits, text.size()), '0') + text;
}

int Milliseconds(float seconds) {
  // Clamping to an hour keeps the result between 0 and 3600000, well within an int.
  return int(Round(Clamp(seconds, 0, Hour) * 1000));
}
}  // namespace

int OwnTeam() {
  return Player::LocalPlayer && Player::LocalPlayer->team == AlienTeam ? AlienTeam : HumanTeam;
}

const std::string& TeamName(int team) {
  return team == AlienTeam ? GameSettings::Graphics().team1Name : GameSettings::Graphics().team0Name;
}

const char* TeamIcon(int team) {
  return team == AlienTeam ? "side_alien" : "side_human";
}

Color TeamColor(int team) {
  return team == OwnTeam() ? Colors::Current().teamColor : Colors::Current().enemyColor;
}

float TeamPoints(int team) {
  return team == AlienTeam ? RoomState::Current().TeamOneKills : RoomState::Current().TeamZeroKills;
}

Color ColorOf(const Player& robot) {
  // An own robot counts as a friend even while there is no local player to compare teams with.
  const bool isFriend = robot.isMine || (Player::LocalPlayer && robot.SameTeamAs(*Player::LocalPlayer));
  return isFriend ? Colors::Current().teamColor : Colors::Current().enemyColor;
}

std::string ShownName(const Player& robot) {
  return WithTagsDefused(StripTags(robot.profileName));
}

const char* MovementIcon(const Player& robot) {
  if (robot.HasWings()) return "robot_wings";
  if (robot.HasRotor()) return "robot_rotor";
  if (robot.HasLegs()) return "robot_legs";
  return robot.movement->tracks ? "robot_tracks" : "robot_wheels";
}

int ProjectedClassLevel(const Player& ownRobot) {
  const size_t index = size_t(ownRobot.body->classType);
  // A class beyond the end of the stored list starts from 0 experience.
  const std::int64_t before = index < ownRobot.classXP.size() ? ownRobot.classXP[index] : 0;
  return RankTables::GetRankForXP(before + ownRobot.scoreForClasses[index], true);
}

void ShowPicture(Image& image, const std::string& name) {
  image.texture = Display::IsOpen() ? PictureOfMap(name) : nullptr;
  image.SetEnabled(image.texture != nullptr);
}

float ShareOfMost(float amount, float most) {
  return most > 0 ? Clamp01(amount / most) : 0;
}

std::string Metres(float distance) {
  return Translate("[x] m", Text(int(Round(distance))));
}

bool IsEndless(const CarGun& gun) {
  constexpr int MostCountedShots = 10000;
  return gun.shotsRemainingInCharge > MostCountedShots || !gun.MindsAmmo();
}

std::string ClockText(float seconds) {
  // Written as a negation so that NaN also ends up as "-"; exactly 3600 still passes and gives
  // "60:00".
  if (!(seconds <= Hour)) return "-";
  const int whole = int(std::max(seconds, 0.f));
  return Padded(whole / 60) + ":" + Padded(whole % 60);
}

std::string FormatAirTime(float seconds) {
  // Rounding to whole milliseconds comes before the split, so carries are right: 59.9996 s becomes
  // 60000 and shows as one minute, not as 60 seconds. Hundredths are then cut, so 75.257 s reads
  // "01:15.25", and below a minute the minutes are left out.
  const int all = Milliseconds(seconds), minutes = all / 60000;
  return Translate("[x]\nAIRTIME", Text(minutes > 0 ? Padded(minutes) + ":" : "", Padded(all / 1000 % 60),
                                        ".", Padded(all % 1000 / 10)));
}

std::string CountdownText(float seconds) {
  const int all = Milliseconds(seconds);
  return Text(all / 60000, ":", Padded(all / 1000 % 60), ".", Padded(all % 1000, 3));
}
