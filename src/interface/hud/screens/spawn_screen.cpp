// The right half of the spawn screen: what is being played, and with which robot the player comes in.
#include "assembly/shape_icon.h"
#include "catalogue/body.h"
#include "catalogue/ownership.h"
#include "catalogue/player_customizables.h"
#include "catalogue/saved_loadout.h"
#include "core/screen_state.h"
#include "environment/map_scene.h"
#include "hud/hud.h"
#include "hud/hud_look.h"
#include "language/language_manager.h"
#include "match/match_manager.h"
#include "objects/component_entry.h"
#include "objects/update_order.h"
#include "picture/display.h"
#include "picture/texture.h"
#include "room/players.h"
#include "room/room_state.h"
#include "tuning/gamemodes.h"
#include "tuning/map_description.h"
#include "widgets/controls/button.h"
#include "widgets/image.h"
#include "widgets/label.h"

class SpawnScreen : public Component {
  MEMBERS(SpawnScreen);
  static constexpr int order = UpdateOrder::HudSections;
  FIELD(Ref<Image>, backdrop);
  FIELD(Tint, backdropTint);
  FIELD(Ref<Image>, mapImage);
  FIELD(Ref<Label>, mapText);
  FIELD(Ref<Label>, modeText);
  FIELD(Ref<Button>, switchTeamButton);
  FIELD(Ref<Button>, spectateButton);

 private:
  void Enabled() override {
    const RoomState& room = RoomState::Current();
    const MapDescription* map = Gamemodes::MapNamed(room.Map);
    mapText->Say(map ? map->visibleName : "");
    ShowPicture(*mapImage, room.Map);

    const GamemodeRules& rules = Gamemodes::CurrentGamemode();
    modeText->text = Translate(rules.name);
    if (rules.winType == WinType::PointsWon && room.PointsToWin > 0)
      modeText->text += "  ·  " + Translate("first to [x] points", Text(room.PointsToWin));
    switchTeamButton->isOff = !Gamemodes::TwoTeams() || MatchManager::InRankedGame();
  }

  void FirstFrame() override {
    if (!MapScene::Current() || !Display::IsOpen()) return;
    backdrop->texture = MapScene::Current()->BlurredFromAbove();
    backdrop->color = backdropTint;
  }

  void LateUpdate() override { spectateButton->isOff = Players::All().size() < 2; }
};
COMPONENT(SpawnScreen);

// Steps through the bodies that the player owns. Each comes with the parts that are saved for it.
class RobotPicker : public Component {
  MEMBERS(RobotPicker);
  static constexpr int order = UpdateOrder::HudSections;
  FIELD(Ref<Image>, picture);
  FIELD(Ref<Label>, nameText);
  FIELD(Ref<Label>, classText);

  void Step(int direction) {
    const auto bodies = PlayerCustomizables::All(CustomizationType::Body);
    const int team = OwnTeam(), count = int(bodies.size());
    int id = int(SavedLoadout::GetSavedBodyTypeForTeam(team));
    for (int tried = 0; tried < count; tried++) {
      id = ((id + direction) % count + count) % count;
      const PlayerCustomizable& body = *bodies[id];
      if (!body.enabledForUse || !body.SuitsTeam(team) || !Ownership::Unlocked(body)) continue;
      SavedLoadout::SaveBodyTypeForTeam(team, BodyType(id));
      return Show();
    }
  }
  OPERATION(Step)

 private:
  Shown<int> team;

  void Enabled() override { team.Forget(); }
  void LateUpdate() override {
    if (ScreenState::Current().garageVisible) return team.Forget();
    if (team.Changes(OwnTeam())) Show();
  }

  void Show() {
    const Body& body = PlayerCustomizables::Get(SavedLoadout::GetSavedBodyTypeForTeam(OwnTeam()));
    nameText->Say(body.name);
    classText->Say(std::string(NameOf(body.classType)));
    picture->texture = Display::IsOpen() ? PartIcon(body, OwnTeam()) : nullptr;
    picture->SetEnabled(picture->texture != nullptr);
  }
};
COMPONENT(RobotPicker);
