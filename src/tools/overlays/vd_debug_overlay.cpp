// What the stick says, what the robot makes of it, and how the camera shakes: "/deb" in the chat. While it
// shows, so do the name tags of all.
#include "chat/chat_commands.h"
#include "core/debug_values.h"
#include "input/joystick.h"
#include "objects/component_entry.h"
#include "objects/update_order.h"
#include "overlays/overlay.h"
#include "overlays/readings.h"
#include "picture/terrain/ground_figures.h"
#include "robot/player.h"
#include "robot/simple_car_controller.h"
#include "tuning/game_settings.h"
#include "tuning/heli_settings.h"
#include "widgets/label.h"

// One label that is written anew each frame while the overlay's object is active. Instance has to
// be set by the time Place returns, because ToggleOverlay dereferences it straight after placing
// the layout; from then on the command only switches the object on and off.
class VDDebugOverlay : public Component {
  MEMBERS(VDDebugOverlay);
  static constexpr int order = UpdateOrder::Hud;
  static inline Ref<VDDebugOverlay> Instance;
  FIELD(Ref<Label>, text);

  static void Toggle() { ToggleOverlay<VDDebugOverlay>("tools/DebugOverlay"); }

 private:
  static std::string Joined(Vector3 angles) {
    return Text(Reading(angles.x), ",", Reading(angles.y), ",", Reading(angles.z));
  }

  // Brings its own line break, so that without used tiles the text ends with no blank line.
  static std::string CostOfGround() {
    const GroundFigures& ground = GroundFigures::current;
    if (!ground.DEBUG_UsedTilesCount) return "";  // small maps have none of this
    return Text("\nGROUND: ", ground.squaresDrawn, " SQUARES, ", ground.DEBUG_UsedTilesCount, " TILES IN ",
                Reading(ground.DEBUG_TextureMemoryUsedMegaBytes), " MB (",
                Reading(ground.DEBUG_TextureSimulatedETC1MemoryUsedMegaBytes), " COMPRESSED), ",
                ground.DEBUG_TotalTilesRendered, " DRAWN");
  }

  void Created() override { Instance = *this; }
  // The flag is shared, and hiding the overlay clears it whatever it was before the overlay came
  // up.
  void Enabled() override { DebugValues::Current().showsAllNames = true; }
  void Disabled() override { DebugValues::Current().showsAllNames = false; }

  void LateUpdate() override {
    // Without a local player there is no car to read, and the label keeps its last text.
    if (!Player::LocalPlayer) return;
    SimpleCarController& car = *Player::LocalPlayer->carController;
    const DebugValues& values = DebugValues::Current();
    // The input is the car's shaped one beside the raw axis of the stick, so the two can be
    // compared. addstr is put in as it is, right behind the last angles, and has to bring any line
    // break of its own.
    text->text = Text("JOYSTICK: ", Reading(Joystick::Current().axis), " INPUT: ", Reading(car.ShapedInput()),
                      " FWD: ", Reading(car.ForwardVelocity()), "\nNEW INPUT: ", Reading(values.newInput),
                      " HUP: ", Reading(values.heliUpForce),
                      " NOISE: ", Reading(GameSettings::Heli().GetNoiseThisFrame()),
                      "\nSHAKE: ", Joined(values.shakingAngles), "\nOTHER: ", Joined(values.otherAddedAngles),
                      values.addstr, CostOfGround());
  }
};
COMPONENT(VDDebugOverlay);

static const bool debugIsEntered =
    ChatCommands::Enter({{"/deb", [](const std::string&) { VDDebugOverlay::Toggle(); }}});
