// A game with its lasting managers, and a backend whose replies the test writes.
#pragma once
#include <doctest/doctest.h>

#include "backend/account/account_login.h"
#include "backend/account/account_manager.h"
#include "backend/account/data_consent.h"
#include "backend/backend_protocol.h"
#include "base/store.h"
#include "network/web/web.h"
#include "objects/template.h"
#include "support/test_game.h"

inline void AllowDataCollection() {
  for (const std::string_view key : {DataConsent::SeenKey, DataConsent::CollectionKey})
    SealedStore().Write(key, true);
}

struct GameWithManagers : TestGame, Trackable {
  GameWithManagers() {
    AccountLogin::finished.Subscribe(*this, [this](const LoginResult& result) { login = result; });
  }
  void Start() {
    Assets::Find<Template>("Managers")->Place({});
    AwaitAnswers();
  }
  LoginResult login{};
};

struct ScriptedBackend : GameWithManagers {
  ScriptedBackend() {
    Web::standIn = [this](const WebRequest& request) {
      const std::string endpoint = Split(request.address, BackendFolder).back();
      asked[endpoint].push_back(request);
      return answers.contains(endpoint) ? answers[endpoint] : WebAnswer{.error = "No route"};
    };
  }
  void LogInAs(const std::string& name, const std::string& record) {
    answers["get_account_info.php"] = {Text(name, Separator::Account, record)};
    AccountLogin::TryGetAccountInfo(name, "secret");
    AwaitAnswers();
  }
  const WebRequest& Last(const std::string& endpoint) {
    return asked[endpoint].at(asked[endpoint].size() - 1);
  }

  std::map<std::string, WebAnswer> answers;
  std::map<std::string, std::vector<WebRequest>> asked;
};
