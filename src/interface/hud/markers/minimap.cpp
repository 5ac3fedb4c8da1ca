// The map around the followed robot, turned with the view:
// teammates, spotted enemies and the other side's base.
#include "environment/map_scene.h"
#include "hud/hud_look.h"
#include "hud/markers/widget_pool.h"
#include "hud/markers/world_screen_item.h"
#include "locomotion/headings.h"
#include "match/zones.h"
#include "objects/component_entry.h"
#include "robot/player.h"
#include "room/players.h"
#include "widgets/image.h"

// Lays the map's picture under the followed robot, then the closed zones on the picture, then the
// dots of robots on top. Place must size and pivot the picture before it asks whether the backing
// is needed, because that answer is read from the picture's panel.
class Minimap : public OverView {
  MEMBERS(Minimap);
  FIELD(Ref<Image>, mapImage);
  FIELD(Ref<SceneObject>, backing);
  FIELD(Ref<Panel>, localPlayerDot);
  FIELD(Ref<Panel>, playerDotsParent);
  FIELD(Ref<SceneObject>, farDotsParent);  // on the rim, where the points' letters say more
  FIELD(Asset<Template>, playerDotPrefab);
  FIELD(Asset<Template>, outOfBoundsPrefab);

 protected:
  void Created() override {
    OverView::Created();
    playerDots.Use(playerDotPrefab, playerDotsParent->Object());
    farDots.Use(playerDotPrefab, *farDotsParent);
    zones.Use(outOfBoundsPrefab, mapImage->Object());
  }

  void Place(const HudView& view) override {
    MapScene* map = MapScene::Current();
    mapImage->Object().SetActive(map != nullptr);
    if (map) {
      PlacePicture(view, *map);
      PlaceZones(view, *map);
    }
    backing->SetActive(!map || !IsFilledByPicture());  // unseen, it would still cost its pixels
    localPlayerDot->rotation = TurnOf(view.Followed(), view);
    PlaceDots(view);
  }

 private:
  WidgetPool<Image> playerDots, farDots;
  WidgetPool<Panel> zones;

  // Zero when the robot faces the way the view does. With the view at 90 and the robot at 30, the
  // icon turns by 60.
  static float TurnOf(const Player& robot, const HudView& view) {
    return view.Heading() - HeadingOf(robot.Object().WorldRotation());
  }

  // Works in shares of the picture. A minimap 200 wide on a picture of 800 reaches 0.125 from the
  // pivot. A pivot at 0.5 keeps that inside, but one at 0.05 reaches to -0.075, so clipping
  // changes the rectangle and the backing is needed. The heading needs no thought, since this
  // square holds the round map however it is turned.
  bool IsFilledByPicture() const {
    const Panel& picture = mapImage->OwnPanel();
    const Rectangle middle{picture.pivot, picture.pivot};
    const Rectangle seen = middle.Grown(playerDotsParent->Extent().x / 2 / picture.size.x);
    return seen.Within({{0, 0}, {1, 1}}) == seen;
  }

  void PlacePicture(const HudView& view, MapScene& map) {
    mapImage->texture = map.PictureFromAbove();
    Panel& picture = mapImage->OwnPanel();
    picture.size = Vector2{1, 1} * (map.PictureCorners().Size().x * MinimapScale);
    // The pivot is the followed robot's place, so the picture turns about that robot and not about
    // the map's middle.
    picture.pivot = map.InPicture(view.FollowedPlace());
    picture.rotation = view.Heading();
  }

  void PlaceZones(const HudView& view, const MapScene& map) {
    size_t count = 0;
    if (Zones::Instance)
      for (const OutOfBounds& zone : Zones::Instance->outOfBoundsList) {
        // Zones that no side may enter are left out, and so is the followed robot's own base.
        if (zone.allowedTeam == NoTeam || zone.allowedTeam == view.Followed().team) continue;
        Panel& panel = zones.Show(count++);
        // Anchors are shares of the picture, which is the parent, so the zone moves, grows and
        // turns along with it.
        panel.anchorLow = map.InPicture(zone.bounds.low);
        panel.anchorHigh = map.InPicture(zone.bounds.high);
      }
    zones.HideFrom(count);
  }

  void PlaceDots(const HudView& view) {
    constexpr float RimShare = 0.9f;
    const float rim = playerDotsParent->Extent().x / 2 * RimShare;
    size_t count = 0, farCount = 0;
    for (const Player* robot : Players::All()) {
      // What is known depends on the local player's side, even while another robot is followed.
      const bool isKnown = robot->SameTeamAs(view.local) || robot->spotted;
      if (robot == &view.Followed() || !robot->IsOnMap() || !isKnown) continue;
      const Vector2 place = OnMinimap(robot->Object().Position(), view, *playerDotsParent);
      // Each pool has its own count, since its marks must be filled without gaps for HideFrom to
      // work. On a map 200 wide the rim is at 90, so a robot at 95 takes a far dot.
      Image& dot = Length(place) > rim ? farDots.Show(farCount++) : playerDots.Show(count++);
      dot.picture = MovementIcon(*robot);
      dot.color = ColorOf(*robot);
      dot.OwnPanel().position = place;
      dot.OwnPanel().rotation = TurnOf(*robot, view);
    }
    playerDots.HideFrom(count);
    farDots.HideFrom(farCount);
  }
};
COMPONENT(Minimap);
