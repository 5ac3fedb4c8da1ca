/*
 * Runs ads through one component. Update keeps an interstitial loaded, ShowRewardedAd notes in
 * viewer who is waiting, and Hear turns the events of ads into muting and at most one callback for
 * each viewer.
 */
#include "backend/ads_manager.h"

#include "base/clock.h"
#include "device/input.h"
#include "objects/component_entry.h"
#include "sound/mixer.h"

COMPONENT(AdsManager);

void AdsManager::FirstFrame() {
  Instance = this;
  Ads::Initialise(appKey);
  Ads::hasConsent = false;
  Ads::happened.Subscribe(*this, &AdsManager::Hear);
}

void AdsManager::Update() {
  constexpr double SecondsBetweenChecks = 3;
  Ads::isPaused = !Input::HasFocus();
  if (Clock::Unscaled() - timeLastGotInterstitialAd <= SecondsBetweenChecks) return;
  timeLastGotInterstitialAd = Clock::Unscaled();
  if (!Ads::IsInterstitialReady()) Ads::LoadInterstitial();
}

void AdsManager::ShowRewardedAd(const Trackable& listener, std::function<void()> onAdWatched,
                                std::function<void(AdEvent)> onAdFailed) {
  // Without the component nobody would hear the events, so the caller is told at once.
  if (!Instance) return onAdFailed(AdEvent::ShowFailed);
  Instance->viewer = {listener.OwnHandle(), std::move(onAdWatched), std::move(onAdFailed)};
  Ads::Show(AdKind::Rewarded);
}

void AdsManager::Hear(AdKind kind, AdEvent event) {
  const bool hasEnded = event == AdEvent::Closed || event == AdEvent::ShowFailed;
  const bool isRewarded = kind == AdKind::Rewarded;
  if (event == AdEvent::Opened) showingAd = true;
  // A click on a rewarded ad ends the silence at once; an interstitial must close first.
  if (hasEnded || (isRewarded && event == AdEvent::Clicked)) showingAd = false;
  Mixer::isMuted = showingAd;

  if (!isRewarded || (!hasEnded && event != AdEvent::Rewarded)) return;
  // Emptied before the callback, so the Closed that follows a Rewarded doesn't report a failure as
  // well.
  const Viewer told = std::exchange(viewer, {});
  if (!told.life.IsOver()) hasEnded ? told.onAdFailed(event) : told.onAdWatched();
}
