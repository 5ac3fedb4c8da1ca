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

  // view.Call<&Player::RpcFlip>(To::All, axis). Where this client is among the receivers, the call runs here
  // at once. One to a bot is dropped.
  template <auto Operation>
  void Call(To receivers, const auto&... arguments) {
    CallTyped(receivers, NameOf<Operation>(), Operation, arguments...);
  }
  template <auto Operation>
  void CallMember(int member, const auto&... arguments) {
    CallTyped(member, NameOf<Operation>(), Operation, arguments...);
  }
  // To the owner by way of the room server, also where that is this
  // client: it runs after all that the server has sent before.
  template <auto Operation>
  void CallOwnerByServer() {
    Deliver(false, OwnerId(), NameOf<Operation>(), {});
  }
  // Unchecked, as a changed client may call: for tests.
  void CallNamed(To receivers, std::string_view operation, const auto&... arguments) {
    Send(receivers, operation, {ToValue(arguments)...});
  }
  static const CallOrigin& Caller() { return caller; }  // of the call that is running

  static constexpr float UsualSendsEachSecond = 10;
  static inline float sendsEachSecond = UsualSendsEachSecond;
  void SendStateEarly() { isStateUrgent = true; }  // at the end of this frame

 private:
  friend class RoomViews;
  using Arguments = std::initializer_list<Value>;
  template <auto Operation>
  static constexpr std::string_view NameOf() {
    std::string_view text = __PRETTY_FUNCTION__;  // "... [with auto Operation = &Player::RpcFlip; ..."
    text.remove_prefix(text.find("Operation = "));
    text = text.substr(0, text.find_first_of(";]"));
    return text.substr(text.rfind(':') + 1);
  }
  template <class Owner, class... Parameters>
  void CallTyped(auto receivers, std::string_view name, void (Owner::*)(Parameters...),
                 const std::type_identity_t<std::decay_t<Parameters>>&... arguments) {
    Send(receivers, name, {ToValue(arguments)...});
  }
  static inline CallOrigin caller;
  int placedFor = 0;
  bool isStateUrgent = false;
  double newestStateAt = 0;

  void Created() override;
  void Destroyed() override;
  void Send(To receivers, std::string_view operation, Arguments arguments);
  void Send(int member, std::string_view operation, Arguments arguments);
  void Deliver(bool runsHere, std::optional<int> receiver, std::string_view operation, Arguments arguments);
  void Run(std::string_view operation, const std::vector<Value>& arguments, CallOrigin origin);
};

// For a component beside a view: CallAll<&Match::RpcOvertime>().
class NetworkComponent : public Component {
 public:
  NetworkView& View() const;  // an object that has none gets one without an id
  static const CallOrigin& Caller() { return NetworkView::Caller(); }

  template <auto Operation>
  void CallAll(const auto&... arguments) {
    View().Call<Operation>(To::All, arguments...);
  }
  template <auto Operation>
  void CallOthers(const auto&... arguments) {
    View().Call<Operation>(To::Others, arguments...);
  }
  template <auto Operation>
  void CallMaster(const auto&... arguments) {
    View().Call<Operation>(To::Master, arguments...);
  }
  template <auto Operation>
  void CallOwner(const auto&... arguments) {
    View().Call<Operation>(To::Owner, arguments...);
  }
  template <auto Operation>
  void CallMember(int member, const auto&... arguments) {
    View().CallMember<Operation>(member, arguments...);
  }

 private:
  mutable Ref<NetworkView> ownView;
};
