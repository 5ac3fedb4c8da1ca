// What one address may have of the server, so that all others keep theirs. Twenty games behind one router
// stay below it, even when all of them start for the first time together.
#pragma once

struct Limits {
  int connections = 128;
  int newAccounts = 40;      // an hour
  int wrongPasswords = 100;  // an hour, and a fifth of them for one account
  int percentOfTime = 50;    // and an account has a fifth of that
};
