#include "catalogue/saved_loadout.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <map>

#include "backend/account/account_manager.h"
#include "backend/account/outbox.h"
#include "backend/known_backend.h"
#include "base/random.h"
#include "base/store.h"
#include "base/text.h"
#include "catalogue/body.h"
#include "catalogue/customization.h"
#include "catalogue/loadout_keys.h"
#include "catalogue/movement.h"
#include "catalogue/ownership.h"
#include "catalogue/player_customizables.h"
#include "core/screen_state.h"
#include "network/rooms/room_client.h"
#include "network/server_addresses.h"
#include "objects/per_game.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "tuning/gamemodes.h"

namespace {
struct Selections {
  std::map<std::pair<const PlayerCustomizable*, int>, int> known;  // by part and kind of option
  CustomizationType triedKind{};
  const Customization* tried = nullptr;
};

// The first player's robot has the plain keys, and those of any other are marked.
constexpr const char *FirstPlayerKey = "loadoutOwner", *MarkKey = "loadoutMark", *GuestKey = "loadoutGuest";
constexpr const char* ChosenTeamKey = "chosen_team";

// How the names begin under which each player keeps things by KeyHere, but for sights and perks: another
// hasn't bought them.
constexpr std::string_view KeptByPlayers[] = {"savedbody_", "customization_",       ChosenTeamKey,
                                              "BotName_",   "customizableHUDItem_", "CAMPAIGN_LEVEL"};

// For who has kept nothing here yet. Of what the guest has at another's backend, some may still lie at home.
void BeginLike(std::string_view guest, std::string_view player) {
  const std::string_view home = guest.substr(0, guest.size() - KnownBackend::KeyAbroad("").size());
  std::vector<std::tuple<Store*, std::string, Value>> copies;
  for (Store* store : {&PlainStore(), &SealedStore()})
    for (const auto& [key, value] : store->All()) {
      const std::string_view name = std::string_view(key).substr(0, key.find('@'));
      const std::string_view owner = std::string_view(key).substr(name.size());
      if (std::ranges::none_of(KeptByPlayers, [&](auto start) { return name.starts_with(start); })) continue;
      if (owner == player) return;
      if (owner == guest || owner == home) copies.emplace_back(store, Text(name, player), value);
    }
  for (auto& [store, key, value] : copies) store->Write(key, std::move(value));
  PlainStore().Write(Text(ChosenTeamKey, player), SavedLoadout::ChosenTeam());  // so that it happens once
}

// Who plays at another's backend owns other parts there: what is fitted there leaves the robot at home alone.
// A first visit begins with the robot from home, and an account's first login with the guest's, as far as it
// is owned there too. And anybody can edit the plain store, or take it over from a richer friend.
template <class T, class Owned>
T ReadHere(const Store& store, const std::string& key, T otherwise, Owned isOwned) {
  const T found = SavedLoadout::ReadOwn(store, key, otherwise);
  const bool isFromHome = !IsBackendOwn() && !store.Has(SavedLoadout::KeyHere(key));
  const bool isSure = !isFromHome && &store != &PlainStore();
  return isSure || isOwned(found) || !AccountManager::HasRecord() ? found : otherwise;
}

bool IsOwned(CustomizationType kind, int id) {
  const PlayerCustomizable* part = PlayerCustomizables::Find(kind, id);
  return part && Ownership::Unlocked(*part);
}

std::string SelectionKey(const PlayerCustomizable& part, int optionKind) {
  return Text("customizable_customization_", part.FullIdentifier(), "_", optionKind);
}

// Robots point at the catalogue's own record, but a gun may work on a copy.
std::pair<const PlayerCustomizable*, int> SelectionOf(const PlayerCustomizable& part, int optionKind) {
  return {PlayerCustomizables::Find(part.customizationType, part.customizationID), optionKind};
}

template <class Id>
int IdInSlot(const std::vector<Id>& ids, int slot) {
  return slot >= 0 && slot < std::ssize(ids) ? static_cast<int>(ids[slot]) : 0;
}

constexpr const char* AirMark = "_air";  // on the key of a movement that is for air battles

int SideOf(int team) {
  return std::clamp(team, 0, 1);
}
}  // namespace

