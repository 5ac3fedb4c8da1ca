#include "match/place_looks.h"

#include <numbers>

#include "base/easing.h"
#include "core/colors.h"
#include "effects/particle_systems_manager.h"
#include "match/points/conquest_point.h"
#include "objects/component_entry.h"
#include "objects/layers.h"
#include "picture/ground.h"
#include "picture/visual.h"
#include "robot/player.h"

namespace {
constexpr float Tau = 2 * std::numbers::pi_v<float>;

Vector3 Heading(float share) {
  return About(Up, share * 360) * Forward;
}

Vector3 OnGround(Vector3 place) {
  if (const std::optional<GroundPoint> ground = Ground::At(place)) place.y = ground->height;
  return place;
}

// It reaches a little into the ground, which is not straight between the posts.
Asset<Mesh> Fence(const std::vector<Vector3>& posts, float height) {
  constexpr float Buried = 0.6f;
  const auto mesh = std::make_shared<Mesh>();
  const auto corner = [&](Vector3 post, float way, float up) {
    return Mesh::Corner{.position = post + Up * up, .texture = {way, up / height}};
  };
  float way = 0;
  for (size_t i = 1; i < posts.size(); i++) {
    const Vector3 from = posts[i - 1], to = posts[i];
    const float next = way + Length(OnPlane(to - from, Up));
    mesh->AddQuad(corner(from, way, -Buried), corner(from, way, height), corner(to, next, height),
                  corner(to, next, -Buried));
    way = next;
  }
  return mesh;
}

// Seen from its middle, which stands in the world at this place.
std::vector<Vector3> Circle(Vector3 middle, float radius, int sides) {
  std::vector<Vector3> posts;
  for (int i = 0; i <= sides; i++) {
    Vector3 post = Heading(static_cast<float>(i) / static_cast<float>(sides)) * radius;
    post.y = Clamp(OnGround(middle + post).y - middle.y, -radius / 2, radius / 2);
    posts.push_back(post);
  }
  return posts;
}

// The posts of each side of an area, seen as in Circle().
std::array<std::vector<Vector3>, 4> SidesOf(const Box& area, Vector3 middle) {
  constexpr float PostDistance = 3;
  const Vector3 low = area.low, high = area.high;
  const Vector3 corners[] = {{low.x, 0, low.z}, {low.x, 0, high.z}, {high.x, 0, high.z}, {high.x, 0, low.z}};
  std::array<std::vector<Vector3>, 4> sides;
  for (int side = 0; side < 4; side++) {
    const Vector3 from = corners[side], to = corners[(side + 1) % 4];
    const float steps = std::max(std::ceil(Distance(from, to) / PostDistance), 1.f);
    for (float step = 0; step <= steps; step++)
      sides[side].push_back(OnGround(Blend(from, to, step / steps)) - middle);
  }
  return sides;
}

std::vector<Vector3> EdgeOf(const ConquestPoint& point) {
  const Vector3 middle = point.Object().Position();
  if (!point.captureBounds) return Circle(middle, point.captureRadius, 64);
  std::vector<Vector3> posts;
  for (const std::vector<Vector3>& side : SidesOf(*point.captureBounds, middle))
    posts.insert(posts.end(), side.begin(), side.end());
  return posts;
}

float LengthOf(const std::vector<Vector3>& posts) {
  float length = 0;
  for (size_t i = 1; i < posts.size(); i++) length += Length(OnPlane(posts[i] - posts[i - 1], Up));
  return length;
}

// Finer than the usual one, whose flat faces would lie metres within the border.
Asset<Mesh> Sphere() {
  constexpr float Sides = 96, Rings = 32;
  const auto mesh = std::make_shared<Mesh>();
  const auto corner = [](float side, float ring) {
    const float angle = ring / Rings * Tau / 2;
    const Vector3 outward = Heading(side / Sides) * std::sin(angle) + Up * std::cos(angle);
    return Mesh::Corner{.position = outward / 2, .normal = outward, .texture = {side / Sides, ring / Rings}};
  };
  for (float ring = 0; ring < Rings; ring++)
    for (float side = 0; side < Sides; side++)
      mesh->AddQuad(corner(side, ring), corner(side, ring + 1), corner(side + 1, ring + 1),
                    corner(side + 1, ring));
  return mesh;
}

// On a layer that the map's picture from above leaves out.
MeshVisual& AddLight(SceneObject& parent, Asset<Mesh> mesh, const char* material, ShaderValues values = {}) {
  SceneObject& object = parent.AddChild(material);
  object.layer = Layers::Number("Effect");
  return object.Add<MeshVisual>([&](MeshVisual& visual) {
    visual.mesh = std::move(mesh);
    visual.material = Assets::Find<Material>(material);
    visual.values = std::move(values);
  });
}

}  // namespace

