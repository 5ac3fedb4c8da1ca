// The class of the robot's body with its level and ability, and the name that the player gives the robot.
#include "backend/account/account_manager.h"
#include "catalogue/body.h"
#include "catalogue/body_class.h"
#include "catalogue/ownership.h"
#include "core/bad_words.h"
#include "language/language_manager.h"
#include "menus/garage/customize_screen.h"
#include "menus/garage/garage_texts.h"
#include "objects/component_entry.h"
#include "player/bot_name.h"
#include "robot/player.h"
#include "widgets/controls/text_field.h"
#include "widgets/image.h"
#include "widgets/label.h"

static float ShareOfLevel(std::int64_t xp, int level) {
  const std::int64_t start = AccountManager::XPForRank(level, true),
                     end = AccountManager::XPForRank(level + 1, true);
  return end > start ? float(double(xp - start) / double(end - start)) : 1;
}

class ClassPlate : public GarageSection {
  MEMBERS(ClassPlate);
  FIELD(Ref<Image>, classIcon);
  FIELD(Ref<Label>, className);
  FIELD(Ref<Label>, classLevelName);
  FIELD(Ref<Image>, classLevelBar);
  FIELD(Ref<Label>, abilityName);
  FIELD(Ref<Label>, abilityInfo);
  FIELD(Ref<Label>, abilityStats);
  FIELD(Ref<TextField>, botNameField);

  void Refresh() override {
    const Body& body = *Garage().Robot().body;
    const std::string name(NameOf(body.classType));
    const int level = ClassLevel(body.classType);
    classIcon->picture = "class_" + Lower(name);
    className->Say(name);
    classLevelName->text = Translate("LEVEL [x]", AccountManager::GetRankName(level, true));
    const bool isOwned = Ownership::Unlocked(body);
    classLevelName->Object().SetActive(isOwned);
    classLevelBar->Object().Parent()->SetActive(isOwned);
    classLevelBar->share = ShareOfLevel(ClassXP(body.classType), level);
    abilityName->Say(body.bodyClass->abilityName);
    abilityInfo->Say(body.bodyClass->description);
    abilityStats->text = AbilityStats(*body.bodyClass, level);
    botNameField->isOff = !isOwned;
    if (std::exchange(named, &body) != &body || !botNameField->HasFocus())
      botNameField->Show(OwnBotName(body));
  }

  void SetBotName(std::string name) {
    named->SaveBotName(HasBadWord(name) ? Translate("Default Robot") : name);
  }
  OPERATION(SetBotName)

 private:
  const Body* named = nullptr;
  bool wasTyping = false;

  // Not before, or half a name would be taken from under the player's hands.
  void Update() override {
    const bool isTyping = botNameField->HasFocus();
    if (std::exchange(wasTyping, isTyping) && !isTyping) botNameField->Show(OwnBotName(*named));
  }
};
COMPONENT(ClassPlate);
