#include "backend/account/data_consent.h"

#include "backend/account/account_manager.h"
#include "base/store.h"

bool DataConsent::IsOldEnough() {
  constexpr int YoungestAge = 13;
  return AccountManager::PlayerAge() >= YoungestAge;
}

bool DataConsent::AwaitsAnswer() {
  return SealedStore().Read(RegionKey, false) && !SealedStore().Has(ConsentKey);
}

bool DataConsent::CollectDeviceData() {
  const Store& answers = SealedStore();
  return answers.Read(SeenKey, false) && answers.Read(CollectionKey, false) && IsOldEnough() &&
         (!answers.Read(RegionKey, false) || answers.Read(ConsentKey, false));
}
