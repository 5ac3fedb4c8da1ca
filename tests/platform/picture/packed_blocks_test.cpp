/*
 * Tests the reading of a packed picture's head and the unpacking of its blocks, with tiny pictures
 * written out by hand.
 */
#include "picture/gl/packed_blocks.h"

#include <doctest/doctest.h>

#include "support/pictures.h"
#include "support/test_game.h"

TEST_CASE("the head of a packed picture tells its size") {
  std::string head = "\x13\xAB\xA1\x5C\x06\x06\x01";
  // The explicit length keeps the zero bytes, at which a plain literal would end. Each measure
  // takes three bytes, lowest first: 0x70 + 0x11 * 256 + 0x01 * 65536 = 70000.
  head += std::string("\x70\x11\x01\x00\x02\x00\x01\x00\x00", 9);
  CHECK(GetAstcDimensions(head) == AstcDimensions{6, 6, 70'000, 512});
  // The head has 16 bytes, so this one is a byte short.
  CHECK(!GetAstcDimensions(head.substr(0, 15)));
  CHECK(!GetAstcDimensions("\x89PNG\r\n\x1a\n and much more than a head"));
}

TEST_CASE("blocks are unpacked with the highest row first, and only as many as the size needs") {
  TestGame game;
  const TestDisplay display(8, 8);
  const std::string red("\x00\xF8\0\0\0\0\0\0", 8), blue("\x1F\x00\0\0\0\0\0\0", 8);
  // A block covers 4 by 4 pixels, so 4 by 8 needs two. The red one comes first and must land in
  // rows 4 to 7, as row 0 is the lowest.
  const std::optional<Snapshot> picture = UnpackBlocks("DXT1", 4, 8, red + blue);
  REQUIRE(picture);
  CHECK(picture->At(0, 7) == Snapshot::Pixel{255, 0, 0, 255});
  CHECK(picture->At(3, 0) == Snapshot::Pixel{0, 0, 255, 255});
  CHECK(!UnpackBlocks("DXT1", 4, 8, red));

  // The first column's four pixels choose a colour each.
  const std::string mixed("\x00\xF8\x1F\x00\x00\x01\x02\x03", 8),
      withBlack("\x1F\x00\x00\xF8\x00\x01\x02\x03", 8);
  const auto column = [](const std::string& block) {
    const std::optional<Snapshot> shot = UnpackBlocks("DXT1", 1, 4, block);
    REQUIRE(shot);
    return std::array{shot->At(0, 3), shot->At(0, 2), shot->At(0, 1), shot->At(0, 0)};
  };
  // The first colour is the greater number, so the other two are blends at a third and two thirds:
  // 255 * 2 / 3 = 170 and 255 / 3 = 85.
  CHECK(column(mixed) == std::array<Snapshot::Pixel, 4>{
                             {{255, 0, 0, 255}, {0, 0, 255, 255}, {170, 0, 85, 255}, {85, 0, 170, 255}}});
  // With the smaller number first there is one blend halfway, 255 / 2 = 127, and the last choice
  // is black.
  CHECK(column(withBlack) == std::array<Snapshot::Pixel, 4>{
                                 {{0, 0, 255, 255}, {255, 0, 0, 255}, {127, 0, 127, 255}, {0, 0, 0, 255}}});
  CHECK(!UnpackBlocks("PNG", 4, 8, red + blue));
}
