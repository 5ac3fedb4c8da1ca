/*
 * Paints an icon, a texture or a plain rectangle into a panel, as patches handed to the painter.
 * Paint settles colour and rim and runs PaintOnce for each layer. That picks the kind of picture,
 * and all but the glow and a full plain rectangle goes through AddPiece, which applies share and
 * fade. PaintIcon and PaintSliced read the icon that ShownIcon looks up, so ShownIcon has to run
 * before them.
 */
#include "widgets/image.h"

#include "base/easing.h"
#include "base/log.h"
#include "objects/component_entry.h"
#include "picture/texture.h"
#include "widgets/controls/pressable.h"
#include "widgets/draw/icon.h"
#include "widgets/draw/interface_painter.h"

COMPONENT(Image);

// An image with a rim is painted twice.
struct Image::Stroke {
  InterfacePainter& painter;
  Color color;
  Rectangle box;
  float rim = 0;
};

void ReadJson(const Json& json, Image& image, JsonNotes& notes) {
  ReadFields(json, image, notes);
  CheckNamed(Theme::Current().rims, image.rim, notes);
  for (const std::string& name : {image.picture, image.newSprite})
    if (!name.empty() && !Assets::Find<Icon>(name)) notes.Add("names no icon: " + name);
}

static Vector2 DirectionOf(ImageWay way) {
  return {static_cast<float>((way == ImageWay::Right) - (way == ImageWay::Left)),
          static_cast<float>((way == ImageWay::Up) - (way == ImageWay::Down))};
}

static Vector2 ClockwiseFromTop(float degrees) {
  return {std::sin(degrees / DegreesPerRadian), std::cos(degrees / DegreesPerRadian)};
}

// At least 1, because PaintIcon divides by the result.
static std::uint16_t WholePixels(float length) {
  constexpr float Most = 1400;
  return static_cast<std::uint16_t>(length >= 1 ? std::min(Round(length), Most) : 1);
}

// The nearest whole numbers that lie in a plane, for values at the corners of a rectangle, in turn.
static std::array<float, 4> Flattened(const std::array<float, 4>& at, float most) {
  // The twist is how far the corners are from lying in a plane. Corners of 0, 10, 30, 10 have a
  // twist of 2.5 and rise by 15 each way, which gives 0, 15, 30, 15.
  const float twist = (at[0] - at[1] + at[2] - at[3]) / 4;
  const float right = Round((at[1] - at[0] + at[2] - at[3]) / 2),
              up = Round((at[3] - at[0] + at[2] - at[1]) / 2);
  const float lowest = std::min(right, 0.f) + std::min(up, 0.f), highest = right + up - lowest;
  // Moves the plane up or down to keep its corners between 0 and most; where both cannot hold, 0
  // wins.
  const float first = std::max(std::min(Round(at[0] - twist), std::floor(most) - highest), -lowest);
  return {first, first + right, first + right + up, first + up};
}

const Icon* Image::ShownIcon() {
  const Pressable* control = newSprite.empty() ? nullptr : OwnPanel().Manner().control;
  const std::string& wanted = control && control->State().isPressed ? newSprite : picture;
  if (wanted != iconName) {
    iconName = wanted;
    icon = wanted.empty() ? nullptr : Assets::Find<Icon>(wanted);
    if (!icon && !wanted.empty()) Log::WarnOnce("there is no icon ", wanted);
  }
  return icon.get();
}

Vector2 Image::Wanted(float) {
  return ShownIcon() && slice == 0 ? icon->size : Vector2{};
}

