/*
 * Shows or hides marked objects by number from the chat. Each command sets the state of all marked
 * objects, hidden ones included, so it replaces the effect of the one before.
 */
#include "overlays/go_disable_by_id.h"

#include <set>

#include "base/text.h"
#include "chat/chat_commands.h"
#include "objects/component_entry.h"
#include "objects/scene.h"

COMPONENT(GODisableByID);

static const bool switchIsEntered =
    ChatCommands::Enter({{"/gd", GODisableByID::DisableIDs, ChatCommand::MoreText}});

void GODisableByID::DisableIDs(const std::string& idStr) {
  std::set<int> ids;
  bool keepsOnlyThese = false;
  for (const std::string& piece : Split(idStr, " ")) {
    keepsOnlyThese |= piece == "*";
    // Pieces without a number add nothing to the set.
    if (const auto id = NumberIn<int>(piece)) ids.insert(*id);
  }
  for (const GODisableByID* marked : Scenes::AllOf<GODisableByID>(Which::InactiveToo))
    marked->Object().SetActive(ids.contains(marked->id) == keepsOnlyThese);
}

GODisableByID* GODisableByID::FindByID(int find) {
  const std::vector<GODisableByID*> all = Scenes::AllOf<GODisableByID>();
  const auto found = std::ranges::find(all, find, &GODisableByID::id);
  return found == all.end() ? nullptr : *found;
}
