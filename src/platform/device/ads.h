// Videos that pay the player or stand between matches. Here they are played locally.
#pragma once
#include <optional>
#include <string>

#include "base/event.h"

enum class AdKind { Rewarded, Interstitial };
enum class AdEvent { Ready, LoadFailed, Opened, Clicked, Rewarded, Closed, ShowFailed };

// A clip runs by the player's watch. What happens is told at the start of a later frame.
class Ads {
 public:
  static void Initialise(const std::string& appKey);  // nothing can be shown without a key
  static bool CanBeWatched();
  static void Show(AdKind kind);
  static void LoadInterstitial();
  static bool IsInterstitialReady();
  static inline Event<AdKind, AdEvent> happened;

  // For the screen that stands for the clip: how much of it has run, from 0 to 1, and what the viewer does.
  static std::optional<float> Progress();
  static void Click();
  static void Skip();  // closes without a reward

  static constexpr float ClipSeconds = 3;
  static inline bool hasConsent = false, isPaused = false;
  static inline bool isFailing = false;  // as if no ad could be had

  static void Dispatch();  // for the frame loop
  static void Close();
};
