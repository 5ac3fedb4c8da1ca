// Plays effects side by side, a few at a time: ./play --scene effects
#include "base/clock.h"
#include "base/log.h"
#include "objects/component_entry.h"
#include "picture/ground.h"
#include "picture/particles.h"

// Sets up a row of stands once and reuses them: a timer gives each the next effect, while Update
// moves them and restarts effects that have ended.
class EffectShow : public Component {
  MEMBERS(EffectShow);
  FIELD(std::vector<std::string>, effects);
  FIELD(int, atOnce) = 5;
  FIELD(float, spacing) = 4;
  FIELD(float, height) = 0;    // above the ground
  FIELD(float, seconds) = 3;   // until the next ones come
  FIELD(float, circling) = 0;  // radius: they fly round their place, looking ahead; else they stand on +z
  FIELD(EffectStyle, style);

 private:
  static constexpr float ShortestRepeat = 1, TurnsASecond = .8f;
  struct Stand {
    Ref<Particles> particles;
    Vector3 place;
    float playedAt;
  };
  std::vector<Stand> stands;
  size_t next = 0;

  void FirstFrame() override {
    Effects::sightClearing = 0;
    // Leaves before the timer is set, as ShowNext would otherwise divide by zero.
    if (effects.empty()) return;
    for (int i = 0; i < atOnce; i++) {
      // Centres the row: 5 stands with a spacing of 4 are at -8, -4, 0, 4 and 8.
      Vector3 place = Object().ToWorld(Right * ((i - (atOnce - 1) / 2.f) * spacing));
      if (const std::optional<GroundPoint> ground = Ground::At(place)) place.y = ground->height;
      Particles& particles = Object().AddChild("stand").Add<Particles>();
      // Copies the style part alone and leaves the rest of the particles as it is.
      static_cast<EffectStyle&>(particles) = style;
      stands.push_back({&particles, place + Up * height});
    }
    // The stands are moved to their places before the first effects start.
    Move();
    ShowNext();
    Every(seconds, &EffectShow::ShowNext);
  }

  void ShowNext() {
    std::vector<std::string> names;
    for (Stand& stand : stands) {
      // The count goes on from round to round: of 7 effects at 5 stands, the second round shows
      // the last two and then the first three.
      names.push_back(stand.particles->effect = effects[next++ % effects.size()]);
      Play(stand);
    }
    Log::Info(Object().name, ": ", Join(names, ", "));
  }

  static void Play(Stand& stand) {
    stand.particles->Play();
    stand.playedAt = Clock::Now();
  }

  void Move() {
    // 288 degrees a second, a full circle in 1.25 seconds. The centre lies to the right of the
    // stand, so that it flies the way it looks.
    const Rotation turn = About(Up, 360 * TurnsASecond * Clock::Now());
    for (Stand& stand : stands)
      stand.particles->Object().MoveTo(
          {stand.place - turn * Right * circling, circling > 0 ? turn : Along(Up, Forward)});
  }

  void Update() override {
    Move();
    // Effects shorter than ShortestRepeat wait for it to pass, or they would start again in nearly
    // every frame.
    for (Stand& stand : stands)
      if (!stand.particles->IsPlaying() && Clock::Since(stand.playedAt) >= ShortestRepeat) Play(stand);
  }
};
COMPONENT(EffectShow);
