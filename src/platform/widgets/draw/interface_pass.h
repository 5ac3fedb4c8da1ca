#pragma once

// From now on, the display draws all canvases over the world.
void DrawInterfaceWithDisplay();
