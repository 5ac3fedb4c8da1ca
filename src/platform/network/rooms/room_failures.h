// Why a client didn't get into a room, or is no longer with the server.
#pragma once
#include "base/enumeration.h"

ENUMERATION(RoomRefusal, NotInLobby, NoSuchRoom, Closed, Full, NameTaken, BadOptions, ServerFull,
            WrongPassword);
ENUMERATION(Disconnection, Lost, Wanted, Unreachable, WrongVersion, SentTooMuch, FellBehind, ServerEnded);