std::string SavedLoadout::KeyOfPlayer(const std::string& key) {
  return key + PlainStore().Read(KnownBackend::KeyAbroad(MarkKey), "");
}

std::string SavedLoadout::KeyHere(const std::string& key) {
  return KnownBackend::KeyAbroad(KeyOfPlayer(key));
}

void SavedLoadout::FollowAccount() {
  if (!AccountManager::HasRecord()) return;
  PerGame<Selections>().known.clear();  // some may not be owned here
  Store& store = PlainStore();
  const std::string player = Outbox::Player(), firstKey = KnownBackend::KeyAbroad(FirstPlayerKey);
  if (!store.Has(firstKey)) store.Write(firstKey, player);
  const std::string before = KeyHere(""), mark = store.Read(firstKey, player) == player ? "" : "@" + player;
  store.Write(KnownBackend::KeyAbroad(MarkKey), mark);

  const std::string here = KeyHere(""), guestKey = KnownBackend::KeyAbroad(GuestKey);
  const std::string guest = store.Read(guestKey, here);
  if (AccountManager::Info().guestAccount)
    store.Write(guestKey, here);
  else if (guest == here)
    store.Remove(guestKey);  // who has registered since
  if (here == before) return;
  if (!mark.empty()) BeginLike(guest, here);  // the first player has the plain keys, also those from home
  ownerChanged.Raise();
}

int SavedLoadout::ChosenTeam() {
  return SideOf(ReadOwn(PlainStore(), ChosenTeamKey, 0));
}

void SavedLoadout::ChooseTeam(int team) {
  if (team != ChosenTeam()) PlainStore().Write(KeyHere(ChosenTeamKey), SideOf(team));
}

BodyType SavedLoadout::GetSavedBodyTypeForTeam(int team) {
  const auto standard =
      static_cast<BodyType>(IdInSlot(GameSettings::General().defaultBodyTypesForTeams, SideOf(team)));
  return ReadHere(PlainStore(), LoadoutKeys::IdentifierSavedBody(SideOf(team)), standard,
                  [](BodyType body) { return IsOwned(CustomizationType::Body, int(body)); });
}

void SavedLoadout::SaveBodyTypeForTeam(int team, BodyType body) {
  PlainStore().Write(KeyHere(LoadoutKeys::IdentifierSavedBody(SideOf(team))), body);
}

// Drawn by lot, once for this machine. The bodies that everybody begins with wear their side's own.
Color SavedLoadout::PaintOf(BodyType body) {
  constexpr std::string_view Key = "paint_seed";
  if (std::ranges::count(GameSettings::General().defaultBodyTypesForTeams, body)) return {};
  if (!PlainStore().Has(Key)) PlainStore().Write(Key, Chance().Whole(0, std::numeric_limits<int>::max()));
  Random random(PlainStore().Read(Key, 0) + std::int64_t(body));
  // Drawn as it is seen; squaring brings it near enough to linear light. Full white would glare in the sun.
  const auto channel = [&] { return 0.6f * std::pow(random.Real(), 2.f); };
  const float red = channel(), green = channel();
  return {red, green, channel(), 1};
}

Color SavedLoadout::PaintForTeam(int team) {
  return PaintOf(GetSavedBodyTypeForTeam(team));
}

bool SavedLoadout::MustFly() {
  return RoomClient::InRoom() && Gamemodes::CurrentGamemode().everybodyFlies;
}

