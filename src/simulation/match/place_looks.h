// How the places of the rules are seen in the world. Nothing is built where nobody looks.
#pragma once

class ConquestPoint;
class SceneObject;
struct Box;

void ShowConquestPoint(ConquestPoint& point);
// A fence along its sides, in the colour of the team that may be there, or of a warning.
void ShowEdgeOf(const Box& area, int team, SceneObject& parent);
void ShowBorder(SceneObject& border);  // a sphere that is 1 across
