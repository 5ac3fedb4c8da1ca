// The parts that the active slot can take: the strip of
// bodies, and the list beside the robot with its categories.
#include "backend/menu_replies.h"
#include "catalogue/body.h"
#include "catalogue/ownership.h"
#include "catalogue/saved_loadout.h"
#include "language/language_manager.h"
#include "menus/garage/customize_screen.h"
#include "menus/garage/garage_card.h"
#include "menus/garage/garage_texts.h"
#include "menus/garage/snapping_scroll_view.h"
#include "menus/widgets/screen_helpers.h"
#include "objects/component_entry.h"

class PartListView : public GarageSection {
  MEMBERS(PartListView);
  FIELD(Asset<Template>, cardLayout);
  FIELD(Ref<SceneObject>, content);

  void Refresh() override {
    const CustomizeScreen& garage = Garage();
    const Fitting fitting = garage.Editor().FittingOf(*garage.activeCustomizedPart);
    const PartList listed = fitting.Listed(garage.SelectedCategory);
    const bool isNew = listed != parts || fitting.team != team;
    if (isNew) Rebuild(listed, fitting.team);

    const PlayerCustomizable* saved = garage.Editor().SavedIn(*garage.activeCustomizedPart);
    for (size_t i = 0; i < parts.size(); i++) {
      cards[i]->Mark(parts[i] == saved, !Ownership::Unlocked(*parts[i]));
      cards[i]->SetChosen(parts[i] == &garage.ActivePart());
      WriteNote(*cards[i], *parts[i], fitting);
    }
    const auto chosen = std::ranges::find(parts, &garage.ActivePart());
    const int index = chosen == parts.end() ? 0 : int(chosen - parts.begin());
    SnappingScrollView& scroll = *Object().Find<SnappingScrollView>();
    isNew ? scroll.SelectItem(index) : void(scroll.currentSelection = index);
  }

 private:
  PartList parts;
  std::vector<Ref<GarageCard>> cards;
  int team = 0;

  void Created() override {
    Object().Find<SnappingScrollView>()->selectionChanged.Subscribe(
        *this, [this](int index) { Garage().TryOn(*parts[index]); });
  }
  void Disabled() override { parts.clear(); }

  void Rebuild(const PartList& listed, int listedTeam) {
    parts = listed;
    team = listedTeam;
    cards.clear();
    DiscardChildren(*content);
    for (const PlayerCustomizable* part : parts) {
      GarageCard& card = GarageCard::Add(*cardLayout, *content, part->name,
                                         [this, part] { Garage().SetCustomization(*part); });
      card.nameText->Say(part->name);
      const bool isBody = part->customizationType == CustomizationType::Body;
      card.ShowPicture(*part, team,
                       isBody ? SavedLoadout::PaintOf(BodyType(part->customizationID)) : Color());
      cards.push_back(card);
    }
  }

  bool IsOnlyTriedOn(const PlayerCustomizable& part) const {
    return Garage().isOnlyTriedOn && &part == &Garage().ActivePart();
  }

  static bool CanBuyNow(const PlayerCustomizable& part) {
    return part.cost > 0 && !Ownership::Unlocked(part) && WhyNotForSale(part).empty() &&
           CanPay({part.cost, part.costsGold});
  }

  void WriteNote(GarageCard& card, const PlayerCustomizable& part, const Fitting& fitting) const {
    Label& note = *card.lowerText;
    const bool hasRoom = fitting.HasRoomFor(part), isOfClass = part.InWeightClass(fitting.body);
    if (!hasRoom || !isOfClass) card.WrongClass();
    note.color = !hasRoom || !isOfClass ? "warning" : CanBuyNow(part) ? "accent" : "second";
    if (!hasRoom)
      note.text = Translate(part.limitPerVehicle == 1 ? "Only one per robot" : "No room for another");
    else if (!isOfClass)
      note.text = ClassesOf(part);
    else if (IsOnlyTriedOn(part))
      note.text = Translate("Press to keep");
    else if (part.customizationType == CustomizationType::Body)
      note.text = BodyNote(static_cast<const Body&>(part));
    else if (!Ownership::Unlocked(part))
      note.text = PriceNote(part);
    else
      note.text = part.weight > 0 ? Translate("[x] t", StatNumber(part.weight)) : "";
    note.Object().SetActive(!note.text.empty());
  }

  static std::string BodyNote(const Body& body) {
    if (!Ownership::Unlocked(body)) return PriceNote(body);
    const std::string name = Translate(std::string(NameOf(body.classType)));
    const std::string wait =
        CustomizeScreen::IsInMatch() ? RespawnCountdown(body.DelayUntilNextRespawn()) : "";
    return wait.empty() ? name : name + "  " + wait;
  }

  void Update() override {
    if (!CustomizeScreen::IsInMatch()) return;
    for (size_t i = 0; i < parts.size(); i++)
      if (parts[i]->customizationType == CustomizationType::Body && !IsOnlyTriedOn(*parts[i]))
        cards[i]->lowerText->text = BodyNote(static_cast<const Body&>(*parts[i]));
  }
};
COMPONENT(PartListView);

class CategoryBar : public GarageSection {
  MEMBERS(CategoryBar);
  FIELD(Asset<Template>, tabLayout);
  FIELD(Ref<SceneObject>, tabs);

  void Refresh() override {
    const auto categories = Garage().Editor().FittingOf(*Garage().activeCustomizedPart).Categories();
    tabs->SetActive(categories.size() > 1);
    DiscardChildren(*tabs);
    for (const CategoryType category : categories) {
      GarageCard& tab = GarageCard::Add(*tabLayout, *tabs, std::string(NameOf(category)),
                                        [this, category] { Garage().SelectCategory(category); });
      tab.nameText->text = CategoryName(category);
      tab.SetChosen(category == Garage().SelectedCategory);
    }
  }
};
COMPONENT(CategoryBar);
