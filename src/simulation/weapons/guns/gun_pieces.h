// Moves the pieces of a gun's shape, each by the anchor that it hangs on: barrels spin, a drum turns, a
// rocket leaves its tube, a hammer falls. All of it is for the eye only.
#pragma once
#include "objects/component.h"

class CarGun;
class LineRibbon;
class Player;
class TrailThing;

class GunPieces : public Component {
  MEMBERS(GunPieces);
  static constexpr float TimeToStrike = .16f;  // from the shot to the end of a blade's swing

  float reach = 0;  // metres that the last blow went
  void Shot();

 private:
  struct Piece {
    void (GunPieces::*move)(const Piece&);
    Ref<SceneObject> object;
    Pose rest;
    Vector3 size;
  };
  std::vector<Piece> pieces;
  Ref<CarGun> gun;
  Ref<LineRibbon> chain, belt;
  Ref<SceneObject> botStickPoint;  // on the hull
  Ref<TrailThing> edge;            // while a blade's last stroke is still seen
  float sinceShot = 100;
  float barrelSpeed = 0, barrelAngle = 0, drumAngle = 0, drumGoal = 0;

  void Created() override;
  void Update() override;
  bool IsLoaded() const;
  const Player* Prey() const;

  void ShowToOwner(const Piece& piece);
  void ShowToOthers(const Piece& piece);
  void StickToBot(const Piece& piece);
  void Spin(const Piece& piece);
  void TurnDrum(const Piece& piece);
  void ShowWhileLoaded(const Piece& piece);
  template <int Number>
  void ShowRound(const Piece& piece);
  void Seek(const Piece& piece);
  void OpenEye(const Piece& piece);
  void RunToMuzzle(const Piece& piece);
  void Crackle(const Piece& piece);
  void Flicker(const Piece& piece);
  void Swing(const Piece& piece);
  void Slash(const Piece& piece);
  void LeaveTrail(SceneObject& blade);
  void Punch(const Piece& piece);
  void Lunge(const Piece& piece);
  void ThrustOut(const Piece& piece, float metres);
};
