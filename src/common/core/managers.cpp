// The root of content/templates/Managers.json: it and all components on and below it last for the whole game.
#include "objects/component_entry.h"
#include "objects/scene.h"
#include "tuning/tuning_download.h"

class Managers : public Component {
  MEMBERS(Managers);

 private:
  void Created() override {
    if (Scenes::AllOf<Managers>().size() > 1)
      return Object().Discard();  // the start-up scene was loaded again
    Scenes::Keep(Object());
  }
  void FirstFrame() override { TuningDownload::DownloadAllScriptables(); }
};
COMPONENT(Managers);
