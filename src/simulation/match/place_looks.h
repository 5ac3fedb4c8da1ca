// How the places of the rules are seen in the world. Nothing is built where nobody looks.
#pragma once
#include <vector>

#include "picture/material.h"

class ConquestPoint;
class MeshVisual;
class SceneObject;
struct Box;

void ShowConquestPoint(ConquestPoint& point);
// A fence along its sides, in the colour of the team that may be there, or of a warning.
void ShowEdgeOf(const Box& area, int team, SceneObject& parent);
void ShowBorder(SceneObject& border);  // a sphere that is 1 across

// For looks of a mode's own, which see to an audience themselves. Their colours may change at any time.
Color ColourOfTeam(int team);              // friend or foe
MeshVisual& AddBeam(SceneObject& parent);  // seen from afar
std::vector<MeshVisual*> AddFences(const Box& area, float height, const ShaderValues& values,
                                   SceneObject& parent);
