// Dirt that a blast throws at the lens, and the specks that a scope never gets rid of.
#include "base/clock.h"
#include "base/easing.h"
#include "base/random.h"
#include "camera_input/car_smooth_follow.h"
#include "hud/hud.h"
#include "hud/hud_look.h"
#include "match/room_state.h"
#include "objects/component_entry.h"
#include "picture/texture.h"
#include "tuning/gamemodes.h"
#include "tuning/map_description.h"
#include "widgets/image.h"

namespace {
constexpr int Pixels = 128;

// Soft, since the lens can't focus on what sticks to it.
void AddSpeck(Texture& splash, Vector2 middle, float radius, float opacity) {
  for (int y = int(middle.y - radius); y <= int(middle.y + radius); y++)
    for (int x = int(middle.x - radius); x <= int(middle.x + radius); x++) {
      const float cover =
          opacity * ShareOf(Length(Vector2{float(x), float(y)} - middle), radius, radius * 0.35f);
      std::uint8_t& alpha = splash.pixels[size_t(y * Pixels + x) * 4 + 3];
      alpha = std::uint8_t(Blend(float(alpha), 255.f, cover));
    }
}

Asset<Texture> MakeSplash() {
  constexpr int Specks = 110;
  constexpr float Half = Pixels / 2.f, Largest = 10, Smallest = 1.4f;
  const auto splash = std::make_shared<Texture>();
  splash->width = splash->height = Pixels;
  for (int i = 0; i < Pixels * Pixels; i++) splash->pixels.insert(splash->pixels.end(), {255, 255, 255, 0});
  Random random;
  for (int i = 0; i < Specks; i++) {
    const Vector2 way = random.InCircle() * random.Real(0.5f, 1);
    const float radius = Blend(Smallest, Largest, std::pow(random.Real() * (1 - Length(way)), 1.5f));
    AddSpeck(*splash, Vector2{Half, Half} + way * (Half - Largest / 2), radius, random.Real(0.4f, 0.9f));
  }
  return splash;
}
}  // namespace

// Makes each image below it a splash in the colour of the map's ground.
class Splashes : public Component {
  MEMBERS(Splashes);

 private:
  void FirstFrame() override {
    const MapDescription* map = Gamemodes::MapNamed(RoomState::Current().Map);
    const Asset<Texture> splash = MakeSplash();
    for (Image* image : Object().AllBelow<Image>(Which::InactiveToo)) {
      image->texture = splash;
      image->color = map ? Tint(map->grungeOverlayColor) : Tint("ink");
    }
  }
};
COMPONENT(Splashes);

class DirtScreen : public Component {
  MEMBERS(DirtScreen);
  static constexpr int order = HUD::SectionOrder;
  FIELD(Ref<PanelGroup>, fade);

 private:
  float timeClean = 0, length = 0, startAlpha = 0;

  float Alpha() const { return startAlpha * ShareOfMost(timeClean - Clock::Now(), length); }

  void Created() override { CarSmoothFollow::dirtThrown.Tell(*this, &DirtScreen::ShowDirtScreen); }

  void ShowDirtScreen(float seconds, float alpha) {
    if (alpha < Alpha()) return;
    if (Alpha() == 0)
      fade->OwnPanel().ForEachInner([](Panel& splash) { splash.rotation = Chance().Real(0, 360); });
    timeClean = Clock::Now() + seconds;
    length = seconds;
    startAlpha = alpha;
  }

  void LateUpdate() override {
    fade->alpha = Alpha();
    fade->Object().SetActive(fade->alpha > 0);
  }
};
COMPONENT(DirtScreen);
