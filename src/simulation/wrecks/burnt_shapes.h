// What the parts of a destroyed robot look like. A shape that
// has a twin whose name ends in "_wreck" is shown as that.
#pragma once
#include <functional>

#include "picture/model.h"

class Player;
class SceneObject;
class WreckPiece;

Asset<Model> BurntShapeOf(const Asset<Model>& living);
Asset<Model> HullWreckOf(const Player& robot);

// Visits all that is seen of a part, each moving piece by itself, with what carries it. The visit says what
// carries that which hangs on it in turn; with none, nothing of that is visited.
using LeftShape =
    std::function<WreckPiece*(const Asset<Model>& burnt, const Placement& place, WreckPiece& carrier)>;
void VisitShapes(const SceneObject& part, WreckPiece& carrier, const LeftShape& visit);
