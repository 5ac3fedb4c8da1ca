#include "hud/markers/name_tags.h"

#include "assembly/instantiation_pool.h"
#include "camera/camera_manager.h"
#include "hud/markers/name_tag.h"
#include "objects/component_entry.h"
#include "robot/player.h"
#include "room/players.h"

COMPONENT(NameTags);

void NameTags::Created() {
  OverView::Created();
  Instance = this;
  Player::damageDealt.Subscribe(*this, [this](const DamageDealt& damage) {
    const float most = damage.victim.maxHealthCached + damage.victim.maxShieldCached;
    if (NameTag* tag = Find(damage.victim))
      tag->ShowDamageReceived(ShareOfMost(damage.onHealth + damage.onShield, most));
  });
}

NameTag* NameTags::Find(const Player& robot) const {
  const auto found = std::ranges::find_if(tags, [&](const NameTag* tag) { return tag->player == &robot; });
  return found == tags.end() ? nullptr : found->Get();
}

void NameTags::MatchRobots() {
  std::erase_if(tags, [](NameTag* tag) {
    if (!tag->player) tag->Object().Discard();
    return !tag->player;
  });
  for (Player* robot : Players::All()) {
    if (robot->isMine || Find(*robot)) continue;
    tags.push_back(GameObjectInstantiationPool::Instantiate(nameTagPrefab->name, Object()).Find<NameTag>());
    tags.back()->player = robot;
  }
}

void NameTags::Place(const HudView& view) {
  MatchRobots();
  shown.clear();
  for (NameTag* tag : tags) {
    tag->Follow(view);
    if (tag->Object().IsActive()) shown.push_back(tag);
  }
  // Enemies have the first claim to room, and of one side those nearest to the crosshair. A name that is
  // shown has a lead, so that two robots abreast don't take turns.
  constexpr float LeadDegrees = 2;
  std::ranges::sort(shown, {}, [](const NameTag* tag) {
    const float lead = tag->title->Object().IsActive() ? LeadDegrees : 0;
    return std::pair(tag->player->SameTeamAsLocalPlayer, tag->player->angleFromCamera - lead);
  });

  // A tag may stand right above the crosshair, as that of a far target does. The marks of places, which come
  // next, keep further off.
  constexpr Rectangle Hairs{{-44, -44}, {44, 14}}, Nearby{{-64, -64}, {64, 64}};
  FreeRoom& room = ViewRoom::Instance->room;
  if (view.local.IsAlive()) room.Take(Shifted(Hairs, view.Aim()));
  const float angleOfNearestMate = CameraManager::NametagSmallestCameraAngle();
  for (NameTag* tag : shown)
    tag->Settle(tag == shown.front() ||
                (tag->player->SameTeamAsLocalPlayer && tag->player->angleFromCamera <= angleOfNearestMate));
  if (view.local.IsAlive()) room.Take(Shifted(Nearby, view.Aim()));
}
