// Plays the theme's motions on a panel: pages that fade
// in, numbers that pop. They run while time stands still.
#pragma once
#include "widgets/panel.h"

class PanelMotion : public Widget {
  MEMBERS(PanelMotion);
  FIELD(std::string, onShow);

  void Play(std::string name);
  OPERATION(Play)
  void Adjust(PanelManner& manner) override;

 private:
  std::optional<MotionStyle> playing;
  double began = 0;
  float Progress() const;
  void Enabled() override;
  void Update() override;
};

void ReadJson(const Json& json, PanelMotion& motion, JsonNotes& notes);
