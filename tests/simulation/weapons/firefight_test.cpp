#include <doctest/doctest.h>

#include "physics/rigid_body.h"
#include "picture/quality.h"
#include "room/players.h"
#include "sound/mixer.h"
#include "sound/playback.h"
#include "sound/sound_device.h"
#include "support/allocations.h"
#include "support/gun_range.h"
#include "support/pictures.h"
#include "support/staging.h"
#include "support/test_fight.h"

namespace {
// Some releases of the sound library take memory for every sound that starts, which the game can't help.
struct MuteDevice : SoundDevice {
  void BeginChanges(float) override {}
  void EndChanges() override {}
  void Start(Playback& playback) override { playback.voice = 0; }
  void Adjust(const Playback&) override {}
  void Release(int, bool) override {}
  void SetSurroundings(Reverb, const SoundEcho&, const SoundEcho&) override {}
  void Render(std::span<float>) override {}
};

// Two rows face each other before the camera, seen and heard. Nobody dies, and nobody is thrown out of line.
struct Firefight : OfflineMatch, Trackable {
  using enum WeaponType;
  static constexpr WeaponType Guns[] = {MachineGun, PlasmaRifle, Shotgun,     Minigun,    RPG,
                                        Sniper,     Doom,        BlazeB0,     Hammer,     Puncher,
                                        CrackL2,    Spre4d,      MultiRocket, HealingBeam};

  Player& me = SpawnForFight(*this);
  const TestDisplay display{32, 18};
  std::vector<std::pair<Player*, Player*>> duels;
  int shots = 0, hits = 0;

  Firefight() : OfflineMatch({.gamemode = Gamemode::FFA, .bots = std::size(Guns) - 1}) {
    frameTime = 1 / 30.f;
    Mixer::Open(std::make_unique<MuteDevice>());
    Quality::current.shadowDistance = 0;
    Quality::current.detailBias = .01f;
    const std::vector<Player*> robots(Players::All().begin(), Players::All().end());
    for (size_t i = 0; i < robots.size(); i++) {
      const float gap = PlayerCustomizables::Get(Guns[i]).punch ? 5 : 15;
      robots[i]->ActiveCarGun()->SetWeaponType(Guns[i]);
      PutOnGround(*robots[i], {i / 2 * 6.f, 0, i / 2 * 8.f + i % 2 * gap}, i % 2 * 180.f);
      duels.push_back({robots[i], robots[i ^ 1]});
    }
    Run(1);
    for (Player* robot : robots) robot->rigidbody->freezesPosition = robot->rigidbody->freezesRotation = true;
    AimAt(*this, robots[1]->centerPosition);
    CarGun::fired.Subscribe(*this, [this](const CarGun&, const GunShot&) { shots++; });
    Player::gotHit.Subscribe(*this, [this](const RobotHit&) { hits++; });
  }

  std::size_t AllocationsIn(float seconds, bool isFiring) {
    shots = hits = 0;
    Pilot::Current().SetShooting(isFiring);
    beforeFrame = [this, isFiring] {
      for (const auto& [robot, foe] : duels) {
        robot->health = robot->maxHealthCached = 1e5f;
        if (robot->isMine) continue;
        robot->gunTarget = foe->centerPosition;
        robot->shooting = isFiring;
        robot->ActiveCarGun()->recoilAngles = {};
      }
    };
    const std::size_t before = AllocationsSoFar();
    Run(seconds);
    return AllocationsSoFar() - before;
  }
};
}  // namespace

// Pools grow whenever more is in the air than ever before, and the match keeps house every few seconds: so
// the calmest stretches are compared.
TEST_CASE_FIXTURE(Firefight, "a steady firefight allocates no more than a truce") {
  constexpr float Stretch = 3;  // the slowest gun fires in it
  constexpr std::size_t Growth = 10;
  std::size_t inTruce = SIZE_MAX, inFight = SIZE_MAX;
  for (int stretch = 0; stretch < 6; stretch++) inTruce = std::min(inTruce, AllocationsIn(Stretch, false));
  for (int stretch = 0; stretch < 40 && inFight > std::max(inTruce, Growth); stretch++)
    inFight = AllocationsIn(Stretch, true);
  INFO(inFight, " allocations for ", shots, " shots and ", hits, " hits, against ", inTruce);
  CHECK(inFight <= std::max(inTruce, Growth));
  CHECK(std::min(shots, hits) > 80);
}