// Who has no side yet sees the first as their own, as the palette does.
Color ColourOfTeam(int team) {
  const int own = Player::LocalPlayer ? std::max(Player::LocalPlayer->team, HumanTeam) : HumanTeam;
  return team == own ? Colors::Current().teamColor : Colors::Current().enemyColor;
}

MeshVisual& AddBeam(SceneObject& parent) {
  constexpr float Radius = 1.5f, Height = 90, Clearing = 70;
  return AddLight(parent, Fence(Circle(parent.Position(), Radius, 10), Height), "Fence",
                  {{"clearing", Clearing}});
}

// Each side by itself, so that those behind the eye cost nothing.
std::vector<MeshVisual*> AddFences(const Box& area, float height, const ShaderValues& values,
                                   SceneObject& parent) {
  std::vector<MeshVisual*> fences;
  for (const std::vector<Vector3>& side : SidesOf(area, parent.Position()))
    fences.push_back(&AddLight(parent, Fence(side, height), "Fence", values));
  return fences;
}

// The ring fills as the point is taken; the beam, which is seen from afar, shows who holds it.
class ConquestPointLook : public Component {
  MEMBERS(ConquestPointLook);

 private:
  Ref<ConquestPoint> point;
  Ref<MeshVisual> ring, beam;
  float length = 0;  // of the ring

  void Created() override {
    constexpr float RingHeight = 3;
    point = Object().Find<ConquestPoint>();
    const std::vector<Vector3> edge = EdgeOf(*point);
    length = LengthOf(edge);
    ring = AddLight(Object(), Fence(edge, RingHeight), "Fence");
    beam = AddBeam(Object());
    ConquestPoint::ownerChanged.Subscribe(*this, [this](ConquestPoint& changed, int) {
      if (&changed == point && changed.OwnerTeam != NoTeam) ShowCapture();
    });
  }

  void LateUpdate() override {
    constexpr float Least = 1e-3f;
    constexpr Color Unheld{2, 2, 2, 0.6f};
    ring->values["color"] = point->UIColor();
    ring->values["unfilled"] = std::max(point->Progress() * length, Least);
    beam->values["color"] = point->OwnerTeam == NoTeam ? Unheld : ColourOfTeam(point->OwnerTeam);
  }

  void ShowCapture() {
    ParticleSystemsManager::Show(
        "CaptureDone", {Object().Position() + Up, Along(Up, Forward)},
        {.scale = point->captureRadius / 6, .mainTint = ColourOfTeam(point->OwnerTeam)});
  }
};

// Friend and foe change places when the player changes sides. One's own must not be in the way of the first
// view, nor hang before the lens as one leaves it; to others it is a wall.
class BaseFenceLook : public Component {
  MEMBERS(BaseFenceLook);
  int team = HumanTeam;

 private:
  void LateUpdate() override {
    constexpr float OwnClearing = 40;
    const bool isClosed = Player::LocalPlayer && Player::LocalPlayer->team == 1 - team;
    Color colour = ColourOfTeam(team);
    colour.a = isClosed ? 1 : 0.1f;
    ShaderValues& values = Object().Find<MeshVisual>()->values;
    values["color"] = colour;
    values["clearing"] = isClosed ? 0 : OwnClearing;
  }
};

COMPONENT(ConquestPointLook);
COMPONENT(BaseFenceLook);

void ShowConquestPoint(ConquestPoint& point) {
  if (ParticleSystemsManager::HasAudience()) point.Object().Add<ConquestPointLook>();
}

void ShowEdgeOf(const Box& area, int team, SceneObject& parent) {
  constexpr float Height = 6, Reach = 90;
  constexpr Color Warning{1.6f, 0.02f, 0.04f, 0.55f};
  if (!ParticleSystemsManager::HasAudience()) return;
  const ShaderValues values{{"color", Warning}, {"reach", Reach}, {"stripes", 1.f}};
  for (MeshVisual* fence : AddFences(area, Height, values, parent))
    if (team != NoTeam) fence->Object().Add<BaseFenceLook>().team = team;
}

void ShowBorder(SceneObject& border) {
  if (ParticleSystemsManager::HasAudience()) AddLight(border, Sphere(), "Dome");
}
