/*
 * Ties the guns to the turret's model and turns its motion into sound. When a turret is fitted,
 * Fitted looks up the tilting piece and the sound of turning; RecalculatePositions, which follows,
 * puts the guns on the nodes named after their slots and decides which of them may be used. From
 * then on Nod tilts the piece and carries a gun along, while Update measures the yaw from frame to
 * frame and sets pitch and volume by it.
 */
#include "assembly/customizable_turret.h"

#include "assembly/part_object.h"
#include "assembly/player_part_collider.h"
#include "base/clock.h"
#include "base/easing.h"
#include "catalogue/body.h"
#include "catalogue/turret.h"
#include "objects/component_entry.h"
#include "picture/visual.h"
#include "robot/player.h"
#include "sound/sound_source.h"
#include "tuning/game_audio_settings.h"
#include "tuning/game_settings.h"
#include "weapons/guns/car_gun.h"

COMPONENT(CustomizableTurret);

constexpr float SpeedSmoothing = 13, LeastVolume = 0.05f;
constexpr int MountsOnAnyBody = 2;         // a third comes with a turret that the body is built for
constexpr float PitchBeyondReason = 1000;  // of a curve that an operator drew wrong

void CustomizableTurret::Fitted() {
  if (Visual* shape = Shape(); shape && shape->Whole()) {
    PlayerPartCollider::AddHitBox(*spawnedObject, shape->Whole()->bounds, PartType::Body, TurretPart);
    Visual* piece = shape->Piece("turretXAxisRotation");
    turretXAxisRotation = piece ? &piece->Object() : nullptr;
    levelRotation = piece ? piece->Object().local.rotation : Rotation();
  }
  audioSource = Object().Find<SoundSource>();
  audioSource->Stop();
  audioSource->sound = Assets::Find<Sound>(player->turret->rotateSound);
}

void CustomizableTurret::Nod(CarGun& gun, Vector3 target, float seconds) {
  constexpr float Rate = 10;
  if (!turretXAxisRotation) return;
  if (gun.IsActiveGun()) {
    // Taken into the space of the piece's parent, so the pitch is relative to the turret and not
    // to the world. Upwards is negative: a target 1 up and 1 ahead gives -45 degrees.
    const Vector3 way = turretXAxisRotation->Parent()->ToLocal(target) - turretXAxisRotation->local.position;
    const float pitch = -std::atan2(way.y, std::hypot(way.x, way.z)) * DegreesPerRadian;
    turretXAxisValue = Damp(turretXAxisValue, pitch, Rate, seconds);
    turretXAxisRotation->local.rotation = About(Right, turretXAxisValue) * levelRotation;
  }
  // Done for an idle gun too, since the active one may have tilted the piece that carries its
  // mount.
  if (const SceneObject* mount = Shape()->Node(Text("guns_", gun.slotNumber)))
    CopyPlace(gun.Object(), *mount);
}

void CustomizableTurret::RecalculatePositions() {
  CustomizedPart::RecalculatePositions();
  // Asked for only after the base call, which may have swapped the object for one that this body
  // wants.
  Visual* shape = Shape();
  if (!shape) return;
  spawnedObject->local.rotation = {};  // only the aim turns it
  const Turret& turret = *player->turret;
  const bool suitsBody = turret.InWeightClass(player->body->TypeOfBody);
  for (CarGun* gun : player->carGuns) {
    const SceneObject* mount = shape->Node(Text("guns_", gun->slotNumber));
    // On a body outside the weight class, a turret with three mounts leaves guns 0 and 1 enabled
    // and switches gun 2 off.
    gun->enabledForUse = mount && (suitsBody || gun->slotNumber < MountsOnAnyBody);
    if (mount) CopyPlace(gun->Object(), *mount);
    if (mount && gun->slotNumber < std::ssize(turret.guns)) {
      gun->partName = turret.guns[gun->slotNumber].name;
      gun->extraID = turret.guns[gun->slotNumber].extraID;
    }
    gun->RecalculatePositions();
  }
}

void CustomizableTurret::Update() {
  // A frame time of zero would end up as a divisor below.
  if (!player->isMine || !audioSource || Clock::FrameTime() <= 0) return;
  const float yaw = EulerOf(player->activeTurret->local.rotation).y;
  // The exchange stores this yaw and yields the last one. Normalized, a turn from 350 to 10
  // degrees counts as 20, not as 340.
  const float speed = std::abs(NormalizeAngle(yaw - std::exchange(lastYaw, yaw))) / Clock::FrameTime();
  speedLerped = Damp(speedLerped, speed, SpeedSmoothing, Clock::FrameTime());

  const GameAudioSettings& audio = GameSettings::Audio();
  const float pitch = audio.turretPitchVsSpeed.At(speedLerped) * player->turret->rotateSoundPitchMultiplier;
  // Beyond the limit the last usable pitch stays in force.
  if (pitch < PitchBeyondReason) audioSource->pitch = pitch;
  audioSource->volume = audio.turretVolumeVsSpeed.At(speedLerped) * player->turret->rotateSoundVolume;
  const bool isHeard = audioSource->volume > LeastVolume;
  // Starts or stops only when audibility changes; a sound that already plays is left alone.
  if (isHeard == audioSource->IsPlaying()) return;
  isHeard ? audioSource->Play() : audioSource->Stop();
}
