// Marks an object that developers switch off, and on again, by its number: "/gd 3 5" in the chat hides those
// two, "/gd * 3" all but one, and "/gd" none.
#pragma once
#include "objects/component.h"

class GODisableByID : public Component {
  MEMBERS(GODisableByID);
  FIELD(int, id) = 0;

  static void DisableIDs(const std::string& idStr);
  static GODisableByID* FindByID(int find);  // none that is hidden
};
