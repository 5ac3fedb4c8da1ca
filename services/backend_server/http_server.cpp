/*
 * Serves HTTP or HTTPS with libmicrohttpd and passes each complete request to Backend. Open starts
 * the daemon with the static functions of Parts as callbacks and one Parts object as their shared
 * state. A new connection goes through Admit and then OpenedOrClosed; a request on it goes through
 * Take several times and ends in Finish. These run on the library's threads, while a thread of our
 * own goes over the callers about ten times a second. The destructor gives requests time to end
 * before it stops the daemon.
 */
#include "backend_server/http_server.h"

#include <microhttpd.h>
#include <netdb.h>
#include <unistd.h>

#include <thread>

#include "backend_server/backend.h"
#include "backend_server/callers.h"
#include "backend_server/certificate.h"
#include "base/files.h"

// A connection costs a thread and no more than this memory, and both are back after a while whatever it does.
constexpr size_t LargestHead = 32 << 10, LargestForm = 256 << 10;
constexpr unsigned MostConnections = 900, IdleSeconds = 5;

static int SocketOf(MHD_Connection* connection) {
  return MHD_get_connection_info(connection, MHD_CONNECTION_INFO_CONNECTION_FD)->connect_fd;
}

static const sockaddr* AddressOf(MHD_Connection* connection) {
  return MHD_get_connection_info(connection, MHD_CONNECTION_INFO_CLIENT_ADDRESS)->client_addr;
}

static const char* HeaderOf(MHD_Connection* connection, const char* name) {
  const char* value = MHD_lookup_connection_value(connection, MHD_HEADER_KIND, name);
  return value ? value : "";
}

static MHD_Result Send(MHD_Connection* connection, const Reply& reply) {
  // The library only reads what it is given to copy.
  void* body = const_cast<char*>(reply.body.data());
  // Copied, because the reply may be a temporary that is gone before the library has sent it.
  MHD_Response* response = MHD_create_response_from_buffer(reply.body.size(), body, MHD_RESPMEM_MUST_COPY);
  MHD_add_response_header(response, MHD_HTTP_HEADER_CONTENT_TYPE, reply.contentType.c_str());
  const MHD_Result result = MHD_queue_response(connection, reply.status, response);
  // Gives up only our own hold on the response; the queue keeps one until it is sent.
  MHD_destroy_response(response);
  return result;
}

// The library holds a plain pointer to this object from Open on, so it must stay at one place in
// memory until the daemon has stopped.
struct HttpServer::Parts {
  Backend& backend;
  const std::string scheme;
  Callers callers;
  std::optional<Certificate> certificate;
  std::atomic<int> requestsUnderWay = 0;
  MHD_Daemon* daemon = nullptr;
  // Declared last, so that it is destroyed first: it is told to stop and joined while callers,
  // which it uses, still exists.
  std::jthread watch;

  Parts(Backend& backend, bool isSecured, int connectionsPerAddress)
      : backend(backend),
        scheme(isSecured ? "https://" : "http://"),
        callers(MostConnections, connectionsPerAddress) {}

  // Only asks whether there is room. The place is taken in OpenedOrClosed, once the connection
  // exists and has a socket to be known by.
  static MHD_Result Admit(void* parts, const sockaddr* address, socklen_t) {
    return static_cast<Parts*>(parts)->callers.HaveRoomFor(NetworkOf(*address)) ? MHD_YES : MHD_NO;
  }

  static void OpenedOrClosed(void* parts, MHD_Connection* connection, void**,
                             MHD_ConnectionNotificationCode code) {
    auto& self = *static_cast<Parts*>(parts);
    // The library reports the start and the end of a connection through this one function, and
    // whatever isn't a start gives the place back.
    if (code != MHD_CONNECTION_NOTIFY_STARTED) return self.callers.Leave(SocketOf(connection));
    self.callers.Enter(SocketOf(connection), NetworkOf(*AddressOf(connection)));
    if (self.certificate)
      self.certificate->ShowTo(static_cast<gnutls_session_t>(
          MHD_get_connection_info(connection, MHD_CONNECTION_INFO_GNUTLS_SESSION)->tls_session));
  }

  // Called with the head, then with each piece of the form, then once more to have it answered.
  static MHD_Result Take(void* self, MHD_Connection* connection, const char* path, const char* method,
                         const char*, const char* bytes, size_t* count, void** memory) {
    auto& parts = *static_cast<Parts*>(self);
    auto* form = static_cast<std::string*>(*memory);
    // The library keeps this pointer for each request and hands it over as null at first. The
    // string made here gathers the form, and Finish deletes it.
    if (!form) {
      *memory = new std::string;
      // Counted together with the new string, so that Finish, which looks for the string, counts
      // down exactly what was counted up.
      parts.requestsUnderWay++;
      const std::string_view verb = method;
      if (verb != "GET" && verb != "HEAD" && verb != "POST") return Send(connection, {"", 405});
      // Spares a client the sending of a form that is too large. A missing length reads as 0 and
      // passes, so the bytes that really come are counted below as well.
      const bool fits = std::strtoull(HeaderOf(connection, "Content-Length"), nullptr, 10) <= LargestForm;
      return fits ? MHD_YES : Send(connection, {"error: the request is too large", 413});
    }
    if (*count > 0) {
      // An answer can't be queued in the middle of an upload, so the connection is ended instead.
      if (form->size() + *count > LargestForm) return MHD_NO;
      // Setting the count to 0 tells the library that all bytes were taken; any left over would be
      // offered again.
      form->append(bytes, std::exchange(*count, 0));
      return MHD_YES;
    }
    return Send(connection, parts.backend.Answer({parts.scheme + HeaderOf(connection, "Host"),
                                                  NetworkOf(*AddressOf(connection))},
                                                 path, *form));
  }

