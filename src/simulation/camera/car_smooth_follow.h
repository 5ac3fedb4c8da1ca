// The game's one camera: behind the robot, through its sights, on its killer, in the menu and the garage.
// It learns of hits, deaths and respawns from the events of Player.
#pragma once
#include "base/event.h"
#include "camera/camera_shake.h"
#include "camera/camera_sway.h"
#include "camera/field_of_view.h"
#include "camera/follow_state.h"
#include "camera/ground_hits.h"
#include "input/look_input.h"
#include "objects/component.h"
#include "objects/update_order.h"

struct Death;
struct FollowSizes;
struct RobotHit;
struct Weapon;
class Camera;
class Particles;

class CarSmoothFollow : public Component,
                        public FollowPlacement,
                        public LookState,
                        public SightView,
                        public DeathView,
                        private FollowDamping,
                        private SightEntry {
  MEMBERS(CarSmoothFollow, FollowPlacement, DeathView);
  static constexpr int order = UpdateOrder::Camera;  // once all that it may follow has moved
  static inline Ref<CarSmoothFollow> Instance;
  static inline Event<Pose&> placingView;        // the camera stands; a tool may look elsewhere
  static inline Event<> viewPlaced;              // what is drawn over the view is placed now
  static inline Event<float, float> dirtThrown;  // at the lens: for so many seconds, with this opacity

  // follow_camera.cpp
  static CarSmoothFollow& Provide();  // places it where there is none yet; maps and the local robot do that
  void SnapFieldOfView();

  // looking.cpp
  void DoLooking();                    // at most once a frame
  void AddToLookDelta(Vector3 delta);  // degrees, with the next look

  // camera_events.cpp
  static void JoltView(const Jolt& jolt);  // where there is a camera
  void Explosion(const Jolt& jolt);
  void ExplosionAfterTime(float delay, const Jolt& jolt);
  void Shot(const Weapon& weapon);  // of the local robot
  void ShowStaticOverlay(float duration, float startOpacity);
  float StaticOverlayOpacity() const;

  // gun_target.cpp
  Vector3 GetGunTarget(bool setAndUseLimits, bool useSpherecast);

  // sight_view.cpp
  void ApplyCameraRotationInGun(bool addShake);  // again, once a shot has moved the gun

  // vehicle_view.cpp
  float PositionFromADSToVehiclePct(const Player& robot) const;  // from 0 at the gun to 1 behind the robot

  // death_view.cpp
  void StartSpectating();
  void StopWatching();  // others, or from the free camera

 private:
  struct TravellingJolt {
    float arrival;
    Jolt jolt;
  };

  Ref<Camera> camera;
  Ref<SceneObject> ears, aimDownSightsMesh;
  float defaultADSMeshDistance = 0;
  Ref<Particles> windParticles;
  Ref<Player> ownRobot, outlinedPlayer;
  ActiveControlType activeControlBefore = ActiveControlType::Vehicle;

  LookInput lookInput;
  Vector3 lookDeltaAddThisFrame;
  std::int64_t frameDidLooking = -1;
  FieldOfView fieldOfView;
  CameraSway sway;
  CameraShake shake;
  std::vector<TravellingJolt> joltsOnTheirWay;
  GroundHits groundHits;
  Rotation addedRecoilRotation;
  float staticStartOpacity = 0, staticStartTime = 0, staticEndTime = 0;
  float deathCamVel = 0;
  bool seesKiller = false;

  Pose& Lens() { return Object().local; }
  const Pose& Lens() const { return Object().local; }

  // follow_camera.cpp
  void Created() override;
  void Update() override { DoLooking(); }
  void LateUpdate() override;
  void PlaceView();
  void ShowRobot(Player& robot);
  void UpdateFOV(const Player& robot);
  void BlowWind(const Player* robot);

  // looking.cpp
  void ApplyDeltas(const Player& robot, Vector3 delta);
  void AssistAim(Player& robot);
  static Vector3 GunRecoil(const Player& robot);

  // camera_events.cpp
  void PhysicsStep() override;
  void FeelArrivedJolts();
  void Shake(const Player& robot);
  void GotHit(const RobotHit& hit);
  void Killed(const Death& death);
  void Respawned(Player& robot);

  // vehicle_view.cpp
  void ShowFromBehind(Player& robot);
  void Follow(const Player& followed, Rotation view);
  CameraBoom::Wish BoomWish(const Player& followed, const FollowSizes& sizes, Rotation view) const;
  Pose PoseBehind(const Player& followed, const FollowSizes& sizes, const CameraBoom& arm) const;
  void LeaveSights(const Player& robot);
  void GlideBackFromSights(const Player& robot);
  void EaseLean(const Player& followed);
  void CenterOnCrosshair(const Player& followed);
  float Lean() const;
  void RollAboutCrosshair(float degrees);

  // death_view.cpp
  Player* WatchedRobot(const Player& robot) const;
  void StayWith(const SceneObject* wreck);
  void ShowDeath(const Player& robot);
  Vector3 OutOfWreck(Vector3 wreck) const;
  void LookOver(const Player& robot, Vector3 focus);
  void Watch(const Player& robot, Player& watched);
  std::optional<float> DeathFieldOfView(const Player& robot) const;
  bool ShowsKiller() const;

  // sight_view.cpp
  void ShowSights(Player& robot);
  void EnterSights(Player& robot);
  void AimNextGun(Player& robot);
  Vector3 EyeInSights(const Player& robot) const;
  Vector3 SightAngles(const Player& robot) const;
  void HoldSightMesh(const Player& robot);

  // first_person_view.cpp
  void FirstFrame() override;
  void ShowFirstPerson(Player& robot);

  // gun_target.cpp
  static constexpr float NearestToKeep = 10;
  void AimGuns(Player& robot, bool useSpherecast);
  Vector3 PointToKeep(Vector3 target, Vector3 eye, const Player& robot) const;
  void MarkAimedAt(Player* aimedAt, const Player& robot);
  static Vector3 GunPosition(const Player& robot);
};
