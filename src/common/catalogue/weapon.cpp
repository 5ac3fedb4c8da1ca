/*
 * Turns a gun's recoil text or template into the points of recoilPattern, and scales its muzzle
 * velocity. BuildRecoilPattern passes each line of the text to RecoilPointIn and warns of what
 * can't be read. The template counts just where there is no text at all, so a text of bad lines
 * leaves the pattern empty.
 */
#include "catalogue/weapon.h"

#include "base/log.h"
#include "objects/template.h"
#include "tuning/global_config.h"

float Weapon::MuzzleVelocity() const {
  return muzzleVelocity * GlobalConfig::Current().muzzleVelocityMultiplier;
}

// As the recorder writes it: "3.5f,-1.25f", perhaps with a third number.
static std::optional<Vector3> RecoilPointIn(std::string_view line) {
  const std::vector<std::string> fields = Split(Replaced(line, "f", ""), ",");
  const auto number = [&](size_t place) {
    return place < fields.size() ? NumberIn<float>(Trimmed(fields[place])) : std::nullopt;
  };
  const std::optional<float> x = number(0), y = number(1);
  // The first two numbers are required; a missing or unreadable third becomes 0.
  if (!x || !y) return std::nullopt;
  return Vector3{*x, *y, number(2).value_or(0)};
}

void Weapon::BuildRecoilPattern() {
  constexpr float Huge = 30;
  // Makes a second call replace the points. A mark at x 2, y 5 becomes -5, 2, 0.
  recoilPattern.clear();
  if (recoilPatternString.empty() && !recoilPatternPrefab.empty())
    if (const Asset<Template> marks = Assets::Find<Template>(recoilPatternPrefab))
      for (const ObjectRecipe& mark : marks->recipe.children)
        recoilPattern.push_back({-mark.position.y, mark.position.x, 0});

  for (const std::string& line : Split(recoilPatternString, "\n")) {
    if (line.empty()) continue;
    const std::optional<Vector3> point = RecoilPointIn(line);
    if (!point) {
      Log::WarnOnce("recoil of ", name, ": skipped the line ", line);
      continue;
    }
    // Such a point is logged but still kept.
    if (std::abs(point->x) > Huge || std::abs(point->y) > Huge)
      Log::Error("Huge generation of recoil ", name, ": ", point->x, " ", point->y, " string: ", line);
    recoilPattern.push_back(*point);
  }
}
