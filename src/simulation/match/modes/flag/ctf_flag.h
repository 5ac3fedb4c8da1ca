// The one flag of a match. Whoever touches it carries it, and who brings it into the other side's zone
// scores. The master decides; the carrier is the room's property FlagHolder.
#pragma once
#include "base/event.h"
#include "network/rooms/network_view.h"
#include "network/rooms/state_stream.h"

class Player;

struct FlagState {
  MEMBERS(FlagState);
  FIELD(Vector3, position);
};

class CTFFlag : public NetworkComponent, public Streamed<FlagState> {
  MEMBERS(CTFFlag);
  static inline Ref<CTFFlag> Instance;  // none in other modes
  static inline Event<int> delivered;   // with the side that scored; on every machine
  INNER_ENUMERATION(CTFEvent, FlagDropped, FlagPickedUp, FlagDelivered);
  float timeFlagLastDropped = 0;

  Player* Holder() const;
  void ResetFlag();  // by the master, to the middle between the zones

  void RpcCTFEvent(int eventType, int team);
  REMOTE(RpcCTFEvent)

 private:
  float timeLastCheckedPositions = 0, timeLastHadHolder = 0;

  void Created() override;
  void Update() override;
  void LateUpdate() override;
  std::optional<FlagState> WriteState() override { return FlagState{.position = Object().Position()}; }
  void ReadState(const FlagState& state, double sentAt) override;

  void SetHolder(const Player* robot);
  void Fall();
  void Judge();
  void JudgeCarried(Player& holder);
  void JudgeLying();
  bool IsOutOfReach() const;
};
