#pragma once

// Tells the backend where the player left the game, and how long each screen was looked at.
void PostQuitSummary();
