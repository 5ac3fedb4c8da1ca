// The tools that no command of the chat switches, in a window: ./play --developer
#include "authoring/ao_vertex_baker.h"
#include "core/singleton.h"
#include "device/debug_window.h"
#include "device/input.h"
#include "environment/map_scene.h"
#include "hud/chat/chat.h"
#include "menus/widgets/fonts.h"
#include "objects/component_entry.h"
#include "objects/game.h"
#include "objects/scene.h"
#include "picture/camera.h"
#include "picture/commands.h"
#include "picture/display.h"
#include "picture/ground.h"
#include "picture/terrain/ground_figures.h"
#include "pictures/camera_utils.h"

// Draw, handed to DebugWindow as a callback, builds the window anew each time it runs. Most of its
// controls change state that lives elsewhere, above all GroundFigures::current, while Update and
// LateUpdate work on those ground figures outside the window.
class DeveloperWindow : public Component {
  MEMBERS(DeveloperWindow);

 private:
  // Kept here because the sliders need values that last from one drawing to the next; Bake copies
  // them into the bakers.
  float falloff = 2, intensity = 1;

  void FirstFrame() override {
    DebugWindow::Show(*this, "Developer", [this] { Draw(); }, {20, 320});
  }

  void Update() override {
    // Counts on at every click, whether or not a single layer is being shown, and sets no upper
    // limit here.
    if (Input::WasPressed(Key::Mouse0)) GroundFigures::current.texIndex++;
  }

  // Squares over the tiles.
  void LateUpdate() override {
    // A tile's color is used as an index into this table, so it must lie between 0 and 3.
    constexpr Color Colors[] = {{.5f, 0, 0, .5f}, {0, .5f, 0, .5f}, {0, 0, .5f, .5f}, {.5f, .5f, .5f, .5f}};
    constexpr float Above = .4f, Share = .96f;
    for (const GroundFigures::Tile& tile : GroundFigures::current.tiles) {
      // The tile's position is flat: its y is the world's z. Where there is no ground, no square
      // is drawn.
      const std::optional<GroundPoint> point = Ground::At({tile.pos.x, 0, tile.pos.y});
      if (!point) continue;
      // The square is raised a little so that the ground does not cover it, tilted to the slope by
      // the normal, and made smaller so that neighbours stay apart: a tile of size 10 gets a
      // square of 9.6.
      const Placement place{{{tile.pos.x, point->height + Above, tile.pos.y}, Along(-point->normal, Forward)},
                            {tile.size * Share, tile.size * Share, 1}};
      Commands::DrawMesh(Assets::Find<Mesh>("Quad"), Assets::Find<Material>("Tint"), place,
                         {{"color", Colors[tile.color]}});
    }
  }

  void Draw() {
    DebugWindow::Heading("Pictures");
    if (DebugWindow::Button("Take screenshot")) TakeScreenshot();
    if (DebugWindow::Button("Save the map from above")) SaveMap();
    DebugWindow::Heading("Map");
    // A copy, because the toggle writes to what it is given. The real change is left to
    // ToggleHumanRefs, which would otherwise find the flag already flipped.
    bool showsReferences = Chat::refsOn;
    if (DebugWindow::Toggle("figures for scale", showsReferences)) Chat::ToggleHumanRefs();
    DrawGround();
    DebugWindow::Heading("Screens");
    if (DebugWindow::Button("Replace fonts"))
      for (FontReplacer* replacer : Scenes::AllOf<FontReplacer>()) replacer->replace = true;
    DebugWindow::Heading("Shade of the garage's robot");
    if (DebugWindow::Button("Prepare")) GarageBake::BakeAO();
    DebugWindow::SameLine();
    // The press is remembered until the sliders have been drawn, so that Bake uses the values they
    // hold after this pass.
    const bool isWanted = DebugWindow::Button("Execute");
    DebugWindow::Slider("falloff", falloff, 0, 5);
    DebugWindow::Slider("intensity", intensity, 0, 3);
    if (isWanted) Bake();
  }

  static void DrawGround() {
    // A reference, so the toggles below write straight into the shared figures.
    GroundFigures& ground = GroundFigures::current;
    DebugWindow::Toggle("tiles of the ground", ground.instantiate);
    DebugWindow::Label(NameOfTileBelowEye());
    DebugWindow::Toggle("no more than 60 new ones a second", ground.Simulate60FPS);
    DebugWindow::Toggle("squares of the ground follow the eye", ground.Iterate);
    DebugWindow::Toggle("one layer of the ground; a click shows the next", ground.showsOneLayer);
    if (DebugWindow::Button("Paint the ground anew"))
      for (Ground* one : Scenes::AllOf<Ground>()) one->Refresh();
  }

  static std::string NameOfTileBelowEye() {
    const Camera* camera = Camera::Main();
    if (!camera) return "";
    const Vector3 eye = camera->Object().Position();
    for (const GroundFigures::Tile& tile : GroundFigures::current.tiles)
      if (std::max(std::fabs(eye.x - tile.pos.x), std::fabs(eye.z - tile.pos.y)) <= tile.size / 2)
        return tile.name;
    return "";
  }

  static void TakeScreenshot() {
    const Vector2 size = Display::Size();
    if (Camera* camera = Camera::Main()) CameraUtils::TakeScreenshot(*camera, int(size.x), int(size.y));
  }

  static void SaveMap() {
    // Without a current map the button does nothing.
    if (MapScene* map = MapScene::Current())
      CameraUtils::SaveTextureToFile(*map->PictureFromAbove(), CameraUtils::screenshotFolder() + "/map.png");
  }

  void Bake() const {
    // Both values are in place before Execute is raised, so a baker that sees the flag finds the
    // new figures.
    for (AOVertexBaker* baker : GarageBake::Bakers()) {
      baker->AOFalloffDistance = falloff;
      baker->AOIntensity = intensity;
      baker->Execute = true;
    }
  }
};
COMPONENT(DeveloperWindow);

namespace {
void OpenDeveloperWindow() {
  if (Game::Options().Last("--developer")) Singleton<DeveloperWindow>();
}

const Trackable windowOpener;
const bool developerIsEntered = (Game::opened.Subscribe(windowOpener, OpenDeveloperWindow),
                                 StartOption::Enter({"--developer", "", "opens a window with tools"}));
}  // namespace
