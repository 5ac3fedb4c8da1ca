// The interface as one picture, for as long as it stands still. Software GL pays for every triangle and every
// pixel that is covered twice; laying this over the world costs each covered pixel once.
#pragma once
#include "picture/gl/objects.h"
#include "widgets/draw/interface_painter.h"

class KeptLayer {
 public:
  // Says whether the painter has made the same for long enough that keeping it pays.
  bool Follow(const InterfacePainter& painter);
  bool IsDrawn() const { return isDrawn; }

  // Between these two, what is drawn goes into the layer.
  void Begin();
  void End(const InterfacePainter& painter);

  GLuint Picture() const { return picture; }      // its colours are multiplied by their alpha
  std::vector<InterfacePainter::Vertex> covered;  // triangles round all of it that is not clear

 private:
  std::vector<InterfacePainter::Vertex> last;
  int stillFrames = 0, atlasEdition = 0;
  bool isDrawn = false;
  Vector2 size;
  GlTexture picture;
  GlFrame frame;
  GLint screen = 0;
};
