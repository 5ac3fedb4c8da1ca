// Match results that no backend has confirmed yet. They outlast the run, each for the account that earned it.
#pragma once
#include <string>
#include <vector>

#include "network/web/web.h"

class UnsentResults {
 public:
  static void Keep(const WebForm& result);  // for who is logged in, or else for who is next
  static std::vector<WebForm> OfPlayer();   // of who is logged in
  static void Drop(const std::string& resultID);
};
