// Lets the bake check and pack what the backend serves.
#include "backend/backend_protocol.h"
#include "backend/backend_rules.h"
#include "base/bake.h"
#include "base/content.h"
#include "tuning/tuning_object.h"

void HouseRules::Check(JsonNotes& notes) const {
  if (acceptedVersions.empty()) notes.Add("wants acceptedVersions, or no game is let in");
}

void PriceRules::Check(JsonNotes& notes) const {
  // Both ends are allowed: 0 and 1 pass, 1.5 and -0.1 get a note. The value itself stays as it was
  // read.
  if (sale.factor < 0 || sale.factor > 1) notes.Add("wants a factor from 0 to 1 for the sale");
}

// The variable exists so that its initialiser runs the entries at program start. The chain stops
// at the first entry that gives false, and those behind it are then not made.
static const bool answersAreEntered = ContentKind::Enter<StartupRecord>("backend/StartupRecord") &&
                                      ContentKind::Enter("backend/House", CheckContent<HouseRules>) &&
                                      ContentKind::Enter("backend/Prices", CheckContent<PriceRules>) &&
                                      ContentKind::Enter<ExperienceRules>("backend/Experience") &&
                                      ContentKind::Enter<LuckyBoxRules>("backend/LuckyBox") &&
                                      Baker::EnterVerbatim({".txt", ".html", ".blocks"});
