// Whether the player's data may be collected. Worked out from the stored answers each time, since a match can
// start without the menu that asks for them. They hold for one backend, since each operator does something
// else with the data.
#pragma once
#include <string>
#include <string_view>

class DataConsent {
 public:
  static constexpr std::string_view SeenKey = "seenGDPRScreen", RegionKey = "inGDPR",
                                    ConsentKey = "gdprConsentData", CollectionKey = "enableDataCollection";
  static std::string KeyHere(std::string_view key);  // of all but the region

  static bool IsOldEnough();
  static bool AwaitsAnswer();  // where the law wants a clear yes
  static bool CollectDeviceData();
};