  static void Finish(void* self, MHD_Connection* connection, void** memory, MHD_RequestTerminationCode) {
    auto& parts = *static_cast<Parts*>(self);
    // A request can end before Take has seen it, and then there is nothing to free or to count
    // down.
    if (!*memory) return;
    delete static_cast<std::string*>(*memory);
    parts.callers.BeginAnew(SocketOf(connection));
    // Comes last, so that the destructor sees 0 only when the form is freed and callers has been
    // told.
    parts.requestsUnderWay--;
  }
};

HttpServer::HttpServer() = default;

HttpServer::~HttpServer() {
  // Open sets parts only when all has worked, so after a failure there is no daemon to stop.
  if (!parts) return;
  constexpr int GraceMilliseconds = 3000;
  // Takes no new connections from here on, but goes on serving those it has. The listening socket
  // is ours from now on and is closed at the end.
  const int door = MHD_quiesce_daemon(parts->daemon);
  // Up to 3000 waits of a millisecond, so about three seconds; whatever still runs then is cut off
  // by the stop.
  for (int waited = 0; parts->requestsUnderWay > 0 && waited < GraceMilliseconds; waited++) usleep(1000);
  MHD_stop_daemon(parts->daemon);
  close(door);
}

std::optional<int> HttpServer::Open(Backend& backend, const HttpPlace& place, int connectionsPerAddress) {
  addrinfo wish{.ai_flags = AI_PASSIVE, .ai_socktype = SOCK_STREAM}, *found = nullptr;
  if (getaddrinfo(place.address.c_str(), std::to_string(place.port).c_str(), &wish, &found) != 0)
    return std::nullopt;
  const std::unique_ptr<addrinfo, void (*)(addrinfo*)> door(found, freeaddrinfo);

  const bool isSecured = !place.certificateFile.empty();
  // MHD_USE_ITC is what lets the destructor quiesce a daemon that runs on threads of its own.
  unsigned flags = MHD_USE_POLL_INTERNAL_THREAD | MHD_USE_THREAD_PER_CONNECTION | MHD_USE_ITC;
  // Lets an IPv6 socket take IPv4 callers too, as the help says of ::.
  if (door->ai_family == AF_INET6) flags |= MHD_USE_DUAL_STACK;
  std::vector<MHD_OptionItem> secrets;
  // The option items below point into these two strings, so both have to live until the daemon has
  // started.
  const std::string key = ReadFile(place.keyFile).value_or(""),
                    certificate = ReadFile(place.certificateFile).value_or("");
  if (isSecured) {
    flags |= MHD_USE_TLS;
    secrets = {{MHD_OPTION_HTTPS_MEM_KEY, 0, const_cast<char*>(key.c_str())},
               {MHD_OPTION_HTTPS_MEM_CERT, 0, const_cast<char*>(certificate.c_str())}};
  }
  // The library reads the array up to this item, so it is needed without a certificate too, where
  // it is the only one.
  secrets.push_back({MHD_OPTION_END, 0, nullptr});

  auto opened = std::make_unique<Parts>(backend, isSecured, connectionsPerAddress);
  Parts* self = opened.get();
  // Has to be there before the daemon starts, since a connection may reach OpenedOrClosed at once.
  if (isSecured) self->certificate.emplace(place.certificateFile, place.keyFile);
  self->daemon = MHD_start_daemon(
      flags, 0, Parts::Admit, self, Parts::Take, self, MHD_OPTION_SOCK_ADDR, door->ai_addr,
      MHD_OPTION_CONNECTION_MEMORY_LIMIT, LargestHead, MHD_OPTION_CONNECTION_LIMIT, MostConnections,
      MHD_OPTION_CONNECTION_TIMEOUT, IdleSeconds, MHD_OPTION_NOTIFY_CONNECTION, Parts::OpenedOrClosed, self,
      MHD_OPTION_NOTIFY_COMPLETED, Parts::Finish, self, MHD_OPTION_ARRAY, secrets.data(), MHD_OPTION_END);
  if (!self->daemon) return std::nullopt;
  self->watch = std::jthread([self](const std::stop_token& stop) {
    for (; !stop.stop_requested(); usleep(100'000)) self->callers.HangUpOnSlow();
  });
  // Moves only the ownership: the object stays where it is, and the pointer that the callbacks and
  // the thread hold remains good.
  parts = std::move(opened);
  // Asked of the daemon, because port 0 lets the system choose one.
  return MHD_get_daemon_info(parts->daemon, MHD_DAEMON_INFO_BIND_PORT)->port;
}
