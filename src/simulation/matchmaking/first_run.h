// What is saved for a player who hasn't chosen yet. A choice is never overwritten.
#pragma once

void HandleDefaults();
