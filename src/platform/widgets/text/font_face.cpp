/*
 * Picks a font for a letter, shapes runs of text with HarfBuzz and draws single glyphs with
 * FreeType. For opens each file at its first use and keeps it under its name, with both libraries
 * reading the same face. Shape gives measures as shares of the text's size for the caller to
 * scale, while Drawn gives the pixels for one size.
 */
#include "widgets/text/font_face.h"

#include <freetype/freetype.h>
#include <freetype/ftoutln.h>
#include <hb.h>

#include "base/log.h"

// FreeType counts in 64ths of a pixel: 12.5 pixels are 800.
constexpr float FontUnitsPerPixel = 64;

void FontFace::Open(const std::string& file) {
  static FT_Library library = nullptr;
  if (!library) FT_Init_FreeType(&library);
  const std::vector<std::string> parts = Split(file, "#");
  // "some.ttc#2" asks for face 2 of a collection. Without a number after the mark it is face 0.
  const int face = NumberIn<int>(parts.back()).value_or(0);
  if (FT_New_Face(library, parts.front().c_str(), face, &outlines) != 0) {
    // Null marks a file that can't be read, which For then passes over.
    outlines = nullptr;
    return Log::Warning("can't read the font ", file);
  }
  hb_blob_t* bytes = hb_blob_create_from_file(parts.front().c_str());
  hb_face_t* tables = hb_face_create(bytes, face);
  shaper = hb_font_create(tables);
  // The font keeps its own references to the face and the face to the bytes; these two calls only
  // give up ours.
  hb_face_destroy(tables);
  hb_blob_destroy(bytes);
}

FontFace* FontFace::For(char32_t letter, const std::vector<std::string>& files) {
  // Never destroyed, and a map doesn't move its entries, so the pointers handed out stay valid for
  // the whole run.
  static auto& all = *new std::map<std::string, FontFace>;
  FontFace* first = nullptr;
  for (const std::string& file : files) {
    FontFace& face = all[file];
    // Zero means not yet tried. The number is set before Open, so a file that fails isn't tried
    // again; as the entry is already in the map, the first gets 1.
    if (face.number == 0) {
      face.number = static_cast<std::uint32_t>(all.size());
      face.Open(file);
    }
    if (!face.outlines) continue;
    if (face.Has(letter)) return &face;
    if (!first) first = &face;
  }
  // Null if none of the files can be read.
  return first;
}

bool FontFace::Has(char32_t letter) const {
  return FT_Get_Char_Index(outlines, letter) != 0;
}

std::vector<ShapedGlyph> FontFace::Shape(std::u32string_view letters, int first, int end,
                                         bool isRightToLeft) const {
  // Digits of one width keep counters still; without ligatures a caret can stand between any two letters.
  static const hb_feature_t features[] = {{HB_TAG('t', 'n', 'u', 'm'), 1, 0, ~0u},
                                          {HB_TAG('l', 'i', 'g', 'a'), 0, 0, ~0u}};
  static hb_buffer_t* const buffer = hb_buffer_create();
  hb_buffer_clear_contents(buffer);
  // Gets the whole text with a range in it, so letters outside the range still decide the joins,
  // and clusters count from the start of the text rather than from first.
  hb_buffer_add_utf32(buffer, reinterpret_cast<const std::uint32_t*>(letters.data()),
                      static_cast<int>(letters.size()), first, end - first);
  hb_buffer_set_direction(buffer, isRightToLeft ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
  // Fills in only what is still unset, such as the script, so the direction must be set before.
  hb_buffer_guess_segment_properties(buffer);
  hb_shape(shaper, buffer, features, std::size(features));
  // HarfBuzz returns such runs from left to right; turning them round restores the order of
  // reading.
  if (isRightToLeft) hb_buffer_reverse(buffer);

  const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer, nullptr);
  const hb_glyph_position_t* places = hb_buffer_get_glyph_positions(buffer, nullptr);
  // Advances come in font units: 500 in a font of 1000 to the em become 0.5.
  const float unit = 1.f / outlines->units_per_EM;
  std::vector<ShapedGlyph> glyphs(hb_buffer_get_length(buffer));
  for (size_t i = 0; i < glyphs.size(); i++)
    glyphs[i] = {static_cast<std::uint16_t>(infos[i].codepoint),
                 static_cast<int>(infos[i].cluster),
                 places[i].x_advance * unit,
                 {places[i].x_offset * unit, places[i].y_offset * unit}};
  return glyphs;
}

Coverage FontFace::Drawn(int glyph, float pixelSize, float shiftRight) const {
  // Light hinting moves edges up and down only, so the widths that the text was set with still hold.
  if (FT_Set_Char_Size(outlines, 0, std::lround(pixelSize * FontUnitsPerPixel), 0, 0) != 0 ||
      FT_Load_Glyph(outlines, glyph, FT_LOAD_TARGET_LIGHT | FT_LOAD_NO_BITMAP) != 0)
    return {};
  FT_GlyphSlot slot = outlines->glyph;
  // Moved before it is drawn, so a part of a pixel counts: 0.25 is 16 of the 64ths.
  FT_Outline_Translate(&slot->outline, std::lround(shiftRight * FontUnitsPerPixel), 0);
  if (FT_Render_Glyph(slot, FT_RENDER_MODE_LIGHT) != 0) return {};
  const int width = slot->bitmap.width, height = slot->bitmap.rows;
  // FreeType gives the top row's height above the baseline. With a top of 10 and 14 rows, the
  // bottom lies at -4.
  Coverage shape{width, height, slot->bitmap_left, slot->bitmap_top - height,
                 std::vector<std::uint8_t>(width * height)};
  // Turns the rows over, so that the lowest comes first. The source steps by pitch, which may be
  // wider than the picture.
  for (int y = 0; y < height; y++)
    std::copy_n(slot->bitmap.buffer + (height - 1 - y) * slot->bitmap.pitch, width,
                shape.pixels.begin() + y * width);
  return shape;
}
