// The game is written in English, and shown in the player's language. Labels translate what a layout or
// Label::Say gives them; code that builds a text calls Translate.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "base/event.h"
#include "objects/component.h"

// A key is a whole sentence: Translate("[x] KILLSTREAK", "7"). The value itself is not translated.
std::string Translate(const std::string& text, const std::string& dynamicText = "");

// For several values: {{"[x]", "7"}, {"[y]", "50"}}.
using TextValues = std::vector<std::pair<std::string_view, std::string>>;
std::string TranslateWith(const std::string& text, const TextValues& values);

class LanguageManager : public Component {
  MEMBERS(LanguageManager);

  static std::string SavedLanguage();  // the device's, until the player chooses one
  static void Choose(const std::string& language);
  static std::vector<std::string> Languages();  // those that the game comes with
  static inline Event<> changed;                // texts that code has built are to be built again
  static inline int timesChanged = 0;           // for code that looks at its texts in each frame anyway

  // The backend's file for a language takes the place of the shipped one, also in later runs.
  static bool WantsDownload(const std::string& languageVersion);
  static void TakeDownload(const std::string& language, const std::string& languageVersion,
                           const std::string& file);

 private:
  void Created() override;
};
