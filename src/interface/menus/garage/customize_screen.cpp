// Opening and closing the garage, and its frame.
#include "menus/garage/customize_screen.h"

#include "assembly/instantiation_pool.h"

#include "backend/account/account_manager.h"
#include "backend/account/account_requests.h"
#include "backend/analytics/screen_time.h"
#include "backend/offers.h"
#include "base/clock.h"
#include "base/log.h"
#include "catalogue/body.h"
#include "catalogue/player_customizables.h"
#include "catalogue/robot_accessory.h"
#include "catalogue/saved_loadout.h"
#include "core/screen_state.h"
#include "core/session.h"
#include "device/input.h"
#include "device/partners.h"
#include "input/pilot.h"
#include "language/language_manager.h"
#include "match/match_manager.h"
#include "menus/garage/garage_stage.h"
#include "menus/widgets/screen_helpers.h"
#include "objects/component_entry.h"
#include "objects/scene.h"
#include "robot/player.h"
#include "tuning/gamemodes.h"
#include "widgets/controls/popup.h"
#include "widgets/focus.h"
#include "widgets/label.h"

// All that the garage's scene holds until the player first goes in, so that it costs the start nothing.
class GarageSite : public Component {
  MEMBERS(GarageSite);
  static inline Ref<GarageSite> Instance;
  FIELD(std::string, layout);

  void Build() { Assets::Find<Template>(layout)->PlaceUnder(Object()); }

  static void UploadAccessories() {
    if (RobotAccessory::editedAccessories())
      AccountRequests::SaveAccessories(RobotAccessory::GetTotalAccountSaveString());
  }

 private:
  bool hasSeenRecord = false;

  void Created() override {
    Instance = *this;
    constexpr float Moment = 1;
    After(Moment, [this] { Assets::Find<Template>(layout); });  // or it would hold up the frame that opens it
    // An earlier run may have ended in the editor.
    AccountManager::recordApplied.Subscribe(*this, [this] {
      if (!std::exchange(hasSeenRecord, AccountManager::HasRecord()) && hasSeenRecord) UploadAccessories();
    });
  }
};
COMPONENT(GarageSite);

// For the buttons of other screens.
class GarageDoor : public Component {
  MEMBERS(GarageDoor);

  void Open() { CustomizeScreen::SetVisible(true); }
  OPERATION(Open)
};
COMPONENT(GarageDoor);

COMPONENT(CustomizeScreen);

static ScreenType ScreenTypeOf(const CustomizeScreen& garage) {
  if (garage.IsEditingAccessories()) return ScreenType::HangarAccessories;
  if (garage.selectedCustomizationGroup != CustomizationGroup::Modules) return ScreenType::HangarAesthetics;
  const CustomizedPart& slot = *garage.activeCustomizedPart;
  switch (slot.customizationType) {
    case CustomizationType::Body:
      return CustomizeScreen::IsInMatch() ? ScreenType::HangarInGame : ScreenType::HangarInMainMenu;
    case CustomizationType::Weapon:
      return ScreenType::HangarPrimaryWeapon;
    case CustomizationType::Addon:
      return ScreenType::HangarAddons;
    case CustomizationType::Turret:
      return ScreenType::HangarTurrets;
    case CustomizationType::Movement:
      return ScreenType::HangarMovements;
    default:
      return ScreenType::HangarAesthetics;
  }
}

CustomizeScreen& GarageSection::Garage() const {
  return *Object().FindAbove<CustomizeScreen>();
}

void CustomizeScreen::SetVisible(bool isVisible) {
  if (isVisible == ScreenState::Current().garageVisible) return;
  if (!GarageSite::Instance) return Log::Warning("the garage's scene is not loaded");
  if (!Instance) GarageSite::Instance->Build();
  Instance->Object().SetActive(isVisible);
  if (isVisible) Instance->Show();
}

bool CustomizeScreen::IsInGame() {
  return GarageSite::Instance;
}

bool CustomizeScreen::IsInMatch() {
  return Player::LocalPlayer;
}

Player& CustomizeScreen::Robot() const {
  return *stage->robot;
}

const Body& CustomizeScreen::SavedBody() const {
  return PlayerCustomizables::Get(SavedLoadout::GetSavedBodyTypeForTeam(Robot().team));
}

const Body& CustomizeScreen::BodyToDeploy() const {
  return isOnlyTriedOn && IsEditingBody() ? static_cast<const Body&>(ActivePart()) : SavedBody();
}

void CustomizeScreen::SayNotEnoughGold(const std::string& wanted, int price) {
  notEnoughGoldText->text =
      TranslateWith("[x] costs [y] gold. You have [c].", {{"[x]", Translate(wanted)},
                                                          {"[y]", InThousands(price)},
                                                          {"[c]", InThousands(AccountManager::Gold())}});
  notEnoughGoldPopup->Open();
}

