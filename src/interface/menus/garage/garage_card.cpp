#include "menus/garage/garage_card.h"

#include <set>

#include "assembly/shape_icon.h"
#include "base/clock.h"
#include "catalogue/cosmetics.h"
#include "catalogue/weapon.h"
#include "menus/garage/customize_screen.h"
#include "menus/garage/item_image_renderer.h"
#include "menus/widgets/screen_helpers.h"
#include "objects/component_entry.h"
#include "objects/per_game.h"
#include "picture/display.h"

COMPONENT(GarageCard);

namespace {
// Without a graphics card a picture takes as long as a frame, so each frame draws one at most.
struct Pictures {
  std::set<std::string> drawn;
  std::int64_t frameOfLast = -1;
};

// Parts that are no more than a colour share one icon, and are told apart by its tint.
Color TintOf(const PlayerCustomizable& part) {
  const auto firstOf = [&](const std::vector<Color>& colors) {
    return colors.empty() ? part.iconColor : colors[0];
  };
  if (part.isNone()) return part.iconColor;
  switch (part.customizationType) {
    case CustomizationType::Thruster:
      return static_cast<const Thruster&>(part).thrusterColor.At(0.4f);
    case CustomizationType::TracerColor:
      return firstOf(static_cast<const TracerColor&>(part).tracerColors);
    case CustomizationType::Dust:
      return firstOf(static_cast<const DustColor&>(part).dustColor);
    default:
      return part.iconColor;
  }
}
}  // namespace

GarageCard& GarageCard::Add(const Template& layout, SceneObject& list, std::string name,
                            std::function<void()> press) {
  GarageCard& card = AddRow<GarageCard>(layout, list);
  card.Object().name = std::move(name);
  card.Object().Find<Button>()->pressed.Subscribe(card, [press = std::move(press)] {
    // An answer or another press may have left the card's page in this very frame.
    if (!CustomizeScreen::Instance->IsStale()) press();
  });
  return card;
}

void GarageCard::ShowFlatIcon(const PlayerCustomizable& part) {
  const bool isGun = part.customizationType == CustomizationType::Weapon;
  const std::string& picture = isGun ? static_cast<const Weapon&>(part).sprite : part.icon;
  icon->picture = picture.empty() ? "minus" : picture;
  icon->color = TintOf(part);
  icon->color.alpha = 1;
}

void GarageCard::ShowPicture(const PlayerCustomizable& part, int team, Color paint) {
  ShowFlatIcon(part);
  if (edge) edge->playerCustomizable = &part;
  Await(Text(part.FullIdentifier(), " ", team), [&part, team, paint]() -> std::optional<Asset<Texture>> {
    if (part.customizationType != CustomizationType::Camo) return PartIcon(part, team, paint);
    const Asset<Texture> picture = ItemImageRenderer::Instance->PictureOf(part, team);
    return picture ? std::optional(picture) : std::nullopt;
  });
}

void GarageCard::ShowShape(const std::string& shape) {
  Await(shape, [shape] { return ShapeIcon(shape); });
}

void GarageCard::Await(std::string name, Draw draw) {
  if (!Display::IsOpen()) return;
  awaitedName = std::move(name);
  awaited = std::move(draw);
  if (PerGame<Pictures>().drawn.contains(awaitedName)) TakePicture();
}

void GarageCard::Update() {
  if (!awaited) return;
  const Panel& panel = icon->OwnPanel();
  const auto shows = [&](float share) { return panel.Holds(panel.OnScreen().At({share, share})); };
  if (!panel.IsShown() || !(shows(0.05f) || shows(0.95f))) return;
  if (std::exchange(PerGame<Pictures>().frameOfLast, Clock::FrameNumber()) != Clock::FrameNumber())
    TakePicture();
}

void GarageCard::TakePicture() {
  const std::optional<Asset<Texture>> picture = awaited();
  if (!picture) return;
  awaited = nullptr;
  PerGame<Pictures>().drawn.insert(awaitedName);
  icon->texture = *picture;
  if (!icon->texture) return;
  icon->color = Tint();
  icon->OwnPanel().scale = {1, 1};  // layouts shrink the flat icon, which has no margin of its own
}

void GarageCard::Mark(bool isSaved, bool isLocked) {
  savedIcon->SetActive(isSaved && !isLocked);
  lockedIcon->SetActive(isLocked);
  nameText->color = isLocked ? "second" : "text";
  icon->Object().Find<PanelGroup>()->alpha = isLocked ? 0.55f : 1;
}

void GarageCard::WrongClass() {
  edge->WrongClass();
}

void GarageCard::SetChosen(bool isChosen) {
  Object().Find<Button>()->isOn = isChosen;
  if (edge) edge->SetActive(isChosen);
}
