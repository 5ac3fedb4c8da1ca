#include "tuning/tuning_download.h"

#include <doctest/doctest.h>

#include "backend/known_backend.h"
#include "base/store.h"
#include "catalogue/customization.h"
#include "catalogue/player_customizables.h"
#include "catalogue/prices.h"
#include "catalogue/weapon.h"
#include "network/web/web.h"
#include "objects/scene.h"
#include "support/logged_warnings.h"
#include "support/test_game.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "tuning/gamemodes.h"
#include "tuning/tuning_object.h"
#include "tuning/wing_settings.h"

namespace {
// A game whose web requests are answered from the map below. Tests change the map between
// downloads to play a backend that changes its mind.
struct TunedGame : TestGame {
  std::map<std::string, std::string> backend;  // records by name
  LoggedWarnings warnings;

  TunedGame() {
    Web::standIn = [this](const WebRequest& request) {
      std::vector<std::string> records;
      // Answers in the order of the names asked for. A name that is not in the map yields an empty
      // record, which is how the backend says that it has none.
      for (const std::string& name : Split(request.Field("scriptableName"), "!-_!"))
        if (!name.empty()) records.push_back(backend[name]);
      return WebAnswer{Join(records, "@@!@@"), "", 200};
    };
  }
  void Download() {
    TuningDownload::DownloadAllScriptables();
    AwaitAnswers();
  }
  // Has to be called before the download, which reads the cache at its start.
  static void Cache(const std::string& name, int time, const std::string& json) {
    PlainStore().Write("V2scriptable_time_" + name, time);
    PlainStore().Write("V2scriptable_json_" + name, json);
  }
};

// Empty when nothing is cached, which the tests take as the sign that a record was refused or
// dropped.
std::string CachedJson(const std::string& name) {
  return PlainStore().Read(KnownBackend::Key("V2scriptable_json_" + name), "");
}

std::string Drag(int drag, int time) {
  return Text(R"({"drag": )", drag, R"(, "timeLastUpdated": )", time, "}");
}
}  // namespace

TEST_CASE("of shipped, cached and received values the newest hold, and received ones win a draw") {
  // The numbers double as drag values, so wings.drag tells which source holds.
  enum Source { Shipped = 1, Cached, Received };
  struct Ages {
    int shipped, cached, received;
    Source beforeAnswer, afterAnswer;
  };
  // In a draw, shipped values beat cached ones, but received ones beat both. In the row 3, 1, 2
  // the answer is newer than the cache and still older than what is shipped, so it is neither
  // applied nor cached.
  for (const Ages ages : {Ages{1, 2, 3, Cached, Received},
                          {1, 3, 2, Cached, Cached},
                          {2, 1, 3, Shipped, Received},
                          {2, 3, 1, Cached, Cached},
                          {3, 1, 2, Shipped, Shipped},
                          {3, 2, 1, Shipped, Shipped},
                          {2, 2, 1, Shipped, Shipped},
                          {2, 2, 2, Shipped, Received},
                          {1, 2, 2, Cached, Received}}) {
    INFO(ages.shipped, " ", ages.cached, " ", ages.received);
    TunedGame game;
    game.Put("tuning/WingSettings", Drag(Shipped, ages.shipped));
    game.Cache("WingSettings", ages.cached, Drag(Cached, ages.cached));
    game.backend["WingSettings"] = Text(ages.received, "##", Drag(Received, ages.received));
    const WingSettings& wings = GameSettings::Wings();

    TuningDownload::DownloadAllScriptables();
    // No answer has been awaited yet, so this sees the shipped or cached value.
    CHECK(wings.drag == ages.beforeAnswer);
    game.AwaitAnswers();
    CHECK(wings.drag == ages.afterAnswer);
    CHECK(CachedJson("WingSettings") ==
          (ages.afterAnswer == Received ? Drag(Received, ages.received) : Drag(Cached, ages.cached)));
  }
}

