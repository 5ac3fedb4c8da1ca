// Hoists a cloth on each thing of the Ground beside it
// that has an anchor for one, and lets it fly in the wind.
#include <cmath>

#include "base/clock.h"
#include "objects/component_entry.h"
#include "picture/display.h"
#include "picture/ground.h"
#include "picture/visual.h"

class Banners : public Component {
  MEMBERS(Banners);
  FIELD(Asset<Material>, material);
  FIELD(Color, color);
  FIELD(Color, markColor);
  FIELD(Vector2, size){3.6f, 2};  // along the wind, and down from the anchor
  FIELD(float, windYaw) = 115;

 private:
  static constexpr int Bones = 7;
  std::vector<Ref<MeshVisual>> cloths;

  float Link() const { return size.x / (Bones - 1); }

  void Created() override {
    const Ground* ground = Object().Find<Ground>();
    if (!Display::IsOpen() || !ground || !ground->map) return;
    const Asset<Mesh> mesh = Sewn();
    for (const MapThing& thing : ground->map->things)
      if (const Asset<Model> model = Assets::Find<Model>(thing.shape))
        if (const ModelAnchor* anchor = model->Anchor("cloth"))
          Hoist(mesh, thing.place * anchor->place.pose.position);
  }

  // Both shares go from 0 to 1. The columns bend more and more towards a swallow tail, and so make chevrons.
  Mesh::Corner CornerAt(float along, float down, Color dye) const {
    constexpr float Notch = .2f, Taper = .25f;
    const float fromMiddle = down - .5f, reach = along * (1 - Notch * (1 - 2 * std::abs(fromMiddle)));
    const float link = std::min(reach * (Bones - 1), Bones - 1.001f);
    const auto bone = std::uint8_t(link), weight = std::uint8_t((link - float(bone)) * 255);
    return {{0, -size.y * (.5f + fromMiddle * (1 - Taper * reach)), size.x * reach},
            Right,
            {along, down},
            dye,
            {std::uint8_t(255 - weight), weight},
            {bone, std::uint8_t(bone + 1)}};
  }

  Asset<Mesh> Sewn() const {
    constexpr int Columns = 12, Rows = 2;
    const auto mesh = std::make_shared<Mesh>();
    for (int column = 0; column < Columns; column++)
      for (int row = 0; row < Rows; row++) {
        const bool isMark = column == 7 || column == 9;
        const auto corner = [&](int x, int y) {
          return CornerAt(float(column + x) / Columns, float(row + y) / Rows, isMark ? markColor : color);
        };
        mesh->AddQuad(corner(0, 0), corner(1, 0), corner(1, 1), corner(0, 1));
      }
    for (int bone = 0; bone < Bones; bone++) mesh->restPoses.push_back({Forward * Link() * float(bone)});
    return mesh;
  }

  void Hoist(const Asset<Mesh>& mesh, Vector3 place) {
    SceneObject& object = Object().AddChild("Banner");
    object.MoveTo({place, About(Up, windYaw)});
    MeshVisual& cloth = object.Add<MeshVisual>();
    cloth.mesh = mesh;
    cloth.material = material;
    for (int bone = 0; bone < Bones; bone++) cloth.bones.push_back(object.AddChild("Bone"));
    cloths.push_back(cloth);
  }

  // Waves run from the pole to the tail and grow on their way; between two gusts the tail droops.
  void Wave(const MeshVisual& cloth, float time) const {
    constexpr float WaveSpeed = 7, WaveStep = 1.25f, Swing = 48, Twist = 16, Veer = 14, Droop = .3f;
    const float gust = .5f + .5f * std::sin(time * .7f) * std::sin(time * .23f);
    Vector3 place;
    for (int bone = 0; bone < Bones; bone++) {
      const float share = float(bone) / (Bones - 1), phase = time * WaveSpeed - float(bone) * WaveStep;
      const float yaw = Veer * std::sin(time * .4f) + Swing * (.3f + .7f * share) * std::sin(phase);
      const Rotation turn = Euler({0, yaw, Twist * share * std::cos(phase * .63f)});
      cloth.bones[bone]->local = {place, turn};
      place += (turn * Forward - Up * Droop * share * (1.3f - gust)) * Link();
    }
  }

  void LateUpdate() override {
    constexpr float SecondsApart = 2.6f;  // or they would all wave in step
    float time = Clock::Now();
    for (const MeshVisual* cloth : cloths) Wave(*cloth, time += SecondsApart);
  }
};

COMPONENT(Banners);
