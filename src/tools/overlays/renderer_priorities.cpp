// "l0" to "l6" in the chat: the first draws nothing, each further one a kind of thing more, and the last all.
#include "chat/chat_commands.h"
#include "objects/scene.h"
#include "picture/renderer_test.h"

namespace {
template <RendererTest::Priority priority>
void Choose(const std::string&) {
  RendererTest::CurrentPriority = priority;
}

using enum RendererTest::Priority;
const bool prioritiesAreEntered = ChatCommands::Enter({{"l0", Choose<None>},
                                                       {"l1", Choose<Terrain>},
                                                       {"l2", Choose<SceneOpaque>},
                                                       {"l3", Choose<SceneAlpha>},
                                                       {"l4", Choose<OtherPlayer>},
                                                       {"l5", Choose<LocalPlayer>},
                                                       {"l6", Choose<Effect>}});

// The next map is drawn whole.
const struct Restorer : Trackable {
  Restorer() {
    Scenes::loaded.Subscribe(*this, [](Scene&) { RendererTest::CurrentPriority = Effect; });
  }
} restorer;
}  // namespace
