/*
 * Checks how a text gets from a translation file to the screen. LanguageManager::Choose sets the
 * current language, the Translate functions look a text up and fill in its values, and a Label
 * shows the result. Small files made on the spot pin down single rules, while the shipped ones are
 * searched for gaps. The chosen language is shared state, so the tests that show text set it
 * first.
 */
#include "base/content.h"
#include "base/store.h"
#include "catalogue/customization.h"
#include "catalogue/player_customizable.h"
#include "catalogue/player_customizables.h"
#include "catalogue/robot_accessory.h"
#include "common/backend/backend_stage.h"
#include "device/device.h"
#include "language/filled_text.h"
#include "language/language_manager.h"
#include "language/translation_table.h"
#include "objects/scene.h"
#include "tuning/game_settings.h"
#include "tuning/gamemode_settings.h"
#include "widgets/label.h"

TEST_CASE_FIXTURE(EmptyGame, "a translation follows the case of its source and keeps its marks") {
  // The first entry for a key wins whatever its case, so HELLO gives HOLA and not LATE. The first
  // == divides a line, so a gives b==c.
  Put("languages/testTranslation.txt",
      "\uFEFFhello==hola\r\nHELLO==late\nbold==<b>hola</b>\nhi there==hola <b>amigo</b>\na==b==c\nblank==\n"
      "two<br>lines==zwei<br>Zeilen\nconnect now==überall mit Server\n[x] kills==<b>[x]</b> große\\n[y]");
  LanguageManager::Choose("test");
  // The value 5x keeps its small letter inside a sentence put in capitals, as do the tags, while ß
  // grows to SS. [y] gets no value and stays, an empty translation falls back to its source, and a
  // backslash with n becomes a line break even without an entry.
  for (const auto& [source, shown] :
       std::vector<std::pair<std::string, std::string>>{{"hello", "hola"},
                                                        {"Hello", "Hola"},
                                                        {"HELLO", "HOLA"},
                                                        {"Bold", "<b>Hola</b>"},
                                                        {"Hi there", "hola <b>amigo</b>"},
                                                        {"a", "b==c"},
                                                        {"Blank", "Blank"},
                                                        {"two\nlines", "zwei\nZeilen"},
                                                        {"Connect now", "Überall mit Server"},
                                                        {"[x] KILLS", "<b>5x</b> GROSSE\n[y]"},
                                                        {"No [x]\\nkey", "No 5x\nkey"}})
    CHECK(Translate(source, "5x") == shown);
}

TEST_CASE_FIXTURE(EmptyGame,
                  "Arabic loses its markup but none of its values, and has eastern digits all over") {
  Put("languages/arabicTranslation.txt", "[x] within <rr>==<color=red>[x]</color> ضمن <rr>");
  LanguageManager::Choose("arabic");
  Label& label = Scenes::Active().Add("label").Add<Label>();
  // The place <rr> looks like a tag, so it has to be filled before the label strips the markup, or
  // the 28 would be lost. Latin text such as "Ada 7" keeps its digits.
  for (const auto& [text, shown] : std::vector<std::pair<std::string, std::string>>{
           {TranslateWith("[x] within <rr>", {{"[x]", "12"}, {"<rr>", "28"}}), "١٢ ضمن ٢٨"},
           {"<b>1:40</b>", "١:٤٠"},
           {"Ada 7", "Ada 7"}}) {
    label.text = text;
    CHECK(label.Shown() == shown);
  }
}

TEST_CASE_FIXTURE(TestGame, "what other machines send is translated with its values, but no player's name") {
  LanguageManager::Choose("german");
  // These sentences arrive with their values already in them. Doorbell is the name of a part and
  // gets translated; Settings stands where a player's name belongs and must stay, although it is
  // also a key.
  for (const auto& [sent, shown] : std::vector<std::pair<std::string, std::string>>{
           {"You have received 50 gold", "Du hast 50 Gold bekommen"},
           {"Yours now: Doorbell", "Gehört jetzt dir: " + Translate("Doorbell")},
           {"Settings is on a 5 killstreak!", "Settings hat eine Serie von 5!"},
           {"That offer has ended.", "Dieses Angebot ist vorbei."},
           {"Nobody has translated this", "Nobody has translated this"}})
    CHECK(TranslateFilled(sent) == shown);
}

