// Travels from its place to another as a side nears the
// points to win, and is heard now and then near the end.
#include "base/clock.h"
#include "base/easing.h"
#include "base/random.h"
#include "match/match_manager.h"
#include "network/rooms/room_client.h"
#include "objects/component_entry.h"
#include "room/room_state.h"
#include "sound/sound_source.h"
#include "tuning/gamemodes.h"

// The position follows from the room's score in each frame, so nothing has to tell it about a
// point won. Outside a room, or in modes that aren't won by points, it stays where it is.
class ProgressTransform : public Component {
  MEMBERS(ProgressTransform);
  FIELD(int, team) = 0;
  FIELD(Vector3, endPos);  // in the world, where it has arrived
  FIELD(std::vector<Asset<Sound>>, audioClips);

 private:
  Ref<SoundSource> audioSource;
  Vector3 startPos;
  float timeLastPlayedSound = 0;

  void FirstFrame() override {
    // The path begins where the object stands in its first frame; moving it before then moves the
    // start.
    startPos = Object().Position();
    audioSource = Object().Find<SoundSource>();
  }

  void Update() override {
    constexpr float Rate = 4, NearTheEnd = 0.7f;
    if (!MatchManager::Instance || !RoomClient::InRoom() ||
        Gamemodes::CurrentGamemode().winType != WinType::PointsWon)
      return;
    const RoomState& room = RoomState::Current();
    const float score = team == 0 ? room.TeamZeroKills : room.TeamOneKills;
    // At least 1, so that a goal of 0 can't divide by zero. With 15 of 20 points the share is
    // 0.75, past the mark for sound.
    const float share = score / static_cast<float>(std::max(room.PointsToWin, 1));
    const Vector3 goal = Blend(startPos, endPos, Clamp01(share));
    Object().MoveTo({Damp(Object().Position(), goal, Rate, Clock::FrameTime()), Object().WorldRotation()});
    if (share > NearTheEnd) SoundNowAndThen();
  }

  void SoundNowAndThen() {
    constexpr float Rest = 10, TimesASecond = 1.8f;
    // Scaling by the frame time keeps the odds alike at any frame rate: at 60 frames a second,
    // 0.03 in each frame once the rest is over.
    if (!audioSource || audioClips.empty() || Clock::Since(timeLastPlayedSound) < Rest ||
        Chance().Real() > TimesASecond * Clock::FrameTime())
      return;
    timeLastPlayedSound = Clock::Now();
    audioSource->PlayOneShot(OneOf(audioClips));
  }
};
COMPONENT(ProgressTransform);
