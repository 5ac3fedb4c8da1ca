// LABELS real_time
#include <arpa/inet.h>
#include <gnutls/x509.h>
#include <poll.h>
#include <unistd.h>

#include "base/content.h"
#include "base/files.h"
#include "base/random.h"
#include "catalogue/player_customizables.h"
#include "catalogue/weapon.h"
#include "network/web/web_transfers.h"
#include "services/backend_visit.h"
#include "tuning/tuning_object.h"

static int Connect(int port, const char* from = "127.0.0.1") {
  const int line = socket(AF_INET, SOCK_STREAM, 0);
  const sockaddr_in own{AF_INET, 0, {inet_addr(from)}};
  REQUIRE(bind(line, reinterpret_cast<const sockaddr*>(&own), sizeof own) == 0);
  const sockaddr_in place{AF_INET, htons(port), {htonl(INADDR_LOOPBACK)}};
  REQUIRE(connect(line, reinterpret_cast<const sockaddr*>(&place), sizeof place) == 0);
  return line;
}

static void SendRaw(int port, const std::string& bytes) {
  const int line = Connect(port);
  send(line, bytes.data(), bytes.size(), MSG_NOSIGNAL);
  shutdown(line, SHUT_WR);
  for (char heard[4096]; recv(line, heard, sizeof heard, 0) > 0;) continue;
  close(line);
}

TEST_CASE_FIXTURE(BackendVisit,
                  "tuning that the operator changes is sent in its place, and so is its withdrawal") {
  const auto download = [&] {
    const WebForm form{{"scriptableName", "GunSettings!-_!WeaponStats_Sniper!-_!../backend/House!-_!"}};
    return Split(Post("download_scriptableV2.php", form), Separator::TuningRecord);
  };
  const auto applySniper = [&] {
    CHECK(TuningObject::Named("WeaponStats_Sniper")
              ->Apply(Split(download().at(1), Separator::TuningTime).at(1)));
    return PlayerCustomizables::Get(WeaponType::Sniper).name;
  };
  const std::string shipped = PlayerCustomizables::Get(WeaponType::Sniper).name;
  backend.Put("backend/House.json", "{}");
  CHECK(download() == std::vector<std::string>{"", "", ""});

  backend.Put("tuning/WeaponStats_Sniper.json", R"({"weapon": {"name": "## @@!@@", "cost": 7}})");
  CHECK(applySniper() == "## @@!@@");
  Restart(2 * Day);
  PostAs("Ada", "buy_item.php", {{"item", "type_Weapon_id_5"}});
  CHECK(Info().credits == 393);

  std::filesystem::remove(backend.data.path + "/content/tuning/WeaponStats_Sniper.json");
  CHECK(applySniper() == shipped);
}

TEST_CASE_FIXTURE(BackendVisit, "an operator's file replaces only its own keys, and a broken one nothing") {
  const auto controls = [&] { return *Json::Parse(Post("get_control_settings.php")); };
  Json expected = *Content::Find("tuning/ControlSettings");
  backend.Put("tuning/ControlSettings.json", R"({"maxAimAccel": )");
  CHECK(controls() == expected);
  backend.Put("tuning/ControlSettings.json", R"({"maxAimAccel": 3})");
  expected.Set("maxAimAccel", 3);
  CHECK(controls() == expected);
  const std::string path = backend.data.path + "/content/tuning/ControlSettings.json";
  std::filesystem::last_write_time(path,
                                   std::filesystem::file_time_type::clock::now() + std::chrono::years(9));
  const std::vector<std::string> sent = Split(
      Post("download_scriptableV2.php", {{"scriptableName", "ControlSettings"}}), Separator::TuningTime);
  CHECK(sent.at(1) == expected.Dump());
  CHECK_MESSAGE(std::stoll(sent[0]) < Start + Day, "games pass over what is from the future");
}

TEST_CASE_FIXTURE(BackendVisit,
                  "an operator's row for one map, mode or hit box leaves all others, and its other values") {
  const auto sent = [&](const char* name) {
    const std::string reply = Post("download_scriptableV2.php", {{"scriptableName", name}});
    return *Json::Parse(Split(reply, Separator::TuningTime).at(1));
  };
  const Json maps = (*Content::Find("tuning/MapSettings"))["allMapInfo"]["mapInfo"],
             modes = (*Content::Find("tuning/GamemodeSettings"))["gamemodesArray"],
             boxes = *Content::Find("catalogue/part_damage");
  const std::string map = maps[1]["sceneName"].AsText(), mode = modes[1]["gamemode"].AsText();
  backend.Put("tuning/MapSettings.json",
              Text(R"({"allMapInfo": {"mapInfo": [{"sceneName": ")", map, R"(", "contrast": 3}]}})"));
  backend.Put("tuning/GamemodeSettings.json",
              Text(R"({"gamemodesArray": [{"gamemode": ")", mode, R"(", "timeInMinutes": 3}]})"));
  const auto checkRows = [](const Json& rows, const Json& shipped, const char* changed) {
    REQUIRE(rows.Size() == shipped.Size());
    Json expected = shipped[1];
    expected.Set(changed, 3);
    CHECK(rows[1] == expected);
    CHECK(rows[0] == shipped[0]);
  };
  checkRows(sent("MapSettings")["allMapInfo"]["mapInfo"], maps, "contrast");
  checkRows(sent("GamemodeSettings")["gamemodesArray"], modes, "timeInMinutes");
  backend.Put("tuning/PlayerPartStats.json",
              Text(R"({"partInfos": [{"partType": ")", boxes[1]["partType"].AsText(),
                   R"(", "damageMultiplier": 3}]})"));
  checkRows(sent("PlayerPartStats")["partInfos"], boxes, "damageMultiplier");
}

