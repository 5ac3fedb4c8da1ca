/*
 * Shows flashes at a muzzle, built from a template for each type. The pieces are placed under the
 * muzzle the first time a type is shown and replayed after that, each running its content calls
 * before its particles.
 */
#include "effects/muzzle_flash.h"

#include "base/random.h"
#include "objects/component_entry.h"
#include "picture/display.h"
#include "picture/particles.h"

COMPONENT(MuzzleFlash);
COMPONENT(MuzzleFlashObject);

MuzzleFlash& MuzzleFlash::At(SceneObject& muzzle) {
  MuzzleFlash* present = muzzle.Find<MuzzleFlash>();
  return present ? *present : muzzle.Add<MuzzleFlash>();
}

void MuzzleFlash::ShowMuzzleFlashOfType(MuzzleFlashType type, const MuzzleFlashStyle& style) {
  if (type == MuzzleFlashType::None || !Display::IsOpen()) return;
  // try_emplace says whether the type is new here, so its template is looked up and placed just
  // once for this muzzle.
  const auto [entry, isNew] = muzzleFlashObjects.try_emplace(type);
  if (isNew) {
    const Asset<Template> pieces = Assets::Find<Template>(Text("muzzle_flashes/", NameOf(type)));
    for (MuzzleFlashObject* piece :
         pieces->PlaceUnder(Object()).AllBelow<MuzzleFlashObject>(Which::InactiveToo))
      entry->second.push_back(piece);
  }
  // Drawn once for all pieces, so that they keep step with each other; the floor keeps a flash
  // from standing still.
  const float tempo = std::max(.1f, Chance().Real(style.speed.x, style.speed.y));
  for (MuzzleFlashObject* piece : entry->second) piece->Play(style, tempo);
}

void MuzzleFlashObject::Play(const MuzzleFlashStyle& style, float tempo) {
  if (randomizeRotation) Object().local.rotation = About(Forward, Chance().Real(0, 360));
  for (const ContentCall& call : onPlay) call.Run(Object());
  if (style.playerIsMine && !style.isSilent)
    for (const ContentCall& call : onPlayLocalPlayer) call.Run(Object());

  Particles& flash = *Object().Find<Particles>();
  flash.mainTint = style.color;
  flash.extraTint = style.extraColor;
  flash.isOwn = style.playerIsMine;
  // A scale of zero or less counts as 1, so the flash does not vanish.
  flash.scale = style.scale > 0 ? style.scale : 1;
  flash.tempo = tempo;
  flash.Play();
}
