// The look that all screens share, from content/theme.json: colours, fonts, text styles and motions by name.
#pragma once
#include "widgets/geometry.h"

// A colour of the interface. One that is named follows the theme, as "accent" follows the player's side.
class Tint {
 public:
  Tint() = default;
  Tint(Color light);
  Tint(const char* written) : Tint(Parse(written).value_or(Tint())) {}
  // "ink", "#ff8800" or "#ff880080", and after a blank its alpha: "ink 0.85".
  static std::optional<Tint> Parse(std::string_view written);
  bool operator==(const Tint&) const = default;

  Color Seen() const;  // as on the screen, where the interface is blended
  float alpha = 1;

 private:
  int name = -1;
  float red = 1, green = 1, blue = 1;
};
void ReadJson(const Json& json, Tint& tint, JsonNotes& notes);

// What keeps a text or an icon readable on the open view.
struct Rim {
  MEMBERS(Rim);
  FIELD(Tint, color);
  FIELD(float, width) = 0;
  FIELD(Vector2, offset);  // makes it a shadow
};

struct FontFiles {
  MEMBERS(FontFiles);
  FIELD(std::vector<std::string>, regular);  // a letter comes from the first that has it; "file#2" is a face
  FIELD(std::vector<std::string>, bold);
};

struct TextStyle {
  MEMBERS(TextStyle);
  FIELD(std::string, font);
  FIELD(float, size) = 24;
  FIELD(bool, isBold) = false;
  FIELD(bool, isCapitals) = false;
  FIELD(Tint, color);
};

// How a panel stands at the start of a motion, from where it eases to rest.
struct MotionStyle {
  MEMBERS(MotionStyle);
  FIELD(float, seconds) = 0.15f;
  FIELD(float, scale) = 1;
  FIELD(float, alpha) = 1;
  FIELD(Vector2, offset);
  FIELD(bool, leaves) = false;  // goes the other way, and hides the object in the end
};

class Theme {
  MEMBERS(Theme);
  template <class T>
  using Named = std::map<std::string, T>;
  FIELD(Named<std::string>, colors);
  FIELD(Named<Named<std::string>>, accents);  // sets of colours that replace those above
  FIELD(Named<FontFiles>, fonts);
  FIELD(Named<TextStyle>, styles);
  FIELD(Named<Rim>, rims);
  FIELD(Named<MotionStyle>, motions);
  FIELD(float, smallestText) = 20;

  static const Theme& Current();
  static void UseAccents(const std::string& name);  // "human", "alien"
  // Until the game closes. Accents of that name follow.
  static void Recolor(const std::string& name, Color light);
  // Changes whenever texts may have to be set anew.
  static int Edition();
};

// For reading content: notes a name that the theme lacks.
template <class T>
void CheckNamed(const Theme::Named<T>& known, const std::string& name, JsonNotes& notes) {
  if (!name.empty() && !known.contains(name)) notes.Add("names what the theme lacks: " + name);
}
