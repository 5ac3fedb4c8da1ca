/*
 * Makes the landscape of the Ground available to the rules and draws it from above for the HUD.
 * Created takes up the map, then builds the paths within its limits; spawns, drop places and
 * pictures are worked out from it on request. The picture is drawn with a temporary camera and
 * kept, and the blurred one is made from it.
 */
#include "environment/map_scene.h"

#include "base/log.h"
#include "base/random.h"
#include "environment/map_grading.h"
#include "objects/component_entry.h"
#include "objects/scene.h"
#include "physics/paths.h"
#include "picture/camera.h"
#include "picture/commands.h"
#include "picture/display.h"
#include "picture/ground.h"
#include "tuning/game_settings.h"
#include "tuning/game_ui_settings.h"
#include "tuning/map_settings.h"

COMPONENT(MinimapObject);
COMPONENT(MapScene);

constexpr float Deepest = -100, Highest = 400;  // beyond all that stands on any map
static Ref<MapScene> current;

MapScene* MapScene::Current() {
  return current;
}

// Places and Limits read through the map pointer, so it must be set before BuildPaths and
// PlaceOverview. Without a Ground that has a map, neither runs and Current is left as it was.
void MapScene::Created() {
  const Ground* ground = Object().Find<Ground>();
  if (!ground || !ground->map) return Log::Error(Object().name, " has no ground to play on");
  map = ground->map;
  current = *this;
  BuildPaths();
  PlaceOverview();
}

const MapPlaces& MapScene::Places() const {
  return map->places;
}

std::vector<Pose> MapScene::TeamSpawns(int team, int group) const {
  std::vector<Pose> poses;
  for (const MapPlaces::Spawn& spawn : Places().spawns)
    if (spawn.team == team && spawn.group == group) poses.push_back({spawn.place, About(Up, spawn.yaw)});
  return poses;
}

std::vector<Pose> MapScene::FreeSpawns() const {
  std::vector<Pose> poses;
  // The vector from the place to the origin, laid flat, gives the direction to face, so a spawn on
  // a hill doesn't look down.
  for (const Vector3 place : Places().freeSpawns) poses.push_back({place, Along(OnPlane(-place, Up))});
  return poses;
}

Box MapScene::Limits() const {
  const Vector2 half = Places().playable;
  return {{-half.x, Deepest, -half.y}, {half.x, Places().ceiling.value_or(Highest), half.y}};
}

// Makes one random try and returns nothing if the place is unfit, so the caller must be ready to
// ask again. The map needs a border and at least one spawn. The border's start is a width: with
// 400 and a share of 0.5, the place lies within 100 of the middle.
std::optional<Vector3> MapScene::DropPlace(float share) const {
  const MapPlaces::Border& border = *Places().border;
  const Vector2 way = Chance().InCircle() * (share * border.start / 2);
  Vector3 place = border.middle + Vector3{way.x, 0, way.y};
  place.y = map->HeightAt(place);
  const std::optional<Vector3> edge = Paths::NearestEdge(place);
  // The nearest path may lie on a roof or a rock that nobody can leave; a way to the first spawn
  // rules that out.
  if (!edge || !Paths::Find(*edge, Places().spawns.front().place).arrives) return std::nullopt;
  // Who comes for a part at full speed would slide on over the brink.
  constexpr float RoomToStop = 8;
  for (const Vector3 side : {Forward, -Forward, Right, -Right})
    if (!IsSafe(Places(), *edge + side * RoomToStop)) return std::nullopt;
  // Where the way to the middle leads out and round, the border would be first.
  const auto isWithin = [&](Vector3 corner) {
    return Distance(corner, border.middle) < share * border.start / 2;
  };
  // The way is tested by its corners. As the circle has no dents, straight pieces between corners
  // inside it stay inside too.
  return std::ranges::all_of(Paths::Find(*edge, border.middle).corners, isWithin) ? edge : std::nullopt;
}

// Sizes are full widths, and the y of the flat size runs along z: an area 10 wide reaches 5 to
// each side of its middle, edges included.
bool IsOver(const MapPlaces::Area& area, Vector3 place) {
  return std::fabs(place.x - area.middle.x) <= area.size.x / 2 &&
         std::fabs(place.z - area.middle.z) <= area.size.y / 2;
}

bool IsSafe(const MapPlaces& places, Vector3 place) {
  const auto kills = [&](const MapPlaces::Deadly& zone) {
    return place.y <= zone.top && IsOver(zone.area, place);
  };
  // A zone closed to one team, or open in some modes, still counts as safe here, since this test
  // knows neither the team nor the mode.
  const auto forbids = [&](const MapPlaces::Closed& zone) {
    return zone.team == MapPlaces::Everybody && zone.exceptModes.empty() && IsOver(zone.area, place);
  };
  return std::ranges::none_of(places.deadly, kills) && std::ranges::none_of(places.closed, forbids);
}

// Robots are dropped on the paths and bots follow them, so there may be none where one dies for being there.
void MapScene::BuildPaths() const {
  constexpr float SteepestClimb = 35;  // what the maps are laid out for
  const Scene& scene = *Object().InScene();
  const Box limits = Limits();
  const auto allows = [&](Vector3 place) { return limits.Holds(place) && IsSafe(Places(), place); };
  // Paths are built only if none can be taken up for this scene.
  if (!Paths::TakeUp(scene))
    Paths::Build(scene, {.steepest = SteepestClimb, .within = limits, .allows = allows});
}

