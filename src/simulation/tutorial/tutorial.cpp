/*
 * Leads a newcomer through the first match as one long coroutine, which sleeps until a time has
 * passed, a lesson is learnt or a button is pressed. It never draws: it sets the pop-up, the
 * current lesson and the message, which the screen reads. The screen answers through a single
 * flag, set by a press and cleared by whichever step was waiting for it. A session flag marks the
 * match as a tutorial from its start until the player leaves.
 */
#include "tutorial/tutorial.h"

#include "base/store.h"
#include "core/colors.h"
#include "core/session.h"
#include "device/device.h"
#include "input/pilot.h"
#include "language/language_manager.h"
#include "matchmaking/network_manager.h"
#include "matchmaking/play_report.h"
#include "objects/component_entry.h"
#include "objects/scene.h"
#include "robot/player.h"

COMPONENT(Tutorial);

namespace {
// Completion is stored under this name. Under another name the read falls back to false, and every
// player would count as new.
constexpr const char* CompletedKey = "tutorial_completed_1.0";
constexpr const char* KillEvents[] = {"tutorial_first_kill", "tutorial_second_kill", "tutorial_third_kill"};
constexpr int KillsToWin = std::size(KillEvents);
constexpr float SecondsOfPraise = 3, SecondsBetweenLessons = 1;

// The sides' colours follow the map and the player's side.
const char* NameOfHue(Color color) {
  // Upper ends of the hues in degrees, not included themselves. They must ascend, as the first
  // match wins; from 335 on the circle is back at red.
  constexpr std::pair<float, const char*> UpTo[] = {{15, "Red"},    {45, "Orange"}, {70, "Yellow"},
                                                    {170, "Green"}, {250, "Blue"},  {335, "Purple"}};
  const float most = std::max({color.r, color.g, color.b}), least = std::min({color.r, color.g, color.b});
  // The floor avoids a division by zero for greys, which come out with hue 0 and so as red.
  const float span = std::max(most - least, 0.001f);
  // Each sixth of the circle is 60 degrees, counted from the strongest channel. Where red leads
  // and blue exceeds green the result is negative and goes round: (1, 0, 0.5) gives -0.5, then -30
  // + 360 = 330, which is purple.
  const float sixth = most == color.r   ? (color.g - color.b) / span
                      : most == color.g ? (color.b - color.r) / span + 2
                                        : (color.r - color.g) / span + 4;
  const float hue = sixth < 0 ? sixth * 60 + 360 : sixth * 60;
  for (const auto& [end, name] : UpTo)
    if (hue < end) return name;
  return "Red";
}

std::string KillThree(int killed) {
  const auto line = [](Color color, const char* meaning) {
    return Text("<br><color=#", Colors::RGBToHex(color), ">", Translate(meaning, Translate(NameOfHue(color))),
                "</color>");
  };
  const Colors& colors = Colors::Current();
  return Text(Translate("Kill 3 enemies."), " ", killed, "/", KillsToWin,
              line(colors.teamColor, "[x] = teammate"), line(colors.enemyColor, "[x] = enemy"));
}

// Either counter will do, and a missing player just means not yet.
bool HasKills(int count) {
  const Player* learner = Player::LocalPlayer;
  return learner && (learner->kills >= count || learner->killstreak >= count);
}

// A global object, so it subscribes at program start without being called. Once an Instance
// exists, further prepared games change nothing.
struct Starter : Trackable {
  Starter() {
    NetworkManager::gamePrepared.Subscribe(*this, [](const MatchOpening&) {
      if (!Session::Current().inTutorial || Tutorial::Instance) return;
      Tutorial::StartTutorial();
      Pilot::Current().RequestRespawnNoDelay();
    });
  }
} starter;
}  // namespace

bool Tutorial::TutorialCompleted() {
  return SealedStore().Read(CompletedKey, false);
}

void Tutorial::SetTutorialCompleted() {
  SealedStore().Write(CompletedKey, true);
}

void Tutorial::StartTutorial() {
  Session::Current().inTutorial = true;
  Scenes::Active().Add("Tutorial").Add<Tutorial>();
}

bool Tutorial::NeedsCursor() {
  return Session::Current().inTutorial && Instance && Instance->popup == Popup::Confirm;
}

void Tutorial::Created() {
  Instance = *this;
  DoTutorial();
}

// Clearing isLearnt brings back the lesson's hint, which Hint() hides as soon as the lesson is
// learnt. The text stays unseen while a lesson is set.
void Tutorial::Show(Popup kind, std::string text) {
  popup = kind;
  isLearnt = false;
  message = std::move(text);
}

Routine Tutorial::DoTutorial() {
  const bool isTouch = Device::kind == DeviceKind::Phone;
  ReportPlay("tutorial_scene_loaded");
  Show(Popup::Confirm, Translate("Welcome to the battlefield. Let's teach you how to start."));
  // Reading the press also clears it, so that it cannot confirm the final pop-up too.
  co_await Until([this] { return std::exchange(textPopupConfirmed, false); });
  popup = Popup::None;
  ReportPlay("tutorial_first_button_pressed");
  co_await Seconds(SecondsBetweenLessons);

  for (const Lesson& next : LessonsFor(isTouch)) {
    lesson = &next;
    Show(Popup::Timed);
    // The player is looked up at each test, since there may be none for a while. Lessons without a
    // test simply last five seconds.
    if (next.isLearnt)
      co_await Until([&next] { return Player::LocalPlayer && next.isLearnt(*Player::LocalPlayer); });
    else
      co_await Seconds(5);
    // The pop-up stays for the seconds of praise, but its hint goes now.
    isLearnt = true;
    if (next.event) ReportPlay(next.event);
    co_await Seconds(SecondsOfPraise);
    popup = Popup::None;
    co_await Seconds(SecondsBetweenLessons);
  }
  // Without a lesson the message and the skull are shown, so this must come before the text about
  // kills.
  lesson = nullptr;

  // Boosting counts twice, and jumping without having been asked for: the backend's charts go by these.
  ReportPlay("tutorial_boosted");
  ReportPlay("tutorial_jumped");
  NetworkManager::Open().SpawnBots(isTouch ? 7 : 5);
  Show(Popup::Timed, KillThree(0));  // in view until the last: nobody may leave before
  // Each round asks for a total, not for a new kill. Kills made during the lessons count, and two
  // at once let two rounds pass without a wait.
  for (int kills = 1; kills <= KillsToWin; kills++) {
    co_await Until([kills] { return HasKills(kills); });
    ReportPlay(KillEvents[kills - 1],
               isTouch && kills == 2 ? Values{{"platform", Device::PlatformName()}} : Values{});
    message = KillThree(kills);
  }
  co_await Seconds(0.5f);
  isLearnt = true;
  co_await Seconds(SecondsOfPraise);
  popup = Popup::None;
  co_await Seconds(SecondsBetweenLessons);

  SetTutorialCompleted();  // also for whoever closes the game instead of going on
  Show(Popup::Confirm, Translate("Tutorial completed! Let us know your feedback on the game, and join our "
                                 "<color=#7289DA>community server!</color>"));
  // The others still fight: a shot fired just now must not press the button, which lies under the pointer.
  co_await Seconds(1);
  textPopupConfirmed = false;
  co_await Until([this] { return std::exchange(textPopupConfirmed, false); });
  popup = Popup::None;
  ReportPlay("tutorial_completed_confirmed");
  co_await Seconds(SecondsBetweenLessons);
  // Cleared before leaving, or the next prepared game could start the tutorial again.
  Session::Current().inTutorial = false;
  NetworkManager::LeaveToMainMenu();
}
