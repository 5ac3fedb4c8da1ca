#include "platform/network/crate.h"

#include "objects/component_entry.h"

COMPONENT(Crate);

template <class... Parts>
static void Note(const Parts&... parts) {
  RoomDiary::written += Text(parts..., " ");
}

Crate* Crate::Of(int owner) {
  for (Crate* crate : Scenes::AllOf<Crate>())
    if (crate->View().id >= ViewsOfEachMember && crate->View().OwnerId() == owner) return crate;
  return nullptr;
}

void Crate::Say(std::string word) {
  Note(word, "<", Caller().sender, Caller().wasMaster ? "*" : "");
}

void Crate::ReadState(const CrateState& state, double) {
  load = state.load;
  statesRead++;
}

static void NoteChanges(std::string_view holder, const Properties& changes) {
  for (const auto& [key, value] : changes) Note(holder, ".", key, "=", changes.Read(key, -1));
}

RoomDiary::RoomDiary(EmptyGame& game) : game(game) {
  game.Put("templates/Crate", R"({"components": [{"NetworkView": {}}, {"Crate": {}}, {"PoseSync": {}}]})");
  game.Put("scenes/Yard",
           R"({"objects": [{"active": false, "components": [{"NetworkView": {"id": 7}}, {"Crate": {}}]}]})");
  game.Load("Yard");
  Read();
  RoomClient::joined.Subscribe(*this, [] { Note("joined"); });
  RoomClient::left.Subscribe(*this, [] { Note("left"); });
  RoomClient::disconnected.Subscribe(*this, [](Disconnection why) { Note("disconnected:", NameOf(why)); });
  RoomClient::joinFailed.Subscribe(*this, [](RoomRefusal why) { Note("join:", NameOf(why)); });
  RoomClient::creationFailed.Subscribe(*this, [](RoomRefusal why) { Note("create:", NameOf(why)); });
  RoomClient::memberJoined.Subscribe(*this, [](const RoomMember& member) { Note("+", member.id); });
  RoomClient::memberLeft.Subscribe(*this, [](const RoomMember& member) { Note("-", member.id); });
  RoomClient::masterChanged.Subscribe(*this, [](int member) { Note("master:", member); });
  RoomClient::roomPropertiesChanged.Subscribe(
      *this, [](const Properties& changes) { NoteChanges("room", changes); });
  RoomClient::memberPropertiesChanged.Subscribe(
      *this, [](int member, const Properties& changes, int) { NoteChanges(Text(member), changes); });
}

void RoomDiary::Expect(const std::string& expected) {
  game.RunUntil([&] { return std::ranges::count(written, ' ') >= std::ranges::count(expected, ' '); }, 20);
  REQUIRE(Read() == expected);
}
