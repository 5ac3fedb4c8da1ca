// The map on the spawn screen: teammates and spotted enemies,
// and in conquest the bases and points to choose from.
#include "environment/map_scene.h"
#include "hud/hud.h"
#include "hud/hud_look.h"
#include "hud/markers/conquest_point_ui.h"
#include "input/pilot.h"
#include "match/match_manager.h"
#include "match/points/conquest_point.h"
#include "objects/component_entry.h"
#include "objects/update_order.h"
#include "picture/texture.h"
#include "robot/player.h"
#include "room/players.h"
#include "tuning/gamemodes.h"
#include "widgets/controls/button.h"
#include "widgets/image.h"

// Serves for bases and points alike. A base has its baseTeam set and keeps that owner; a point
// leaves it at NoTeam and asks the match in each Refresh who holds it.
class SpawnMark : public Component {
  MEMBERS(SpawnMark);
  FIELD(Ref<Button>, button);
  FIELD(Ref<Image>, edge);
  FIELD(Ref<Image>, emblem);             // of a base
  FIELD(Ref<ConquestPointUI>, pointUI);  // of a point
  // For a point, its index in conquestPoints, from 0. Bases have negative numbers, from -1 down.
  int pointID = 0;
  int baseTeam = NoTeam;

  void Choose() { Pilot::Current().SelectConquestPointToSpawn(pointID); }
  OPERATION(Choose)

  int Owner() const {
    if (baseTeam != NoTeam) return baseTeam;
    for (const int team : {HumanTeam, AlienTeam})
      if (MatchManager::Instance->SpawnsAtConquestPoint(pointID, team)) return team;
    // Neither side can spawn here, so the button is off for both.
    return NoTeam;
  }

  // The owner is tested as well because bases of both sides share numbers, and because a point may
  // change hands while its number is still selected.
  bool IsChosen() const { return Owner() == OwnTeam() && Pilot::Current().selectedPointID == pointID; }

  void Refresh() {
    const int owner = Owner();
    // Indexing by pointID holds for points alone; a base's negative number must not get here, so
    // its layout has no pointUI.
    if (pointUI)
      pointUI->Show(*MatchManager::Instance->conquestPoints[pointID], true);
    else
      edge->color = emblem->color = TeamColor(owner);
    button->isOff = owner != OwnTeam();
  }
};
COMPONENT(SpawnMark);

// Marks are placed once, in the first frame, and then refreshed. Robots move, so their dots are
// placed anew in each LateUpdate.
class SpawnMap : public Component {
  MEMBERS(SpawnMap);
  static constexpr int order = UpdateOrder::HudSections;
  FIELD(Ref<Image>, picture);
  FIELD(Ref<SceneObject>, marksParent);
  FIELD(Ref<SceneObject>, robotsParent);
  FIELD(Ref<Panel>, chosenMark);
  FIELD(Ref<SceneObject>, choiceTexts);
  FIELD(Asset<Template>, baseLayout);
  FIELD(Asset<Template>, pointLayout);
  FIELD(Asset<Template>, robotLayout);

 private:
  std::vector<Ref<SpawnMark>> marks;
  std::vector<Ref<Image>> robotDots;

  static void PutOnMap(Panel& panel, Vector3 place) {
    constexpr float Edge = 0.04f;
    const Vector2 share = MapScene::Current()->InPicture(place);
    // Equal low and high anchors pin the panel to one spot. The clamp keeps it within the picture:
    // a share of 1.2 ends at 0.96.
    panel.anchorLow = panel.anchorHigh = {Clamp(share.x, Edge, 1 - Edge), Clamp(share.y, Edge, 1 - Edge)};
  }

  void FirstFrame() override {
    MapScene* map = MapScene::Current();
    // Without a map there is nothing to place marks on, so no choice is offered even in a mode
    // that allows one.
    const bool offersChoice = map && Gamemodes::CurrentGamemode().canChooseSpawn;
    choiceTexts->SetActive(offersChoice);
    if (map) picture->texture = map->PictureFromAbove();
    picture->SetEnabled(map != nullptr);
    if (offersChoice) AddMarks();
  }

  void AddMarks() {
    for (const int team : {HumanTeam, AlienTeam})
      for (int pointID = -1; const Vector3 centre : MatchManager::Instance->teamCenters[team]) {
        // The count starts at -1 for each team, so the first base of either side is -1 and the
        // second -2.
        SpawnMark& base = AddMark(*baseLayout, pointID--, centre);
        base.baseTeam = team;
        base.emblem->picture = TeamIcon(team);
      }
    // Numbered in the order of conquestPoints, which SpawnMark relies on to find its point again.
    for (int pointID = 0; const ConquestPoint* point : MatchManager::Instance->conquestPoints)
      AddMark(*pointLayout, pointID++, point->Object().Position());
  }

  SpawnMark& AddMark(const Template& layout, int pointID, Vector3 place) {
    // The reference is to the placed component, not to an element of marks, so it stays good when
    // the vector grows.
    SpawnMark& mark = *layout.PlaceUnder(*marksParent).Find<SpawnMark>();
    mark.pointID = pointID;
    PutOnMap(Panel::Of(mark.Object()), place);
    marks.push_back(mark);
    return mark;
  }

  void LateUpdate() override {
    if (!MapScene::Current() || !Player::LocalPlayer) return;
    // A point may be lost while it is chosen.
    Pilot::Current().SelectConquestPointToSpawn(Pilot::Current().selectedPointID);
    const Panel* chosen = nullptr;
    for (SpawnMark* mark : marks) {
      // The marks are refreshed after the selection has been renewed above, so the ring follows
      // the selection of this frame.
      mark->Refresh();
      if (mark->IsChosen()) chosen = &Panel::Of(mark->Object());
    }
    chosenMark->Object().SetActive(chosen != nullptr);
    // One anchor is enough to copy, since PutOnMap sets both to the same spot.
    if (chosen) chosenMark->anchorLow = chosenMark->anchorHigh = chosen->anchorLow;
    ShowRobots(*Player::LocalPlayer);
  }

  void ShowRobots(const Player& own) {
    size_t used = 0;
    for (const Player* robot : Players::All()) {
      // Leaves out the own robot, the dead, and enemies that are not spotted. Teammates need no
      // spotting.
      if (robot->isMine || !robot->IsAlive() || !(robot->SameTeamAs(own) || robot->spotted)) continue;
      if (used == robotDots.size()) robotDots.push_back(robotLayout->PlaceUnder(*robotsParent).Find<Image>());
      Image& dot = *robotDots[used++];
      const Vector3 ahead = robot->Object().Ahead();
      dot.Object().SetActive(true);
      dot.picture = MovementIcon(*robot);
      dot.color = ColorOf(*robot);
      // The angle is 0 when facing along z and grows towards x, and it is negated for the panel:
      // facing along x gives a rotation of -90 degrees.
      dot.OwnPanel().rotation = -std::atan2(ahead.x, ahead.z) * DegreesPerRadian;
      PutOnMap(dot.OwnPanel(), robot->WhereItIsOrWillBe());
    }
    // Goes on from the last dot used and hides those left over from a frame with more robots.
    for (; used < robotDots.size(); used++) robotDots[used]->Object().SetActive(false);
  }
};
COMPONENT(SpawnMap);
