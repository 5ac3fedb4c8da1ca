#include "backend_server/startup_record.h"

#include "backend/backend_rules.h"
#include "backend/menu_replies.h"
#include "backend_server/wares.h"
#include "base/digest.h"
#include "base/text.h"
#include "catalogue/player_customizable.h"

// Changes with the file, so that nobody has to remember to raise it.
static std::string LanguageVersion(const Request& request) {
  constexpr size_t Digits = 12;
  const std::string language = request.form.Text("language");
  if (!Shelf::IsPlainName(language)) return "";
  return Sha256(request.shelf.File(Text("languages/", language, "Translation.txt")).value_or(""))
      .substr(0, Digits);
}

StartupRecord StartupRecordFor(const Request& request) {
  auto record = request.shelf.Read<StartupRecord>("backend/StartupRecord");
  for (std::string* address : {&record.privacyPolicyURL, &record.communityLink, &record.featuredImageURL,
                               &record.featuredLink, &record.popupImageURL, &record.popupLink})
    *address = Replaced(*address, "{base}", request.base);
  record.freeGoldID = Replaced(record.freeGoldID, "{isoWeek}", UtcText(request.now, "%G-%V"));
  record.languageVersion = LanguageVersion(request);
  record.LuckyBoxCooldownSeconds = request.shelf.Read<LuckyBoxRules>("backend/LuckyBox").cooldownSeconds;
  // What the operator sells goes before the backend's own choice, but not where its price was mistyped: what
  // costs nothing is everybody's.
  if (SalePriceIn(record.salePrice) && request.now < UtcTimeIn(record.saleEnd)) return record;
  const auto sale = SaleAt(request.now, request.shelf);
  record.salePrice = Text(sale ? sale->cost : 0);
  record.saleEnd = UtcText(sale ? sale->end : 0);
  if (sale) {
    record.featuredType = static_cast<int>(sale->part->customizationType);
    record.featuredIndex = sale->part->customizationID;
  }
  return record;
}
