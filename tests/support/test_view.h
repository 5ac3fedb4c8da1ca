// A driven robot as the game camera shows it.
#pragma once
#include "support/test_drive.h"

class CarSmoothFollow;

class TestView : public TestDrive {
 public:
  using TestDrive::TestDrive;
  CarSmoothFollow& Follow() const;
  Pose Eye() const;
  float FieldOfView() const;

  // Shares of the screen from its top, of the robot's hit boxes.
  struct OnScreen {
    float top, height;
  };
  OnScreen Seen(const Player& seen) const;
  float DegreesOffCrosshair(Vector3 point) const;
  bool IsEyeInOpen() const;  // no wall cuts into the picture

  void MoveMouse(Vector2 counts, float seconds);
  float KickOf(const std::function<void()>& event,
               float seconds = 1);  // most degrees by which the view turns
  // Seconds until the zoom stands.
  float EnterSights();
  float LeaveSights();
  void BeKilledBy(Player* killer);

 private:
  float SecondsOfZoom();
};

// Narrow places, each entered along +z from the origin.
void PlaceLane();
void PlacePillars();
void PlaceRoof(float height);

struct WallFigures {
  int framesInside = 0;
  float fastestApproach = 0;  // metres in a frame
};
// Drives on while the view swings round.
WallFigures MeasureAmongWalls(TestView& view, float degreesASecond);
