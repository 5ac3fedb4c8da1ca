/*
 * Builds a text table of parts, options and accessories and, when --catalogue is given, prints it
 * as the game opens and then quits. CatalogueListing starts with the player's level and money,
 * adds the parts and then the options of one kind after another, and ends with the accessories.
 * Lines of the table go through Row, which keeps the columns in step, while Ownership supplies
 * what the last column says.
 */
#include "command_line/catalogue_listing.h"

#include <cstdio>

#include "backend/account/account_manager.h"
#include "base/text.h"
#include "catalogue/customization.h"
#include "catalogue/ownership.h"
#include "catalogue/player_customizable.h"
#include "catalogue/player_customizables.h"
#include "catalogue/robot_accessory.h"
#include "objects/game.h"

namespace {
std::string Row(const std::string& id, const std::string& name, const char* side, const std::string& price,
                const std::string& level, const char* state) {
  char line[160];
  // The widths are minimums, so a longer name pushes its row to the right. snprintf stops at 159
  // characters, which keeps any name within the buffer.
  std::snprintf(line, sizeof line, "%5s  %-26s %-6s %13s  %-9s %s", id.c_str(), name.c_str(), side,
                price.c_str(), level.c_str(), state);
  std::string row = line;
  // An empty state or level leaves blanks at the end. For a row of nothing but blanks the search
  // gives npos, and npos + 1 wraps to 0, which erases it all.
  row.erase(row.find_last_not_of(' ') + 1);
  return row + "\n";
}

std::string PriceText(int cost, bool costsGold) {
  // Both words are eight characters long with their blanks, so the numbers before them line up.
  return cost == 0 ? "free" : Text(cost, costsGold ? " gold   " : " credits");
}

std::string LevelText(const char* word, int level) {
  return level > 1 ? Text(word, " ", level) : "";
}

const char* SideText(const auto& entry) {
  return entry.human && entry.alien ? "both" : entry.human ? "human" : entry.alien ? "alien" : "";
}

std::string Parts(CustomizationType kind) {
  std::string text = Text("\n", NameOf(kind), "\n");
  for (const PlayerCustomizable* part : PlayerCustomizables::All(kind)) {
    // A part that is not offered says so even if the player owns it.
    const char* state = !part->enabledForUse ? "not offered" : Ownership::Unlocked(*part) ? "owned" : "";
    text += Row(Text(part->customizationID), part->name, SideText(*part),
                PriceText(part->cost, part->costsGold), LevelText("level", part->minLevel), state);
  }
  return text;
}

std::string Options(CustomizationType kind) {
  if (PlayerCustomizables::Options(kind).empty()) return "";
  std::string text = Text("\n", NameOf(kind), " options, bought for each part\n");
  for (const Customization* option : PlayerCustomizables::Options(kind)) {
    int parts = 0;
    // Options are owned for one part at a time, hence the count; a free option is owned whatever
    // the count.
    for (const PlayerCustomizable* part : PlayerCustomizables::All(kind))
      parts += Ownership::Unlocked(*option, *part);
    const std::string state = option->cost == 0 ? "owned" : parts > 0 ? Text("owned for ", parts) : "";
    text += Row(Text(option->customizationID), option->name, SideText(*option),
                PriceText(option->cost, option->costsGold), LevelText("class", option->minBodyClassLevel),
                state.c_str());
  }
  return text;
}

std::string Accessories() {
  std::string text = "\nAccessories\n";
  for (const RobotAccessory& one : RobotAccessory::All())
    text += Row(Text(one.accessoryID), one.accessoryName, "both", PriceText(one.price, one.costsGold), "",
                Ownership::Unlocked(one) ? "owned" : "");
  return text;
}

void PrintIfWanted() {
  if (!Game::Options().Last("--catalogue")) return;
  std::fputs(CatalogueListing().c_str(), stdout);
  Game::Quit();
}

const Trackable listener;
const bool listingIsEntered =
    (Game::opening.Subscribe(listener, PrintIfWanted),
     StartOption::Enter({"--catalogue", "", "prints all parts with prices, levels and what you own"}));
}  // namespace

std::string CatalogueListing() {
  // Rank counts from 0, so rank 0 is shown as level 1.
  std::string text = Text("Level ", AccountManager::Rank() + 1, ", ", AccountManager::Credits(), " credits, ",
                          AccountManager::Gold(), " gold\n");
  for (const CustomizationType kind : Enumerators<CustomizationType>()) text += Parts(kind) + Options(kind);
  return text + Accessories();
}
