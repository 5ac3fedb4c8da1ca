#include "matchmaking/first_run.h"

#include "base/store.h"
#include "catalogue/customization.h"
#include "catalogue/player_customizables.h"
#include "catalogue/saved_loadout.h"
#include "catalogue/weapon.h"
#include "core/graphics_settings.h"
#include "core/ui_settings.h"
#include "device/device.h"
#include "tuning/graphics_setting.h"

// Megabytes of memory.
constexpr int LeastForGoodGraphics = 4096, LeastForHalfTextures = 1200;

static void Suggest(std::string_view setting, const Value& value) {
  if (!PlainStore().Has(UISettings::GetPrefsKeyForSetting(setting))) UISettings::Set(setting, value);
}

static void SuitSettingsToDevice() {
  const int memory = Device::Memory();
  if (memory < LeastForGoodGraphics && !GraphicsSettings::IsSetForThisRun())
    Suggest("GRAPHICS", static_cast<int>(GraphicsSetting::Low));
  if (Device::kind == DeviceKind::Phone && memory < LeastForHalfTextures) Suggest("TEXTURE_QUALITY", 2);
}

static void GiveEachWeaponItsSight() {
  constexpr WeaponCustomizationType Sight = WeaponCustomizationType::Sight;
  for (const PlayerCustomizable* part : PlayerCustomizables::All(CustomizationType::Weapon)) {
    if (SavedLoadout::GetSelectedCustomizationID(*part, static_cast<int>(Sight), true) != 0) continue;
    const int ownSight = static_cast<int>(static_cast<const Weapon*>(part)->scopeType);
    if (const Customization* sight = PlayerCustomizables::GetCustomization(Sight, ownSight))
      SavedLoadout::SaveAsSelected(*sight, *part);
  }
}

void HandleDefaults() {
  SuitSettingsToDevice();
  GiveEachWeaponItsSight();
}
