#include "network/room_client.h"

#include "base/log.h"

void RoomClient::Connect(const std::string&) {
  Log::NotThereYet("playing in rooms");
}
void RoomClient::Disconnect() {
  Log::NotThereYet("playing in rooms");
}
Connection RoomClient::State() {
  Log::NotThereYet("playing in rooms");
  return Connection::None;
}
void RoomClient::Create(const std::string&, const RoomOptions&) {
  Log::NotThereYet("playing in rooms");
}
void RoomClient::Join(const std::string&) {
  Log::NotThereYet("playing in rooms");
}
void RoomClient::Leave() {
  Log::NotThereYet("playing in rooms");
}
Room* RoomClient::Current() {
  Log::NotThereYet("playing in rooms");
  return nullptr;
}
int RoomClient::OwnId() {
  Log::NotThereYet("playing in rooms");
  return 0;
}
bool RoomClient::IsMaster() {
  Log::NotThereYet("playing in rooms");
  return false;
}
double RoomClient::Time() {
  Log::NotThereYet("playing in rooms");
  return 0;
}
void RoomClient::SetProperty(const std::string&, Value) {
  Log::NotThereYet("playing in rooms");
}
void RoomClient::SetMemberProperty(int, const std::string&, Value) {
  Log::NotThereYet("playing in rooms");
}
void RoomClient::Pause() {
  Log::NotThereYet("playing in rooms");
}
void RoomClient::Resume() {
  Log::NotThereYet("playing in rooms");
}
void RoomClient::Dispatch() {
  Log::NotThereYet("playing in rooms");
}
void RoomClient::Flush() {}
