// The garage: content/templates/garage/Garage.json. This class knows what is being edited and is the door for
// all buttons; each section of the screen shows its share of that for itself.
#pragma once
#include "assembly/customized_part.h"
#include "menus/garage/loadout_editor.h"
#include "menus/garage/part_stats.h"
#include "objects/update_order.h"

struct Body;
class CustomizeScreen;
class GarageStage;
class Label;
class Popup;
class Scene;

class GarageSection : public Component {
 public:
  // Whenever anything has changed while it shows; once a frame at most, and never from within a click.
  virtual void Refresh() = 0;

 protected:
  CustomizeScreen& Garage() const;
};

class CustomizeScreen : public Component {
  MEMBERS(CustomizeScreen);
  static constexpr int order = UpdateOrder::Garage;
  static inline Ref<CustomizeScreen> Instance;  // none until it is first shown

  FIELD(Ref<GarageStage>, stage);
  FIELD(Ref<SceneObject>, editingBodyScreen);
  FIELD(Ref<SceneObject>, editingPartScreen);
  FIELD(Ref<SceneObject>, accessoriesScreen);
  FIELD(float, deployWaitCounter) = 0;  // seconds that the garage must have been open before the first start
  FIELD(Ref<Popup>, notEnoughGoldPopup);
  FIELD(Ref<Label>, notEnoughGoldText);
  FIELD(Ref<Label>, itemPurchaseText);  // on a plate of its own, which shows for a moment

  // What is being edited. The operations below change it.
  CustomizationGroup selectedCustomizationGroup = CustomizationGroup::Modules;
  Ref<CustomizedPart> activeCustomizedPart;
  CategoryType SelectedCategory = CategoryType::All;
  const Customization* selectedCustomization = nullptr;  // while sub-options are open
  bool isOnlyTriedOn = false;  // the active slot's part was scrolled to, and could be kept
  struct Purchase {
    const PlayerCustomizable* part;
    const Customization* option;  // of the part, if not itself is bought
    int slot, team;
    BodyType body;
    std::string buyer;
  };
  std::vector<Purchase> purchases;  // until the account's record has them
  PartStats
      statsToCompareWith;  // of the part that the slot had when it was chosen, or without the sub-option

  // customize_screen.cpp
  static void SetVisible(bool isVisible);
  static bool IsInMatch();
  static bool IsInGame();  // where its scene is loaded
  Player& Robot() const;
  LoadoutEditor Editor() const { return LoadoutEditor(Robot()); }
  const PlayerCustomizable& ActivePart() const { return *activeCustomizedPart->playerCustomizable; }
  const Body& SavedBody() const;
  const Body& BodyToDeploy() const;
  void SayNotEnoughGold(const std::string& wanted, int price);
  void Tell(const std::string& text, float seconds);
  bool IsEditingBody() const { return ActivePart().customizationType == CustomizationType::Body; }
  bool IsEditingPart() const { return editingPartScreen->IsActive(); }
  void RefreshSoon() { isStale = true; }
  bool IsStale() const { return isStale; }
  bool IsEditingAccessories() const { return accessoriesScreen->IsActive(); }
  bool IsDeploying() const;
  void Respawn();
  OPERATION(Respawn)

  // garage_navigation.cpp
  void SelectTeam(int team);
  OPERATION(SelectTeam)
  void SelectCustomizationGroup(int group);
  OPERATION(SelectCustomizationGroup)
  void SelectTopButton(CustomizedPart& slot);
  void EditAccessories();
  void SelectCategory(CategoryType category);
  void Back();  // by one page, and at last out of the garage
  OPERATION(Back)
  void SetCustomization(const PlayerCustomizable& part);  // of the active slot
  void TryOn(const PlayerCustomizable& part);             // saves nothing
  void KeepTriedOn();                                     // before leaving with it
  void Randomize();
  OPERATION(Randomize)
  static void ShowSkins();  // opens with the camos, and a random one tried on
  void ToggleOptions(int optionKind);
  void SelectOption(const Customization& option);
  void CloseOptions();
  OPERATION(CloseOptions)

 private:
  bool isStale = true;
  double deployLoadingUntil = 0;

  // customize_screen.cpp
  void HideMessage();
  void RequestDeploy();
  void Created() override;
  void LateUpdate() override;
  void Disabled() override;
  void Show();
  void SceneLoaded(Scene& scene);
  void FollowMatch();
  void ReadKeys();
  void RefreshSections();

  // garage_navigation.cpp
  void Edit(CustomizedPart& slot, bool isOnPartPage);
  void Fit(const PlayerCustomizable& part, bool isChosen);
  void KeepBought();
  void AccountChanged();
};