void Image::AddSector(const Stroke& stroke, const Patch& whole, PaintSource from) const {
  const FlatTransform& toScreen = stroke.painter.ToScreen();
  const Vector2 middle = toScreen * stroke.box.Middle();
  // An anticlockwise sector ends at the start angle instead of beginning there. With a share of
  // 0.75 and a start of 0 it runs from -270 to 0, in halves of 135 degrees, because a sector of
  // more than 180 is not convex.
  const float sweep = 360 * share, first = startAngle - (grows == ImageWay::Anticlockwise ? sweep : 0);
  // The sign of the transform's determinant: when it is negative the panel is mirrored on the
  // screen, left and right change places, and both cuts must turn round.
  const float mirror = Dot(toScreen.right, {toScreen.up.y, -toScreen.up.x}) < 0 ? -1 : 1;
  for (const float half : {0.f, 0.5f}) {  // each of them is convex
    Patch patch = whole;
    patch.KeepLeftOf(middle, toScreen.Turned(ClockwiseFromTop(first + sweep * half)) * -mirror);
    patch.KeepLeftOf(middle, toScreen.Turned(ClockwiseFromTop(first + sweep * (half + 0.5f))) * mirror);
    stroke.painter.Add(patch, from);
  }
}

void Image::AddPiece(const Stroke& stroke, const Rectangle& box, const Rectangle& source,
                     PaintSource from) const {
  Rectangle shown = box, part = source;
  const Vector2 way = DirectionOf(grows);
  if (share < 1 && way != Vector2{}) {
    // The box of the whole stroke slides back against the way of growth and the piece is cut to
    // it, so the pieces of a sliced icon end at one edge. With a share of 0.25 to the right, 0 to
    // 200 slides to -150 to 50 and leaves 0 to 50.
    const Vector2 rest = Scale(way, stroke.box.Size()) * (share - 1);
    shown = box.Within(stroke.painter.Snapped({stroke.box.low + rest, stroke.box.high + rest}));
    const Vector2 perUnit{1 / box.Size().x, 1 / box.Size().y};
    part = {source.At(Scale(shown.low - box.low, perUnit)), source.At(Scale(shown.high - box.low, perUnit))};
  }
  if (shown.IsEmpty()) return;
  const FlatTransform& toScreen = stroke.painter.ToScreen();
  Patch patch(toScreen, shown, part, stroke.color);
  // Alpha falls from 1 at one edge of the stroke's box to 0 at the edge it fades towards. Fading
  // right over 100 units, a corner at 25 gets 0.5 + 25 / 100 = 0.75. The corners lie on the
  // screen, so they are first taken back to the panel's units.
  if (const Vector2 fading = DirectionOf(fades); fading != Vector2{})
    for (PaintCorner& corner : std::span(patch.corners, patch.count))
      corner.color.a *= 0.5f - Dot(toScreen.Back(corner.place) - stroke.box.Middle(), fading) /
                                   std::abs(Dot(stroke.box.Size(), fading));
  if (share < 1 && (grows == ImageWay::Clockwise || grows == ImageWay::Anticlockwise))
    AddSector(stroke, patch, from);
  else
    stroke.painter.Add(patch, from);
}

// Gives the part of the panel that a picture of this size
// takes, and narrows the source to what is seen of it.
Rectangle Image::Fitted(Vector2 size, Rectangle& source) const {
  const Rectangle panel{{}, OwnPanel().Extent()};
  if (fit == ImageFit::Stretch) return panel;
  const Vector2 room{panel.high.x / size.x, panel.high.y / size.y};
  if (fit == ImageFit::Whole) {
    const Vector2 half = size * (std::min(room.x, room.y) / 2);
    return {panel.Middle() - half, panel.Middle() + half};
  }
  // Cover keeps the middle of the source. A square picture in a panel of 100 by 50 shows its full
  // width and the middle half of its height.
  const Vector2 half = Scale(source.Size(), room) * (0.5f / std::max(room.x, room.y));
  source = {source.Middle() - half, source.Middle() + half};
  return panel;
}

