#include "picture/display.h"

#include "base/log.h"

bool Display::IsOpen() {
  return false;
}
bool Display::OpenWindow() {
  return false;
}
bool Display::OpenOffscreen() {
  Log::NotThereYet("drawing");
  return false;
}
void Display::Draw() {
  Log::NotThereYet("drawing");
}
bool Display::SavePicture(const std::string&) {
  Log::NotThereYet("drawing");
  return false;
}
Vector2 Display::Size() {
  Log::NotThereYet("drawing");
  return {1280, 720};
}
void Display::Cull() {}
