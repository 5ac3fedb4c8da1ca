// LABELS real_time
#include "menus/lucky_box/lucky_box.h"

#include "backend/account/account_login.h"
#include "backend/account/account_manager.h"
#include "backend/account/account_requests.h"
#include "backend/backend_rules.h"
#include "base/content.h"
#include "language/language_manager.h"
#include "support/full_menu.h"
#include "support/local_backend.h"
#include "widgets/label.h"

namespace {
struct LuckyBoxPage : TestGame, Trackable {
  LocalBackend backend;
  LuckyBoxPage() {
    OpenMainMenu(*this);
    AcceptPrivacy();
    AwaitAnswers();
    Run(0.05f);
  }
  static int Wealth() { return AccountManager::Credits() + AccountManager::Gold(); }
  void OpenBox() {
    Click("Frame/Available/Open");
    Run(3.5f);  // the film
    AwaitAnswers();
    Run(8.5f);
    AwaitAnswers();
    Run(0.1f);
  }
};
}  // namespace

TEST_CASE("the box holds camos, gold and credits by their chances") {
  using enum RewardCategory;
  const std::vector<std::pair<float, RewardCategory>> rows{{0, Camo},     {0.3f, Camo},     {0.31f, Gold},
                                                           {10.3f, Gold}, {10.4f, Credits}, {100, Credits}};
  for (const auto& [percent, category] : rows) CHECK(LuckyPrize::CategoryAt(percent) == category);
}

TEST_CASE_FIXTURE(TestGame, "the time left is told in what matters, and prizes keep within their bounds") {
  const std::vector<std::pair<int, std::string>> rows{
      {70, "1m 10s"}, {3599, "59m 59s"}, {3600, "1h 0m 0s"}, {93'784, "1d 2h 3m 4s"}};
  for (const auto& [seconds, text] : rows) CHECK(TimeLeftText(seconds) == text);
  LuckyBoxRules believed;
  REQUIRE(Content::Read("backend/LuckyBox", believed));
  for (int i = 0; i < 1000; i++) {
    const int gold = LuckyPrize::Draw(RewardCategory::Gold).amount,
              credits = LuckyPrize::Draw(RewardCategory::Credits).amount;
    CHECK((gold >= 10 && gold <= believed.mostGold));
    CHECK((credits >= 160 && credits <= believed.mostCredits));
  }
}

TEST_CASE_FIXTURE(LuckyBoxPage, "a film opens the box, its prize is paid, and the next one takes its time") {
  const int before = Wealth();
  Click("Offers/LuckyBox");
  Run(0.1f);
  OpenBox();
  CHECK(IsOnScreen("Frame/Won/LuckyCard"));
  CHECK(Wealth() > before);
  Click("LuckyBox/Frame/Next");
  Run(0.1f);
  CHECK(!LuckyBox::LuckyBoxAvailable());
  CHECK(TextAt("Frame/Unavailable/Time").starts_with("Available in..."));
  OpenMainMenu(*this);
  CHECK(TextAt("Offers/LuckyBox/Words/Note").starts_with("Next box in "));
  CHECK(LuckyBox::SecondsLeft() > 14'000);
}

TEST_CASE_FIXTURE(LuckyBoxPage, "who leaves before the reel has stopped has the prize all the same") {
  const int before = Wealth();
  Click("Offers/LuckyBox");
  Run(0.1f);
  Click("Frame/Available/Open");
  Run(3.5f);
  AwaitAnswers();
  Click("LuckyBox/Frame/Head/Back");
  AwaitAnswers();
  Run(0.1f);
  CHECK(Wealth() > before);
}

TEST_CASE_FIXTURE(LuckyBoxPage, "a prize that the backend doesn't grant is never shown as won") {
  Click("Offers/LuckyBox");
  Run(0.1f);
  const int before = Wealth();
  SUBCASE("because another machine has opened the box") {
    AccountRequests::OpenedLuckyBox(nullptr, 0, 0, *this, [](const std::string&) {});
    AwaitAnswers();
  }
  SUBCASE("because it is gone") {
    backend.Kill();
  }
  SUBCASE("because some network answers in its place") {
    Web::standIn = [](const WebRequest& request) -> std::optional<WebAnswer> {
      const bool isCaught = request.address.ends_with("open_lucky_box.php");
      return isCaught ? std::optional(WebAnswer{"<html>Please log in</html>", "", 200}) : std::nullopt;
    };
  }
  OpenBox();
  CHECK(!IsOnScreen("Frame/Won/LuckyCard"));
  CHECK(IsOnScreen("Notice/Window/Text"));
  CHECK(Wealth() == before);
  AwaitAnswers();
  CHECK(LuckyBox::SecondsLeft() > 0);
}

TEST_CASE_FIXTURE(LuckyBoxPage, "the cards follow a change of language") {
  Click("Offers/LuckyBox");
  Run(0.1f);
  Strike(Key::Escape);
  LanguageManager::Choose("russian");
  Click("Offers/LuckyBox");
  Run(0.1f);
  for (Label* label : PanelAt("Frame/Reel").Object().AllBelow<Label>())
    CHECK(label->text.find("CREDITS") == std::string::npos);
}

TEST_CASE_FIXTURE(LuckyBoxPage, "a key pressed during the film closes that, and not the page beneath it") {
  Click("Offers/LuckyBox");
  Run(0.1f);
  Click("Frame/Available/Open");
  Run(1);
  CHECK(IsOnScreen("Clip/Skip"));
  Strike(Key::Escape);
  Run(0.1f);
  CHECK(!IsOnScreen("Clip/Skip"));
  CHECK(IsOnScreen("Frame/Available/Open"));
}