TEST_CASE_FIXTURE(BackendVisit,
                  "a value of the wrong kind leaves the shipped one, and the check names all slips") {
  const std::string shippedVersions = Post("latest-version.php");
  backend.Put("backend/House.json", R"({"newCredits": "1000", "newGold": 7, "acceptedVersions": [0.9]})");
  CHECK(Post("latest-version.php") == shippedVersions);
  Register("Bob");
  CHECK(Info("Bob").credits == Info().credits);
  CHECK(Info("Bob").gold == 7);

  backend.Put("backend/Experience.json", R"({"plausible": {"maxSecondsInMatch": -1}})");
  backend.Put("backend/StartupRecord.json",
              R"({"WatchAdGoldReward": -3, "salePrice": "9o", "saleEnd": "May"})");
  PostAs("Bob", "watched_ad.php", {{"goldAd", "True"}});
  CHECK(Info("Bob").gold == 7 + 3);
  backend.Put("tuning/GameGeneralSettings.json", R"({"timeBetweenWatchAds": -1})");
  PostAs("Bob", "watched_ad.php", {{"goldAd", "True"}});
  CHECK(Info("Bob").gold == 7 + 3 + 3);
  CHECK(PostAs("Bob", "match_finished.php", {{"score", "9"}, {"timeinmatch", "60"}}) == Success);

  backend.Put("tuning/WeaponStats_Sniper.json", R"({"weapon": {"csot": 7}})");
  backend.Put("tuning/MapSettings.json", R"({"allMapInfo": {"mapInfo": [{"sceneName": "Mars"}]}})");
  for (const char* unused :
       {"tuning/GunSetings.json", "catalogue/camos.json", "privacy.html", "languages/german.txt"})
    backend.Put(unused, "[]");
  backend.Put("tuning/GlobalConfig.json", R"({"healthMultiplier": -1})");
  backend.Put("backend/Prices.json", R"({"sale": {"factor": 30}})");
  backend.Put("languages/germanTranslation.txt", "play==Los\n\nquit=Ende\n");
  const std::string said = backend.Command({"check"}, STDERR_FILENO);
  for (const std::string slip :
       {"House.json: /newCredits", "House.json: /acceptedVersions wants",
        "Experience.json: /plausible/maxSecondsInMatch", "wants a salePrice", "wants a saleEnd",
        "GlobalConfig.json: /healthMultiplier", "wants a factor", "wants == in the line \"quit=Ende\"",
        "Sniper: /csot", "no row for \"Mars\"", "GunSetings.json changes nothing",
        "camos.json changes nothing", "privacy.html changes nothing", "german.txt changes nothing"})
    CHECK_MESSAGE(Mentions(said, slip), slip);
}

