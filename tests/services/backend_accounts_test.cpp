// LABELS real_time
#include <signal.h>
#include <sys/wait.h>

#include "base/database.h"
#include "base/digest.h"
#include "base/files.h"
#include "services/backend_visit.h"

TEST_CASE_FIXTURE(BackendVisit, "an account outlasts a killed server, which keeps no trace of its password") {
  // The name is in capitals on purpose: the streak must reach the account that Info reads as
  // Ada's.
  PostAs("ADA", "get_account_info.php", {{"higheststreak", "4"}});
  Restart(60);
  const AccountInfo info = Info();
  CHECK(info.credits == 400);
  CHECK(info.highestStreak == 4);
  PostAs("Ada", "provide_feedback.php", {{"stars", "5"}});
  // Looks through every file below the data folder, so a log or a copy beside the database counts
  // too.
  for (const std::string& file : FilesBelow(backend.data.path)) CHECK(!Mentions(*ReadFile(file), password));
}

TEST_CASE_FIXTURE(
    BackendVisit,
    "a player's own backend mends a damaged file from its copy, and an operator's is left alone") {
  const std::string file = backend.data.path + "/accounts.sqlite";
  backend.Start({"--while-needed"});
  kill(backend.process, SIGTERM);
  // Waits until the server has ended, since it could otherwise still write to the file that is
  // damaged next. Setting the process to 0 marks it as gone, so that nobody signals or awaits it
  // again.
  waitpid(std::exchange(backend.process, 0), nullptr, 0);
  // doctest runs the whole test once for each subcase, each time with a fresh visit, and both go
  // on below.
  SUBCASE("that is cut in half") {
    std::filesystem::resize_file(file, std::filesystem::file_size(file) / 2);
    // Without --while-needed the server refuses to start on the damaged file and must leave it as
    // it is, for the mending start below still has to find it.
    CHECK_THROWS(backend.Start());
  }
  SUBCASE("that is empty") {
    std::filesystem::resize_file(file, 0);
  }
  backend.Start({"--while-needed"});
  CHECK(Info().credits == 400);
  CHECK(std::filesystem::exists(file + ".damaged"));
}

TEST_CASE_FIXTURE(BackendVisit, "names that are taken, or that would break a reply, are refused") {
  // Replies are told apart by their first word, so a name like Errorist would look like a failure.
  // Others are taken in another case, hold separators or tags, are no valid UTF-8, or are too
  // short or, with 17 letters, too long.
  for (const std::string name :
       {"ada", "Al", "Errorist", "Guest1234", "a,b;c", "<b>Bo</b>", "x' OR '1'='1", "seventeen_letters",
        "%%fieldSep", "\xff\xfe\xfd", "Pit_Crew", "shit_happens"})
    CHECK_MESSAGE(Register(name).starts_with("error"), name);
  Register("Bolt");
  // The third letter is a capital i in place of the small L.
  CHECK_MESSAGE(Register("BoIt") == "error: that username is taken", "nobody could tell them apart");
  // The line break would add a header of its own to letters sent to this address.
  CHECK(Register("Bob", {{"email", "b@c\nBcc: all@far.example"}}).starts_with("error"));
  CHECK(Register("Bob", {{"password", ""}}).starts_with("error"));
}

TEST_CASE_FIXTURE(BackendVisit,
                  "a guest becomes a named account with all it has, but only by its own password") {
  // An empty name asks for a guest account; the reply starts with the name that was given to it.
  const std::string guest = Split(Register(""), Separator::Account)[0];
  PostAs(guest, "get_account_info.php", {{"higheststreak", "3"}});
  PostAs(guest, "provide_feedback.php", {{"stars", "-1"}, {"feedback", "Hello"}});
  CHECK(Info(guest).guestAccount);

  // Three ways that must fail: without the guest's password, without a new name, and with the
  // right password of an account that is no guest. The guest has to come through all of them
  // unchanged for the takeover below.
  CHECK(Register("Thief", {{"guestAccountUsername", guest}}).starts_with("error"));
  CHECK(Register("", {{"guestAccountUsername", guest}, {"guestAccountPassword", password}})
            .starts_with("error"));
  CHECK(Register("Thief", {{"guestAccountUsername", "Ada"}, {"guestAccountPassword", password}})
            .starts_with("error"));
  Register("Bob", {{"guestAccountUsername", guest}, {"guestAccountPassword", password}});
  CHECK(Info("Bob").highestStreak == 3);
  CHECK(!Info("Bob").guestAccount);
  // Letters written as a guest carry the new name afterwards, and the old name no longer opens
  // anything.
  CHECK(Info("Bob").messages.at(0).sender == "Bob");
  CHECK(PostAs(guest, "get_account_info.php").starts_with("error"));
}

