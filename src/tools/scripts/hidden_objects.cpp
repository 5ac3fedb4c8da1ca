// Objects that are not there for everybody.
#include "backend/account/account_manager.h"
#include "objects/component_entry.h"

// Compares names in lower case on both sides, so capitals in the list or the account make no
// difference.
class ShowOnlyOnAccount : public Component {
  MEMBERS(ShowOnlyOnAccount);
  FIELD(std::vector<std::string>, allowedAccountNames);

 private:
  void FirstFrame() override {
    for (std::string& name : allowedAccountNames) name = Lower(name);
    const std::string own = Lower(AccountManager::Username());
    // Without a user name the object stays hidden, even if the list holds an empty entry.
    Object().SetActive(!own.empty() && std::ranges::count(allowedAccountNames, own) > 0);
  }
};
COMPONENT(ShowOnlyOnAccount);

// Discards its object on creation, under no condition.
class DestroyNonEditor : public Component {
  MEMBERS(DestroyNonEditor);

 private:
  void Created() override { Object().Discard(); }
};
COMPONENT(DestroyNonEditor);

// Only switches its object off on creation.
class CanvasRebuildTest : public Component {
  MEMBERS(CanvasRebuildTest);

 private:
  void Created() override { Object().SetActive(false); }
};
COMPONENT(CanvasRebuildTest);
