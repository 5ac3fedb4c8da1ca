// What the backend pays, charges and believes: the records of content/backend/.
#pragma once
#include <string>
#include <vector>

#include "base/members.h"

struct HouseRules {
  MEMBERS(HouseRules);
  FIELD(std::string, name);  // under which the backend itself speaks
  FIELD(std::vector<std::string>, acceptedVersions);
  FIELD(std::string, updateAddress);
  FIELD(int, newGold) = 0;
  FIELD(int, newCredits) = 0;
  FIELD(int, freeGold) = 0;
  FIELD(int, muteSeconds) = 0;
  FIELD(std::string, welcomeMail);
  FIELD(std::vector<std::string>, lobbyGreetings);

  void Check(JsonNotes& notes) const;
};

struct SaleRules {
  MEMBERS(SaleRules);
  FIELD(int, everyDays) = 1;
  FIELD(int, lastsDays) = 0;
  FIELD(int, fromCost) = 0;
  FIELD(float, factor) = 1;
  FIELD(int, roundTo) = 1;
};

struct PriceRules {
  MEMBERS(PriceRules);
  FIELD(SaleRules, sale);

  void Check(JsonNotes& notes) const;
};

struct MatchCredits {
  MEMBERS(MatchCredits);
  FIELD(float, base) = 0;
  FIELD(float, scoreForBase) = 0;  // it comes with the first points, so that standing about pays nothing
  FIELD(int, firstMatches) = 0;    // these pay the base however they go, since nobody hits much at first
  FIELD(float, perScore) = 0;
  FIELD(float, most) = 0;
  FIELD(float, offlineShare) = 1;
};

struct PlausibleMatch {
  MEMBERS(PlausibleMatch);
  FIELD(float, maxScorePerSecond) = 0;
  FIELD(int, winBonus) = 0;
  FIELD(float, minSecondsInMatch) = 0;  // a shorter stay earns experience, and nothing else
  FIELD(float, maxSecondsInMatch) = 0;
  FIELD(float, secondsForFullPay) = 0;     // since the last win its bonus, since the last result its base
  FIELD(float, secondsBeforeAccount) = 0;  // played at a first start that found no backend, and told later
};

struct RankedRules {
  MEMBERS(RankedRules);
  FIELD(float, upsetLeadPerPlayer) = 0;  // beating a side that is this much better counts double
  FIELD(float, lossesCountFrom) = 0;
};

struct ExperienceRules {
  MEMBERS(ExperienceRules);
  FIELD(MatchCredits, credits);
  FIELD(PlausibleMatch, plausible);
  FIELD(RankedRules, ranked);
};

struct LuckyBoxRules {
  MEMBERS(LuckyBoxRules);
  FIELD(int, cooldownSeconds) = 0;
  FIELD(int, mostGold) = 0;
  FIELD(int, mostCredits) = 0;
  FIELD(int, creditsForOwnedItem) = 0;
};
