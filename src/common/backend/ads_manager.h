// Shows ads, keeps the game silent meanwhile, and says what came of one.
#pragma once
#include "device/ads.h"
#include "objects/component.h"

class AdsManager : public Component {
  MEMBERS(AdsManager);
  FIELD(std::string, appKey);

  // One of the two runs, once, if the listener still lives: the second with Closed for an ad that was
  // skipped. A later call takes the place of an earlier one.
  static void ShowRewardedAd(const Trackable& listener, std::function<void()> onAdWatched,
                             std::function<void(AdEvent)> onAdFailed);
  static void ShowInterstitialAd() { Ads::Show(AdKind::Interstitial); }

 private:
  struct Viewer {
    WeakHandle life;
    std::function<void()> onAdWatched;
    std::function<void(AdEvent)> onAdFailed;
  };
  static inline Ref<AdsManager> Instance;
  Viewer viewer;
  bool showingAd = false;
  double timeLastGotInterstitialAd = -10;

  void FirstFrame() override;
  void Update() override;
  void Hear(AdKind kind, AdEvent event);
};
