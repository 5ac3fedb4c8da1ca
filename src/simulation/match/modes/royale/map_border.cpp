/*
 * Shrinks a sphere around the map's middle over the time of the match and hurts robots outside it.
 * Each machine works out the size from the match clock, so it isn't sent. Every tenth of a second
 * the robots outside spark on all machines, while only the master deals the damage.
 */
#include "match/modes/royale/map_border.h"

#include "assembly/player_part_collider.h"
#include "base/easing.h"
#include "base/random.h"
#include "core/frame_context.h"
#include "effects/particle_systems_manager.h"
#include "match/match_manager.h"
#include "match/place_looks.h"
#include "objects/component_entry.h"
#include "robot/player.h"
#include "room/players.h"
#include "sound/sound_source.h"

COMPONENT(MapBorder);

void MapBorder::Place(const MapPlaces::Border& place, SceneObject& parent) {
  SceneObject& object = parent.AddChild("Border");
  object.MoveTo({place.middle});
  MapBorder& border = object.Add<MapBorder>();
  // Both are set, so that the size is the map's own even before the first Update().
  border.currentSize = border.startSize = place.start;
  border.minSize = place.least;
  border.secondsUntilMinSize = place.seconds;
}

void MapBorder::Created() {
  constexpr float TimeBetweenHits = 0.1f;
  Instance = this;
  currentSize = startSize;
  ShowBorder(Object());
  hum = Object().AddChild("Hum");
  hum->Add<SoundSource>([](SoundSource& source) {
    source.sound = Sound::Named("border_hum");
    source.group = SoundGroup::Ambience;
    source.playsAtOnce = true;
    source.minDistance = 8;
    source.reach = 120;
  });
  Every(TimeBetweenHits, &MapBorder::HurtThoseOutside);
}

void MapBorder::Update() {
  // Before the match the time stays 0 and the border at its start. With 500, 100 and 300 seconds,
  // the share after 150 seconds is 0.5 and the size 300.
  const float seconds = MatchManager::MatchInProgress() ? MatchManager::TimeSinceMatchStart() : 0;
  currentSize = Blend(startSize, minSize, ShareOf(seconds, 0, secondsUntilMinSize));
  Object().localScale = {currentSize, currentSize, currentSize};

  const Vector3 middle = Object().Position(), ears = FrameContext::Current().cameraPose.position;
  // The point of the sphere nearest to the listener. One exactly in the middle has no direction to
  // it, so up is taken.
  hum->MoveTo(middle + (ears == middle ? Up : Unit(ears - middle)) * (currentSize / 2));
}

bool MapBorder::InsideBorder(Vector3 place) const {
  return Distance(place, Object().Position()) <= currentSize / 2;
}

float MapBorder::ShareClosed() const {
  // Runs from the large size to the small: 300 between 500 and 100 gives 0.5.
  return ShareOf(currentSize, startSize, minSize);
}

static const PlayerPartCollider* AnyPartOf(const Player& robot) {
  const auto& parts = robot.playerPartColliders;
  if (parts.empty()) return nullptr;
  // The parts can't be indexed by position, so a random number of steps is taken from the first.
  return std::next(parts.begin(), Chance().Whole(0, static_cast<int>(parts.size())))->second;
}

void MapBorder::HurtThoseOutside() {
  constexpr float Damage = 20;
  for (Player* robot : Players::All()) {
    if (!robot->IsAlive() || InsideBorder(robot->WhereItIsOrWillBe())) continue;
    const PlayerPartCollider* part = AnyPartOf(*robot);
    // When the draw falls on a part with no health left, the robot is spared until the next round
    // of hits.
    if (!part || part->health <= 0) continue;
    const Vector3 place = part->Object().Position();
    ParticleSystemsManager::ShowParticleSystemAtPoint(ParticleSystemType::Sparks, place,
                                                      Along(Chance().InSphere()));
    // Each machine draws its own part for the sparks, so they may show elsewhere than the master's
    // hit. At 20 a hit, that is up to about 200 damage a second.
    if (IsMasterClient())
      robot->GotHit(*robot,
                    {.hitIndex = part->partIndex, .worldHitPoint = place, .explosiveOrHitDamage = Damage});
  }
}
