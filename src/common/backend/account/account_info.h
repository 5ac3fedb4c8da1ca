// The account as the backend keeps it and the game receives it. The names are keys on the wire.
#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "base/members.h"

struct MailMessage {
  MEMBERS(MailMessage);
  FIELD(std::int64_t, time) = 0;  // since 1970, as all times here
  FIELD(std::string, sender);
  FIELD(std::string, message);
};

struct AccountInfo {
  MEMBERS(AccountInfo);
  FIELD(int, id) = 0;
  FIELD(std::int64_t, madeAt) = 0;  // accounts of older servers don't say
  FIELD(bool, guestAccount) = false;
  FIELD(int, gold) = 50;
  FIELD(int, credits) = 50;
  FIELD(float, rankedPoints) = 0;
  FIELD(std::int64_t, xp) = 0;
  FIELD(std::string, tag);  // stands between clan tag and name
  FIELD(std::vector<std::string>, unlockedCustomizables);
  FIELD(std::vector<std::string>, unlockedCustomizableCustomizations);
  FIELD(std::string, banReason);
  FIELD(float, timeplayed) = 0;  // seconds
  FIELD(std::string, lastScreen);
  FIELD(int, kills) = 0;
  FIELD(int, deaths) = 0;
  FIELD(int, highestStreak) = 0;
  FIELD(int, matchesWon) = 0;
  FIELD(int, matchesLost) = 0;
  FIELD(std::vector<std::string>, claimedGoldIDs);
  FIELD(std::string, hudCustomization);
  FIELD(std::vector<int>, unlockedAccessories);
  FIELD(std::vector<std::string>, savedAccessories);  // one text for each body
  FIELD(int, clanID) = -1;
  FIELD(std::vector<std::int64_t>, classXP);
  FIELD(std::vector<int>, clanInvites);
  FIELD(std::int64_t, xpMultiplierEndTime) = 0;
  FIELD(float, xpMultiplierFactor) = 1;
  FIELD(std::int64_t, lastAd) = 0;  // the next one pays only some time later, on whatever machine
  FIELD(std::int64_t, lastLuckyBox) = 0;
  FIELD(std::vector<MailMessage>, messages);
  FIELD(int, newMail) = 0;
  FIELD(bool, deleteThisAccount) = false;

  std::int64_t GetXPForClassType(int classType) const {
    return classType >= 0 && classType < std::ssize(classXP) ? classXP[classType] : 0;
  }
};