TEST_CASE_FIXTURE(GameWithManagers, "labels follow the device, the player's choice, and the backend's file") {
  Device::Pretend().language = "spanish";
  Start();
  Label& label = Scenes::Active().Add("label").Add<Label>();
  label.Say("Settings");
  CHECK(label.Shown() == "Ajustes");
  LanguageManager::Choose("german");
  CHECK(label.Shown() == "Optionen");

  // The page contains ==, so the separator alone doesn't prove a translation file. Refusing it
  // must leave version 2 wanted, or the real file would not be fetched.
  LanguageManager::TakeDownload("german", "2", "<!doctype html><script>a==b</script>");
  CHECK(LanguageManager::WantsDownload("2"));
  LanguageManager::TakeDownload("german", "2", "settings==Schrauben");
  CHECK(label.Shown() == "Schrauben");
  CHECK(!LanguageManager::WantsDownload("2"));
  CHECK(LanguageManager::WantsDownload("3"));
}

// The language must have a file, because what Find returns is dereferenced at once. The result is
// a view, not a copy.
static std::string_view FileOf(const std::string& language) {
  return *Content::All().Find(Text("languages/", language, "Translation.txt"));
}

TEST_CASE_FIXTURE(TestGame, "the names and descriptions of parts, their options and modes are translated") {
  const TranslationTable table(FileOf("german"));  // the others have the same texts, as the next test sees to
  // Gathers the texts without an entry, so that one failure lists them all.
  std::string missing;
  const auto expect = [&](const std::string& text) {
    if (!text.empty() && !table.Find(text)) missing += text + "\n";
  };
  for (const CustomizationType kind : Enumerators<CustomizationType>()) {
    for (const PlayerCustomizable* part : PlayerCustomizables::All(kind))
      expect(part->name), expect(part->description);
    for (const Customization* option : PlayerCustomizables::Options(kind))
      expect(option->name), expect(option->description);
  }
  for (const RobotAccessory& ornament : RobotAccessory::All()) expect(ornament.accessoryName);
  for (const GamemodeRules& mode : GameSettings::Modes().gamemodesArray) expect(mode.name), expect(mode.goal);
  CHECK(missing == "");
}

TEST_CASE_FIXTURE(TestGame, "every shipped language has every text, with its places for values") {
  constexpr const char* Places[] = {"[x]", "[y]", "[c]", "[w]",  "[a]", "[s]",
                                    "[d]", "<p>", "<r>", "<rr>", "<t>"};
  const std::vector<std::string> languages = LanguageManager::Languages();
  REQUIRE(languages.size() >= 6);
  // Each is held to the one before it, and the first to the last, so that none may lack what any other has.
  std::string before = languages.back();
  // With six languages, number 1 is checked for the keys of 5, number 2 for those of 1, and so on
  // up to 5 for those of 4. Being contained in the next all the way round makes the sets of keys
  // equal.
  for (const std::string& language : std::span(languages).subspan(1)) {
    const TranslationTable table(FileOf(language));
    std::string faulty;
    for (const std::string& line : Split(Trimmed(FileOf(std::exchange(before, language))), "\n")) {
      const std::string key = Split(line, "==")[0];
      const std::optional<std::string> text = table.Find(key);
      const auto has = [&](const char* place) {
        // Splitting gives one piece more than there are places, so equal sizes mean that key and
        // text hold the place equally often.
        return Split(*text, place).size() == Split(key, place).size();
      };
      if (!text || !std::ranges::all_of(Places, has)) faulty += key + "\n";
    }
    CHECK_MESSAGE(faulty == "", language);
  }
}
