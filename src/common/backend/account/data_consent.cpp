/*
 * Answers the consent questions afresh from the sealed store, where the region flag lies under its
 * bare key and the other answers under one made by KeyHere.
 */
#include "backend/account/data_consent.h"

#include "backend/account/account_manager.h"
#include "backend/known_backend.h"
#include "base/store.h"

std::string DataConsent::KeyHere(std::string_view key) {
  return KnownBackend::KeyAbroad(key);
}

bool DataConsent::IsOldEnough() {
  constexpr int YoungestAge = 13;
  return AccountManager::PlayerAge() >= YoungestAge;
}

bool DataConsent::AwaitsAnswer() {
  // A stored refusal is an answer too, hence Has and not Read.
  return SealedStore().Read(RegionKey, false) && !SealedStore().Has(KeyHere(ConsentKey));
}

bool DataConsent::CollectDeviceData() {
  const Store& answers = SealedStore();
  return answers.Read(KeyHere(SeenKey), false) && answers.Read(KeyHere(CollectionKey), false) &&
         IsOldEnough() && (!answers.Read(RegionKey, false) || answers.Read(KeyHere(ConsentKey), false));
}
