// An object that exists at every member of a room: calls by name reach the REMOTE operations of its
// components there, and its streamed components (state_stream.h) send their state.
//
// A view that stands in a scene is given an id from 1 to 999 there, and belongs to whoever is the master. One
// that comes from Place belongs to a member, is shown to those who join later, and goes everywhere when its
// owner destroys it or leaves. One without an id, like the garage's robot, is known to this machine alone.
#pragma once
#include "network/rooms/properties.h"
#include "objects/component.h"

enum class To { All, Others, Master, Owner };

// Sender and role are stamped by the room, so they can be trusted.
struct CallOrigin {
  int sender = 0;
  bool wasMaster = false;
  double sentAt = 0;
};

class NetworkView : public Component {
  MEMBERS(NetworkView);
  FIELD(int, id) = 0;

  // For this client, or for one of its bots. The view has its owner before anything in it is created. None
  // outside a room, or where the room doesn't allow it.
  using Prepare = std::function<void(SceneObject&)>;
  static NetworkView* Place(const std::string& templateName, const Pose& pose);
  static NetworkView* PlaceFor(int owner, const std::string& templateName, const Pose& pose,
                               const Prepare& prepare = {});

  int OwnerId() const;     // 0 where it is in no room
  bool IsMine() const;     // false for a bot's
  bool IsRunHere() const;  // mine, or a bot's

  // Where this client is among the receivers, the call runs here at once. One to a bot is dropped.
  void Call(To receivers, std::string_view operation, const auto&... arguments) {
    Send(receivers, operation, {ToValue(arguments)...});
  }
  void CallMember(int member, std::string_view operation, const auto&... arguments) {
    SendTo(member, operation, {ToValue(arguments)...});
  }
  static const CallOrigin& Caller() { return caller; }  // of the call that is running

  static constexpr float UsualSendsEachSecond = 10;
  static inline float sendsEachSecond = UsualSendsEachSecond;
  void SendStateEarly() { isStateUrgent = true; }  // at the end of this frame

 private:
  friend class RoomViews;
  using Arguments = std::initializer_list<Value>;
  static inline CallOrigin caller;
  int placedFor = 0;
  bool isStateUrgent = false;
  double newestStateAt = 0;

  void Created() override;
  void Destroyed() override;
  void Send(To receivers, std::string_view operation, Arguments arguments);
  void SendTo(int member, std::string_view operation, Arguments arguments);
  void Deliver(bool runsHere, std::optional<int> receiver, std::string_view operation, Arguments arguments);
  void Run(std::string_view operation, const std::vector<Value>& arguments, CallOrigin origin);
};

// For a component beside a view: CallAll("RpcRespawn", point).
class NetworkComponent : public Component {
 public:
  NetworkView& View() const;  // an object that has none gets one without an id
  static const CallOrigin& Caller() { return NetworkView::Caller(); }

  void CallAll(std::string_view name, const auto&... arguments) { View().Call(To::All, name, arguments...); }
  void CallOthers(std::string_view name, const auto&... arguments) {
    View().Call(To::Others, name, arguments...);
  }
  void CallMaster(std::string_view name, const auto&... arguments) {
    View().Call(To::Master, name, arguments...);
  }
  void CallOwner(std::string_view name, const auto&... arguments) {
    View().Call(To::Owner, name, arguments...);
  }
  void CallMember(int member, std::string_view name, const auto&... arguments) {
    View().CallMember(member, name, arguments...);
  }

 private:
  mutable Ref<NetworkView> ownView;
};
