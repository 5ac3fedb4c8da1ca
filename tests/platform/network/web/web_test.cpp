#include "network/web/web.h"

#include <arpa/inet.h>
#include <doctest/doctest.h>
#include <unistd.h>

#include <thread>

#include "network/web/web_call.h"
#include "objects/component_entry.h"
#include "objects/scene.h"
#include "support/test_game.h"

namespace {
// Answers one request with these very bytes, and hangs up.
class RawServer {
 public:
  explicit RawServer(std::string bytes) {
    sockaddr_in place{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
    socklen_t size = sizeof place;
    REQUIRE(bind(door, reinterpret_cast<sockaddr*>(&place), size) == 0);
    listen(door, 1);
    getsockname(door, reinterpret_cast<sockaddr*>(&place), &size);
    address = Text("http://127.0.0.1:", ntohs(place.sin_port), "/");
    thread = std::jthread([this, bytes] {
      const int client = accept(door, nullptr, nullptr);
      char piece[4096];
      heard.assign(piece, std::max<ssize_t>(0, recv(client, piece, sizeof piece, 0)));
      send(client, bytes.data(), bytes.size(), MSG_NOSIGNAL);
      close(client);
    });
  }
  ~RawServer() { close(door); }
  std::string Heard() {
    thread.join();
    return heard;
  }
  std::string address;

 private:
  const int door = socket(AF_INET, SOCK_STREAM, 0);
  std::string heard;
  std::jthread thread;
};

struct Asking : EmptyGame, Trackable {
  WebAnswer Ask(WebRequest request) {
    WebAnswer answer;
    Web::Send(*this, std::move(request), [&](const WebAnswer& got) { answer = got; });
    AwaitAnswers();
    return answer;
  }
};
}  // namespace

class Fetcher : public Component {
  MEMBERS(Fetcher);
  Routine Fetch(std::string* body) {
    WebCall call({"https://far.example/"});
    co_await call;
    *body = call.Answer().body;
  }
};
COMPONENT(Fetcher);

TEST_CASE_FIXTURE(Asking, "a form goes out encoded and in order") {
  RawServer server("HTTP/1.1 200 OK\r\nContent-Length: 2\r\n\r\nhi");
  const WebAnswer answer = Ask({server.address, WebForm{{"z", "a&b=ü"}, {"empty", ""}, {"a", "1 +"}}});
  CHECK(!answer.Failed());
  CHECK(answer.body == "hi");
  CHECK(server.Heard().ends_with("\r\n\r\nz=a%26b%3D%C3%BC&empty=&a=1%20%2B"));
}

TEST_CASE_FIXTURE(Asking, "answers that are refused, cut, huge or no HTTP are failures") {
  for (const std::string& bytes : std::vector<std::string>{
           "HTTP/1.1 500 Oops\r\nContent-Length: 0\r\n\r\n",
           "HTTP/1.1 200 OK\r\nContent-Length: 99\r\n\r\ncut",
           "HTTP/1.1 302 Go\r\nLocation: file:///etc/passwd\r\nContent-Length: 0\r\n\r\n",
           "HTTP/1.1 200 OK\r\n\r\n" + std::string(17 << 20, 'x'), "\x01\x02 noise", ""}) {
    CAPTURE(bytes.substr(0, 40));
    const RawServer server(bytes);
    CHECK(Ask({server.address}).Failed());
  }
}

TEST_CASE_FIXTURE(Asking, "plain http reaches only this machine") {
  for (const std::string address :
       {"https://far.example/a", "http://localhost:80/", "http://127.0.0.2/", "http://[::1]/"})
    CHECK_MESSAGE(Web::IsAllowed(address), address);
  for (const std::string address : {"http://far.example/", "http://127.0.0.1.far.example/",
                                    "http://localhost@far.example/", "file:///etc/passwd", "localhost", ""})
    CHECK_MESSAGE(!Web::IsAllowed(address), address);
  CHECK(Ask({"file:///etc/passwd"}).body.empty());
}

TEST_CASE_FIXTURE(EmptyGame, "a routine gets its answer at a later frame, unless its owner has gone") {
  Web::standIn = [](const WebRequest&) { return WebAnswer{"news"}; };
  std::string kept, dropped;
  Scenes::Active().Add("stays").Add<Fetcher>().Fetch(&kept);
  SceneObject& leaving = Scenes::Active().Add("leaves");
  leaving.Add<Fetcher>().Fetch(&dropped);
  leaving.Destroy();
  Scenes::FinishFrame();
  CHECK(kept.empty());
  AwaitAnswers();
  CHECK(kept == "news");
  CHECK(dropped.empty());
}
