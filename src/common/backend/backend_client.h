// How every request to the backend is made: a form post, and a failure of the wire logged.
#pragma once
#include "backend/backend_protocol.h"
#include "network/web/web.h"

class BackendClient {
 public:
  static void Post(const Trackable& owner, std::string_view endpoint, WebForm form, Web::Then then = {});

  // Asks once more where no answer came and nobody has waited long for it. For what does no harm twice: the
  // backend knows a change by its id.
  static void PostAgain(const Trackable& owner, std::string_view endpoint, WebForm form, Web::Then then);

  // With the name and the password's digest of who is logged in before the other fields.
  static WebForm Signed(WebForm fields = {});
  static std::string OwnPasswordHash();
  // Of who is logged in. It is made once, also where its answer is lost and it is sent again.
  static void Change(const Trackable& owner, std::string_view endpoint, WebForm fields, Web::Then then);

  static void LogReply(const WebAnswer& answer);  // its beginning, since some are whole files

  // It arrived, and is no "error". Some network's own page may be just that too, so what replies "success" is
  // asked for exactly that.
  static bool IsGranted(const WebAnswer& answer);
  static bool IsDone(const WebAnswer& answer) { return !answer.Failed() && answer.body == Success; }
  // Where any text may come: silence, or some network's page, would pass for it.
  static bool HasSpoken(const WebAnswer& answer);
  static std::string WordsFrom(const WebAnswer& answer);  // for the player, also where there was no answer
  static bool IsRefused(const WebAnswer& answer);         // for good
  static const std::string& TextOf(const WebAnswer& answer) {
    return answer.Failed() ? answer.error : answer.body;
  }
};