void Image::PaintIcon(const Stroke& stroke) {
  constexpr float Quarters = 4, WidestRim = 8;
  InterfacePainter& painter = stroke.painter;
  Rectangle unused, box = Fitted(icon->size, unused);
  const Vector2 wanted = box.Size() * painter.Density();
  const ShapeKey key{
      icon->number,
      WholePixels(wanted.x),
      WholePixels(wanted.y),
      ShapeKey::Picture,
      0,
      static_cast<std::uint8_t>(std::min(stroke.rim * painter.Density(), WidestRim) * Quarters)};
  const AtlasShape& shape =
      painter.atlas.Find(key, [&] { return Trimmed(icon->Drawn(key.first, key.second)); });

  Vector2 pixel{box.Size().x / key.first, box.Size().y / key.second};
  // A rim's stroke is shifted, and the icon shifts with it. Only the low corner moves, so the size
  // of the box must not be used from here on.
  box.low = box.low + stroke.box.Middle() - OwnPanel().Extent() * 0.5f;
  const bool isSharp =
      painter.IsCrisp() && std::abs(wanted.x - key.first) <= 1 && std::abs(wanted.y - key.second) <= 1;
  if (isSharp) {
    // Lays one drawn pixel on each screen pixel, since another scale or a fraction in the corner
    // would blur it. The half difference keeps the icon centred.
    pixel = Vector2{1, 1} * (1 / painter.Density());
    const Vector2 corner = painter.ToScreen() * box.low + (wanted - Vector2(key.first, key.second)) * 0.5f;
    box.low = painter.ToScreen().Back({Round(corner.x), Round(corner.y)});
  }
  const auto addPart = [&](const Rectangle& part) {
    const Rectangle pixels{shape.pixels.low + part.low, shape.pixels.low + part.high};
    AddPiece(stroke, {box.low + Scale(pixels.low, pixel), box.low + Scale(pixels.high, pixel)},
             {shape.place.low + part.low * (1.f / ShapeAtlas::Side),
              shape.place.low + part.high * (1.f / ShapeAtlas::Side)},
             {isSharp ? PaintSource::SharpAtlas : PaintSource::Atlas});
  };
  const Rectangle whole = Rectangle{{}, shape.pixels.Size()}.Grown(painter.SoftBorder());
  if (shape.parts.empty()) addPart(whole);
  for (const Rectangle& part : shape.parts) addPart(part.Within(whole));
}

void Image::PaintSliced(const Stroke& stroke) {
  const float density = stroke.painter.Density(), pixelsPerUnit = density * sliceScale;
  const ShapeKey key{icon->number, WholePixels(icon->size.x * pixelsPerUnit),
                     WholePixels(icon->size.y * pixelsPerUnit), ShapeKey::Frame};
  const AtlasShape& shape =
      stroke.painter.atlas.Find(key, [&] { return icon->Drawn(key.first, key.second, true); });
  if (shape.pixels.IsEmpty()) return;
  const Rectangle box = stroke.painter.Snapped(stroke.box);
  // Whole pixels, and at most half the shorter side, or opposite edges would overlap. At density 2
  // and scale 1 a slice of 12 is 24 pixels, but a box 20 units high allows only 20.
  const float edge =
      std::min(Round(slice * pixelsPerUnit), std::floor(std::min(box.Size().x, box.Size().y) * density / 2));
  const Rectangle inner = box.Grown(-edge / density),
                  innerSource = shape.place.Grown(-edge / ShapeAtlas::Side);
  const float soft = stroke.painter.SoftBorder();
  const Rectangle outer = box.Grown(soft / density), outerSource = shape.place.Grown(soft / ShapeAtlas::Side);
  const Vector2 places[] = {outer.low, inner.low, inner.high, outer.high};
  const Vector2 sources[] = {outerSource.low, innerSource.low, innerSource.high, outerSource.high};
  // The middle is a plain fill and the loop below leaves it out, so a hollow icon has none.
  if (!icon->isHollow) AddPiece(stroke, inner, ShapeAtlas::Solid, {PaintSource::Plain});
  for (int y = 0; y < 3; y++)
    for (int x = 0; x < 3; x++)
      if (x != 1 || y != 1)
        AddPiece(stroke, {{places[x].x, places[y].y}, {places[x + 1].x, places[y + 1].y}},
                 {{sources[x].x, sources[y].y}, {sources[x + 1].x, sources[y + 1].y}},
                 stroke.painter.FromAtlas());
}

