// All views of this client by their ids: hands them what arrives, and sends their states.
#pragma once
#include "network/rooms/network_view.h"
#include "network/rooms/room_messages.h"

class RoomViews {
 public:
  static void Enter(NetworkView& view);
  static void Forget(NetworkView& view);
  static NetworkView* Find(int id);
  static void Reset();

  static NetworkView* Place(const PlacedTemplate& placed, const NetworkView::Prepare& prepare = {});
  static void RemoveOwnerless();  // the placed objects that the room no longer has

  static void Take(const RoomMessage::Call& call);
  static void Take(const RoomMessage::State& state);
  static void SendStates();

 private:
  static void SendState(NetworkView& view);
};
