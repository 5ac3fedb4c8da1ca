// Requests to web servers, any number at once. Answers arrive on the main thread, at a later frame.
// Addresses are https; plain http reaches only this machine.
#pragma once
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "base/weak_handle.h"

using WebForm = std::vector<std::pair<std::string, std::string>>;  // sent in this order

struct WebRequest {
  std::string address;
  std::optional<WebForm> form;                     // with none, it is a download
  std::string Field(std::string_view name) const;  // empty where there is none
};

struct WebAnswer {
  std::string body;   // may be there after a failure too
  std::string error;  // of the network, or a status that isn't success
  int status = 0;     // 0 where no server answered
  bool Failed() const { return !error.empty(); }
};

class Web {
 public:
  using Then = std::function<void(const WebAnswer&)>;
  // An answer whose owner is gone is dropped. Routines wait with a WebCall instead (network/web_call.h).
  static void Send(const Trackable& owner, WebRequest request, Then then);
  static void Post(const Trackable& owner, std::string address, WebForm form, Then then) {
    Send(owner, {std::move(address), std::move(form)}, std::move(then));
  }
  static void Get(const Trackable& owner, std::string address, Then then) {
    Send(owner, {std::move(address)}, std::move(then));
  }
  static bool IsAllowed(const std::string& address);
  static bool IsBusy();  // some answer is still to come

  // For tests: sees each request first. What it answers arrives at the next frame; the rest goes out.
  static inline std::function<std::optional<WebAnswer>(const WebRequest&)> standIn;

  static void Dispatch();  // for the frame loop
  // Hands over the answers that come within a moment, so that what was posted at the end isn't lost.
  static void Close();
};