// Clear within an ellipse and full at the edge; the middle costs no pixels. Made of upright rectangles that
// each fade evenly, which software GL fills three times as fast as other triangles.
void Image::PaintEdgeGlow(const Stroke& stroke) const {
  constexpr int Columns = 20, Rows = 14;
  constexpr float ClearRadius = 0.74f, FullRadius = 1.2f;
  InterfacePainter& painter = stroke.painter;
  const float full = 255 * stroke.color.a * painter.Opacity();
  const auto placeOf = [](int x, int y) { return Vector2{float(x) / Columns, float(y) / Rows}; };
  const auto levelAt = [&](int x, int y) {
    // The radius is 1 at the middle of each side and about 1.41 in the corners, so the glow is
    // full only towards the corners. At the middle of a side it is 0.26 / 0.46, or about 0.57 of
    // the way.
    const float radius = Length(placeOf(x, y) * 2 - Vector2{1, 1});
    const float way = Clamp01((radius - ClearRadius) / (FullRadius - ClearRadius));
    return full * Gently(way);
  };
  for (int y = 0; y < Rows; y++)
    for (int x = 0; x < Columns; x++) {
      const std::array levels =
          Flattened({levelAt(x, y), levelAt(x + 1, y), levelAt(x + 1, y + 1), levelAt(x, y + 1)}, full);
      // Also covers a full level of 0, by which the line below could not divide.
      if (levels == std::array<float, 4>{}) continue;
      const Rectangle cell{stroke.box.At(placeOf(x, y)), stroke.box.At(placeOf(x + 1, y + 1))};
      Patch patch(painter.ToScreen(), painter.Snapped(cell), ShapeAtlas::Solid, stroke.color);
      for (int i = 0; i < 4; i++) patch.corners[i].color.a *= levels[i] / full;
      painter.Add(patch, {PaintSource::Plain});
    }
}

void Image::PaintOnce(const Stroke& stroke) {
  if (texture) {
    // An empty texture would make Fitted divide by zero.
    if (texture->width <= 0 || texture->height <= 0) return;
    Rectangle source{{0, 0}, {1, 1}};
    const Rectangle box = Fitted(Vector2(texture->width, texture->height), source);
    const PaintSource::Kind kind = texture->isPremultiplied ? PaintSource::Atlas
                                   : isOpaque               ? PaintSource::OpaquePicture
                                                            : PaintSource::Picture;
    AddPiece(stroke, stroke.painter.Snapped(box), source, {kind, texture.get()});
  } else if (ShownIcon()) {
    slice > 0 ? PaintSliced(stroke) : PaintIcon(stroke);
  } else if (fades == ImageWay::Inwards) {
    PaintEdgeGlow(stroke);
  } else if (picture.empty() && share >= 1 && fades == ImageWay::None) {
    stroke.painter.AddPlain(stroke.box, stroke.color);
  } else if (picture.empty()) {
    // Only AddPiece knows share and fades. A picture that was named but not found gets no
    // rectangle at all.
    AddPiece(stroke, stroke.painter.Snapped(stroke.box), ShapeAtlas::Solid, {PaintSource::Plain});
  }
}

void Image::Paint(InterfacePainter& painter) {
  const Color shown = ShownColor();
  const Rectangle box{{}, OwnPanel().Extent()};
  if (!(shown.a > 0 && share > 0) || box.IsEmpty()) return;
  // The rim goes first to lie behind, and fades with the image's own alpha. A width of 2 and an
  // offset of 0,-1 turn a box of 100 by 40 into one from -2,-3 to 102,41.
  if (const Rim* behind = texture ? nullptr : ShownRim())
    PaintOnce({painter, Multiplied(behind->color.Seen(), {1, 1, 1, shown.a}),
               Rectangle{box.low + behind->offset, box.high + behind->offset}.Grown(behind->width),
               std::max(behind->width, 0.f)});
  PaintOnce({painter, shown, box});
}
