/*
 * Holds the game's palette and converts colours and pictures. Current() works out friend and foe
 * at most once a frame, on the first request, while SetLocalTeam does so at once. Both use the
 * same Palette object, so a reference obtained earlier shows the new colours. The remaining
 * functions work on what they are given, apart from OfSide, which asks the tuning.
 */
#include "core/colors.h"

#include "base/clock.h"
#include "base/content.h"
#include "base/easing.h"
#include "base/screen_color.h"
#include "objects/per_game.h"
#include "objects/scene.h"
#include "picture/texture.h"
#include "tuning/game_graphics_settings.h"
#include "tuning/game_settings.h"
#include "tuning/map_settings.h"

namespace {
const std::string ColorsFile = "tuning/Colors";
const bool colorsAreKnown = ContentKind::Enter<Colors>(ColorsFile);

Color ColorOfSide(bool isAlien) {
  const GameGraphicsSettings& graphics = GameSettings::Graphics();
  const std::vector<Color>& colors = isAlien ? graphics.alienHangarColors : graphics.humanHangarColors;
  return colors.empty() ? Color() : colors.front();
}

struct Palette : Colors {
  int localTeam = 0;
  // Starts at -1 so that the first request doesn't pass for one already served.
  std::int64_t frame = -1;  // in which it was refreshed

  Palette() {
    Content::Read(ColorsFile, static_cast<Colors&>(*this));
    for (const TextureSettings& settings : textureSettings)
      if (settings.texture) settings.texture->mipmapBias = settings.mipmapBias;
  }

  void Refresh() {
    frame = Clock::FrameNumber();
    // The map's own colours go first, then those by race, then the tuning's fixed pair. By race,
    // team 0 gets the human colour as its own and the alien one as the enemy's; any other team
    // gets the reverse.
    const MapInfo& map = GameSettings::Maps().MapInfoBySceneName(Scenes::Active().name);
    const GameGraphicsSettings& graphics = GameSettings::Graphics();
    if (map.useCustomColors)
      Use(map.teamColor, map.enemyColor);
    else if (graphics.teamColorConstantForRace)
      Use(ColorOfSide(localTeam != 0), ColorOfSide(localTeam == 0));
    else
      Use(graphics.teamColor, graphics.enemyColor);
  }

  void Use(Color team, Color enemy) {
    teamColor = team;
    enemyColor = enemy;
  }
};

std::string HexOf(float channel) {
  constexpr std::string_view Digits = "0123456789ABCDEF";
  // A channel that isn't a number fails the comparison and becomes 0 instead of reaching the cast.
  // 0.2 gives 51, written "33".
  const int byte = channel > 0 ? static_cast<int>(Round(Clamp01(channel) * 255)) : 0;
  return {Digits[byte / 16], Digits[byte % 16]};
}
}  // namespace

const Colors& Colors::Current() {
  Palette& palette = PerGame<Palette>();
  if (palette.frame != Clock::FrameNumber()) palette.Refresh();
  return palette;
}

void Colors::SetLocalTeam(int team) {
  PerGame<Palette>().localTeam = team;
  PerGame<Palette>().Refresh();
}

Color Colors::OfSide(int team) {
  return ColorOfSide(team == 1);
}

std::string Colors::RGBToHex(Color color, bool useAlpha) {
  // Alpha skips SeenOf, as it is a share of cover and not a brightness.
  return HexOf(SeenOf(color.r)) + HexOf(SeenOf(color.g)) + HexOf(SeenOf(color.b)) +
         (useAlpha ? HexOf(color.a) : "");
}

Color Colors::HexToRGB(std::string_view hex) {
  if (hex.starts_with('#')) hex.remove_prefix(1);
  const bool isShortForm = hex.size() == 3 || hex.size() == 4;
  std::string text = "#";
  // The short form doubles each digit: "f80" becomes "#ff8800". Four digits include alpha.
  for (const char digit : hex) text.append(isShortForm ? 2 : 1, digit);
  return FromHex(text.c_str());
}

void Colors::MakeGrayscale(Texture& texture) {
  // Four bytes a pixel; the fourth, alpha, stays as it is.
  for (size_t i = 0; i + 3 < texture.pixels.size(); i += 4) {
    std::uint8_t* pixel = &texture.pixels[i];
    // The weights add up to 1, so white stays 255; pure red becomes 76.
    const float grey = 0.299f * pixel[0] + 0.587f * pixel[1] + 0.114f * pixel[2];
    pixel[0] = pixel[1] = pixel[2] = static_cast<std::uint8_t>(Round(grey));
  }
  texture.Changed();
}

void Colors::BlendColors(const Texture& bottom, Texture& top, float blendValue) {
  // Compares bytes by place, so the pictures line up just when width and format agree. What the
  // upper one has beyond this stays unchanged.
  const size_t shared = std::min(bottom.pixels.size(), top.pixels.size());
  for (size_t i = 0; i < shared; i++)
    top.pixels[i] =
        static_cast<std::uint8_t>(Round(Blend(bottom.pixels[i], top.pixels[i], Clamp01(blendValue))));
  top.Changed();
}
