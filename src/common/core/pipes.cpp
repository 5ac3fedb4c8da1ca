/*
 * Opens the pipe when enabled, then in each frame logs the lines that came in, until the key P or
 * disabling closes it. The texts it prints and logs are signals to other programs, so their
 * wording and order matter.
 */
#include "core/pipes.h"

#include <cstdio>

#include "base/log.h"
#include "device/input.h"
#include "objects/component_entry.h"
#include "objects/game.h"

COMPONENT(Pipes);

// Other programs wait for these lines to know how far it is.
void Pipes::Enabled() {
  std::puts("hiiii");
  // Output that goes to another program is buffered, so without this the line could be held back.
  std::fflush(stdout);
  Log::Info("INIT");
  Log::Info("[IPC] Creating new ClientStream. Pipe name: ", LinePipe::PathOf(pipeName));
  if (!server.Open(pipeName, [](const std::string& line) { return line; })) {
    Log::Error("THREAD CANCELLED: the pipe is in use or can't be made");
    return Game::Quit();  // nobody could reach it
  }
  for (const char* step : {"[IPC] Connecting...", "[IPC] Connected", "[IPC] Starting StreamReader",
                           "[IPC] Starting StreamWriter", "[IPC] AutoFlush = true"})
    Log::Info(step);
}

void Pipes::Update() {
  // isConnected makes sure that this is logged once, not in each frame.
  if (!isConnected && server.Now() != LinePipe::State::Waiting) {
    isConnected = true;
    Log::Info("CONNECTED!");
    Log::Info("[2T-IPC] Waiting for pipe drain");
  }
  for (const std::string& line : server.TakeLines()) Log::Info("MESSAGE GOT ", line);
  if (!Input::WasPressed(Key::P)) return;
  Close();
  Game::Quit();
}

void Pipes::Close() {
  // Update closes before it quits, and Disabled closes again; the second call does nothing.
  if (std::exchange(isClosed, true)) return;
  server.Close();
  for (const char* step : {"set running to false", "Abort thread", "THREAD CANCELLED", "THREAD STOPPPED",
                           "close stream", "finished"})
    Log::Info(step);
}
