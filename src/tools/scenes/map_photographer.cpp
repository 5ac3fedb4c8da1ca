// Takes the pictures of the maps for the loading screen and the menus: ./play --scene map-pictures
#include <filesystem>

#include "base/log.h"
#include "environment/play_mode_helper.h"
#include "objects/component_entry.h"
#include "objects/game.h"
#include "objects/routine.h"
#include "objects/scene.h"
#include "picture/camera.h"
#include "picture/display.h"
#include "picture/ground.h"
#include "picture/quality.h"

struct MapShot {
  MEMBERS(MapShot);
  FIELD(std::string, map);
  FIELD(std::string, name);  // of the picture, where it isn't the map's
  FIELD(Asset<Template>, robot);
  FIELD(Vector3, place);  // of the robot, above the ground
  FIELD(float, yaw) = 0;  // of the view
};

class MapPhotographer : public Component {
  MEMBERS(MapPhotographer);
  FIELD(std::string, folder);
  FIELD(Vector3, eye);  // from the robot, along the view
  FIELD(float, pitch) = 0;
  FIELD(float, robotYaw) = 0;  // away from the view
  FIELD(std::vector<MapShot>, shots);

 private:
  static constexpr int Width = 1600, Height = 900;

  void FirstFrame() override {
    Scenes::Keep(Object());
    if (!Display::IsOpen()) Display::OpenOffscreen();
    Quality::current = Quality::Of(QualityLevel::High);
    PlayModeHelper::isPlaying = false;
    TakeAll();
  }

  Routine TakeAll() {
    constexpr float GrowingTime = 3;  // until grass and pebbles have come round the eye
    for (const MapShot& shot : shots) {
      if (std::filesystem::exists(FileOf(shot))) {
        Log::Info("there already: ", FileOf(shot));
        continue;
      }
      Scenes::Load(shot.map, Instead);
      co_await NextFrame();
      Aim(shot);
      co_await Seconds(GrowingTime);
      shot.robot->Place({shot.place, About(Up, shot.yaw + robotYaw)});
      co_await Seconds(0.1f);
      co_await FrameEnd();
      Take(shot);
    }
    Game::Quit();
  }

  std::string FileOf(const MapShot& shot) const {
    return Text(folder, "/", shot.name.empty() ? shot.map : shot.name, ".jpg");
  }

  void Aim(const MapShot& shot) {
    const Vector3 robot = shot.place + Up * Ground::Current()->map->HeightAt(shot.place);
    Object().MoveTo({robot + About(Up, shot.yaw) * eye, Euler({pitch, shot.yaw, 0})});
  }

  void Take(const MapShot& shot) {
    Camera& camera = *Object().Find<Camera>();
    const std::shared_ptr<Texture> picture = Texture::Blank(Width, Height);
    camera.DrawTo(*picture);
    const std::string file = FileOf(shot);
    Snapshot::Of(*picture).Save(file) ? Log::Info("picture: ", file) : Log::Error("can't write ", file);
  }
};
COMPONENT(MapPhotographer);
