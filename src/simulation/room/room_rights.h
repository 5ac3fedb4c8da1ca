// Who may write, place and call what in the game's rooms. The server holds every member to it.
#pragma once
#include "network/rooms/room.h"

RoomRights MatchRights();
