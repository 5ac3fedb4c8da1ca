// A request that a routine waits for:
//
//   WebCall call({address, form});
//   co_await call;
//   if (!call.Answer().Failed()) Use(call.Answer().body);
#pragma once
#include "network/web/web.h"
#include "objects/routine.h"

class WebCall : public Trackable {
 public:
  explicit WebCall(WebRequest request) {
    Web::Send(*this, std::move(request), [this](const WebAnswer& got) { answer = got; });
  }
  Until operator co_await() const {
    return Until([this] { return answer.has_value(); });
  }
  const WebAnswer& Answer() const { return *answer; }  // once awaited

 private:
  std::optional<WebAnswer> answer;
};