void CustomizeScreen::Tell(const std::string& text, float seconds) {
  itemPurchaseText->text = text;
  itemPurchaseText->Object().Parent()->SetActive(true);
  Cancel(&CustomizeScreen::HideMessage);
  After(seconds, &CustomizeScreen::HideMessage);
}

void CustomizeScreen::HideMessage() {
  itemPurchaseText->Object().Parent()->SetActive(false);
}

static int TeamToShow() {
  return CustomizeScreen::IsInMatch() ? Player::LocalPlayer->team : SavedLoadout::ChosenTeam();
}

void CustomizeScreen::Created() {
  Instance = *this;
  Scenes::loaded.Subscribe(*this, &CustomizeScreen::SceneLoaded);
  AccountManager::recordApplied.Subscribe(*this, &CustomizeScreen::AccountChanged);
  SavedLoadout::ownerChanged.Subscribe(*this, [this] {
    if (IsRunning()) SelectTeam(TeamToShow());
  });
  Offers::pricesChanged.Subscribe(*this, [this] { isStale = true; });
  LanguageManager::changed.Subscribe(*this, [this] { isStale = true; });
  Player::respawned.Subscribe(*this, [](Player& robot) {
    if (&robot == Player::LocalPlayer) SetVisible(false);
  });
  // With one life each, the round brings everybody in, whether or not they have chosen.
  MatchManager::roundStarted.Subscribe(*this, [this] {
    if (IsRunning() && !Gamemodes::CurrentGamemode().canRespawn) KeepTriedOn();
  });
}

void CustomizeScreen::Show() {
  ScreenState::Current().garageVisible = true;
  HideMessage();
  Portal::GameplayStop();
  selectedCustomizationGroup = CustomizationGroup::Modules;
  SelectTeam(TeamToShow());
  RefreshSections();
}

void CustomizeScreen::Disabled() {
  deployLoadingUntil = 0;
  ScreenState::Current().garageVisible = false;
  selectedCustomization = nullptr;
  GarageSite::UploadAccessories();
  SavedLoadout::TryOn({}, nullptr);
}

void CustomizeScreen::SceneLoaded(Scene&) {
  SetVisible(false);
}

void CustomizeScreen::LateUpdate() {
  constexpr int ScreenPriority = 10;
  deployWaitCounter = std::max(deployWaitCounter - Clock::UnscaledFrameTime(), 0.f);
  if (IsInMatch()) FollowMatch();
  if (IsRunning()) ReadKeys();
  if (!IsRunning()) return;
  GameObjectInstantiationPool::FillPools(1);
  AnalyticsManager::OnScreen(ScreenTypeOf(*this), ScreenPriority);
  if (isStale) RefreshSections();
}

void CustomizeScreen::FollowMatch() {
  if (MatchManager::Instance && MatchManager::Instance->matchFinished) return SetVisible(false);
  const int team = Player::LocalPlayer->team;
  if (team != NoTeam && std::min(team, int(AlienTeam)) != Robot().team) SelectTeam(team);
  if (Session::Current().inTutorial) Respawn();
}

void CustomizeScreen::ReadKeys() {
  if (WasPressedOnPage(Key::LeftBracket)) Randomize();
  // A control that was reached with Tab takes these two keys itself.
  const bool confirms = WasPressedOnPage(Key::Return) || WasPressedOnPage(Key::Space);
  if (confirms && !KeyboardFocus::Holder())
    Respawn();
  else if (WasPressedOnPage(Key::Escape))
    Back();
}

// A section may show or hide those within it, so each is asked only when its turn has come.
void CustomizeScreen::RefreshSections() {
  isStale = false;
  std::vector<Ref<GarageSection>> sections;
  for (GarageSection* section : Object().AllBelow<GarageSection>(Which::InactiveToo))
    sections.push_back(section);
  for (GarageSection* section : sections)
    if (section && section->IsRunning()) section->Refresh();
}

// The master may take a moment to answer, or not answer at all.
void CustomizeScreen::RequestDeploy() {
  constexpr double LongestWait = 3;
  Pilot::Current().RequestRespawn();
  deployLoadingUntil = Clock::Unscaled() + LongestWait;
}

bool CustomizeScreen::IsDeploying() const {
  return Clock::Unscaled() < deployLoadingUntil;
}

void CustomizeScreen::Respawn() {
  if (!IsInMatch() || BodyToDeploy().DelayUntilNextRespawn() > 0 || deployWaitCounter > 0) return;
  KeepTriedOn();
  // Where the player comes in may still be chosen, on the screen below.
  if (Gamemodes::CurrentGamemode().canChooseSpawn || Player::LocalPlayer->IsAlive())
    SetVisible(false);
  else
    RequestDeploy();
}
