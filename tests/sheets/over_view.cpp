// Moments of a brawl, with all that is drawn over the view.
#include "base/text.h"
#include "sheets/sheet.h"
#include "support/brawl.h"

static void TakePictures(Vector2 size, DeviceKind device, const std::string& prefix) {
  const TestDisplay display(160, 90);
  Brawl(size, device, 9).TakeAll(prefix);
}

SHEET(over_view_pictures) {
  TakePictures({1280, 720}, DeviceKind::Desktop, SheetFile("desktop_"));
  TakePictures({800, 450}, DeviceKind::Phone, SheetFile("phone_"));
}
