// Records where the shots of a magazine should land: ./play --scene spray-pattern. Each click on the board is
// the next shot; after the last one the log holds the text for the gun's recoilPatternString. What the gun
// has already shows in black, to be traced over.
#include "base/easing.h"
#include "base/log.h"
#include "catalogue/player_customizables.h"
#include "catalogue/weapon.h"
#include "core/debug_values.h"
#include "device/input.h"
#include "objects/component_entry.h"
#include "objects/scene.h"
#include "overlays/readings.h"
#include "physics/cast.h"
#include "picture/camera.h"
#include "picture/visual.h"
#include "widgets/label.h"

class SprayPatternMaker : public Component {
  MEMBERS(SprayPatternMaker);
  FIELD(WeaponType, weaponType) = WeaponType::MachineGun;
  FIELD(float, height) = 10;  // degrees over half the board's width
  FIELD(Ref<Label>, bulletText);
  FIELD(Ref<Label>, heightText);
  FIELD(Asset<Template>, bulletHole);
  FIELD(Asset<Template>, shotNumber);

 private:
  struct Mark {
    Ref<SceneObject> hole;
    Ref<Label> number;
  };
  std::vector<Mark> marks;
  std::vector<Vector3> positions;

  float Width() const { return Object().localScale.x; }
  const Weapon& Gun() const { return PlayerCustomizables::Get(weaponType); }

  // The start-up brings the guns as the backend wants them.
  void Created() override {
    DebugValues::Current().staysInStartup = true;
    Scenes::Load("Startup", Beside);
  }

  void FirstFrame() override {
    constexpr Color Black{0, 0, 0, 1}, Grey{0.5f, 0.5f, 0.5f, 1};
    heightText->text = Text(static_cast<int>(height), "°");
    const float unitsPerDegree = Width() / height / 2;
    const std::vector<Vector3>& pattern = Gun().recoilPattern;
    for (int shot = 0; shot < std::min<int>(Gun().shotsPerCharge, std::ssize(pattern)); shot++)
      PlaceMark(Object().Position() + Vector3{pattern[shot].y, -pattern[shot].x, 0} * unitsPerDegree, shot,
                Black, Grey);
  }

  void PlaceMark(Vector3 place, int number, Color color, Color numberColor) {
    SceneObject& hole = bulletHole->Place({place});
    hole.Find<MeshVisual>()->values["color"] = color;
    Label& label = *shotNumber->PlaceUnder(*bulletText->Object().Parent()).Find<Label>();
    label.text = Text(number);
    label.color = numberColor;
    marks.push_back({hole, label});
  }

  void Update() override {
    constexpr Color Red{0.8f, 0.05f, 0.02f, 1}, White;
    const Camera* camera = Camera::Main();
    const int shots = Gun().shotsPerCharge;
    if (camera && Input::WasPressed(Key::Mouse0) && std::ssize(positions) < shots)
      if (const auto hit = CastRay(camera->Through(Input::Mouse()), NoLimit)) {
        positions.push_back(hit->point);
        PlaceMark(hit->point, static_cast<int>(positions.size()), Red, White);
        if (std::ssize(positions) == shots) Log::Info(Pattern());
      }
    bulletText->text = Text("BULLET: ", positions.size(), "/", shots);
    if (camera)
      for (const auto& [hole, number] : marks)
        number->OwnPanel().PlaceAtPixel(AsPixel(camera->ToScreen(hole->Position())));
  }

  static Vector2 AsPixel(Vector3 onScreen) { return {onScreen.x, onScreen.y}; }

  std::string Pattern() const {
    std::string text;
    for (const Vector3 place : positions)
      text += Text(Reading(-2 * height * place.y / Width()), "f,", Reading(2 * height * place.x / Width()),
                   "f\n");
    return text;
  }
};
COMPONENT(SprayPatternMaker);
