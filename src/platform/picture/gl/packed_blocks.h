// Pictures in the blocks that graphics cards unpack themselves.
#pragma once
#include <optional>
#include <string_view>

#include "picture/snapshot.h"

// None where the card doesn't know the format, or the bytes are not as many as the size needs. The first row
// of blocks is the highest.
std::optional<Snapshot> UnpackBlocks(std::string_view format, int width, int height, std::string_view bytes);

struct AstcDimensions {
  int blockWidth, blockHeight, imageWidth, imageHeight;
  bool operator==(const AstcDimensions&) const = default;
};
constexpr size_t AstcHeaderSize = 16;
std::optional<AstcDimensions> GetAstcDimensions(std::string_view file);  // says in the log what is wrong
