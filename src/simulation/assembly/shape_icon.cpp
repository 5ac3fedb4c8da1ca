/*
 * Renders a part's model into a small texture and keeps it by shape, paint and colour. PartIcon
 * picks the shape and paint for a part and hands them to ShapeIcon, which calls Draw only when its
 * store has no picture yet. Draw builds a studio in the active scene, fits a flat camera around
 * the model, takes one picture and discards the studio.
 */
#include "assembly/shape_icon.h"

#include "catalogue/movement.h"
#include "core/colors.h"
#include "objects/per_game.h"
#include "objects/scene.h"
#include "picture/camera.h"
#include "picture/visual.h"
#include "robot/team_score.h"

namespace {
struct Icons {
  std::map<std::string, Asset<Texture>> drawn;
};

constexpr const char* StudioLayer = "InactivePooled";  // nothing else on it is ever shown
constexpr float Margin = 1.1f, AboveDust = 1.5f, CameraDistance = 14, ShadowDistance = 30;

// Guns and wheels are known by their profile, all else by its face.
Rotation ViewOf(const std::string& shape) {
  return shape.starts_with("weapon_") || shape.ends_with("_wheel") ? Euler({14, -112, 0})
                                                                   : Euler({22, -138, 0});
}

// Four wheels with no hull between them are four dots.
std::string Emblem(const Movement& movement) {
  // Only untracked movement of the first kind is shown by a single wheel or pad; the others show
  // their whole shape.
  if (movement.tracks || !movement.ByKind(true, false, false, false)) return movement.objectPrefab;
  if (movement.TypeOfMovement == MovementType::BotWheels)
    return movement.objectPrefab;  // glass needs its cups
  return movement.objectPrefab + (movement.hover ? "_pad" : "_wheel");
}

Lighting StudioLight(Rotation view) {
  Lighting light;
  // Turned along with the view, so the light comes from the same side of the picture for both
  // viewing angles.
  light.towardsSun = view * Unit(Vector3{-0.5f, 0.6f, -0.65f});
  light.sunLight = {2.7f, 2.55f, 2.35f};
  light.lightFromAbove = {0.6f, 0.66f, 0.8f};
  light.lightFromBelow = {0.3f, 0.28f, 0.3f};
  light.haze = 0;
  return light;
}

Box SeenFrom(Rotation view, const Model& model) {
  // From afar these lose their aerials, which would leave them half of the picture.
  const bool hasAerials = model.name.starts_with("turret_") || model.name.starts_with("body_");
  Box seen;
  // The corners are turned into the camera's axes before they are boxed, so x and y of the box are
  // the width and height in the picture.
  for (const Vector3 corner : model.Skin(hasAerials ? FarDetail : NearDetail).corners)
    seen.Grow(Inverse(view) * corner);
  return seen;
}

Asset<Texture> Draw(const Model& model, const Coat& coat) {
  SceneObject& studio = Scenes::Active().Add("Icon studio");
  studio.layer = Layers::Number(StudioLayer);
  studio.Add<Figure>([&](Figure& figure) {
    figure.coat = coat;
    figure.darkensGround = false;
    figure.size = Vector3{1, 1, 1} * 2 * (AboveDust + Length(model.bounds.Size()));
  });
  SceneObject& shown = Visual::Place(model.name, studio).Object();
  shown.local.position = Up * AboveDust;

  const Rotation view = ViewOf(model.name);
  const Box seen = SeenFrom(view, model);
  SceneObject& eye = studio.AddChild("Camera");
  // The middle is in the camera's axes, so the step back is taken there, and then all of it is
  // turned into the studio's. This puts the shape in the centre of the picture.
  eye.local = {shown.local.position + view * (seen.Middle() - Forward * CameraDistance), view};
  Camera& camera = eye.Add<Camera>([&](Camera& made) {
    // Half the height that is seen, wide enough for either side: a shape 8 wide and 3 high needs 8
    // * 200 / 320 = 5, so 2.75 with the margin.
    made.flatSize = std::max(seen.Size().y, seen.Size().x * IconHeight / IconWidth) / 2 * Margin;
    made.farthest = 2 * CameraDistance;
    made.shadowDistance = ShadowDistance;
    made.layers = {StudioLayer};
    made.background = Color{0, 0, 0, 0};
    made.lighting = StudioLight(view);
  });
  const std::shared_ptr<Texture> icon = Texture::Blank(IconWidth, IconHeight);
  icon->hasSmallerCopies = true;
  camera.DrawTo(*icon);
  studio.Discard();
  return icon;
}
}  // namespace

Asset<Texture> ShapeIcon(const std::string& shape, const std::string& paint, Color color) {
  // A reference into the map, so assigning to it below fills the store. A shape without a model
  // leaves an empty entry, and is looked up again next time.
  Asset<Texture>& icon = PerGame<Icons>().drawn[Text(shape, " ", paint, " ", Colors::RGBToHex(color))];
  if (icon) return icon;
  Coat coat;
  coat.paint = paint;
  if (color != Color()) coat.color = color;
  if (const Asset<Model> model = Assets::Find<Model>(shape)) icon = Draw(*model, coat);
  return icon;
}

Asset<Texture> PartIcon(const PlayerCustomizable& part, int team, Color color) {
  // A part of just one side keeps that side's paint, even on the other team; the team decides only
  // where both flags are equal.
  const bool isAlien = part.human != part.alien ? part.alien : team == AlienTeam;
  const char* paint = isAlien ? "alien" : "earth";
  if (part.customizationType == CustomizationType::Movement)
    return ShapeIcon(Emblem(static_cast<const Movement&>(part)), paint, color);
  return ShapeIcon(part.objectPrefab, paint, color);
}
