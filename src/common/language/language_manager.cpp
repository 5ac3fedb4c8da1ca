/*
 * Holds the chosen language and its table for each game, and translates through them. Created, a
 * new choice and a download all end in RefreshSceneTranslations, which reloads the table and
 * passes the change on to labels and listeners. A text that the table lacks is shown as written,
 * with its values filled in.
 */
#include "language/language_manager.h"

#include <algorithm>

#include "base/content.h"
#include "base/log.h"
#include "base/store.h"
#include "device/device.h"
#include "language/translation_table.h"
#include "objects/component_entry.h"
#include "objects/per_game.h"
#include "widgets/label.h"

COMPONENT(LanguageManager);

constexpr std::string_view Written = "english", Folder = "languages", Ending = "Translation.txt";
constexpr std::string_view ChoiceKey = "language", VersionKey = "language_version";

static std::string DownloadKey(const std::string& language) {
  return "translation_" + language;
}

static TranslationTable TableOf(const std::string& language) {
  // A downloaded file goes before the shipped one, such as languages/arabicTranslation.txt. With
  // neither, the table is made from an empty text.
  const std::string downloaded = PlainStore().Read(DownloadKey(language), "");
  if (!downloaded.empty()) return TranslationTable(downloaded);
  return TranslationTable(Content::All().Find(Text(Folder, "/", language, Ending)).value_or(""));
}

namespace {
// The order of the fields matters: table is read for the language initialised before it. At the
// end the labels lose their translator, which would otherwise ask for this record again.
struct Spoken {
  std::string language = PlainStore().Read(ChoiceKey, Device::Language());
  TranslationTable table = TableOf(language);
  ~Spoken() { Label::TranslateWith(nullptr); }
};
}  // namespace

static void RefreshSceneTranslations() {
  Spoken& spoken = PerGame<Spoken>();
  // The table comes first and the event last, so that whoever rebuilds a text on hearing it gets
  // the new language.
  spoken.table = TableOf(spoken.language);
  Label::TranslateWith([](const std::string& text) { return Translate(text); },
                       spoken.language == "arabic" ? U'٠' : U'0');
  LanguageManager::timesChanged++;
  LanguageManager::changed.Raise();
}

// In one pass, since a player's name may look like a place.
static std::string Filled(std::string_view text, const TextValues& values) {
  std::string filled;
  while (!text.empty()) {
    // With [x] as "[y]" and [y] as "Bo", "[x] met [y]" becomes "[y] met Bo"; replacing one after
    // the other would give "Bo met Bo". Places without a value stay as they are.
    const auto value =
        std::ranges::find_if(values, [&](const auto& one) { return text.starts_with(one.first); });
    filled += value == values.end() ? text.substr(0, 1) : value->second;
    text.remove_prefix(value == values.end() ? 1 : value->first.size());
  }
  return filled;
}

std::string Translate(const std::string& text, const std::string& dynamicText) {
  // Without a dynamicText, [x] is filled with nothing and disappears.
  return TranslateWith(text, {{"[x]", dynamicText}});
}

std::string TranslateWith(const std::string& text, const TextValues& values) {
  const Spoken& spoken = PerGame<Spoken>();
  const std::optional<std::string> found = spoken.table.IsEmpty() ? std::nullopt : spoken.table.Find(text);
  // Line breaks are put in before the values, so a backslash and n within a player's name stay as
  // typed.
  const std::string filled = Filled(Replaced(found.value_or(text), "\\n", "\n"), values);
  // Between these marks it runs from the right, whatever name it begins with or follows. Labels do the rest.
  constexpr const char* FromTheRight = "\u200F";
  return found && spoken.language == "arabic" ? FromTheRight + StripTags(filled) + FromTheRight : filled;
}

void LanguageManager::Created() {
  RefreshSceneTranslations();
}

std::string LanguageManager::SavedLanguage() {
  return PerGame<Spoken>().language;
}

void LanguageManager::Choose(const std::string& language) {
  PlainStore().Write(ChoiceKey, language);
  // The language must be set before the refresh, which picks the table by it.
  PerGame<Spoken>().language = language;
  RefreshSceneTranslations();
}

std::vector<std::string> LanguageManager::Languages() {
  std::vector<std::string> languages{std::string(Written)};
  for (std::string_view name : Content::All().NamesIn(Folder)) {
    // Without a slash rfind gives npos, and adding 1 wraps to 0, so the whole name is kept.
    name.remove_prefix(name.rfind('/') + 1);
    if (name.ends_with(Ending)) languages.emplace_back(name.substr(0, name.size() - Ending.size()));
  }
  return languages;
}

bool LanguageManager::WantsDownload(const std::string& languageVersion) {
  if (SavedLanguage() == Written) return false;
  return !PlainStore().Has(DownloadKey(SavedLanguage())) ||
         PlainStore().Read(VersionKey, "") != languageVersion;
}

void LanguageManager::TakeDownload(const std::string& language, const std::string& languageVersion,
                                   const std::string& file) {
  // A web page sent in place of the file may well contain "==" too, so it is recognised by its
  // beginning. A dropped reply leaves the stored file and version as they were.
  const bool isPage = Lower(Trimmed(file).substr(0, 5)) == "<html" || Trimmed(file).starts_with("<!");
  if (isPage || file.find("==") == file.npos) return Log::Warning("dropped a reply that is no language file");
  // The file goes before its version: if the run ends between the two, the old version remains and
  // the download is wanted again.
  PlainStore().Write(DownloadKey(language), file);
  PlainStore().Write(VersionKey, languageVersion);
  RefreshSceneTranslations();
}
