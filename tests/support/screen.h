// Using the interface as a person does: through fed events, so that what is covered, off or hidden does not
// answer. A path is the end of an object's whole path, "Menu/Play", among those that are shown. Each action
// runs the frames that it takes; a path that leads nowhere throws.
#pragma once
#include <string>
#include <string_view>

#include "device/input.h"
#include "widgets/panel.h"

bool IsOnScreen(std::string_view path);
Panel& PanelAt(std::string_view path);
template <class C>
C& WidgetAt(std::string_view path) {
  return *PanelAt(path).Object().FindBelow<C>(Which::InactiveToo);
}
Vector2 PixelOf(std::string_view path, Vector2 share = {0.5f, 0.5f});
std::string TextAt(
    std::string_view path);  // of its first label that says something: translated, without tags

// The controls that something else covers where they are pressed, but for rows of lists.
std::string ControlsOutOfReach();

// With the mouse, or on a phone with a finger.
void Click(std::string_view path);  // scrolls to it first
void ClickAt(Vector2 pixel);
void Drag(Vector2 from, Vector2 to, int frames = 4);
void PointAt(Vector2 pixel);

void TypeInto(std::string_view path, std::string_view text);  // in place of what it holds
void TypeText(std::string_view text);
void Strike(Key key, Key held = Key::None);
void FeedFrame(const std::vector<InputEvent>& events);
