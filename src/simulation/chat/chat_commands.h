// Typed lines that do something. They are sent as chat too, so the room sees what was ordered.
#pragma once
#include <string>
#include <vector>

// Tools that a line switches enter theirs where they are written:
//   static const bool isEntered = ChatCommands::Enter({{"/aim", [](const std::string&) { ToggleShow(); }}});
struct ChatCommand {
  enum Takes { Nothing, MoreText };

  std::string word;                      // players may type it in any case
  void (*run)(const std::string& line);  // the whole line, as it was typed
  Takes takes = Nothing;
};

class ChatCommands {
 public:
  static bool Enter(std::vector<ChatCommand> commands);
  static void HandleChatCommands(const std::string& line);

  static void SendIdea(const std::string& username, const std::string& idea);
  // Which accounts play under names that hold the fragment: a further line for each.
  static std::string GetUsernameOfPlayer(const std::string& fragment);
};
