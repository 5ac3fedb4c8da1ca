#include "network/room_server.h"
#include "network/server_addresses.h"

int main() {
  RoomServer server;
  return server.Open(DefaultRoomsPort) ? 0 : 1;
}
