// The right half of the spawn screen: what is being played, and the ways on from here.
#include "environment/map_scene.h"
#include "hud/hud.h"
#include "hud/hud_look.h"
#include "match/match_manager.h"
#include "match/team_choice.h"
#include "menus/garage/garage_texts.h"
#include "objects/component_entry.h"
#include "objects/update_order.h"
#include "picture/display.h"
#include "picture/texture.h"
#include "room/players.h"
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
  FIELD(Ref<Button>, deployButton);
  FIELD(Ref<Label>, waitText);   // until the chosen robot is ready again
  FIELD(Ref<Label>, startText);  // until all come in
  FIELD(Ref<Button>, switchTeamButton);
  FIELD(Ref<Button>, spectateButton);
  FIELD(Ref<PanelGroup>, content);

 private:
  void Enabled() override {
    // What the room says of its map may still wait behind the pause in which this one was loaded.
    const std::string& scene = MatchManager::Instance->ThisScene;
    const MapDescription* map = Gamemodes::MapNamed(scene);
    mapText->Say(map ? map->visibleName : "");
    ShowPicture(*mapImage, scene);
    switchTeamButton->isOff = !HasTeamChoice();
  }

  void FirstFrame() override {
    if (!MapScene::Current() || !Display::IsOpen()) return;
    backdrop->texture = MapScene::Current()->BlurredFromAbove();
    backdrop->color = backdropTint;
  }

  void LateUpdate() override {
    content->alpha =
        HUD::Instance->ShowsScores() ? 0 : 1;  // the scoreboard would leave half of it to be seen
    const float wait = HUD::SecondsUntilRobotIsReady();
    deployButton->isOff = wait > 0;
    waitText->text = RespawnCountdown(wait);
    startText->text = wait > 0 ? "" : MatchStartText();
    spectateButton->isOff = Players::All().size() < 2;
  }
};
COMPONENT(SpawnScreen);
