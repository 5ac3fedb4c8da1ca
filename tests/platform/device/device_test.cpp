/*
 * Checks how the language is chosen and which addresses are handed on for opening.
 */
#include "device/device.h"

#include <doctest/doctest.h>

#include "support/test_game.h"

TEST_CASE("The language is the locale's, unless a game pretends another") {
  {
    // The pretence is kept to this block, so that the checks below see the locale.
    EmptyGame game;
    Device::Pretend().language = "arabic";
    CHECK(Device::Language() == "arabic");
  }
  // The first language of a list counts, and the code must match whole: arn is not ar.
  for (const auto& [locale, language] : std::map<std::string, std::string>{
           {"de_AT.UTF-8", "german"}, {"ru:en", "russian"}, {"C", "english"}, {"arn_CL", "english"}}) {
    setenv("LANGUAGE", locale.c_str(), 1);
    CHECK(Device::Language() == language);
  }
  // Keeps the last locale from reaching later tests.
  unsetenv("LANGUAGE");
}

TEST_CASE("Only web addresses are opened") {
  Trackable browser;
  std::vector<std::string> opened;
  Device::openedAddress.Subscribe(browser, [&](const std::string& address) { opened.push_back(address); });
  for (const char* address : {"file:///etc/passwd", "/bin/sh", "--help", "javascript:go()",
                              "http://a.test\n--flag", "", "https://a.test/?b=c&d"})
    Device::OpenAddress(address);
  CHECK(opened == std::vector<std::string>{"https://a.test/?b=c&d"});
}
