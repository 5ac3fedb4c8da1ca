/*
 * Plays a motion of the theme on a panel as it comes or goes. Play copies the motion and notes the
 * time, Adjust bends the panel's manner by how far it has got, and Update ends it, switching the
 * object off after one that leaves. Progress needs a motion that is playing, so its callers check
 * first.
 */
#include "widgets/panel_motion.h"

#include "base/clock.h"
#include "base/easing.h"
#include "base/log.h"
#include "objects/component_entry.h"

COMPONENT(PanelMotion);

void ReadJson(const Json& json, PanelMotion& motion, JsonNotes& notes) {
  ReadFields(json, motion, notes);
  CheckNamed(Theme::Current().motions, motion.onShow, notes);
}

void PanelMotion::Play(std::string name) {
  const auto& motions = Theme::Current().motions;
  const auto found = motions.find(name);
  if (found == motions.end()) return Log::WarnOnce("the theme has no motion ", name);
  playing = found->second;
  began = Clock::Unscaled();
}

float PanelMotion::Progress() const {
  return playing->seconds > 0 ? Clamp01(static_cast<float>(Clock::Unscaled() - began) / playing->seconds) : 1;
}

void PanelMotion::Enabled() {
  if (!onShow.empty()) Play(onShow);
}

void PanelMotion::Update() {
  if (!playing || Progress() < 1) return;
  if (std::exchange(playing, std::nullopt)->leaves) Object().SetActive(false);
}

void PanelMotion::Adjust(PanelManner& manner) {
  if (!playing) return;
  // Squared so that the motion slows towards its end. Halfway, left is 0.25: a panel that comes is
  // 0.25 away, one that leaves 0.75.
  const float left = (1 - Progress()) * (1 - Progress());
  const float away = playing->leaves ? 1 - left : left;
  manner.swell *= Blend(1, playing->scale, away);
  manner.tint.a *= Blend(1, playing->alpha, away);
  manner.shift = manner.shift + playing->offset * away;
  manner.isLeaving |= playing->leaves;
}
