#include "network/rooms/room.h"

#include <algorithm>

constexpr size_t HeaviestListing = 2 * 1024;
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

static bool Fits(std::string_view name, std::string_view pattern) {
  constexpr size_t MostDigits = 3;
  const auto isDigit = [](char letter) { return letter >= '0' && letter <= '9'; };
  while (!pattern.empty() && pattern != "*") {
    size_t length = 1;
    if (pattern.front() == '#')
      length = std::ranges::find_if_not(name, isDigit) - name.begin();
    else if (!name.starts_with(pattern.front()))
      return false;
    if (length == 0 || length > MostDigits) return false;
    name.remove_prefix(length);
    pattern.remove_prefix(1);
  }
  return name.empty() || !pattern.empty();
}

static bool IsPattern(const RoomRight& row) {
  return row.name.find_first_of("*#") != row.name.npos;
}

static const RoomRight* RightFor(std::string_view name, const std::vector<RoomRight>& rows) {
  const auto row = std::ranges::find_if(rows, [&](const RoomRight& one) { return Fits(name, one.name); });
  return row == rows.end() ? nullptr : &*row;
}

bool Room::Allows(Allowed allowed, int member, int owner) const {
  const bool asMaster = allowed == Allowed::Master || allowed == Allowed::OwnerOrMaster;
  const bool asOwner = allowed == Allowed::Owner || allowed == Allowed::OwnerOrMaster;
  return allowed == Allowed::Anyone || (asMaster && member == master) || (asOwner && ActsFor(member, owner));
}

bool Room::MayWrite(int writer, int holder, const RoomRight* right, const Value& value) const {
  const bool isRoom = holder == TheRoomItself;
  if (!right)
    return Allows(isRoom ? Allowed::Master : Allowed::OwnerOrMaster, writer, isRoom ? master : holder);
  return Allows(right->allowed, writer, isRoom ? master : holder) &&
         (right->kind == PropertyKind::Any || value.IsNothing() ||
          static_cast<size_t>(right->kind) == value.index());
}

Properties Room::Permitted(int writer, int holder, const Properties& changes) const {
  Properties permitted;
  const Properties* present = PropertiesOf(holder);
  if (!present) return permitted;
  std::optional<size_t> weight;  // most writes replace a number, and need no weighing
  for (const auto& [key, value] : changes) {
    const RoomRight* right =
        RightFor(key, holder == TheRoomItself ? rights.roomProperties : rights.memberProperties);
    if (!MayWrite(writer, holder, right, value)) continue;
    const auto old = present->find(key);
    const size_t freed = old == present->end() ? 0 : Properties::Weight(key, old->second);
    const size_t needed = Properties::Weight(key, value);
    const bool isAlwaysTaken = right && !IsPattern(*right) && needed <= HeaviestNamedProperty;
    if (needed > freed && !value.IsNothing() && !isAlwaysTaken) {
      if (!weight) weight = present->Weight();
      if (*weight + needed - freed > HeaviestProperties) continue;
      *weight += needed - freed;
    }
    permitted.emplace(key, value);
  }
  return permitted;
}

bool Room::MayPlace(int placer, const PlacedTemplate& wanted) const {
  const RoomRight usual{.allowed = Allowed::Anyone}, *named = RightOfTemplate(wanted.name);
  const RoomRight& right = named ? *named : usual;
  return wanted.view / ViewsOfEachMember == placer && !OwnerOf(wanted.view) &&
         ActsFor(placer, wanted.owner) && wanted.name.size() <= LongestTemplateName &&
         std::ranges::count(placed, wanted.owner, &PlacedTemplate::owner) < right.standing &&
         Allows(right.allowed, placer, wanted.owner);
}

bool Room::MayCall(int caller, int view, const RoomRight* right, bool isToAll) const {
  return !right || (Allows(right->allowed, caller, OwnerOf(view)) && (isToAll || !right->isForAll));
}

const RoomRight* Room::RightOfCall(std::string_view operation) const {
  return RightFor(operation, rights.calls);
}

const RoomRight* Room::RightOfTemplate(std::string_view name) const {
  return RightFor(name, rights.templates);
}
