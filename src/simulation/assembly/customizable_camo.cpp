#include "assembly/customizable_camo.h"

#include "assembly/camo_renderer.h"
#include "assembly/part_object.h"
#include "assembly/player_customization.h"
#include "catalogue/body.h"
#include "catalogue/cosmetics.h"
#include "objects/component_entry.h"
#include "picture/visual.h"
#include "robot/player.h"

COMPONENT(CustomizableCamo);

// Objects of that name, and the anchors of that name in the robot's shapes.
static std::vector<SceneObject*> PlacesNamed(const std::string& name, SceneObject& robot) {
  std::vector<SceneObject*> places;
  const std::string wanted = Lower(name);
  robot.Walk(Which::InactiveToo, [&](SceneObject& object) {
    // The anchors appear below it, perhaps on pieces that have some of their own, and are visited next.
    if (Visual* visual = object.Find<Visual>()) visual->Node(name);
    if (object.name.size() == wanted.size() && Lower(object.name) == wanted) places.push_back(&object);
    return false;
  });
  return places;
}

void CustomizableCamo::Created() {
  CustomizedPart::Created();
  Player::teamChanged.Subscribe(*this, [this](Player& changed) {
    if (&changed == player) changed.BodyUpdated();
  });
}

void CustomizableCamo::ApplyCamo() {
  Paint();
  for (SceneObject* old : std::exchange(decorations, {}))
    if (old) old->Discard();

  const auto partOf = [&](CustomizationType kind) {
    return playerCustomization->Slot(kind)->playerCustomizable;
  };
  for (const auto* entries : {&static_cast<const Camo*>(playerCustomizable)->camoObjects,
                              &static_cast<const Trail*>(partOf(CustomizationType::Trail))->objects,
                              &static_cast<const Effect*>(partOf(CustomizationType::Effects))->objects})
    for (const CamoObject& entry : *entries) Decorate(entry);
}

void CustomizableCamo::Paint() {
  Coat& coat = player->figure->coat;
  coat.paint = player->LooksAlien() ? "alien" : "earth";
  // White tints nothing, and leaves the side's own colour.
  const Color color = player->PaintColor();
  coat.color = color == Color() ? std::nullopt : std::optional(color);
  coat.mirrorBlur = player->body->reflectionMipmapMultiplier;
  coat.mirrorLight = player->body->reflectionBrightnessMultiplier;
  coat.albedo = player->body->albedoMultiplier;
  WearCamo(coat, static_cast<const Camo&>(*playerCustomizable));
}

void CustomizableCamo::Decorate(const CamoObject& entry) {
  // The small wheels that aircraft land on hang below the places of others, and have soles of their own.
  if (player->IsAircraft() && entry.parentName.starts_with("wheel_")) return;
  std::vector<SceneObject*> places = PlacesNamed(entry.parentName, player->Object());
  if (entry.limit >= 0 && std::ssize(places) > entry.limit) places.resize(entry.limit);
  for (SceneObject* place : places) {
    SceneObject& object = PlacePartObject(entry.prefab, *place);
    object.localScale *= 1 + entry.multiplyBySizeFactor * Length(player->body->vehicleDimensions);
    object.SetActive(areObjectsVisible);
    decorations.push_back(object);
  }
}

void CustomizableCamo::SetObjectsVisible(bool visible) {
  if (std::exchange(areObjectsVisible, visible) == visible) return;
  for (SceneObject* object : decorations)
    if (object) object->SetActive(visible);
}
