// What a player's robots are called.
#pragma once
#include <string>

struct Body;

std::string OwnBotName(const Body& body);  // without a name of its own it is called after its owner
