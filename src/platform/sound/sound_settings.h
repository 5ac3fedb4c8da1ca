// How a sound is played, and what the surroundings do to it.
#pragma once
#include "base/enumeration.h"
#include "base/members.h"

// Voice lowers the others while it speaks. Voice, Music and Interface get no reverb or echo.
ENUMERATION(SoundGroup, World, Loud, Ambience, Voice, Music, Interface);

ENUMERATION(Reverb, Off, Generic, Room, Cave, Arena, Hangar, Hallway, Alley, Forest, City, Mountains, Quarry,
            Plain, Underwater);

struct SoundSettings {
  MEMBERS(SoundSettings);
  FIELD(SoundGroup, group) = SoundGroup::World;  // a change counts from the next play on; all else at once
  FIELD(float, volume) = 1;
  FIELD(float, pitch) = 1;
  FIELD(int, priority) = 128;      // when voices run out, lower numbers keep theirs
  FIELD(float, spatialBlend) = 1;  // 0 is heard everywhere alike, 1 from its place
  FIELD(float, minDistance) = 5;   // at full volume within it, at half of that twice as far
  FIELD(float, reach) = 1000;      // metres at which it has faded out
  FIELD(float, doppler) = 0;       // 1 bends the pitch of what moves, as is right for what flies past
  FIELD(float, lowPass) = 0;       // Hz above which it is muffled; 0 is off
  FIELD(float, highPass) = 0;      // Hz below which it is thinned; 0 is off
};

struct SoundEcho {
  MEMBERS(SoundEcho);
  FIELD(float, delay) = 550;   // milliseconds, up to 610
  FIELD(float, decay) = 0.1f;  // the share that comes back once more
  FIELD(float, wetMix) = 0;    // 0 is off
  FIELD(float, dryMix) = 1;    // of the sound itself, while there is an echo
  bool operator==(const SoundEcho&) const = default;
};
