#include "network/web/web_transfers.h"

#include <arpa/inet.h>
#include <curl/curl.h>

#include <mutex>
#include <thread>

#include "base/text.h"

constexpr size_t LargestAnswer = 16 << 20;
constexpr long ConnectSeconds = 15, SilenceSeconds = 30, LongestSeconds = 300, MostRedirects = 5;
constexpr long ConnectionsPerServer = 4;

static std::string PartOf(CURLU* address, CURLUPart part) {
  char* text = nullptr;
  curl_url_get(address, part, &text, 0);
  const std::string copy = text ? text : "";
  curl_free(text);
  return copy;
}

static bool IsThisMachine(const std::string& host) {
  in_addr number;
  if (inet_pton(AF_INET, host.c_str(), &number) == 1) return ntohl(number.s_addr) >> 24 == IN_LOOPBACKNET;
  return host == "localhost" || host == "[::1]";
}

WebRoute RouteTo(const std::string& address) {
  const std::unique_ptr<CURLU, void (*)(CURLU*)> parts(curl_url(), curl_url_cleanup);
  if (curl_url_set(parts.get(), CURLUPART_URL, address.c_str(), 0) != CURLUE_OK) return WebRoute::Refused;
  const std::string scheme = PartOf(parts.get(), CURLUPART_SCHEME);
  if (scheme != "http" && scheme != "https") return WebRoute::Refused;
  if (IsThisMachine(PartOf(parts.get(), CURLUPART_HOST))) return WebRoute::ThisMachine;
  return scheme == "https" ? WebRoute::Secured : WebRoute::Refused;
}

static std::string Escaped(const std::string& text) {
  char* escaped = curl_easy_escape(nullptr, text.c_str(), static_cast<int>(text.size()));
  const std::string copy = escaped ? escaped : "";
  curl_free(escaped);
  return copy;
}

static std::string Encoded(const WebForm& form) {
  std::vector<std::string> fields;
  for (const auto& [name, value] : form) fields.push_back(Escaped(name) + "=" + Escaped(value));
  return Join(fields, "&");
}

namespace {
class Transfer {
 public:
  Transfer(std::int64_t number, const WebRequest& request, const std::string& trustedFile) : number(number) {
    curl_easy_setopt(handle, CURLOPT_URL, request.address.c_str());
    curl_easy_setopt(handle, CURLOPT_WRITEFUNCTION, Receive);
    curl_easy_setopt(handle, CURLOPT_WRITEDATA, &body);
    curl_easy_setopt(handle, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(handle, CURLOPT_CONNECTTIMEOUT, ConnectSeconds);
    curl_easy_setopt(handle, CURLOPT_LOW_SPEED_LIMIT, 1L);
    curl_easy_setopt(handle, CURLOPT_LOW_SPEED_TIME, SilenceSeconds);
    curl_easy_setopt(handle, CURLOPT_TIMEOUT, LongestSeconds);
    if (!trustedFile.empty()) curl_easy_setopt(handle, CURLOPT_CAINFO, trustedFile.c_str());
    if (RouteTo(request.address) == WebRoute::ThisMachine) curl_easy_setopt(handle, CURLOPT_NOPROXY, "*");
    if (request.form) {
      curl_easy_setopt(handle, CURLOPT_COPYPOSTFIELDS, Encoded(*request.form).c_str());
    } else {  // a form holds secrets, so only downloads follow a server to another place
      curl_easy_setopt(handle, CURLOPT_FOLLOWLOCATION, 1L);
      curl_easy_setopt(handle, CURLOPT_MAXREDIRS, MostRedirects);
      curl_easy_setopt(handle, CURLOPT_REDIR_PROTOCOLS_STR, "https");
    }
  }
  ~Transfer() { curl_easy_cleanup(handle); }
  Transfer(const Transfer&) = delete;

  WebTransfers::Finished Finish(CURLcode result) {
    long status = 0;
    curl_easy_getinfo(handle, CURLINFO_RESPONSE_CODE, &status);
    std::string error;
    if (result == CURLE_WRITE_ERROR)
      error = "The answer is too large";
    else if (result != CURLE_OK)
      error = curl_easy_strerror(result);
    else if (status / 100 != 2)
      error = Text("HTTP ", status);
    return {number, {std::move(body), error, static_cast<int>(status)}};
  }

  CURL* const handle = curl_easy_init();

 private:
  std::int64_t number;
  std::string body;

  static size_t Receive(char* bytes, size_t, size_t count, void* target) {
    std::string& received = *static_cast<std::string*>(target);
    if (received.size() + count > LargestAnswer) return 0;
    received.append(bytes, count);
    return count;
  }
};
}  // namespace

class WebTransfers::Worker {
 public:
  explicit Worker(std::string trustedFile) : trustedFile(std::move(trustedFile)) {
    curl_multi_setopt(all, CURLMOPT_MAX_HOST_CONNECTIONS, ConnectionsPerServer);
    thread = std::jthread([this](std::stop_token stop) { Run(stop); });
  }
  ~Worker() {
    thread.request_stop();
    curl_multi_wakeup(all);
    thread.join();
    for (const auto& [handle, transfer] : running) curl_multi_remove_handle(all, handle);
    curl_multi_cleanup(all);
  }

  void Begin(std::int64_t number, const WebRequest& request) {
    const std::lock_guard guard(lock);
    waiting.push_back(std::make_unique<Transfer>(number, request, trustedFile));
    curl_multi_wakeup(all);
  }
  std::vector<Finished> TakeFinished() {
    const std::lock_guard guard(lock);
    return std::exchange(finished, {});
  }

 private:
  const std::string trustedFile;
  CURLM* const all = curl_multi_init();
  std::map<CURL*, std::unique_ptr<Transfer>> running;  // the thread's own
  std::mutex lock;                                     // for the next two
  std::vector<std::unique_ptr<Transfer>> waiting;
  std::vector<Finished> finished;
  std::jthread thread;

  void Run(std::stop_token stop) {
    constexpr int NapMilliseconds = 10'000;
    while (!stop.stop_requested()) {
      StartWaiting();
      int count = 0;
      curl_multi_perform(all, &count);
      while (const CURLMsg* news = curl_multi_info_read(all, &count))
        Finish(news->easy_handle, news->data.result);
      curl_multi_poll(all, nullptr, 0, NapMilliseconds, nullptr);
    }
  }
  void StartWaiting() {
    const std::lock_guard guard(lock);
    for (std::unique_ptr<Transfer>& transfer : std::exchange(waiting, {})) {
      CURL* const handle = transfer->handle;
      curl_multi_add_handle(all, handle);
      running[handle] = std::move(transfer);
    }
  }
  void Finish(CURL* handle, CURLcode result) {
    curl_multi_remove_handle(all, handle);
    const auto transfer = running.extract(handle);
    const std::lock_guard guard(lock);
    finished.push_back(transfer.mapped()->Finish(result));
  }
};

WebTransfers::WebTransfers(std::string trustedFile) {
  [[maybe_unused]] static const CURLcode once = curl_global_init(CURL_GLOBAL_DEFAULT);
  worker = std::make_unique<Worker>(std::move(trustedFile));
}

WebTransfers::~WebTransfers() = default;

void WebTransfers::Begin(std::int64_t number, WebRequest request) {
  worker->Begin(number, request);
}

std::vector<WebTransfers::Finished> WebTransfers::TakeFinished() {
  return worker->TakeFinished();
}
