#include "backend/clans/clan_requests.h"

#include <doctest/doctest.h>

TEST_CASE("a list of clans is read as far as it makes sense") {
  using Clans = std::vector<ClanRow>;
  const std::vector<std::pair<std::string, Clans>> rows{
      {"", {}},
      {"3%%Iron Convoy%%12,15", {{3, "Iron Convoy", 2}}},
      {"3%%Iron%%,12,,15,%NEXT%%NEXT%4%%Dust%%7", {{3, "Iron", 2}, {4, "Dust", 1}}},
      {"3%%Nobody%%%NEXT%4%%Dust%%7", {{4, "Dust", 1}}},
      {"x%%Iron%%1%NEXT%4%%Dust%%7%%more", {{4, "Dust", 1}}},
      {"<html>Hello</html>", {}}};
  for (const auto& [reply, clans] : rows) CHECK_MESSAGE(ClansIn(reply) == clans, reply);
  CHECK(!ClanInfoIn("There is no such clan."));
  CHECK(!ClanInfoIn(R"({"id": 3, "na)"));
  CHECK(ClanInfoIn(R"({"id": 3, "members": "1,2", "later": []})")->members == "1,2");
}
