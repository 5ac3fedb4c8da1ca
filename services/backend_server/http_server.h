// The backend's port: HTTP, or HTTPS where there is a certificate.
#pragma once
#include <memory>
#include <optional>
#include <string>

class Backend;

struct HttpPlace {
  std::string address = "0.0.0.0";
  int port = 0;  // any that is free
  std::string certificateFile, keyFile;
};

class HttpServer {
 public:
  HttpServer();
  ~HttpServer();  // finishes the requests that are under way
  // Serves on threads of its own from then on. Gives the port, or none where it can't be had.
  std::optional<int> Open(Backend& backend, const HttpPlace& place, int connectionsPerAddress);

 private:
  struct Parts;
  std::unique_ptr<Parts> parts;
};
