// Whose robot this is, and on which machine it is simulated.
#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "base/members.h"
#include "base/space.h"
#include "objects/ref.h"

class NetworkView;

struct Identity {
  MEMBERS(Identity);
  FIELD(bool, isCustomizationPlayer) = false;  // the garage's preview
  // The preview's turret swings to and fro about these angles.
  FIELD(bool, animateGunEulerAngles) = false;
  FIELD(Vector3, animateGunEulerAnglesAdd);
  bool isItemPlayer = false;    // stands on display
  FIELD(bool, isMine) = false;  // steered by the person at this machine; in a room its view says
  int playerID = -1;            // of its owner in the room

  Ref<NetworkView> view;
  bool didStart = false;
  float timePlayerLoaded = 0;  // in this match

  std::string username;     // without tags and clan
  std::string profileName;  // as others read it
  std::string profileNameBeforeFilter;
  std::int64_t xp = 0;
  std::vector<std::int64_t> classXP;  // for each body class; empty until the owner has published it
  int matchWins = 0;

  int ping = 0;  // milliseconds
  float timeLastCheckedPlace = 0;
};
