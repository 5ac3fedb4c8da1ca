// Requests to web servers. Answers arrive on the main thread, at a later frame.
#pragma once
#include <functional>
#include <map>
#include <string>

struct WebAnswer {
  int status = 0;  // 0 where no server answered
  std::string body;
};

class Web {
 public:
  using Fields = std::map<std::string, std::string>;
  static void Post(const std::string& address, const Fields& fields,
                   std::function<void(const WebAnswer&)> then);
  static void Get(const std::string& address, std::function<void(const WebAnswer&)> then);
  static void Dispatch();  // for the frame loop
};
