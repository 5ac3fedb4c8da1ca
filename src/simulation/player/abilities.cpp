// The ability of a robot's class. Its owner fires it; the master decides whom it reaches.
#include "backend/account/rank_tables.h"
#include "base/clock.h"
#include "base/log.h"
#include "catalogue/body.h"
#include "catalogue/body_class.h"
#include "catalogue/points_type.h"
#include "network/rooms/network_view.h"
#include "network/rooms/room_client.h"
#include "robot/player.h"
#include "room/players.h"

namespace {
constexpr float Cooldown = 30;
constexpr float CooldownLeniency = 2;  // a late call and the next, prompt one seem nearer than they were
constexpr float LeastCharge = 0.75f;   // points that were on their way count towards it only at the owner
constexpr float StripReach = 2;
constexpr int Reward = 100;
constexpr size_t ClassCount = 3;

int ClassLevel(const Player& player) {
  const size_t index = size_t(player.body->bodyClass->classType);
  return index < player.classXP.size() ? RankTables::GetRankForXP(player.classXP[index], true) : 0;
}

void Pay(Player& user, PointsType reason) {
  user.view->Call<&Player::RpcGotPoints>(To::Owner, int(reason), Reward);
  user.AddScore(Reward);
}

void Boost(Player& user, Player& friendly) {
  const ClassType classType = user.body->bodyClass->classType;
  std::erase_if(friendly.abilitiesInUse, [&](const AbilityInUse& one) { return one.classType == classType; });
  friendly.abilitiesInUse.push_back({user, classType, RoomClient::Time()});
  friendly.UploadAbilitiesInUse();
  if (&friendly != &user) Pay(user, PointsType::AbilityGiven);
  if (classType != ClassType::Assault) return;

  friendly.health =
      std::min(friendly.health + user.AbilityLevel().abilityPower, friendly.maxHealthCached * MostOverheal);
  friendly.PublishVitals();
  if (&friendly != &user) Pay(user, PointsType::AbilityGiven);
}

void Strip(Player& user, Player& enemy) {
  if (std::ranges::any_of(enemy.abilitiesInUse, &AbilityInUse::InUse)) Pay(user, PointsType::AbilitiesNulled);
  enemy.abilitiesInUse.clear();
  enemy.UploadAbilitiesInUse();
}

void ApplyAbility(Player& user) {
  const float radius = user.AbilityLevel().abilityTeamRadius;
  for (Player* robot : Players::All()) {
    if (!robot->IsOnMap()) continue;
    const float distance = Distance(robot->centerPosition, user.centerPosition);
    if (user.SameTeamAs(*robot)) {
      if (distance < radius) Boost(user, *robot);
    } else if (user.body->bodyClass->classType == ClassType::Scout && distance < StripReach * radius) {
      Strip(user, *robot);
    }
  }
}
}  // namespace

bool AbilityInUse::InUse() const {
  return starter && RoomClient::Time() - startTime < starter->AbilityLevel().abilityTime;
}

const ClassAbility& Player::AbilityLevel() const {
  return body->bodyClass->GetAbilityAtLevel(ClassLevel(*this));
}

std::string Player::AbilityLevelName() const {
  return RankTables::GetRankName(ClassLevel(*this), true);
}

const AbilityInUse* Player::GetAbilityInUse(ClassType classType) const {
  const auto found = std::ranges::find(abilitiesInUse, classType, &AbilityInUse::classType);
  return found == abilitiesInUse.end() ? nullptr : &*found;
}

float Player::AbilityCharge() const {
  const float needed = body->bodyClass->requiredScoreToActivateAbility;
  return needed > 0 ? static_cast<float>(score - scoreAtRespawnOrLastAbilityUsed) / needed : 1;
}

float Player::AbilityCooldownLeft() const {
  return std::max(0.f, timeLastUsedAbility + Cooldown - Clock::Now());
}

bool Player::UseAbility() {
  if (!isMine || !IsAlive() || AbilityCharge() < 1 || AbilityCooldownLeft() > 0) return false;
  view->Call<&Player::RpcUseAbility>(To::All);
  return true;
}

void Player::RpcUseAbility() {
  if (!IsAlive()) return;
  const bool isMaster = IsMasterClient();
  if (AbilityCooldownLeft() > CooldownLeniency ||
      (isMaster && isChargeKnown && AbilityCharge() < LeastCharge))
    return Log::WarnOnce("dropped from member ", playerID, ": an ability that isn't ready");
  timeLastUsedAbility = Clock::Now();
  scoreAtRespawnOrLastAbilityUsed = score;
  isChargeKnown = true;
  // What is scored while it cools down doesn't charge it, or a good player would have it again at once. A
  // peer's may be over a moment sooner at its owner's, and what it scores in between must count.
  After(isMine ? Cooldown : Cooldown - CooldownLeniency, [this, used = timeLastUsedAbility] {
    if (timeLastUsedAbility == used) scoreAtRespawnOrLastAbilityUsed = score;
  });
  if (isMaster) ApplyAbility(*this);
  usedAbility.Raise(*this);
}

void Player::UploadAbilitiesInUse() {
  std::vector<Value> classes, times, starters;
  for (const AbilityInUse& ability : abilitiesInUse) {
    classes.emplace_back(ability.classType);
    times.emplace_back(ability.startTime);
    starters.emplace_back(ability.starter ? ability.starter->playerID : 0);
  }
  Publish({{"abilities_in_use", classes}, {"ability_start_times", times}, {"ability_starters", starters}});
}

void Player::LoadAbilitiesInUse() {
  const Properties& all = RoomClient::PropertiesOf(playerID);
  const auto classes = all.Read("abilities_in_use", std::vector<ClassType>());
  const auto times = all.Read("ability_start_times", std::vector<double>());
  const auto starters = all.Read("ability_starters", std::vector<int>());
  abilitiesInUse.clear();
  // One that began in the future would never end.
  for (size_t i = 0; i < std::min({classes.size(), times.size(), starters.size(), ClassCount}); i++)
    abilitiesInUse.push_back(
        {Players::Find(starters[i]), classes[i], std::min(times[i], RoomClient::Time())});
}
