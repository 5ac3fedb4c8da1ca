// Shows a picture of the backend's in the image beside it. Such pictures are small on the way.
#include "backend/backend_protocol.h"
#include "base/log.h"
#include "base/text.h"
#include "menus/loading/map_picture.h"
#include "network/server_addresses.h"
#include "network/web/web.h"
#include "objects/component_entry.h"
#include "picture/display.h"
#include "picture/gl/packed_blocks.h"
#include "widgets/image.h"

class CompressedImageLoader : public Component {
  MEMBERS(CompressedImageLoader);
  FIELD(std::string, url);        // "{base}" stands for the backend
  FIELD(std::string, texFormat);  // such as "DXT1" or "ASTC_6x6"
  FIELD(int, width) = 0;
  FIELD(int, height) = 0;

 private:
  // Starts the download once. Without an open display it asks for nothing, and after a failed
  // answer the image stays as it was.
  void FirstFrame() override {
    Image& image = *Object().Find<Image>();
    image.SetEnabled(image.texture || !image.picture.empty());  // else a plain rectangle until it comes
    if (!Display::IsOpen()) return;
    const std::string address = Replaced(url, "{base}", Text(BackendAddress(), BackendFolder));
    Web::Get(*this, address, [this, address](const WebAnswer& answer) {
      if (answer.Failed()) return Log::Warning("no picture from ", address, ": ", answer.error);
      Show(answer.body);
    });
  }

  void Show(std::string_view bytes) {
    // An ASTC file's own header overrules the fields: blocks of 6 by 6 make texFormat "ASTC_6x6",
    // and width and height follow it too. Data without this mark is read by the fields alone.
    if (texFormat.starts_with("ASTC") && bytes.starts_with("\x13\xAB\xA1\x5C")) {
      const auto size = GetAstcDimensions(bytes);
      if (!size) return;
      texFormat = Text("ASTC_", size->blockWidth, "x", size->blockHeight);
      width = size->imageWidth;
      height = size->imageHeight;
      // Only the blocks may reach UnpackBlocks. This moves the local view; the answer's bytes stay
      // as they are.
      bytes.remove_prefix(AstcHeaderSize);
    }
    const auto picture = UnpackBlocks(texFormat, width, height, bytes);
    if (!picture)
      return Log::Warning(url, " is no picture of ", width, " x ", height, " in ", texFormat,
                          ", or this graphics card doesn't know that");
    Image& image = *Object().Find<Image>();
    image.texture = TextureOf(*picture);
    // Needed where FirstFrame hid an image that had nothing to show; done last, so a failed
    // unpacking doesn't reveal it.
    image.SetEnabled(true);
  }
};
COMPONENT(CompressedImageLoader);
