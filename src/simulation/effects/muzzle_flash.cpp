#include "effects/muzzle_flash.h"

#include "base/random.h"
#include "objects/component_entry.h"
#include "picture/display.h"
#include "picture/particles.h"

COMPONENT(MuzzleFlash);

MuzzleFlash& MuzzleFlash::At(SceneObject& muzzle) {
  MuzzleFlash* present = muzzle.Find<MuzzleFlash>();
  return present ? *present : muzzle.Add<MuzzleFlash>();
}

void MuzzleFlash::ShowMuzzleFlashOfType(MuzzleFlashType type, const MuzzleFlashStyle& style) {
  if (type == MuzzleFlashType::None || !Display::IsOpen()) return;
  Ref<Particles>& flash = flashes[type];
  if (!flash)
    flash = Object().AddChild("MuzzleFlash").Add<Particles>([&](Particles& made) {
      made.effect = Text("MuzzleFlash_", NameOf(type));
      made.playsAtOnce = made.isOnFloor = false;
    });
  flash->mainTint = style.color;
  flash->extraTint = style.extraColor;
  flash->isOwn = style.playerIsMine;
  flash->scale = style.scale > 0 ? style.scale : 1;
  flash->tempo = std::max(.1f, Chance().Real(style.speed.x, style.speed.y));
  flash->Object().local.rotation = About(Forward, Chance().Real(0, 360));
  flash->Play();
}
