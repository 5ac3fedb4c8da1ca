// Keeps a tag for every other robot, and keeps their names from covering anything.
#pragma once
#include "hud/markers/over_view.h"
#include "objects/template.h"

class NameTag;

class NameTags : public OverView {
  MEMBERS(NameTags);
  FIELD(Asset<Template>, nameTagPrefab);
  static inline Ref<NameTags> Instance;

  NameTag* Find(const Player& robot) const;

 protected:
  void Created() override;
  void Place(const HudView& view) override;

 private:
  std::vector<Ref<NameTag>> tags;
  std::vector<NameTag*> shown;

  void MatchRobots();
};
