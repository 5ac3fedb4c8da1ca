// A robot: of a player here or elsewhere, of a bot, or on display. This is its table of contents: the fields
// stand in the records that it inherits, the code in the files that are named below.
#pragma once
#include "base/event.h"
#include "catalogue/option_types.h"
#include "objects/component.h"
#include "robot/aim.h"
#include "robot/damage_log.h"
#include "robot/identity.h"
#include "robot/loadout.h"
#include "robot/looks.h"
#include "robot/moments.h"
#include "robot/motion.h"
#include "robot/spawn.h"
#include "robot/spotting.h"
#include "robot/team_score.h"
#include "robot/turbo_jump.h"
#include "robot/vitals.h"

struct ClassAbility;
struct GunShot;
struct PlayerCustomizable;
struct Weapon;
struct RoomMember;
class AddonOnVehicle;
class CustomizedPart;
class Properties;

class Player : public Component,
               public Identity,
               public Vitals,
               public DamageLog,
               public TeamScore,
               public Loadout,
               public Aim,
               public Motion,
               public TurboJump,
               public Spawn,
               public Looks,
               public Spotting {
  MEMBERS(Player, Identity);
  static inline Ref<Player> LocalPlayer;  // none outside a match

  static inline Event<const RobotHit&> gotHit;  // on every machine, like died
  static inline Event<const DamageDealt&> damageDealt;
  static inline Event<const Death&> died;
  static inline Event<Player&> respawned;  // on every machine, once the robot stands there
  static inline Event<Player&> teamChanged, usedAbility;
  static inline Event<> spawnScreenWanted;                // by the master, for the robot of this machine
  static inline Event<const PointsEarned&> pointsEarned;  // by the robot of this machine

  // start_up.cpp
  void DoStartStuffWithOwner();
  void ReloadPlayerObjects();

  // derived_values.cpp
  bool IsInRoom() const;
  bool IsSimulatedHere() const;  // the local robot, bots, and any that is in no room
  bool IsBot() const { return !isMine && IsSimulatedHere(); }
  bool IsOnDisplay() const { return isCustomizationPlayer || isItemPlayer; }
  // Whoever asks for its place asks this too: it has its health before it leaves where it was for its start.
  bool IsOnMap() const { return IsAlive() && visible && hasMovedToSpawnPoint; }
  const RoomMember* OwnerMember() const;
  Color PaintColor() const;
  bool LooksAlien() const;  // by its body, or by its side where the body serves both
  Vector3 Velocity() const;
  Vector3 VelocityForSpread() const;
  Vector3 BaseOfWheelPosition() const;
  int MotorsInTact() const;
  bool HasWings() const;
  bool HasRotor() const;
  bool IsAircraft() const { return HasWings() || HasRotor(); }
  bool HasLegs() const;
  bool IsHovering() const;
  bool InSpawnBox() const;
  float RespawnMoveInvincibilityTime() const;
  const Weapon* ActiveWeapon() const;
  CarGun* ActiveCarGun() const;
  AddonOnVehicle* GetAddonOnSlot(int slot) const;
  AddonOnVehicle* GetAddon(AddonType type) const;
  float GetSpatialBlend() const;
  bool FocusForParticles() const;  // worth the small effects
  static Player* ActivePlayer();   // the local robot, or the one that is watched in its place

  // names.cpp
  void RefreshNames();

  // turret_pivot.cpp
  void RefreshActiveTurret();
  Vector3 AverageTurretPosition() const;
  Vector3 AverageTurretPositionLerped() const;
  void EaseForCamera();
  void SettleForCamera();  // after a leap, such as a respawn

  // body_refresh.cpp
  void CustomizationChanged(const PlayerCustomizable* before, const PlayerCustomizable* now);
  void BodyUpdated() { updateBody = true; }
  void RefreshCamoEtc() { refreshCamo = true; }
  void FinishAssembly();  // does now what the slots have asked for; else the next frame does
  void MovementTypeChanged();
  void SetMovementSizeSpeed(MovementType type, float size);
  void RefreshBodyStuff();
  void RefreshColliders();
  void RefreshPlayerPartColliders();
  void RefreshDimensions();
  void UpdateCenterPosition();
  void RecalculateMass();

  // class_stats.cpp
  int GetSelectedCustomizationIDForCustomization(const CustomizedPart& part, int customizationType) const;
  bool BodyClassCustomizationEquipped(Perk1Type perk) const;
  bool BodyClassCustomizationEquipped(Perk2Type perk) const;
  void RefreshCustomizationStatsChange();
  void RefreshMaxHealth();
  float DamageMultiplier() const;

  // abilities.cpp
  const ClassAbility& AbilityLevel() const;
  std::string AbilityLevelName() const;
  const AbilityInUse* GetAbilityInUse(ClassType classType) const;  // also one that has run out
  float AbilityCharge() const;                                     // ready from 1 on
  float AbilityCooldownLeft() const;
  bool UseAbility();  // says whether it was ready
  void RpcUseAbility();
  REMOTE(RpcUseAbility)
  void UploadAbilitiesInUse();
  void LoadAbilitiesInUse();

  // properties.cpp: what the owner's properties in the room say, and what is written there
  void RefreshChangedProperties(const Properties& changed, int writer);
  void FitNewParts();
  void Publish(const Properties& changes) const;  // nothing happens outside a room
  void PublishVitals();                           // by the master
  void SetScore(int newScore);                    // on this machine alone
  void PublishScore(int newScore);                // by the master
  void PublishKillstreak(int streak);
  void PublishBurner(int burnerID);

  // part_health.cpp
  void TakePartHealth(int partIndex, float partHealth, bool isMastersWord = false);
  void WearPart(const Player& damager, const HitReport& hit, float damage);  // by the master
  void RpcPartDestroyed(int partIndex, int damagerID, float damageFromHit);
  REMOTE(RpcPartDestroyed)

  // equipment.cpp
  void PlayerCustomizationSync();
  void EquipWeapon(int slotNumber, int switchDirection);
  void RechargeWeapon();

  // sent_shots.cpp
  void FireExplosive(int gunIndex, const GunShot& shot);
  void RpcFireExplosive(int carGunIndex, Vector3 firePosition, Vector3 muzzleForward, Vector3 gunVelocity,
                        int weaponType, int randomSeed, float spread, int bulletID, int targetPlayerID);
  REMOTE(RpcFireExplosive)

  // teams.cpp
  void PublishTeam(int newTeam);  // by the master, or by the owner
  void RefreshTeamNow();
  void UpdatePlayerLists();
  bool SameTeamAs(const Player& other) const;

  // ground_state.cpp
  bool HasGround() const;
  bool HasGroundAnimation() const;
  void RefreshIsFlying();
  bool InCrouchTransition() const;
  bool IsLocalPlayerKiller() const;

  // air_tricks.cpp
  void UngroundedNow();
  void RpcDidStunt(int spinCount);  // 0 for a second of a long flight
  REMOTE(RpcDidStunt)

  // movement_actions.cpp
  bool MayMove() const;
  bool MayAttack() const;
  float JumpStrength() const;
  void TryUseTurbo();
  void Jump();
  void ShowTurboEffects();
  void StopTurboEffects();
  void TurboFailEffect();
  void RpcFlip(Vector3 speedAndAxis);
  REMOTE(RpcFlip)

  // control_modes.cpp
  ActiveControlType SetActiveControl(ActiveControlType requested);  // returns the one that it took

  // camera_angles.cpp
  void UpdateAngleFromCameraEtc();

  // looks.cpp
  void SetVisible(bool isVisible, bool forceEnabled = false);
  void SetOutlineEffect(bool outline);
  void RefreshPlayerTransparency();
  bool DoVisualUpdateForThisFrame() const;

  // damage_intake.cpp, on every machine
  void GotHit(Player& damager, const HitReport& hit);  // reports it to all
  void PlayerGotHitByPlayer(int damagerID, int damagedPlayerID, int hitIndex, int weaponType,
                            Vector3 worldHitPoint, Vector3 localHitPoint, float explosiveOrHitDamage,
                            bool damageAroundPart, int shotID, Vector3 bulletStartPosition,
                            Vector3 worldHitNormal);
  REMOTE(PlayerGotHitByPlayer)
  void SelfDestruct();
  void GiveUp(Player& blamed);

  // damage_master.cpp
  float ApplyDamage(Player& damager, WeaponType weaponType, const HitReport& hit,
                    float damage);  // what landed
  void AnnounceMissedDeath();

  // death.cpp
  void PlayerKilled(int killerID, int weaponType, Vector3 playerPosition, bool criticalHit);
  REMOTE(PlayerKilled)
  void TakeOffMap();

  // wrecks/end_of_robot.cpp
  void Ragdoll(const Player* killer);  // leaves its destroyedBody

  // kill_credit.cpp
  void CreditKill(const Death& death);  // on every machine
  bool IsCamper() const;

  // points.cpp. The owner and the master each see a deed for themselves: one shows it, the other pays.
  void AwardPoints(const PointsEarned& line);
  void AddScore(int points);  // does nothing but on the master
  void TallyPoints(const std::string& category, int points);
  void SaveUpDamagePoints(float damage);
  void CountDamagePoints();
  void DamagedPlayer(int damagedPlayerID, float damageOnHealth, float damageOnShield, int weaponType,
                     Vector3 worldHitPoint, bool criticalHit, int hitIndex);
  REMOTE(DamagedPlayer)
  void RpcGotKillAssist(int killedPlayerID, float damage);
  REMOTE(RpcGotKillAssist)
  void RpcGotPoints(int pointsTypeInt, int pointsAmount);
  REMOTE(RpcGotPoints)

  // respawn.cpp
  void RequestRespawnToMasterClient(int pointID);
  void RpcRequestedRespawn(int pointID);
  REMOTE(RpcRequestedRespawn)
  void RespawnThisPlayer(bool isFirstSpawn = false, int pointID = -1);  // by the master
  void RepairLostRespawn();  // by the master: its owner's machine believes it alive
  void SetMaxHealth();
  void RpcRespawn(Vector3 spawnPosition);
  REMOTE(RpcRespawn)
  void LocalRespawn(Vector3 spawnPosition);
  void HandleNonLocalRespawn();
  Vector3 WhereItIsOrWillBe() const;  // its spawn point, while it is on the way there
  void RpcShowSpawnScreen();
  REMOTE(RpcShowSpawnScreen)

  // spotting.cpp
  void RpcDidSuperTurbo();
  REMOTE(RpcDidSuperTurbo)
  void LocalSpot();
  void RpcBecameSpotted(int spotterID);
  REMOTE(RpcBecameSpotted)

 private:
  // start_up.cpp
  void Created() override;
  void FirstFrame() override;
  void StartAlone();
  void StartInRoom();
  void StartAsLocalPlayer();
  void Destroyed() override;

  // upkeep.cpp
  void Update() override;
  void LateUpdate() override;

  // room_upkeep.cpp
  void FollowRoom();
  void EnterNextMap();
  void KeepUpInRoom();
  void KeepUpAsMaster();
  void KeepUpAsOwner();
  void RefreshPing();
  void PutAwayWhenDead();

  // vitals_upkeep.cpp
  void Regenerate();
  void Burn();

  // spotting.cpp
  void RefreshSpotting();
  void RememberPosition();

  // driving_frame.cpp
  void MoveThisFrame();
  void NoteGround();

  // physics_upkeep.cpp
  void PhysicsStep() override;

  // air_tricks.cpp
  void RewardAirTricks();
  void CountSpins();
  void ClaimStunt(std::string reason, int spinCount);
  void WatchForStunts();
};