void MapScene::PlaceOverview() const {
  constexpr float Height = 32;
  if (!overview || Places().spawns.empty()) return;
  const Vector3 eye = Places().spawns.front().place + Up * Height;
  overview->MoveTo({eye, Along(Up * map->HeightAt({}) - eye)});
}

Box MapScene::PictureCorners() const {
  // The longer side sets both, so the picture is square and one scale serves both directions. On a
  // narrow map it shows ground beyond the limits.
  const float half = std::max(Places().playable.x, Places().playable.y);
  return {{-half, 0, -half}, {half, 0, half}};
}

Vector2 MapScene::InPicture(Vector3 place) const {
  const Box corners = PictureCorners();
  // With a half of 100, an x of 50 gives (50 + 100) / 200 = 0.75. Places outside the square give
  // shares below 0 or above 1.
  const Vector3 share = (place - corners.low) / corners.Size().x;
  return {share.x, share.z};
}

// Marks must be read on the picture, so a part of the sun's light comes from the whole sky instead.
static void SoftenShadows(Lighting& light) {
  constexpr float Scattered = .3f;
  for (float Color::*channel : {&Color::r, &Color::g, &Color::b}) {
    // The sky's share must be taken before the next line dims the sun. With the sun overhead, a
    // channel of 2 gives 0.6 to the sky and keeps 1.4.
    light.lightFromAbove.*channel += light.sunLight.*channel * Scattered * light.towardsSun.y;
    light.sunLight.*channel *= 1 - Scattered;
  }
}

// By night, too, one wants to see where the roads go.
static float ExposureFor(const Lighting& light) {
  constexpr float LeastSunshine = 2;
  const Color sun = light.sunLight;
  // An average sunlight of 0.5 gets an exposure of 4; from 2 upwards it stays at 1, so a bright
  // map is not darkened.
  return std::max(LeastSunshine / ((sun.r + sun.g + sun.b) / 3), 1.f);
}

static std::vector<SceneObject*> HideFromPicture(const Scene& scene) {
  std::vector<SceneObject*> hidden;
  // Objects are gathered first and switched off afterwards, so the search doesn't change what it
  // walks through. Those already inactive are left out, or restoring the list would switch them
  // on.
  for (const auto& root : scene.Roots())
    for (MinimapObject* one : root->AllBelow<MinimapObject>())
      if (one->HideInMinimap && one->Object().IsActive()) hidden.push_back(&one->Object());
  for (SceneObject* object : hidden) object->SetActive(false);
  return hidden;
}

std::shared_ptr<const Texture> MapScene::PictureFromAbove() {
  constexpr int Pixels = 1024;
  constexpr float Faded = 0.5f;  // or red ground would swallow the marks of one side
  if (!picture) picture = Texture::Blank(Pixels, Pixels);
  picture->hasSmallerCopies = true;
  // The flag is set only when a display is open, as the test before it ends the condition
  // otherwise. A later call can then draw into the same texture, and whoever holds it sees the
  // result.
  if (!Display::IsOpen() || std::exchange(isPictureDrawn, true)) return picture;

  SceneObject& eye = Object().AddChild("From above");
  eye.MoveTo({Up * Highest, Along(-Up, Forward)});
  Camera& camera = eye.Add<Camera>();
  camera.SetEnabled(false);
  camera.flatSize = PictureCorners().high.x;
  camera.farthest = Highest - Deepest;
  camera.layers = {"Default"};
  camera.shadowDistance = 0;
  // The camera gets its own copy of the light, so the changes below stay out of the game's view.
  Lighting& light = camera.lighting.emplace(camera.Light());
  light.haze = 0;
  // From right above, or each slope would look like a shadow.
  light.towardsSun = Up;
  // The exposure is measured before the sun is softened and scaled, or those steps would be
  // counted as darkness and evened out.
  light.exposure *= ExposureFor(light);
  SoftenShadows(light);
  for (float Color::*channel : {&Color::r, &Color::g, &Color::b})
    light.sunLight.*channel *= GameSettings::UI().minimapRenderSunlightMult;
  camera.grading.bloom = camera.grading.darkCorners = 0;
  // GradeAs assigns exposure and saturation, so the factors for the minimap have to follow it.
  GradeAs(GameSettings::Maps().MapInfoBySceneName(Object().InScene()->name), camera.grading);
  camera.grading.exposure *= GameSettings::UI().minimapRenderMapScreenBrightness;
  camera.grading.saturation *= Faded;
  const std::vector<SceneObject*> hidden = HideFromPicture(*Object().InScene());
  camera.DrawTo(*picture);
  for (SceneObject* object : hidden) object->SetActive(true);
  eye.Discard();
  return picture;
}

std::shared_ptr<const Texture> MapScene::BlurredFromAbove() {
  constexpr int Pixels = 256;
  constexpr float Radius = 10;
  if (blurred) return blurred;
  blurred = Texture::Blank(Pixels, Pixels);
  Commands::Blur(*PictureFromAbove(), *blurred, Radius);
  return blurred;
}