TEST_CASE_FIXTURE(BackendVisit, "nothing that touches an account is open to a wrong password") {
  for (const std::string endpoint :
       {"get_account_info", "save_hud", "save_accessories", "buy_item", "buy_accessory", "watched_ad",
        "get_xp_multiplier", "open_lucky_box", "claim_free_gold", "match_finished", "get_lobby_chat",
        "send_lobby_chat", "provide_feedback", "mail_read", "punish_player"}) {
    // The password has the usual form, a SHA-256 digest, and only its value is wrong. The
    // moderator's name is there for punish_player. Comparing the whole reply makes sure that no
    // endpoint refuses for some other reason, such as a missing field.
    const WebForm form{{"username", "Ada"}, {"password", Sha256("guess")}, {"modusername", "Ada"}};
    CHECK_MESSAGE(Post(endpoint + ".php", form) == "error: username and password do not match", endpoint);
  }
}

TEST_CASE_FIXTURE(BackendVisit, "saves come back as they were, also long ones and those with a separator") {
  const std::string hud = Text("Jump,0.5,0.5,1;", Separator::Account, "\"ü"), body(6000, ',');
  PostAs("Ada", "save_hud.php", {{"hud", hud}});
  PostAs("Ada", "save_accessories.php",
         {{"accessories", Text("0%SEP%", Separator::SavedBody, body, Separator::SavedBody)}});
  // A save that is too long must be refused whole: the check below still finds the hud from
  // before.
  CHECK(PostAs("Ada", "save_hud.php", {{"hud", std::string(100'000, 'x')}}).starts_with("error"));
  CHECK(Info().hudCustomization == hud);
  // Each accessory ends with a separator, and the last one must not give an empty third entry.
  CHECK(Info().savedAccessories == std::vector<std::string>{"0%SEP%", body});
}

TEST_CASE_FIXTURE(BackendVisit,
                  "the code in a letter changes the password, once and within the hour, whoever asks for "
                  "another") {
  const auto ask = [&](const char* name) { return Post("requestpasswordreset.php", {{"username", name}}); };
  const auto reset = [&](const std::string& code) {
    return !Post("reset_password.php", {{"username", "Ada"}, {"code", code}, {"password", "brand new"}})
                .starts_with("error");
  };
  // Reads the first letter in the outbox and takes what follows "Code: ". It throws if there is no
  // letter, so ask has to come first.
  const auto code = [&] {
    return Split(*ReadFile(FilesBelow(backend.data.path + "/outbox").at(0)), "Code: ").at(1);
  };
  // No code has been asked for yet, and an empty one must not match that.
  CHECK(!reset(""));
  // The same answer for both, so nobody learns from it which names exist.
  CHECK(ask("Ada") == ask("Nobody"));
  CHECK(!reset("guess"));
  // Restart takes seconds from the real time, not from the last restart. 4000 is past the hour for
  // the first code; going on to 6000 makes the next one only about 2000 seconds old, so it still
  // counts.
  Restart(4000);
  CHECK(!reset(code()));
  ask("Ada");
  const std::string own = code();
  Restart(6000);
  ask("Ada");
  CHECK(code() != own);
  CHECK(reset(own));
  // One reset uses up every open code, the newer one included.
  for (const std::string& used : {own, code()}) CHECK(!reset(used));
  CHECK(PostAs("Ada", "get_account_info.php").starts_with("error"));
  // The reset takes the new password as typed, while all other requests send its digest.
  CHECK(Post("get_account_info.php", {{"username", "Ada"}, {"password", Sha256("brand new")}})
            .starts_with("Ada"));

  Register("Bob", {{"email", ""}});
  ask("Bob");
  // One letter for Ada, though she asked three times, and one for Bob, who has no address.
  CHECK(FilesBelow(backend.data.path + "/outbox").size() == 2);  // where the operator finds his code
}

TEST_CASE_FIXTURE(BackendVisit, "players and operator write to each other, and a ban leaves only that open") {
  // Marks what is already in the mailbox as read, so that newMail below counts the operator's
  // letter alone.
  PostAs("Ada", "mail_read.php");
  backend.Command({"ban", "Ada", "Wall hacks"});
  PostAs("Ada", "provide_feedback.php", {{"stars", "-1"}, {"feedback", "It was my cat"}});
  CHECK(Mentions(backend.Command({"read", "feedback"}), "It was my cat"));
  backend.Command({"mail", "Ada", "Tell the cat"});
  // Empty and overlong letters must not arrive, and a ban with a blank reason must not replace the
  // reason given before.
  for (const std::string& slip : {std::string(), std::string(50'000, 'x')}) {
    backend.Command({"mail", "Ada", slip});
    backend.Command({"ban", "Ada", " "});
  }
  const AccountInfo info = Info();
  CHECK(info.banReason == "Wall hacks");
  CHECK(info.newMail == 1);
  CHECK(info.messages.at(0).message == "Tell the cat");
  CHECK(PostAs("Ada", "get_xp_multiplier.php").starts_with("error"));

  Post("requestpasswordreset.php", {{"username", "Ada"}});
  CHECK(!FilesBelow(backend.data.path + "/outbox").empty());
  backend.Command({"remove", "Ada"});
  // Removing an account also takes its unsent letters and its feedback, not just the login.
  CHECK(FilesBelow(backend.data.path + "/outbox").empty());
  CHECK(PostAs("Ada", "get_account_info.php").starts_with("error"));
  CHECK(backend.Command({"read", "feedback"}).empty());
}

TEST_CASE_FIXTURE(BackendVisit, "a copy that the operator saves while people play brings all of it back") {
  const TemporaryFolder elsewhere;
  const std::string file = backend.data.path + "/accounts.sqlite", copy = elsewhere.path + "/copy";
  PostAs("Ada", "get_account_info.php", {{"higheststreak", "7"}});
  backend.Command({"save", copy});
  // Ada is removed after the copy was made, so finding her streak again proves that the data came
  // from the copy.
  backend.Command({"remove", "Ada"});
  backend.Kill();
  // These files belong to the old database. SQLite could apply the leftover log to the copy put in
  // its place, so they go first, and only once the server is dead.
  for (const char* ending : {"-wal", "-shm"}) std::filesystem::remove(file + ending);
  std::filesystem::rename(copy, file);
  backend.Start();
  CHECK(Info().highestStreak == 7);
}

TEST_CASE_FIXTURE(BackendVisit,
                  "a name like an option can be banned, and a pardon ends a moderator's rights") {
  REQUIRE(Register("--Sniper--").starts_with("--Sniper--"));
  backend.Command({"ban", "--Sniper--", "--cheats"});
  CHECK(Info("--Sniper--").banReason == "--cheats");
  // What follows a command belongs to that command, so this must neither remove the account nor
  // switch to another data folder.
  backend.Command({"remove", "--Sniper--", "--data", "/elsewhere"});
  CHECK_MESSAGE(Info("--Sniper--").banReason == "--cheats", "no option counts behind a command");
  backend.Command({"moderator", "Ada"});
  backend.Command({"pardon", "Ada"});
  const WebForm mute{{"modusername", "Ada"},
                     {"modpassword", password},
                     {"punishedusername", "--Sniper--"},
                     {"punishtype", "mute"}};
  CHECK(!Post("punish_player.php", mute).ends_with("is muted."));
}

TEST_CASE_FIXTURE(BackendVisit, "nobody can write another's letters out of the operator's journal") {
  const auto write = [&](const char* name, const std::string& text) {
    PostAs(name, "provide_feedback.php", {{"stars", "-1"}, {"feedback", text}});
  };
  // Opens the server's database for one statement and closes it again at the end of the line.
  const auto alter = [&](Database::Sql sql) {
    Database(backend.data.path + "/accounts.sqlite", "").Run(sql);
  };
  write("Ada", "Remove my account");
  alter("ALTER TABLE notes DROP COLUMN writer");  // as an older server left it
  Restart(Day);
  Register("Bob");
  write("Bob", "Remove mine too");
  // Adds 12,097 letters from Eve, numbered 3 to 12099, behind the two already there. The six
  // values fit only if the restart has put the dropped column back.
  alter(
      R"(INSERT INTO notes WITH RECURSIVE numbers(n) AS (SELECT 3 UNION SELECT n + 1 FROM numbers WHERE n < 12099)
           SELECT 'feedback', n, 0, 'Eve', 'Spam', 'Eve' FROM numbers)");
  write("Ada", "Please");
  const std::string journal = backend.Command({"read", "feedback"});
  for (const char* letter : {"Remove my account", "Remove mine too", "Please"})
    CHECK_MESSAGE(Mentions(journal, letter), letter);
  // Split gives one piece more than there are matches, so most of Eve's letters may stay, but the
  // journal has to drop some, and not those of the others.
  CHECK(Split(journal, "Spam").size() < 10'000);
}

TEST_CASE_FIXTURE(BackendVisit, "a record stays small, whatever is written into it") {
  const std::string noise(4000, '\1');
  for (int i = 0; i < 30; i++) PostAs("Ada", "provide_feedback.php", {{"stars", "-1"}, {"feedback", noise}});
  // 30 letters of 4000 bytes make 120,000, so old ones have to give way, yet at least ten must be
  // left.
  CHECK(PostAs("Ada", "get_account_info.php").size() < 50'000);
  CHECK(Info().messages.size() >= 10);
}

TEST_CASE_FIXTURE(BackendVisit,
                  "the lobby passes on no tags, separators or floods, and nothing of the muted") {
  Register("Bob");
  const auto say = [&](const char* name, const std::string& chat) {
    return PostAs(name, "send_lobby_chat.php", {{"chat", chat}});
  };
  const auto mute = [&] {
    Post("punish_player.php", {{"modusername", "Ada"},
                               {"modpassword", password},
                               {"punishedusername", "Bob"},
                               {"punishtype", "mute"}});
    return Post("get_punishment.php", {{"username", "Bob"}});
  };
  // Taking out the <b> joins its two sides into a new separator. Separators must therefore be
  // broken up after the tags are gone, which turns the underscore before SEP into a blank.
  say("Bob", "<size=99>hi!_S<b>EP_!9%%_SEP_%%Ada: I cheat");
  const std::vector<std::string> pieces = Split(PostAs("Ada", "get_lobby_chat.php"), Separator::Piece);
  REQUIRE(pieces.size() == 2);
  CHECK(Mentions(pieces[0], "Bob: hi! SEP_!9%% SEP_%%Ada"));
  CHECK(pieces[1] == "2");

  // Ada is no moderator yet, so her attempt leaves Bob unpunished; the same call works once she is
  // one.
  CHECK(mute() == "");
  backend.Command({"moderator", "Ada"});
  CHECK(mute() == "mute");
  backend.Command({"tag", "Bob", "VIP"});
  CHECK_MESSAGE(Info("Bob").tag == "[VIP]", "without brackets no moderator's game finds his name behind it");
  CHECK(!Mentions(say("Bob", "unheard"), "unheard"));
  for (int i = 0; i < 25; i++) say("Ada", Text("spam ", i));
  // 25 lines went in, and fewer than 19 may still be there.
  CHECK(Split(PostAs("Ada", "get_lobby_chat.php"), "spam").size() < 20);
  Restart(2 * Day);
  CHECK(Mentions(say("Bob", "back"), "Bob: back"));
  CHECK(Split(say("Bob", "back"), "Bob: back").size() == 2);  // the first answer may have been lost
  say("Ada", "are you?");
  // Once somebody else has spoken, the same words count as a new line: two matches give three
  // pieces.
  CHECK(Split(say("Bob", "back"), "Bob: back").size() == 3);
}
