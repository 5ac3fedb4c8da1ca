// Hidden copies of each part's wreck, made with the map, so that a robot's end places nothing new.
#pragma once
#include <map>
#include <string>
#include <vector>

#include "catalogue/part_types.h"
#include "objects/template.h"

struct PlayerCustomizable;

class WreckPool {
 public:
  // The copies wait under the holder. Prepare sees each before anything in it is created.
  void InitPooledObjects(const PlayerCustomizable& part, int count, SceneObject& holder,
                         const Template::Prepare& prepare = {});
  // A hidden piece, now at its scene's root; where all are out, any one of them as it is. None without a
  // pool.
  SceneObject* GetPooledObject(const PlayerCustomizable& part, BodyType body) const;

 private:
  std::map<std::pair<const PlayerCustomizable*, std::string_view>, std::vector<Ref<SceneObject>>>
      pieces;  // by the catalogue's own name of the template
};
