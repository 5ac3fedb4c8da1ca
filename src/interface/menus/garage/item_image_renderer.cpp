/*
 * Photographs one hidden robot in different camos and keeps every picture for later requests.
 * PictureOf answers from its store or asks Stands to get the robot ready, and returns nothing
 * until it has settled, so callers repeat the request in later frames. Update puts the robot away
 * when nobody asks for a while. With randomizeSkins set, it also calls ShowAnother, which draws a
 * camo now and then and requests its picture in the same way.
 */
#include "menus/garage/item_image_renderer.h"

#include "assembly/player_customization.h"
#include "base/clock.h"
#include "base/random.h"
#include "catalogue/player_customizables.h"
#include "catalogue/saved_loadout.h"
#include "core/colors.h"
#include "core/screen_state.h"
#include "objects/component_entry.h"
#include "objects/template.h"
#include "picture/camera.h"
#include "picture/display.h"
#include "robot/player.h"
#include "robot/team_score.h"
#include "widgets/image.h"

COMPONENT(ItemImageRenderer);

void ItemImageRenderer::Created() {
  // A renderer that shows random skins for itself never becomes the shared one.
  if (!randomizeSkins) Instance = *this;
}

void ItemImageRenderer::Update() {
  constexpr double Patience = 1;
  if (randomizeSkins && Display::IsOpen()) ShowAnother();
  // Unscaled time keeps this working while the game's clock is slowed or stopped. Stands wakes the
  // robot at the next request and makes it settle again.
  if (player && Clock::Unscaled() - timeLastAsked > Patience) player->Object().SetActive(false);
}

void ItemImageRenderer::ShowAnother() {
  if (!picture->OwnPanel().IsShown() || ScreenState::Current().garageVisible) {
    // The garage has enough to draw as it opens. The next look at the menu begins with a new picture.
    shownOff = nullptr;
    // Minus infinity makes any interval count as over, so a camo is drawn at once when the menu is
    // seen again.
    timeLastRandomizedSkin = -INFINITY;
  } else if (Clock::Unscaled() - timeLastRandomizedSkin > timeBetweenSkinRandomization) {
    timeLastRandomizedSkin = Clock::Unscaled();
    std::vector<const PlayerCustomizable*> camos;
    for (const PlayerCustomizable* camo : PlayerCustomizables::All(CustomizationType::Camo))
      if (camo->enabledForUse && !camo->isNone()) camos.push_back(camo);
    if (!camos.empty()) shownOff = OneOf(camos);
  }
  if (!shownOff) return;
  // Until the picture is ready shownOff stays set and the request is repeated each frame, while
  // the old picture remains visible.
  if (const Asset<Texture> taken = PictureOf(*shownOff, HumanTeam)) {
    picture->texture = taken;
    shownOff = nullptr;
  }
}

Asset<Texture> ItemImageRenderer::PictureOf(const PlayerCustomizable& camo, int team) {
  // A camo made for one side only is shown on that side's robot, whatever team was asked for.
  const bool asAlien = camo.human != camo.alien ? camo.alien : team == AlienTeam;
  // Without a camo, the robot shows the player's own colour.
  const Color paint = camo.isNone() ? SavedLoadout::PaintForTeam(team) : Color();
  // The paint is part of the key because a robot without a camo looks different in each colour.
  // The lookup adds an empty entry, which is filled once the picture is taken.
  Asset<Texture>& kept = camosRendered[{&camo, asAlien, Colors::RGBToHex(paint)}];
  // Kept pictures return before Stands is called, so they neither wake the robot nor keep it
  // awake.
  if (kept || !Stands(asAlien)) return kept;
  player->paintOutsideRooms = paint;
  player->playerCustomization->SetCustomization(camo, 0);
  player->FinishAssembly();
  return kept = TakePicture();
}

bool ItemImageRenderer::Stands(bool asAlien) {
  constexpr float SettlingTime = 0.4f;
  timeLastAsked = Clock::Unscaled();
  // isAlien has to change before the robot is placed or refitted, since Parts() reads it. Whenever
  // the robot is placed, refitted or woken, the settling time starts over and the answer is no.
  const bool isOther = std::exchange(isAlien, asAlien) != asAlien;
  if (!player)
    PlaceRobot();
  else if (isOther)
    player->playerCustomization->Fit(Parts());
  else if (player->Object().IsActive())
    return Clock::Since(timeStood) > SettlingTime;
  player->Object().SetActive(true);
  timeStood = Clock::Now();
  return false;
}

void ItemImageRenderer::PlaceRobot() {
  const auto prepare = [&](SceneObject& robot) {
    robot.Find<Player>()->isCustomizationPlayer = true;
    robot.Find<PlayerCustomization>()->firstParts = Parts();
  };
  player = Assets::Find<Template>("Player")->PlaceUnder(Object(), prepare).Find<Player>();
  // The first picture of all and the first camo are too much for one frame. So this one nobody sees.
  constexpr float Moment = 0.3f;
  After(Moment, [this] { TakePicture(); });
}

Asset<Texture> ItemImageRenderer::TakePicture() const {
  // Each picture gets a texture of its own, or the next one would paint over those already kept.
  const std::shared_ptr<Texture> taken = Texture::Blank(width, height);
  taken->hasSmallerCopies = true;
  renderCamera->DrawTo(*taken);
  return taken;
}