int SavedLoadout::GetSavedCustomizable(CustomizationType kind, int slot, int team, BodyType body) {
  const std::string key = LoadoutKeys::GetIdentifierKeyWithSlot(kind, slot, team, body);
  const auto isOwned = [kind](int id) { return IsOwned(kind, id); };
  const int saved = ReadHere(PlainStore(), key, GetDefaultCustomizable(kind, slot, body), isOwned);
  if (kind != CustomizationType::Movement || !MustFly()) return saved;
  const int inAir = ReadHere(PlainStore(), key + AirMark, saved, isOwned);
  const auto* movement = static_cast<const Movement*>(PlayerCustomizables::Find(kind, inAir));
  if (movement && movement->enabledForUse && (movement->helicopter || movement->wings)) return inAir;
  return int(SideOf(team) == 0 ? MovementType::HelicopterHuman : MovementType::Helicopter);
}

int SavedLoadout::GetDefaultCustomizable(CustomizationType kind, int slot, BodyType body) {
  const Body& hull = PlayerCustomizables::Get(body);
  switch (kind) {
    case CustomizationType::Weapon:
      return IdInSlot(hull.defaultWeaponTypes, slot);
    case CustomizationType::Addon:
      return IdInSlot(hull.defaultAddonTypes, slot);
    case CustomizationType::Movement:
      return static_cast<int>(hull.defaultMovementType);
    case CustomizationType::Turret:
      return static_cast<int>(hull.defaultTurretType);
    default:
      return 0;
  }
}

void SavedLoadout::SaveCustomizable(const PlayerCustomizable& part, int slot, int team, BodyType body) {
  const bool isForAir = part.customizationType == CustomizationType::Movement && MustFly();
  const std::string key = LoadoutKeys::GetIdentifierKeyWithSlot(part.customizationType, slot, team, body);
  PlainStore().Write(KeyHere(isForAir ? key + AirMark : key), part.customizationID);
}

int SavedLoadout::GetSelectedCustomizationID(const PlayerCustomizable& part, int optionKind,
                                             bool getSavedOnly) {
  Selections& selections = PerGame<Selections>();
  const Customization* tried =
      !getSavedOnly && ScreenState::Current().garageVisible ? selections.tried : nullptr;
  if (tried && selections.triedKind == part.customizationType && tried->customizationType == optionKind)
    return tried->customizationID;

  const auto [entry, isNew] = selections.known.try_emplace(SelectionOf(part, optionKind), 0);
  if (isNew) {
    const auto optionOf = [&](int id) {
      return PlayerCustomizables::GetCustomization(part.customizationType, optionKind, id);
    };
    const int saved = ReadHere(SealedStore(), SelectionKey(part, optionKind), 0, [&](int id) {
      const Customization* option = optionOf(id);
      return option && Ownership::Unlocked(*option, part);
    });
    if (optionOf(saved)) entry->second = saved;
  }
  return entry->second;
}

void SavedLoadout::SaveAsSelected(const Customization& option, const PlayerCustomizable& part) {
  SealedStore().Write(KeyHere(SelectionKey(part, option.customizationType)), option.customizationID);
  PerGame<Selections>().known.erase(SelectionOf(part, option.customizationType));
}

void SavedLoadout::TryOn(CustomizationType kind, const Customization* option) {
  PerGame<Selections>().triedKind = kind;
  PerGame<Selections>().tried = option;
}

int SavedLoadout::RandomCustomizationID(const PlayerCustomizable& part, int optionKind) {
  const auto suits = [&](const Customization& option) {
    if (part.customizationType != CustomizationType::Body)
      return part.customizationType == CustomizationType::Weapon;
    return static_cast<const BodyClassCustomization&>(option).classType ==
           static_cast<const Body&>(part).classType;
  };
  std::vector<int> ids{0};
  for (const Customization* option : PlayerCustomizables::Options(part.customizationType))
    if (option->enabledForUse && option->customizationType == optionKind && suits(*option))
      ids.push_back(option->customizationID);
  return OneOf(ids);
}
