/*
 * Plays ads as a mere timer. Requests change the state at once but only queue their events;
 * Dispatch moves the clip on, ends it when its time is up and then raises what has queued. One
 * clip runs at a time.
 */
#include "device/ads.h"

#include "base/clock.h"
#include "base/log.h"
#include "objects/start_options.h"

static const bool adsAreEntered =
    StartOption::Enter({"--failing-ads", "", "lets every ad fail",
                        [](StartOptions&, const std::string&) { return Ads::isFailing = true; }});

namespace {
struct Clip {
  AdKind kind;
  float seconds = 0;
};

struct AdState {
  bool hasKey = false, isInterstitialReady = false;
  std::optional<Clip> clip;
  std::vector<std::pair<AdKind, AdEvent>> untold;
} ads;
}  // namespace

void Ads::Initialise(const std::string& appKey) {
  ads.hasKey = !appKey.empty();
}

bool Ads::CanBeWatched() {
  return ads.hasKey;
}

bool Ads::IsInterstitialReady() {
  return ads.isInterstitialReady;
}

void Ads::LoadInterstitial() {
  ads.isInterstitialReady = ads.hasKey && !isFailing;
  ads.untold.push_back(
      {AdKind::Interstitial, ads.isInterstitialReady ? AdEvent::Ready : AdEvent::LoadFailed});
}

void Ads::Show(AdKind kind) {
  if (ads.clip && ads.clip->kind == kind) return;  // the clip that runs serves this wish too
  // Asking for an interstitial uses up the loaded one, even where showing it then fails; a
  // rewarded clip needs only the key.
  const bool isAtHand = kind == AdKind::Rewarded ? ads.hasKey : std::exchange(ads.isInterstitialReady, false);
  const bool canShow = isAtHand && !isFailing && !ads.clip;
  if (canShow) ads.clip = Clip{kind};
  ads.untold.push_back({kind, canShow ? AdEvent::Opened : AdEvent::ShowFailed});
}

std::optional<float> Ads::Progress() {
  return ads.clip ? std::optional(ads.clip->seconds / ClipSeconds) : std::nullopt;
}

void Ads::Click() {
  if (ads.clip) ads.untold.push_back({ads.clip->kind, AdEvent::Clicked});
}

void Ads::Skip() {
  // Empties the clip while its kind is read, so a second call does nothing.
  if (ads.clip) ads.untold.push_back({std::exchange(ads.clip, {})->kind, AdEvent::Closed});
}

void Ads::Dispatch() {
  if (ads.clip && !isPaused) ads.clip->seconds += Clock::UnscaledFrameTime();
  if (ads.clip && ads.clip->seconds >= ClipSeconds) {
    // Queued before Skip adds Closed, so listeners hear of the reward first.
    if (ads.clip->kind == AdKind::Rewarded) ads.untold.push_back({AdKind::Rewarded, AdEvent::Rewarded});
    Skip();
  }
  // The queue is emptied before anyone is told, so a listener may call Show or LoadInterstitial;
  // what that queues waits for the next Dispatch.
  for (const auto& [kind, event] : std::exchange(ads.untold, {})) happened.Raise(kind, event);
}

void Ads::Close() {
  // Forgets the key and drops events not yet told; Initialise must come again before an ad can be
  // shown.
  ads = {};
  hasConsent = isPaused = isFailing = false;
}
