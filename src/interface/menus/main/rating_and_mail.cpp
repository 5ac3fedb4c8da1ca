// What the player tells the people who make the game, and what they write back.
#include <langinfo.h>

#include <clocale>
#include <ctime>

#include "backend/account/account_manager.h"
#include "backend/account/account_requests.h"
#include "backend/offers.h"
#include "base/clock.h"
#include "base/store.h"
#include "language/language_manager.h"
#include "menus/main/menu_pages.h"
#include "menus/widgets/screen_helpers.h"
#include "objects/component_entry.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "widgets/controls/button.h"
#include "widgets/controls/popup.h"
#include "widgets/controls/scroll_panel.h"
#include "widgets/controls/text_field.h"
#include "widgets/image.h"
#include "widgets/label.h"
#include "widgets/text/letters.h"

constexpr int NoStars = -1;
constexpr const char* NotSent = "The message could not be sent.";

class Rating : public Component {
  MEMBERS(Rating);
  FIELD(Ref<Popup>, rateGameOverlay);
  FIELD(Ref<Label>, rateGameRequestText);
  FIELD(Ref<SceneObject>, stars);
  FIELD(Ref<Button>, rateButton);
  FIELD(Ref<Popup>, provideFeedbackOverlay);
  FIELD(Ref<TextField>, provideFeedbackInputField);
  FIELD(Ref<Button>, sendButton);

  void Ask() {
    const StartupRecord& record = Offers::Current().record;
    rateGameRequestText->Say(record.rateGameRequestText);
    SetStarRating(NoStars);
    if (MenuPages& pages = MenuPages::Around(*this); pages.IsShown("LuckyBox")) pages.GoHome();
    if (record.rateGameRequestForStars) return rateGameOverlay->Open();
    SetHasRatedGame();
    AskForWords();
  }
  OPERATION(Ask)

  void SetStarRating(int rating) {
    gameStarRating = rating;
    for (int place = 0; const auto& star : stars->Children()) {
      const bool isLit = star->Find<Button>()->isOn = place++ < rating;
      star->FindBelow<Image>(Which::InactiveToo)->picture = isLit ? "star" : "star_empty";
    }
  }
  OPERATION(SetStarRating)

  void RateGame() {
    SetHasRatedGame();
    rateGameOverlay->Close();
    AskForWords();
    AccountRequests::ProvideFeedback(gameStarRating, "", *this, [this](bool hasArrived) {
      if (!hasArrived) MenuPages::Around(*this).ShowNotice(Translate(NotSent));
    });
  }
  OPERATION(RateGame)

  void ProvideFeedback() {
    provideFeedbackOverlay->Close();
    AccountRequests::ProvideFeedback(
        gameStarRating, provideFeedbackInputField->Get(), *this, [this](bool hasArrived) {
          if (!hasArrived) provideFeedbackOverlay->Open();
          MenuPages::Around(*this).ShowNotice(Translate(hasArrived ? "Thank you!" : NotSent));
        });
  }
  OPERATION(ProvideFeedback)

 private:
  int gameStarRating = NoStars;

  void AskForWords() {
    provideFeedbackInputField->Show("");
    provideFeedbackOverlay->Open();
  }

  // A new version of the question is asked anew.
  static std::string RatedKey() { return "HasRatedGame" + Offers::Current().record.feedbackVersion; }
  static bool HasRatedGame() {
    return Offers::Current().record.feedbackVersion.empty() || SealedStore().Read(RatedKey(), false);
  }
  static void SetHasRatedGame() { SealedStore().Write(RatedKey(), true); }

  void Update() override {
    rateButton->isOff = gameStarRating == NoStars;
    sendButton->isOff = Trimmed(provideFeedbackInputField->Get()).empty();
    const AccountInfo& account = AccountManager::Info();
    const GameGeneralSettings& tuning = GameSettings::General();
    const bool hasPlayed =
        account.kills >= tuning.minKillsForRate || account.deaths >= tuning.minDeathsForRate;
    if (hasPlayed && !HasRatedGame() && !rateGameOverlay->Object().IsActive()) Ask();
  }
};
COMPONENT(Rating);

// With the sign between the numbers, and the words for the halves of the day, that the player's system uses.
// Where it has no such words, the hours run to 24.
static std::string LocalTimeText(std::time_t time) {
  static const locale_t own = newlocale(LC_ALL_MASK, "", nullptr),
                        culture = own ? own : newlocale(LC_ALL_MASK, "C", nullptr);
  std::tm local{};
  if (!localtime_r(&time, &local)) return "";
  const auto written = [&](const char* format) {
    char text[40] = "";
    strftime_l(text, sizeof text, format, &local, culture);
    return std::string(text);
  };
  const std::string date = nl_langinfo_l(D_FMT, culture);
  const size_t sign = date.find_first_of("/.-");
  return Replaced(written("%m/%d/%Y"), "/", sign == date.npos ? "/" : date.substr(sign, 1)) +
         written(written("%p").empty() ? " %H:%M" : " %-I:%M %p");
}

class MailRow : public Component {
  MEMBERS(MailRow);
  FIELD(Ref<Label>, fromNameText);
  FIELD(Ref<Label>, messageText);
  FIELD(Ref<Label>, dateText);

  void SetMessage(const MailMessage& mail) {
    const bool isOwn = IsNamed(mail.sender, AccountManager::Username());
    fromNameText->text = WithTagsDefused(mail.sender);
    if (isOwn) fromNameText->text += Text(" <color=yellow>", Translate("(YOU)"), "</color>");
    messageText->text = WithTagsDefused(isOwn ? mail.message : Translate(mail.message));
    dateText->text = LocalTimeText(mail.time);
  }
};
COMPONENT(MailRow);

class MailPage : public Component {
  MEMBERS(MailPage);
  FIELD(Ref<SceneObject>, mailMessagesContent);
  FIELD(Asset<Template>, row);
  FIELD(Ref<SceneObject>, emptyNote);
  FIELD(Ref<TextField>, mailMessagesInputField);

  void SendMailMessage() {
    const std::string typed = mailMessagesInputField->Get();
    if (Trimmed(typed).empty() || Clock::Unscaled() - timeLastMailSent < SecondsBetweenMails) return;
    timeLastMailSent = Clock::Unscaled();
    mailMessagesInputField->Show("");
    AccountRequests::ProvideFeedback(NoStars, typed, *this, [this, typed](bool hasArrived) {
      if (hasArrived) return;
      if (mailMessagesInputField->Get().empty()) mailMessagesInputField->Show(typed);
      MenuPages::Around(*this).ShowNotice(Translate(NotSent));
    });
  }
  OPERATION(SendMailMessage)

 private:
  static constexpr double SecondsBetweenMails = 3;
  double timeLastMailSent = -SecondsBetweenMails;

  void Created() override { AccountManager::recordApplied.Subscribe(*this, &MailPage::RefreshMailMessages); }
  void Enabled() override { RefreshMailMessages(); }

  void RefreshMailMessages() {
    if (!Object().IsActiveInScene()) return;
    AccountRequests::MailRead();
    DiscardChildren(*mailMessagesContent);
    for (const MailMessage& mail : AccountManager::Info().messages)
      AddRow<MailRow>(*row, *mailMessagesContent).SetMessage(mail);
    emptyNote->SetActive(mailMessagesContent->Children().empty());
    mailMessagesContent->FindAbove<ScrollPanel>()->ScrollTo(0);
  }
};
COMPONENT(MailPage);
