// Figures of play, for the operator to read.
#include "backend_server/endpoint.h"
#include "base/digest.h"
#include "base/text.h"

static std::string NewAnalyticsUser(Request&) {
  return NewId();
}

static std::string RecordEvent(Request& request) {
  const std::string user = request.form.Text("user_id"), values = request.form.Text("json_data", 4000);
  // Text that does not parse is replaced by an empty Json and meets the same test, so broken and
  // unfitting values get one refusal.
  if (user.empty() || !Json::Parse(values).value_or(Json()).IsObject()) throw Refusal{"that is not an event"};
  // Name and values share a column, the name first.
  request.storage.Write("events", {request.now, user, Text(request.form.Text("event_name"), " ", values)});
  return Success;
}

static std::string RecordQuit(Request& request) {
  request.storage.Write("quits", {request.now, request.form.Text("username"), request.form.Summary()});
  return Success;
}

// None asks for a login, so Run passes no account, and the storage's writer is a hash of the
// network.
static const bool analyticsAreEntered = Endpoint::Enter({
    {"get_new_analytics_user_id.php", NewAnalyticsUser},
    {"analytics_record_event.php", RecordEvent},
    {"logoff_screen.php", RecordQuit},
});
