// What the catalogue's names of objects stand for.
#pragma once
#include <string>

class SceneObject;

// A new child of the parent: the shape of that name, the template of that name, or the template with the
// shape on its root. So a part needs a template only where it does something.
SceneObject& PlacePartObject(const std::string& name, SceneObject& parent);
SceneObject& MakePartObject(const std::string& name,
                            SceneObject& parent);  // never one that was made in advance

// Gives the object the place and scale of another that hangs, however deep, below the same parent.
void CopyPlace(SceneObject& object, const SceneObject& model);
