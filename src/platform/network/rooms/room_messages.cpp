#include "network/rooms/room_messages.h"

#include <algorithm>

#include "base/text.h"
#include "network/wire.h"

std::optional<std::string> RoomMessage::Encode(const Any& message) {
  WireWriter writer;
  writer.bytes = Spares<std::string>::Take();
  writer.Put(message.index());
  std::visit([&](const auto& one) { writer.Put(one); }, message);
  return writer.IsSound() ? std::optional(std::move(writer.bytes)) : std::nullopt;
}

std::optional<RoomMessage::Any> RoomMessage::Decode(std::string_view bytes) {
  WireReader reader(bytes);
  std::optional<Any> message(std::in_place);
  reader.TakeOneOf(*message);
  if (!reader.IsDone()) message.reset();
  return message;
}

template <class Kind>
static bool IsOfKind(std::string_view bytes) {
  static const char first = RoomMessage::Encode(Kind{})->front();
  return bytes.starts_with(first);
}

bool RoomMessage::IsTime(std::string_view bytes) {
  return IsOfKind<Time>(bytes);
}

bool RoomMessage::MayBeLost(std::string_view bytes) {
  return IsTime(bytes) || IsOfKind<State>(bytes);
}

std::string ShortName(std::string_view name) {
  constexpr size_t Longest = 96;
  std::string line(FirstBytes(name, Longest));
  std::ranges::replace_if(
      line, [](unsigned char letter) { return letter < ' '; }, ' ');
  return line;
}

std::string Quoted(std::string_view text) {
  std::string line = ShortName(text);
  std::ranges::replace_if(
      line, [](unsigned char letter) { return letter > '~'; }, '?');
  return '"' + line + '"';
}
