#include "network/web.h"

#include "base/log.h"

void Web::Post(const std::string&, const Fields&, std::function<void(const WebAnswer&)>) {
  Log::NotThereYet("asking web servers");
}
void Web::Get(const std::string&, std::function<void(const WebAnswer&)>) {
  Log::NotThereYet("asking web servers");
}
void Web::Dispatch() {}
