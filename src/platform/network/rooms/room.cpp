#include "network/rooms/room.h"

#include <algorithm>

constexpr size_t HeaviestListing = 2 * 1024;
constexpr int MostPlacedForOne = 100;
constexpr size_t LongestTemplateName = 128;

const RoomMember* Room::Find(int id) const {
  const auto found = std::ranges::find(members, id, &RoomMember::id);
  return found == members.end() ? nullptr : &*found;
}

RoomMember* Room::Find(int id) {
  return const_cast<RoomMember*>(std::as_const(*this).Find(id));
}

bool Room::IsBot(int id) const {
  const RoomMember* member = Find(id);
  return member && member->isLocalOnly;
}

const Properties* Room::PropertiesOf(int holder) const {
  if (holder == TheRoomItself) return &properties;
  const RoomMember* member = Find(holder);
  return member ? &member->properties : nullptr;
}

Properties* Room::PropertiesOf(int holder) {
  return const_cast<Properties*>(std::as_const(*this).PropertiesOf(holder));
}

int Room::OwnerOf(int view) const {
  if (view < ViewsOfEachMember) return view > 0 ? master : 0;
  const auto found = std::ranges::find(placed, view, &PlacedTemplate::view);
  return found == placed.end() ? 0 : found->owner;
}

RoomInfo Room::Info() const {
  RoomInfo info{name, static_cast<int>(members.size()), places, isOpen};
  size_t weight = 0;
  for (const std::string& key : listedKeys) {
    const auto found = properties.find(key);
    if (found == properties.end()) continue;
    const size_t more = Properties::Weight(key, found->second);
    if (weight + more > HeaviestListing) continue;
    weight += more;
    info.properties.insert(*found);
  }
  return info;
}

void Room::RemoveMember(int id) {
  std::erase_if(members, [&](const RoomMember& member) { return member.id == id; });
  std::erase_if(placed, [&](const PlacedTemplate& one) { return one.owner == id; });
}

void Room::RemoveView(int view) {
  std::erase_if(placed, [&](const PlacedTemplate& one) { return one.view == view; });
}

static std::pair<Allowed, PropertyKind> RightFor(std::string_view name, const std::vector<RoomRight>& rows,
                                                 Allowed otherwise) {
  for (const RoomRight& row : rows) {
    const std::string_view pattern = row.name;
    if (pattern.ends_with('*') ? name.starts_with(pattern.substr(0, pattern.size() - 1)) : name == pattern)
      return {row.allowed, row.kind};
  }
  return {otherwise, PropertyKind::Any};
}

bool Room::Allows(Allowed allowed, int member, int owner) const {
  const bool asMaster = allowed == Allowed::Master || allowed == Allowed::OwnerOrMaster;
  const bool asOwner = allowed == Allowed::Owner || allowed == Allowed::OwnerOrMaster;
  return allowed == Allowed::Anyone || (asMaster && member == master) || (asOwner && ActsFor(member, owner));
}

bool Room::MayWrite(int writer, int holder, std::string_view key, const Value& value) const {
  const bool isRoom = holder == TheRoomItself;
  const auto [allowed, kind] = isRoom ? RightFor(key, rights.roomProperties, Allowed::Master)
                                      : RightFor(key, rights.memberProperties, Allowed::OwnerOrMaster);
  return Allows(allowed, writer, isRoom ? master : holder) &&
         (kind == PropertyKind::Any || value.IsNothing() || static_cast<size_t>(kind) == value.index());
}

Properties Room::Permitted(int writer, int holder, const Properties& changes) const {
  Properties permitted;
  const Properties* present = PropertiesOf(holder);
  if (!present) return permitted;
  std::optional<size_t> weight;  // most writes replace a number, and need no weighing
  for (const auto& [key, value] : changes) {
    if (!MayWrite(writer, holder, key, value)) continue;
    const auto old = present->find(key);
    const size_t freed = old == present->end() ? 0 : Properties::Weight(key, old->second);
    if (const size_t needed = Properties::Weight(key, value); needed > freed && !value.IsNothing()) {
      if (!weight) weight = present->Weight();
      if (*weight + needed - freed > HeaviestProperties) continue;
      *weight += needed - freed;
    }
    permitted.emplace(key, value);
  }
  return permitted;
}

bool Room::MayPlace(int placer, const PlacedTemplate& wanted) const {
  return wanted.view / ViewsOfEachMember == placer && !OwnerOf(wanted.view) &&
         ActsFor(placer, wanted.owner) && wanted.name.size() <= LongestTemplateName &&
         std::ranges::count(placed, wanted.owner, &PlacedTemplate::owner) < MostPlacedForOne &&
         Allows(RightFor(wanted.name, rights.templates, Allowed::Anyone).first, placer, wanted.owner);
}

bool Room::MayCall(int caller, int view, std::string_view operation) const {
  return Allows(RightFor(operation, rights.calls, Allowed::Anyone).first, caller, OwnerOf(view));
}
