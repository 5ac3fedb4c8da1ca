// What each player has put together on this machine: a body for each side, parts for each side and body, and
// sub-options for each part.
#pragma once
#include "base/event.h"
#include "base/space.h"
#include "base/store.h"
#include "catalogue/part_types.h"

struct Customization;
struct PlayerCustomizable;

class SavedLoadout {
 public:
  static void FollowAccount();  // each has its own; the last one's stays until another is known
  static inline Event<> ownerChanged;

  // For whatever each player arranges here, also beside the robot. A first visit to another's backend begins
  // with what there is at home, and an account's first login with what the guest has: see KeptByPlayers.
  static std::string KeyHere(const std::string& key);
  template <class T>
  static T ReadOwn(const Store& store, const std::string& key, T otherwise) {
    return store.Read(KeyHere(key), store.Read(KeyOfPlayer(key), otherwise));
  }

  static int ChosenTeam();  // whose robot the menu shows, and drives where sides mean nothing
  static void ChooseTeam(int team);
  static BodyType GetSavedBodyTypeForTeam(int team);
  static void SaveBodyTypeForTeam(int team, BodyType body);
  static Color PaintOf(BodyType body);  // without a camo
  static Color PaintForTeam(int team);  // of the body that its robot comes in with

  // In an air battle each body wears a movement of its own: the one that it has on the ground if that flies,
  // else a rotor, unless another is chosen there.
  static bool MustFly();

  // The id as it was saved, which a robot still has to check and perhaps repair.
  static int GetSavedCustomizable(CustomizationType kind, int slot, int team, BodyType body);
  static int GetDefaultCustomizable(CustomizationType kind, int slot, BodyType body);
  static void SaveCustomizable(const PlayerCustomizable& part, int slot, int team, BodyType body);

  // Cheap enough for every frame. While the garage tries an option on, that one counts unless getSavedOnly.
  static int GetSelectedCustomizationID(const PlayerCustomizable& part, int optionKind,
                                        bool getSavedOnly = false);
  static void SaveAsSelected(const Customization& option, const PlayerCustomizable& part);
  static void TryOn(CustomizationType kind, const Customization* option);  // none ends it

  // For a bot, drawn anew with each call.
  static int RandomCustomizationID(const PlayerCustomizable& part, int optionKind);

 private:
  static std::string KeyOfPlayer(const std::string& key);
};