TEST_CASE_FIXTURE(BackendVisit, "the operator adds objects to one map, and to no other") {
  const auto objects = [&](const char* map) { return Post("get_scene_objects.php", {{"map", map}}); };
  backend.Put("backend/scene_objects/NEWMARS.json", R"({"objects":[{"name":"Gate"}]})");
  CHECK(objects("NEWMARS") == R"({"objects":[{"name":"Gate"}]})");
  for (const char* map : {"Rift", "../House", ""}) CHECK(objects(map) == R"({"objects":[]})");
  backend.Put("backend/scene_objects/NEWMARS.json", R"({"objects":[{"name":"Gate")");
  CHECK_MESSAGE(objects("NEWMARS") == "", "an empty list would clear the map");
}

TEST_CASE_FIXTURE(BackendVisit, "files are served by their public names and by no others") {
  const std::string version = StartupFields().at(4);
  CHECK(Post("Languages/german.txt") == *Content::All().Find("languages/germanTranslation.txt"));
  backend.Put("languages/germanTranslation.txt", "play==Los");
  CHECK(Post("Languages/german.txt") ==
        Text("play==Los\n", *Content::All().Find("languages/germanTranslation.txt")));
  CHECK(StartupFields().at(4) != version);
  CHECK(StartupFields().at(1) == Text(backend.address, BackendFolder, "privacy.html"));
  CHECK(backend.Ask("privacy.html", std::nullopt).body.starts_with("<!doctype"));

  backend.Put("../secret.html", "secret");
  backend.Put("backend/page.html", "");
  for (const std::string name :
       {"..%2F..%2Fsecret.html", "Languages/klingon.txt", "Languages/.txt", "House.json", ""})
    CHECK_MESSAGE(backend.Ask(name, std::nullopt).status == 404, name);
}

static int PeakMegabytes(int process) {
  return std::stoi(Split(*ReadFile(Text("/proc/", process, "/status")), "VmHWM:").at(1)) >> 10;
}

