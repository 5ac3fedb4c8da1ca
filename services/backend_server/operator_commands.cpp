/*
 * Runs one command of the operator on the accounts in a data folder and tells whether it was done.
 * RunOperatorCommand first compares the number of words with a table, on which all later use of
 * words[1] and words[2] rests. The commands check, save and read end early; the others find one
 * account and change or remove it within a transaction. Change alters only the account in memory
 * and throws a Refusal when a text won't do, which comes out as a message and false.
 */
#include "backend_server/operator_commands.h"

#include <filesystem>

#include "backend/backend_rules.h"
#include "backend_server/endpoint.h"
#include "base/clock.h"
#include "base/log.h"
#include "base/text.h"

std::string OperatorHelp() {
  return R"(commands, instead of serving; options stand before them:
  save FILE             copies all accounts to a new file, also while the server runs. To go back to it, end the
                        server, put the copy in the place of accounts.sqlite in the --data folder, and remove
                        accounts.sqlite-wal and accounts.sqlite-shm there
  check                 says what is wrong with the files in FOLDER/content/, as each start does
  read JOURNAL          feedback (with the players' mail), ideas, lobby, matches, events or quits
  mail NAME TEXT        writes to a player
  moderator NAME        lets a player mute others, with /mute NAME in a match's chat
  tag NAME TAG          stands in brackets before the player's name in matches
  ban NAME REASON
  pardon NAME           ends a ban, a mute and a moderator's rights
  remove NAME           forgets the account and all that it wrote
)";
}

// Needs a word count that has been checked, since it reads words[2] without asking. The caller has
// to save the account afterwards.
static void Change(Account& account, const std::vector<std::string>& words, const Shelf& shelf) {
  const std::string& command = words[0];
  if (command == "mail") {
    if (words[2].empty() || words[2].size() > Account::LongestLetter)
      throw Refusal{Text("a letter has 1 to ", Account::LongestLetter, " bytes")};
    account.Mail(
        {static_cast<std::int64_t>(Clock::Utc()), shelf.Read<HouseRules>("backend/House").name, words[2]});
    // Counted along with each letter, beside the letter itself.
    account.info.newMail++;
  } else if (command == "moderator") {
    account.isModerator = true;
  } else if (command == "tag") {
    // Games take all up to the last bracket off the name by which a moderator mutes.
    const bool isBracketed = StripTags(words[2]).ends_with(']');
    // "ACE" is stored as "[ACE]", and a tag that ends in a bracket is stored as it was typed. An
    // empty word takes the tag away.
    account.info.tag = words[2].empty() || isBracketed ? words[2] : Text("[", words[2], "]");
  } else if (command == "ban") {
    // An empty reason is how an account shows that it isn't banned, so a ban without one would be
    // none. Blanks alone are refused too.
    if (Trimmed(words[2]).empty()) throw Refusal{"a ban needs a reason, which the player gets to read"};
    account.info.banReason = words[2];
  } else if (command == "pardon") {
    // Takes back three things at once: a pardoned moderator has to be named again.
    account.info.banReason.clear();
    account.mutedUntil = 0;
    account.isModerator = false;
  }
}

// Gives false, so that a caller can report and return in one statement.
static bool Fail(const std::string& reason) {
  std::fprintf(stderr, "%s\n", reason.c_str());
  return false;
}

bool RunOperatorCommand(const std::string& dataFolder, const std::vector<std::string>& words) try {
  // A word too many may be an option that stands behind, such as the folder that is meant.
  const std::map<std::string, size_t> lengths{{"check", 1}, {"save", 2},   {"read", 2},
                                              {"mail", 3},  {"tag", 3},    {"moderator", 2},
                                              {"ban", 3},   {"pardon", 2}, {"remove", 2}};
  // The count has to fit exactly: mail Ann "see you" has three words and runs, but without the
  // quotes it has four and only brings up the help.
  if (const auto length = lengths.find(words[0]); length == lengths.end() || length->second != words.size())
    return Fail(OperatorHelp());
  if (words[0] == "check") {
    const Trackable listener;
    bool isSound = true;
    // Listens before the shelf looks at any file. A log line of whatever level makes the check
    // fail, and with it the program's exit code.
    Log::written.Subscribe(listener, [&](LogLevel, const std::string&) { isSound = false; });
    const size_t files = Shelf(dataFolder).TakeFiles();
    std::printf("looked at %zu files in %s/content/\n", files, dataFolder.c_str());
    return isSound;
  }
  // The commands from here on need accounts, while check above does without them.
  if (!Storage::IsIn(dataFolder))
    return Fail(Text("there are no accounts in \"", dataFolder, "\": --data names the server's folder"));
  if (words[0] == "save") {
    if (words[1].empty()) return Fail("save wants the name of a new file");  // an unset variable of a script
    Storage::Copy(dataFolder, words[1]);
    return true;
  }
  Storage storage(dataFolder);
  if (words[0] == "read") {
    if (!std::ranges::count(Storage::Journals, words[1])) return Fail("there is no journal " + words[1]);
    // Notes hold what players wrote, line breaks included. OneLine makes each a single line and
    // keeps control characters from acting on the terminal.
    for (const Note& note : storage.Latest(words[1], Storage::NotesPerJournal))
      std::puts(OneLine(Text(UtcText(note.time), "  ", note.sender, "  ", note.text)).c_str());
    return true;
  }
  // Begun before the account is read, so that finding, changing and saving it belong to one
  // transaction.
  Database::Transaction transaction(storage.database);
  std::optional<Account> account = storage.Find(words[1]);
  if (!account) return Fail("there is no account " + words[1]);
  if (words[0] == "remove") {
    storage.Remove(*account);
  } else {
    Change(*account, words, Shelf(dataFolder));
    storage.Save(*account);
  }
  // Looks at the account and not at the command, so it also runs when one that is already banned
  // gets mail or is removed. It belongs to the same transaction as the ban.
  if (!account->info.banReason.empty()) storage.clans.ReplaceLeader(account->info.id);
  transaction.Commit();
  // Only after the commit, because a deleted file can't be brought back if the commit fails. Where
  // there is no letter, nothing happens.
  if (words[0] == "remove") std::filesystem::remove(LetterPath(dataFolder, *account));
  return true;
} catch (const Refusal& refusal) {
  return Fail(refusal.reason);
}
