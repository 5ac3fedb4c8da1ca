#include "backend_server/http_server.h"

#include <httplib.h>

#include "backend_server/backend.h"

constexpr size_t LargestForm = 256 << 10;
// A connection holds a thread for as long as it is kept open.
constexpr int Threads = 32, KeepAliveSeconds = 1, RequestsPerConnection = 1000;

struct HttpServer::Parts {
  std::unique_ptr<httplib::Server> server;
  std::thread thread;
};

static void Route(httplib::Server& server, Backend& backend, const std::string& scheme) {
  const auto answer = [&backend, scheme](const httplib::Request& request, httplib::Response& response,
                                         std::string_view form) {
    const Reply reply = backend.Answer(scheme + request.get_header_value("Host"), request.path, form);
    // Nothing is served in parts, and the library doesn't check ranges against what there is.
    const_cast<httplib::Request&>(request).ranges.clear();
    response.status = reply.status;
    response.set_content(reply.body, reply.contentType);
  };
  server.Get(".{0,200}", [answer](const httplib::Request& request, httplib::Response& response) {
    answer(request, response, "");
  });
  // Read here, since the library's own reading of forms ends at 8 KB: less than a robot's accessories.
  server.Post(".{0,200}", [answer](const httplib::Request& request, httplib::Response& response,
                                   const httplib::ContentReader& read) {
    std::string form;
    const auto take = [&](const char* bytes, size_t count) {
      return form.append(bytes, count).size() <= LargestForm;
    };
    if (!request.is_multipart_form_data() && read(take)) return answer(request, response, form);
    response.status = 400;
  });
}

HttpServer::HttpServer() : parts(std::make_unique<Parts>()) {}

HttpServer::~HttpServer() {
  if (!parts->thread.joinable()) return;
  parts->server->stop();
  parts->thread.join();
}

std::optional<int> HttpServer::Open(Backend& backend, const HttpPlace& place) {
  const bool isSecured = !place.certificateFile.empty();
  if (isSecured)
    parts->server =
        std::make_unique<httplib::SSLServer>(place.certificateFile.c_str(), place.keyFile.c_str());
  else
    parts->server = std::make_unique<httplib::Server>();
  httplib::Server& server = *parts->server;
  server.new_task_queue = [] { return new httplib::ThreadPool(Threads); };
  server.set_tcp_nodelay(true);
  server.set_keep_alive_timeout(KeepAliveSeconds);
  server.set_keep_alive_max_count(RequestsPerConnection);
  server.set_payload_max_length(LargestForm);
  Route(server, backend, isSecured ? "https://" : "http://");

  // Left to itself the library would share a port that is taken, and keep only five callers waiting.
  const auto door = std::make_shared<int>(-1);
  server.set_socket_options([door](int socket) {
    const int yes = 1;
    setsockopt(*door = socket, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
  });
  const int port = place.port == 0 ? server.bind_to_any_port(place.address) : place.port;
  if (port < 0 || (place.port != 0 && !server.bind_to_port(place.address, port))) return std::nullopt;
  listen(*door, SOMAXCONN);

  parts->thread = std::thread([&server] { server.listen_after_bind(); });
  while (!server.is_running()) std::this_thread::yield();  // or a stop would come too early to be heard
  return port;
}
