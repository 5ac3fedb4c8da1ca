// An icon, a texture or, with neither, a plain rectangle.
#pragma once
#include "objects/template.h"
#include "widgets/graphic.h"

class Texture;
struct Icon;
struct Patch;
struct PaintSource;

// How an image with a share below 1 grows, and which way one fades.
ENUMERATION(ImageWay, None, Right, Left, Up, Down, Clockwise, Anticlockwise, Inwards);
// Whole keeps its shape within the panel; Cover keeps it and loses what sticks out.
ENUMERATION(ImageFit, Whole, Cover, Stretch);

class Image : public Graphic {
  MEMBERS(Image, Graphic);
  FIELD(std::string, picture);     // of content/icons/
  FIELD(std::string, newSprite);   // instead of the picture while the control around it is pressed
  FIELD(Asset<Texture>, texture);  // instead; also one that a camera draws to
  FIELD(bool, isOpaque) = false;   // for a camera's picture, whose alpha is glow
  FIELD(ImageFit, fit) = ImageFit::Whole;
  FIELD(float, slice) = 0;       // so much of the icon keeps its size at each edge, and the middle stretches
  FIELD(float, sliceScale) = 1;  // units on the canvas for each of the icon

  FIELD(ImageWay, grows) = ImageWay::Right;
  FIELD(float, share) = 1;
  FIELD(float, startAngle) = 0;             // clockwise from the top
  FIELD(ImageWay, fades) = ImageWay::None;  // straight ways, or a plain one inwards

  Vector2 Wanted(float width) override;
  void Paint(InterfacePainter& painter) override;

 private:
  struct Stroke;
  std::string iconName;
  Asset<Icon> icon;

  const Icon* ShownIcon();
  Rectangle Fitted(Vector2 size, Rectangle& source) const;
  void PaintOnce(const Stroke& stroke);
  void PaintIcon(const Stroke& stroke);
  void PaintSliced(const Stroke& stroke);
  void PaintEdgeGlow(const Stroke& stroke) const;
  void AddPiece(const Stroke& stroke, const Rectangle& box, const Rectangle& source, PaintSource from) const;
  void AddSector(const Stroke& stroke, const Patch& whole, PaintSource from) const;
};

void ReadJson(const Json& json, Image& image, JsonNotes& notes);
