// The catalogue as a table for the terminal: prices, levels and what the player owns. --catalogue prints it.
#pragma once
#include <string>

std::string CatalogueListing();
