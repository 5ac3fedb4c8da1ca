// How every request to the backend is made: one form post, no retry, a failure of the wire logged.
#pragma once
#include "network/web/web.h"

class BackendClient {
 public:
  static void Post(const Trackable& owner, std::string_view endpoint, WebForm form, Web::Then then = {});

  // With the name and the password's digest of who is logged in before the other fields.
  static WebForm Signed(WebForm fields = {});
  static std::string OwnPasswordHash();

  static void LogReply(const WebAnswer& answer);  // its beginning, since some are whole files

  // It arrived, and is no "error".
  static bool IsGranted(const WebAnswer& answer);
  static bool IsRefused(const WebAnswer& answer);  // for good
  static const std::string& TextOf(const WebAnswer& answer) {
    return answer.Failed() ? answer.error : answer.body;
  }
};
