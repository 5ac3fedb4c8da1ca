// Inside of physics: Bullet, which finds contacts and
// resolves them and the joints. Nothing else is left to it.
#pragma once

class btDiscreteDynamicsWorld;

class Solver {
 public:
  // Takes poses and velocities from the bodies, gives them the new ones, and hands the contacts to Touches.
  static void Step(float seconds);
  static btDiscreteDynamicsWorld& Dynamics();
};
