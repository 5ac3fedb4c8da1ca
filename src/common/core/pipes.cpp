#include "core/pipes.h"

#include "base/log.h"
#include "device/input.h"
#include "objects/component_entry.h"
#include "objects/game.h"

COMPONENT(Pipes);

void Pipes::Enabled() {
  if (server.Open(pipeName, [](const std::string& line) { return line; }))
    Log::Info("answering on ", LinePipe::PathOf(pipeName));
  else
    Log::Error("can't open the pipe ", LinePipe::PathOf(pipeName));
}

void Pipes::Update() {
  for (const std::string& line : server.TakeLines()) Log::Info("MESSAGE GOT ", line);
  if (!Input::WasPressed(Key::P)) return;
  server.Close();
  Game::Quit();
}
