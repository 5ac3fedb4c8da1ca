// Where the shaders look for their pictures and blocks of values.
#pragma once

enum TextureUnit : unsigned {
  SurfacesUnit = 0,
  ShadowsUnit = 1,
  GroundEntriesUnit = 2,
  GroundShapeUnit = 3,
  GroundPaintUnit = 4,
  GroundFormUnit = 5,
  SourceUnit = 6,
  GroundExtraUnit = 7,
  CamosUnit = 8,
  GlowUnit = 9,
  BlurredUnit = 10,
  CubeUnit = 11,
  DepthUnit = 12,
  FirstMaterialUnit = 13,
  GroundLightUnit = 24,  // no shader has so many pictures of its own
};

enum ValueBlock : unsigned { FrameBlock = 0, GroundTilesBlock = 1, FogBlock = 2 };
