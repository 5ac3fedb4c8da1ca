// Passes on a shot to whatever its template names, such as a light or a sound of its own.
#include "objects/component_entry.h"
#include "objects/content_call.h"

class DoSomethingOnShot : public Component {
  MEMBERS(DoSomethingOnShot);
  FIELD(std::vector<ContentCall>, onShot);

  void Shot() {
    for (const ContentCall& call : onShot) call.Run(Object());
  }
  OPERATION(Shot)
};
COMPONENT(DoSomethingOnShot);
