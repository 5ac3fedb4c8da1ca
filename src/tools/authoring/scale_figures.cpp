// Figures as tall as a person, ahead of the places where robots come in: they show how large a map looks. The
// switch for them is in the window of --developer.
#include "environment/map_scene.h"
#include "match/match_state.h"
#include "objects/component_entry.h"
#include "picture/ground.h"
#include "picture/visual.h"
#include "robot/team_score.h"

class ScaleFigures : public Component {
  MEMBERS(ScaleFigures);
  FIELD(float, tallness) = 1.8f;
  FIELD(Color, color){1, 0.35f, 0.05f, 1};

 private:
  void Enabled() override {
    constexpr Vector3 InView{3, 0, 12};
    const MapScene* map = MapScene::Current();
    if (!map || !Object().Children().empty()) return;
    for (const int team : {HumanTeam, AlienTeam})
      for (const Pose& place : map->TeamSpawns(team)) Place(place * InView);
  }

  void Place(Vector3 foot) {
    if (const auto ground = Ground::At(foot)) foot.y = ground->height;
    SceneObject& figure = Object().AddChild("Figure");
    figure.MoveTo(foot + Up * tallness / 2);
    figure.localScale = Vector3{0.5f, 1, 0.5f} * (tallness / 2);
    figure.Add<MeshVisual>([&](MeshVisual& visual) {
      visual.mesh = Assets::Find<Mesh>("Capsule");
      visual.material = Assets::Find<Material>("Matte");
      visual.values["color"] = color;
    });
  }
};
COMPONENT(ScaleFigures);