TEST_CASE("a bad record is named and changes nothing, while the others count") {
  // In order: cut short, a word for a number, no age, an age that is no number, a list instead of
  // an object, an empty list, a step of zero, a huge distance, an age beyond 32 bits, and an
  // overlong text. Nearly all carry a good afkTime of 60 as well, so finding 90 afterwards shows
  // that a record counts as a whole or not at all.
  for (const std::string& bad : std::vector<std::string>{
           R"(5##{"afkTime": 60, "maxMi)", R"(5##{"afkTime": 60, "maxMines": "many"})", R"({"afkTime": 60})",
           R"(soon##{"afkTime": 60})", "5##[1]", R"(5##{"afkTime": 60, "defaultBodyTypesForTeams": []})",
           R"(5##{"afkTime": 60, "fixedUpdateTime": 0})",
           R"(5##{"afkTime": 60, "rigidbodyMaxDistanceFromWorldCenter": 1e30})",
           R"(9999999999##{"afkTime": 60})",
           Text(R"(5##{"afkTime": 60, "tutorialScene": ")", std::string(70'000, 'x'), "\"}")}) {
    INFO(bad.substr(0, 100));
    TunedGame game;
    game.backend = {{"GameGeneralSettings", bad}, {"WingSettings", "5##" + Drag(7, 5)}};
    game.Download();
    CHECK(GameSettings::General().afkTime == 90);
    CHECK(game.warnings.Name("GameGeneralSettings"));
    CHECK(CachedJson("GameGeneralSettings").empty());
    CHECK(GameSettings::Wings().drag == 7);
  }
}

TEST_CASE_FIXTURE(
    TunedGame, "counts and sizes that would hang or crash a match are refused, and what is shipped is not") {
  // Empty objects change no value but still send the shipped ones through the checks, so a limit
  // set too tight for them fails here. Keys that an object doesn't know are ignored, which lets
  // one record serve all kinds.
  for (TuningObject& object : TuningObject::All())
    CHECK_MESSAGE(
        object.Apply(R"({"weapon": {}, "addon": {}, "movement": {}, "body": {}, "camo": {}, "turret": {}})"),
        object.name);
  const std::pair<const char*, const char*> table[]{
      {"MovementScriptable_StandardWheels", R"({"movement": {"wheelCount": 0}})"},
      {"MovementScriptable_StandardWheels", R"({"movement": {"healthRegenDelay": -1}})"},
      {"WeaponStats_Sniper", R"({"weapon": {"projectilesPerShot": 100000}})"},
      {"GameGeneralSettings", R"({"maxMines": 0})"},
      {"GameGeneralSettings", R"({"afkTime": 0})"},
      {"GameGraphicsSettings", R"({"pointsFeedSizeMinMax": [400, 100]})"},
      {"GunSettings", R"({"thicknessOfGunTargetCast": 1000})"},
      {"GunSettings", R"({"rayThicknessVsDistance": [[0, 1000]]})"}};
  for (const auto& [name, record] : table) {
    REQUIRE_MESSAGE(TuningObject::Named(name), name);
    CHECK_MESSAGE(!TuningObject::Named(name)->Apply(record), record);
  }
  GamemodeSettings timeless = GameSettings::Modes();
  // The fault is in the last mode, so a check that stopped at the first would miss it.
  timeless.gamemodesArray.back().timeInMinutes = 0;
  CHECK_FALSE(TuningObject::Named("GamemodeSettings")->Apply(WriteJson(timeless).Dump()));
}

TEST_CASE_FIXTURE(TunedGame, "what a backend no longer sends is as it was shipped") {
  const float shipped = GameSettings::Wings().drag;
  backend["WingSettings"] = "5##" + Drag(7, 5);
  Download();
  // A page that is no answer must not be mistaken for a backend without records: the drag stays 7.
  // Only the proper answer with an empty record, further down, brings back the shipped value and
  // clears the cache.
  const auto honest =
      std::exchange(Web::standIn, [](const WebRequest&) { return WebAnswer{"<html>Hi</html>"}; });
  Download();
  CHECK(GameSettings::Wings().drag == 7);
  Web::standIn = honest;
  backend.erase("WingSettings");
  Download();
  CHECK(GameSettings::Wings().drag == shipped);
  CHECK(CachedJson("WingSettings").empty());
}

TEST_CASE_FIXTURE(TunedGame, "a cached record that is cut is dropped, and doesn't block newer ones") {
  Cache("GameGeneralSettings", 9, R"({"afkTime": )");
  backend["WingSettings"] = "5##" + Drag(7, 5);
  Download();
  CHECK(warnings.Name("GameGeneralSettings"));
  // Were it kept, the same broken record would be read again at the next download.
  CHECK(CachedJson("GameGeneralSettings").empty());
  CHECK(GameSettings::Wings().drag == 7);
}

TEST_CASE_FIXTURE(TunedGame, "a record of another version counts as far as it is understood") {
  const GameGeneralSettings& general = GameSettings::General();
  // The unknown key is passed over, a field that is left out keeps its shipped value, and the
  // second ## belongs to the text, since the first one ends the age.
  backend["GameGeneralSettings"] =
      R"(5##{"afkTime": 60, "maxMines": 9, "tides": true, "tutorialScene": "a##b"})";
  Download();
  CHECK(general.afkTime == 60);
  CHECK(general.tutorialScene == "a##b");
  CHECK_FALSE(general.damageVsRegenDelayAdd.IsEmpty());

  // parameterNameToSync limits the record to one field, found whatever its case. So afkTime
  // changes, while maxMines keeps the 9 of the record before and ignores the 1.
  backend["GameGeneralSettings"] = R"(6##{"parameterNameToSync": "AFKTIME", "afkTime": 70, "maxMines": 1})";
  Download();
  CHECK(general.afkTime == 70);
  CHECK(general.maxMines == 9);

  // A record without that limit starts from the shipped values, not the current ones, so an empty
  // one brings maxMines back to 4.
  backend["GameGeneralSettings"] = "7##{}";
  Download();
  CHECK(general.maxMines == 4);
}

