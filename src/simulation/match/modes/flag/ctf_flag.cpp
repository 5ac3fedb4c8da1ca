/*
 * Moves the flag on every machine and lets the master decide who has it. Each frame a carried flag
 * is put at its carrier and a loose one sinks to the ground. Ten times a second at most, the
 * master judges pick-ups, drops, deliveries and resets, and writes the outcome to the room's
 * FlagHolder, from which Holder() reads everywhere. RpcCTFEvent then spreads the news for scores
 * and texts. The zones must exist before the flag is reset or judged.
 */
#include "match/modes/flag/ctf_flag.h"

#include "base/clock.h"
#include "base/log.h"
#include "camera/camera_manager.h"
#include "core/colors.h"
#include "core/notices.h"
#include "language/language_manager.h"
#include "match/match_manager.h"
#include "match/modes/flag/ctf_zones.h"
#include "match/zones.h"
#include "objects/component_entry.h"
#include "physics/cast.h"
#include "robot/player.h"
#include "room/players.h"
#include "room/room_state.h"

COMPONENT(CTFFlag);

void CTFFlag::Created() {
  Instance = this;
  // The idle time that JudgeLying() measures starts here and not at zero, which could already be
  // past its limit.
  timeLastHadHolder = Clock::Now();
}

Player* CTFFlag::Holder() const {
  // Below zero means nobody. A carrier that has left the room also gives null while its number
  // still stands, and Judge() tells the two apart.
  const int holder = RoomState::Current().FlagHolder;
  return holder < 0 ? nullptr : Players::Find(holder);
}

void CTFFlag::SetHolder(const Player* robot) {
  RoomState::Set(&RoomState::FlagHolder, robot ? robot->playerID : -1);
}

void CTFFlag::ResetFlag() {
  constexpr float Sky = 500, Depth = 10000;
  if (!IsMasterClient()) return;
  // Restarted before anything can return early, or an idle flag on a map without a middle would be
  // reset again at every check.
  timeLastHadHolder = Clock::Now();
  SetHolder(nullptr);
  const std::optional<Vector3> middle = CTFZones::Instance->Middle();
  if (!middle) return;
  // Looks down from far above the middle to find the ground. The flag is put one unit above it and
  // Fall() does the rest; without a hit it stays where it was.
  const Ray down{*middle + Up * Sky, -Up};
  if (const auto ground = CastRay(down, Depth, {CameraManager::GeometryRaycastMask()}))
    Object().MoveTo({ground->point + Up});
  View().SendStateEarly();
}

void CTFFlag::Update() {
  constexpr float TimeBetweenChecks = 0.1f;
  const bool isDue = Clock::Since(timeLastCheckedPositions) >= TimeBetweenChecks;
  if (isDue && IsMasterClient() && !MatchManager::Instance->matchFinished) {
    timeLastCheckedPositions = Clock::Now();
    Judge();
  }
  // Kept on every machine, so one that becomes master later already knows how long the flag has
  // lain.
  if (Holder())
    timeLastHadHolder = Clock::Now();
  else
    Fall();
}

// Once its carrier has moved. A dead one is taken off the map, and must not take the flag along.
void CTFFlag::LateUpdate() {
  const Player* holder = Holder();
  if (holder && holder->IsOnMap())
    Object().MoveTo({holder->centerPosition, holder->Object().WorldRotation()});
}

void CTFFlag::ReadState(const FlagState& state, double) {
  // While it is carried, LateUpdate() places it from the carrier, and a streamed position would
  // only pull it back.
  if (!Holder()) Object().MoveTo({state.position});
}

void CTFFlag::Fall() {
  constexpr float Gravity = 9.81f, Faster = 2, Above = 0.1f;
  // A steady speed of 19.62 units a second, not an acceleration: about 0.33 in a frame of a
  // sixtieth of a second.
  const float step = Gravity * Faster * Clock::FrameTime();
  const Vector3 place = Object().Position();
  // The ray starts a little above the flag, so that one already lying on the ground finds it
  // again, and reaches exactly as far as this step, so that a long frame can't carry it through.
  const auto ground =
      CastRay({place + Up * Above, -Up}, step + Above, {CameraManager::GeometryRaycastMask()});
  Object().MoveTo({ground ? ground->point : place - Up * step});
}

