// Lets the bake check and pack what the backend serves.
#include "backend/backend_protocol.h"
#include "backend/backend_rules.h"
#include "base/bake.h"
#include "base/content.h"

static const bool answersAreEntered = ContentKind::Enter<StartupRecord>("backend/StartupRecord") &&
                                      ContentKind::Enter<HouseRules>("backend/House") &&
                                      ContentKind::Enter<PriceRules>("backend/Prices") &&
                                      ContentKind::Enter<ExperienceRules>("backend/Experience") &&
                                      ContentKind::Enter<LuckyBoxRules>("backend/LuckyBox") &&
                                      Baker::EnterVerbatim({".txt", ".html", ".blocks"});
