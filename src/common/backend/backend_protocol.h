// What the game and its backend must agree on, beside the names of endpoints and fields.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>

#include "base/json.h"
#include "base/members.h"

constexpr std::string_view BackendFolder = "/Tavik_New_Game/";

struct Separator {
  static constexpr std::string_view Account = "%%fieldSeparator%%", StartupField = "%s%", Piece = "!_SEP_!",
                                    ChatMessage = "%%_SEP_%%", SavedBody = "%_ELEMENT_%", TuningName = "!-_!",
                                    TuningRecord = "@@!@@", TuningTime = "##", Clan = "%NEXT%",
                                    ClanField = "%%";
};

// The field with the id of a change. Whoever missed the answer
// sends it again: it is made once, and gets its first reply again.
constexpr const char* ChangeIdField = "resultID";
constexpr size_t MostUnconfirmedChanges = 20;  // that a game keeps, to send them again

constexpr const char* Success = "success";  // the whole reply, where there is nothing to tell
constexpr const char* PriceHasChanged = "That price has changed. Nothing was bought.";
constexpr const char* OfferHasEnded = "That offer has ended.";

// A refusal with these words is none for good, but for this one of rewards.
constexpr std::string_view TryAgain = "try again", NotYet = "not yet: try again later";

// What the main menu is told at each visit. On the wire: these fields as texts, in this order.
struct StartupRecord {
  MEMBERS(StartupRecord);
  FIELD(std::string, privacyPolicyVersion);
  FIELD(std::string, privacyPolicyURL);
  FIELD(std::string, dataRemovalForInGameDesc);
  FIELD(std::string, dataOptOutText);
  FIELD(std::string, languageVersion);
  FIELD(std::string, communityLink);
  FIELD(std::string, announcementString);
  FIELD(std::string, announcementCommand);
  FIELD(float, announcementCooldown) = 60;
  FIELD(std::string, featuredImageURL);
  FIELD(std::string, featuredLinkText);
  FIELD(std::string, featuredLink);
  FIELD(std::string, freeGoldID);
  FIELD(std::string, popupImageURL);
  FIELD(std::string, popupLinkText);
  FIELD(std::string, popupLink);  // an address or a command word
  FIELD(int, WatchAdCreditsReward) = 0;
  FIELD(int, WatchAdGoldReward) = 0;
  FIELD(int, featuredType) = 0;
  FIELD(int, featuredIndex) = 0;
  FIELD(std::string, salePrice);                        // "250g" is gold, "900" credits
  FIELD(std::string, saleEnd) = "2000-01-01 00:00:00";  // UTC
  FIELD(float, xpBoostFactor) = 2;
  FIELD(float, xpBoostSecondsDuration) = 3600;
  FIELD(int, LuckyBoxCooldownSeconds) = 100;
  FIELD(std::string, feedbackVersion);
  FIELD(int, NoobMatchMaxLevel) = 0;
  FIELD(std::string, notRead);
  FIELD(std::string, rateGameRequestText);
  FIELD(bool, rateGameRequestForStars) = true;
};
void ReadJson(const Json& json, StartupRecord& record, JsonNotes& notes);  // a sale that can't be read is odd