void CTFFlag::Judge() {
  constexpr float Depth = 150;
  const float lowest = MatchManager::Instance->lowestSpawnPointPos.y;
  // With the lowest spawn point at 10, the flag is reset once it is below -140.
  if (Object().Position().y < lowest - Depth) {
    Log::Warning("FLAG TOO LOW! POS: ", Object().Position().y, " LOWEST: ", lowest, " RESETTING!");
    return ResetFlag();
  }
  // The master before may have named a set that the map doesn't have, and nobody could score.
  if (!CTFZones::Instance->Middle()) CTFZones::Instance->RandomizeZones();
  if (Player* holder = Holder()) return JudgeCarried(*holder);
  // The side of one that has left is unknown. HumanTeam only fills the place, since RpcCTFEvent()
  // refuses anything but the two sides and the text for a drop doesn't use it.
  if (RoomState::Current().FlagHolder >= 0) {  // it has left the room
    if (MatchManager::MatchInProgress())
      CallAll<&CTFFlag::RpcCTFEvent>(int(CTFEvent::FlagDropped), HumanTeam);
    SetHolder(nullptr);
  }
  JudgeLying();
}

void CTFFlag::JudgeCarried(Player& holder) {
  if (!holder.IsAlive()) {
    CallAll<&CTFFlag::RpcCTFEvent>(int(CTFEvent::FlagDropped), holder.team);
    return SetHolder(nullptr);
  }
  const CTFZone* zone = CTFZones::Instance->ZoneAround(Object().Position());
  if (!zone || zone->team == holder.team || !MatchManager::MatchInProgress()) return;
  // Sides are 0 and 1, so a flag brought into the zone of side 0 scores for side 1.
  const int team = 1 - zone->team;
  MatchManager::Instance->AddPoints(team, 1);
  CallAll<&CTFFlag::RpcCTFEvent>(int(CTFEvent::FlagDelivered), team);
  // New zones come first, because ResetFlag() takes its middle from those in use.
  CTFZones::Instance->RandomizeZones();
  ResetFlag();
}

void CTFFlag::JudgeLying() {
  constexpr float Reach = 5.5f, LongestIdle = 120;
  // The first one found within reach gets it, not the nearest, and the search ends there.
  for (Player* robot : Players::All()) {
    if (!robot->IsOnMap() || robot->team == NoTeam ||
        Distance(robot->BaseOfWheelPosition(), Object().Position()) >= Reach)
      continue;
    SetHolder(robot);
    return CallAll<&CTFFlag::RpcCTFEvent>(int(CTFEvent::FlagPickedUp), robot->team);
  }
  if (Clock::Since(timeLastHadHolder) > LongestIdle || IsOutOfReach()) ResetFlag();
}

// Nobody could fetch it from beyond the field, or out of lava.
bool CTFFlag::IsOutOfReach() const {
  const Vector3 place = Object().Position();
  return Zones::Instance &&
         (std::ranges::any_of(Zones::Instance->outOfBoundsList,
                              [&](const auto& zone) { return zone.bounds.Holds(place); }) ||
          std::ranges::any_of(Zones::Instance->deadly, [&](const Box& zone) { return zone.Holds(place); }));
}

void CTFFlag::RpcCTFEvent(int eventType, int team) {
  const auto event = EnumeratorOf<CTFEvent>(eventType);
  if (!event || (team != HumanTeam && team != AlienTeam)) return Log::WarnOnce("ignored: a flag's news");
  if (Player* carrier = Holder()) carrier->hasCarriedFlag = true;
  // Raised before the check for a local player, so that listeners hear of it on machines without
  // one too.
  if (event == CTFEvent::FlagDelivered) delivered.Raise(team);
  if (!Player::LocalPlayer) return;
  if (event == CTFEvent::FlagDropped) {
    timeFlagLastDropped = Clock::Now();
    return Notices::centreText.Raise(Translate("THE FLAG HAS BEEN DROPPED"), 2.5f);
  }
  const bool isOurs = Player::LocalPlayer->team == team, isDelivered = event == CTFEvent::FlagDelivered;
  const char* const text = isDelivered
                               ? isOurs ? "WE HAVE DELIVERED THE FLAG" : "THE ENEMY HAS DELIVERED THE FLAG"
                           : isOurs ? "WE HAVE PICKED UP THE FLAG"
                                    : "THE ENEMY HAS PICKED UP THE FLAG";
  const Color colour = isOurs ? Colors::Current().teamColor : Colors::Current().enemyColor;
  Notices::centreText.Raise(Text("<color=#", Colors::RGBToHex(colour), ">", Translate(text), "</color>"),
                            isDelivered ? 4 : 2);
}
