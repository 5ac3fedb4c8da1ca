// Dirt that a blast throws at the lens, and the specks that a scope never gets rid of.
#include "base/clock.h"
#include "base/easing.h"
#include "base/random.h"
#include "camera/car_smooth_follow.h"
#include "hud/hud.h"
#include "hud/hud_look.h"
#include "objects/component_entry.h"
#include "objects/update_order.h"
#include "picture/texture.h"
#include "room/room_state.h"
#include "tuning/gamemodes.h"
#include "tuning/map_description.h"
#include "widgets/image.h"

namespace {
constexpr int Pixels = 192;

// Soft, since the lens can't focus on what sticks to it. Places and radii are shares of the picture.
void AddSpeck(std::vector<float>& cover, Vector2 middle, float radius, float opacity) {
  const Rectangle area = Rectangle{middle * Pixels, middle * Pixels}
                             .Grown(radius * Pixels + 1)
                             .Within({{1, 1}, {Pixels - 1, Pixels - 1}});
  for (int y = int(area.low.y); y < int(area.high.y); y++)
    for (int x = int(area.low.x); x < int(area.high.x); x++) {
      const float depth = ShareOf(Length(Vector2(x, y) - middle * Pixels), radius * Pixels + 1, 0);
      float& here = cover[size_t(y * Pixels + x)];
      here = Blend(here, 1.f, opacity * Gently(depth));
    }
}

// A streak that thins out as it flies, and breaks up into drops.
void AddStreak(std::vector<float>& cover, Vector2 from, Vector2 way, float width, Random& random) {
  constexpr float Step = 0.02f, BreaksAt = 0.6f;
  for (float along = 0; along < 1; along += along < BreaksAt ? Step : random.Real(0.04f, 0.2f)) {
    const float radius =
        width * (along < BreaksAt ? Blend(1.f, 0.2f, along / BreaksAt) : 0.4f) * random.Real(0.6f, 1.2f);
    AddSpeck(cover, from + way * along + random.InCircle() * (width * 0.3f), radius,
             along < BreaksAt ? 0.4f : 0.85f);
  }
}

// Thrown in from the lower left corner, and smeared out there.
std::vector<float> SplashCover() {
  constexpr int Clods = 40, Streaks = 16, Grains = 500;
  std::vector<float> cover(Pixels * Pixels);
  Random random;
  const auto thrown = [&](float nearest, float furthest) {
    const float angle = random.Real(4, 86) / DegreesPerRadian;
    return Vector2{std::cos(angle), std::sin(angle)} * random.Real(nearest, furthest);
  };
  AddSpeck(cover, {}, 0.9f, 0.55f);
  for (int i = 0; i < Clods; i++) AddSpeck(cover, thrown(0, 0.4f), random.Real(0.04f, 0.12f), 0.5f);
  for (int i = 0; i < Streaks; i++) {
    const Vector2 end = thrown(0.6f, 0.97f);
    AddStreak(cover, end * 0.25f, end * 0.75f, random.Real(0.02f, 0.055f), random);
  }
  for (int i = 0; i < Grains; i++)
    AddSpeck(cover, thrown(0.25f, random.Real(0.5f, 0.97f)), random.Real(0.002f, 0.011f),
             random.Real(0.3f, 0.9f));
  return cover;
}

// Dust that has settled all over, thinning out towards the rim.
std::vector<float> DustCover() {
  constexpr int Grains = 160;
  std::vector<float> cover(Pixels * Pixels);
  Random random;
  for (int i = 0; i < Grains; i++)
    AddSpeck(cover, Vector2{0.5f, 0.5f} + random.InCircle() * random.Real(0.25f, 0.45f),
             Blend(0.006f, 0.05f, std::pow(random.Real(), 4.f)), random.Real(0.4f, 0.9f));
  return cover;
}

Asset<Texture> AsTexture(const std::vector<float>& cover) {
  const auto texture = std::make_shared<Texture>();
  texture->width = texture->height = Pixels;
  texture->isPremultiplied = true;
  for (const float share : cover) texture->pixels.insert(texture->pixels.end(), 4, std::uint8_t(share * 255));
  return texture;
}
}  // namespace

// Makes each image below it a splash in the colour of the map's ground.
class Splashes : public Component {
  MEMBERS(Splashes);
  FIELD(bool, isThrown) = false;  // else it has settled

 private:
  Shown<std::string> mapName;

  void FirstFrame() override {
    const Asset<Texture> splash = AsTexture(isThrown ? SplashCover() : DustCover());
    for (Image* image : Object().AllBelow<Image>(Which::InactiveToo)) image->texture = splash;
  }

  // The HUD may be there before the room has told its map.
  void LateUpdate() override {
    if (!mapName.Changes(RoomState::Current().Map)) return;
    const MapDescription* map = Gamemodes::MapNamed(RoomState::Current().Map);
    for (Image* image : Object().AllBelow<Image>(Which::InactiveToo))
      image->color = map ? Tint(map->grungeOverlayColor) : Tint("ink");
  }
};
COMPONENT(Splashes);

class DirtScreen : public Component {
  MEMBERS(DirtScreen);
  static constexpr int order = UpdateOrder::HudSections;
  FIELD(Ref<PanelGroup>, fade);

 private:
  float timeClean = 0, length = 0, startAlpha = 0;

  float Alpha() const { return startAlpha * ShareOfMost(timeClean - Clock::Now(), length); }

  void Created() override { CarSmoothFollow::dirtThrown.Subscribe(*this, &DirtScreen::ShowDirtScreen); }

  void ShowDirtScreen(float seconds, float alpha) {
    if (alpha < Alpha()) return;
    if (Alpha() == 0)
      fade->OwnPanel().ForEachInner([](Panel& splash) {
        splash.size = {Chance().Real(420, 520), Chance().Real(320, 400)};
      });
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
