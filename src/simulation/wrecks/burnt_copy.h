// Copies of what is seen of a robot's parts, standing where those stand. A shape that has a twin whose name
// ends in "_wreck" is shown as that.
#pragma once
#include <string>

class Player;
class SceneObject;
struct Body;

std::string BurntShapeOf(std::string livingShape);
std::string BareWreckOf(const Body& body);  // without flanks; none where it has none to lose
SceneObject& CopyBurntHull(const Player& robot, SceneObject& parent);
SceneObject& CopyBurntTurret(const Player& robot, SceneObject& parent);
SceneObject& CopyBurntGear(const Player& robot, SceneObject& parent);  // each piece has a visual of its own