TEST_CASE_FIXTURE(BackendVisit, "no bytes bring the server down") {
  const std::string post = Text("POST ", BackendFolder, "match_finished.php HTTP/1.1\r\n");
  const std::string get = Text("GET ", BackendFolder, "privacy.html HTTP/1.1\r\n");
  const std::string form =
      Text("username=Ada&password=", password, "&score=5&timeinmatch=90&rankedTier=0&classScores=1,2");
  const std::string whole = Text(post, "Content-Length: ", form.size(), "\r\n\r\n", form);
  for (const std::string& bytes : std::vector<std::string>{
           "", post + "Content-Length: 99999999999999\r\n\r\nx", post + "Content-Length: -1\r\n\r\n",
           post + "Transfer-Encoding: chunked\r\n\r\nffffffffffffff\r\n" + std::string(400'000, 'x'),
           post + "Content-Type: multipart/form-data; boundary=a\r\nContent-Length: 5\r\n\r\n--a\r\n",
           post + "Content-Encoding: gzip\r\nContent-Length: 3\r\n\r\nabc",
           post + "Content-Length: 5\r\n\r\na=%f%", get + "Range: bytes=9000-9999,5-1\r\n\r\n",
           get + "X: " + std::string(50 << 20, 'x') + "\r\n\r\n",
           "PUT /x HTTP/1.1\r\nTransfer-Encoding: chunked\r\n\r\n3000000\r\n" + std::string(3 << 24, 'x'),
           get + "Range: bytes=90000-,0-1\r\n\r\n", "GET /" + std::string(8000, 'a') + " HTTP/1.1\r\n\r\n"})
    SendRaw(backend.port, bytes);
  Random random(1);
  for (int round = 0; round < 300; round++) {
    std::string bytes = whole;
    for (int changes = 1 << round % 8; changes > 0; changes--)
      bytes[random.Whole(0, bytes.size())] = static_cast<char>(random.Whole(0, 256));
    SendRaw(backend.port, bytes);
  }
  CHECK(Info().gold == 50);
#ifdef __SANITIZE_ADDRESS__
  constexpr int MostMegabytes = 300;  // its shadow and what it holds back count, too
#else
  constexpr int MostMegabytes = 100;
#endif
  CHECK(PeakMegabytes(backend.process) < MostMegabytes);
}

TEST_CASE_FIXTURE(BackendVisit, "one address has its fill, and whoever was logged in notices nothing") {
  const auto inTurn = [](int times, const auto& ask) {
    std::string refusals;
    for (int i = 0; i < times; i++) refusals += Mentions(ask(i), "too many") ? 'x' : '.';
    return refusals;
  };
  backend.Start({"--new-accounts", "2", "--wrong-passwords", "10"});
  CHECK(Info().gold == 50);
  CHECK(inTurn(4, [&](int) { return Register(""); }) == "..xx");
  const auto guessAt = [&](const char* name) {
    return [this, name](int i) {
      return Post("mail_read.php", {{"username", name}, {"password", Sha256(Text(i))}});
    };
  };
  CHECK(inTurn(4, guessAt("Ada")) == "..xx");
  CHECK(Info().gold == 50);

  backend.Start({"--connections", "3"});
  std::vector<int> lines;
  for (int i = 0; i < 3; i++) lines.push_back(Connect(backend.port));
  CHECK(backend.Ask("latest-version.php", WebForm{}).Failed());
  for (const int line : lines) close(line);
}

// Posts a form from an address of its own, and doesn't wait for the answer.
static int PostFrom(const std::string& address, int port, const char* endpoint, const std::string& form) {
  const int line = Connect(port, address.c_str());
  const std::string request = Text(
      "POST ", BackendFolder, endpoint,
      " HTTP/1.1\r\nHost: localhost\r\nConnection: close\r\nContent-Length: ", form.size(), "\r\n\r\n", form);
  send(line, request.data(), request.size(), MSG_NOSIGNAL);
  return line;
}

TEST_CASE_FIXTURE(BackendVisit, "guesses from many addresses don't keep the owner out") {
  backend.Start({"--wrong-passwords", "10"});
  for (int i = 0; i < 120; i++) {
    const int line =
        PostFrom(Text("127.0.1.", 1 + i % 50), backend.port, "mail_read.php", "username=Ada&password=guess");
    for (char heard[4096]; recv(line, heard, sizeof heard, 0) > 0;) continue;
    close(line);
  }
  CHECK(Info().gold == 50);
}

TEST_CASE_FIXTURE(BackendVisit, "an address that asks for much at once is served between others") {
  std::string form = "scriptableName=";
  for (int i = 0; i < 2000; i++) form += Text(i, "!-_!");
  std::vector<pollfd> lines;
  for (int i = 0; i < 100; i++)
    lines.push_back({PostFrom("127.0.0.2", backend.port, "download_scriptableV2.php", form), POLLIN});
  const int before = poll(lines.data(), lines.size(), -1);
  std::vector<int> others;  // who all ask before they listen, since on a busy machine that takes a while
  for (int i = 0; i < 4; i++) others.push_back(PostFrom("127.0.0.1", backend.port, "latest-version.php", ""));
  for (const int line : others) {
    char heard[] = "HTTP/1.1 ...";
    recv(line, heard, sizeof heard - 1, MSG_WAITALL);
    CHECK(std::string(heard) == "HTTP/1.1 200");
    close(line);
  }
  CHECK(poll(lines.data(), lines.size(), 0) - before < 25);
  for (const pollfd& line : lines) close(line.fd);
}

// For 127.0.0.1, which vouches for itself.
static void MakeCertificate(const std::string& certificateFile, const std::string& keyFile) {
  gnutls_x509_privkey_t key = nullptr;
  gnutls_x509_privkey_init(&key);
  gnutls_x509_privkey_generate(key, GNUTLS_PK_ECDSA, GNUTLS_CURVE_TO_BITS(GNUTLS_ECC_CURVE_SECP256R1), 0);
  gnutls_x509_crt_t certificate = nullptr;
  gnutls_x509_crt_init(&certificate);
  gnutls_x509_crt_set_version(certificate, 3);
  gnutls_x509_crt_set_serial(certificate, "1", 1);
  gnutls_x509_crt_set_activation_time(certificate, time(nullptr) - 60);
  gnutls_x509_crt_set_expiration_time(certificate, time(nullptr) + 3600);
  gnutls_x509_crt_set_dn(certificate, "CN=127.0.0.1", nullptr);
  const in_addr here{htonl(INADDR_LOOPBACK)};
  gnutls_x509_crt_set_subject_alt_name(certificate, GNUTLS_SAN_IPADDRESS, &here, sizeof here,
                                       GNUTLS_FSAN_SET);
  gnutls_x509_crt_set_key(certificate, key);
  gnutls_x509_crt_sign2(certificate, certificate, key, GNUTLS_DIG_SHA256, 0);
  char text[4096];
  size_t size = sizeof text;
  REQUIRE(gnutls_x509_crt_export(certificate, GNUTLS_X509_FMT_PEM, text, &size) == 0);
  REQUIRE(WriteFile(certificateFile, {{text, size}}));
  size = sizeof text;
  REQUIRE(gnutls_x509_privkey_export(key, GNUTLS_X509_FMT_PEM, text, &size) == 0);
  REQUIRE(WriteFile(keyFile, {{text, size}}));
  gnutls_x509_crt_deinit(certificate);
  gnutls_x509_privkey_deinit(key);
}

TEST_CASE_FIXTURE(BackendVisit,
                  "a renewed certificate is shown without a restart, and half a renewal spoils nothing") {
  const TemporaryFolder folder;
  const std::string old = folder.path + "/old", renewed = folder.path + "/renewed",
                    shown = folder.path + "/now";
  const auto copy = [](const std::string& from, const std::string& to) {
    REQUIRE(WriteFile(to, {*ReadFile(from)}));
  };
  const auto isTrustedWith = [&](const std::string& certificate) {
    WebTransfers visitor(certificate);
    visitor.Begin(1, {Text(backend.address, BackendFolder, "privacy.html"), std::nullopt});
    std::vector<WebTransfers::Finished> answers;
    while ((answers = visitor.TakeFinished()).empty()) usleep(1000);
    return !answers[0].answer.Failed();
  };
  for (const std::string& pair : {old, renewed}) MakeCertificate(pair, pair + ".key");
  copy(old, shown);
  copy(old + ".key", shown + ".key");
  backend.Start({"--certificate", shown, "--key", shown + ".key"});
  CHECK(isTrustedWith(old));
  copy(renewed, shown);
  CHECK(isTrustedWith(old));
  copy(renewed + ".key", shown + ".key");
  CHECK(isTrustedWith(renewed));
  CHECK(!isTrustedWith(old));
}

TEST_CASE_FIXTURE(BackendVisit, "whose certificate and key both lie in a closed folder is told that") {
  const std::string said =
      backend.Command({"--port", "0", "--certificate", "/closed/pem", "--key", "/closed/key"}, STDERR_FILENO);
  CHECK(Mentions(said, "can't read the certificate /closed/pem"));
}