TEST_CASE_FIXTURE(
    TunedGame, "a tuned gun stays the same record, with its identity, its shapes and the backend's price") {
  // Held across the download: the gun must be changed in place, since others may refer to it.
  const Weapon& gun = PlayerCustomizables::Get(WeaponType::Sniper);
  CustomizablePrices::ApplyReply(R"({"prices": [{"type": 0, "id": 5, "cost": 77}]}!_SEP_!{})");
  // The rate of fire and the recoil pattern may be tuned, and "1,2" makes one entry of the
  // pattern. The type, number and prefab given here must have no effect.
  backend["WeaponStats_Sniper"] =
      R"(5##{"weapon": {"RPM": 5, "equipType": 1, "TypeOfWeapon": 2, "customizationID": 2,
    "customizationType": 3, "objectPrefab": "x", "recoilPatternString": "1,2"}})";
  Download();
  CHECK(gun.RPM == 5);
  CHECK(gun.extraID == 1);
  CHECK(gun.recoilPattern.size() == 1);
  CHECK(gun.FullIdentifier() == "type_Weapon_id_5");
  CHECK(gun.weaponType() == WeaponType::Sniper);
  CHECK(gun.objectPrefab == "weapon_sniper");
  CHECK(gun.cost == 77);
}

TEST_CASE_FIXTURE(TunedGame, "options that robots point at survive a list of another length") {
  // A shorter list would leave this pointer without its option, so the whole record has to be
  // refused.
  const Customization* sight = PlayerCustomizables::GetCustomization(WeaponCustomizationType::Sight, 1);
  backend["CustomizablesSettings"] = R"(5##{"_weaponCustomizations": [{"customizationID": 0}]})";
  Download();
  CHECK(warnings.Name("CustomizablesSettings"));
  CHECK(sight->name == "Long Glass ");
}

TEST_CASE_FIXTURE(TunedGame,
                  "one record is fetched after its delay whatever its age, and the running mode follows") {
  Gamemodes::SetCurrentGamemode(Gamemode::Conquest);
  GamemodeSettings changed = GameSettings::Modes();
  // With the rows turned round, the running mode has to be found again by its kind and not by its
  // position.
  std::ranges::reverse(changed.gamemodesArray);
  for (GamemodeRules& row : changed.gamemodesArray) row.teamType = TeamType::FFA;
  // 2 to the power of 40 doesn't fit into 32 bits. It stands in the JSON, while the age that
  // counts is the one before ##.
  changed.timeLastUpdated = std::int64_t{1} << 40;
  backend["GamemodeSettings"] = "-1##" + WriteJson(changed).Dump();

  TuningDownload::DownloadFromServer("GamemodeSettings", 1);
  // The delay is one second: after 0.9 nothing has changed, after 1.1 it has.
  Run(0.9f);
  CHECK(Gamemodes::TwoTeams());
  Run(0.2f);
  CHECK_FALSE(Gamemodes::TwoTeams());
  CHECK(Gamemodes::CurrentGamemode().gamemode == Gamemode::Conquest);
  CHECK(CachedJson("GamemodeSettings").empty());

  backend["GamemodeSettings"] = "5##{}";
  TuningDownload::DownloadAllScriptables();
  Run(0.1f);
  CHECK_MESSAGE(Gamemodes::TwoTeams(), "what it says of its own age keeps no later change out");
}

TEST_CASE_FIXTURE(TunedGame,
                  "the managers of the start-up scene last, are there once, and fetch the tuning") {
  backend["WingSettings"] = "5##" + Drag(7, 5);
  Put("scenes/First", R"({"objects": [{"name": "Managers", "components": [{"Managers": {}}]}]})");
  Load("First");
  // The second load brings another Managers object, which must not join the one that was moved to
  // the Kept scene.
  Load("First");
  Run(0.1f);
  CHECK(std::ranges::count(Scenes::Named("Kept")->Roots(), "Managers", &SceneObject::name) == 1);
  CHECK(Scenes::Named("First")->Roots().empty());
  CHECK(GameSettings::Wings().drag == 7);
}
