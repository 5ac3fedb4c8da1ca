// How sides, robots and numbers are written and coloured all over the HUD.
#pragma once
#include <optional>
#include <string>
#include <utility>

#include "base/space.h"
#include "language/language_manager.h"

class Image;
class CarGun;
class Player;

constexpr int LeastKillstreakShown = 3;
constexpr float PointsPerNotch = 100;  // on bars of health

int OwnTeam();  // 0 until the local robot has one
const std::string& TeamName(int team);
const char* TeamIcon(int team);
Color TeamColor(int team);
float TeamPoints(int team);

Color ColorOf(const Player& robot);          // friend or foe
std::string ShownName(const Player& robot);  // no tag in it has any effect
const char* MovementIcon(const Player& robot);
int ProjectedClassLevel(const Player& ownRobot);  // with the score of this match

// One of content/map_pictures/. Where there is none, or no display, the image shows nothing.
void ShowPicture(Image& image, const std::string& name);

float ShareOfMost(float amount, float most);  // from 0 to 1, and 0 where the most is nothing

std::string Metres(float distance);  // "12 m"
bool IsEndless(const CarGun& gun);
std::string ClockText(float seconds);  // "06:42"; "-" for more than an hour
std::string FormatAirTime(float seconds);
std::string CountdownText(float seconds);  // "0:04.250"

// For what is costly to write: if (points.Changes(now)) label->text = Translate(...).
// All of it also changes with the player's language.
template <class T>
class Shown {
 public:
  bool Changes(const T& now) {
    const std::pair shown(now, LanguageManager::timesChanged);
    return std::exchange(last, shown) != shown;
  }
  bool WasShown() const { return last.has_value(); }
  void Forget() { last.reset(); }

 private:
  std::optional<std::pair<T, int>> last;
};
