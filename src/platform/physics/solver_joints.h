// Inside of physics: keeps the solver's constraints as the running joints want them.
#pragma once

class Joint;
class SolverBody;

class SolverJoints {
 public:
  static void Enter(Joint& joint);
  static void Leave(Joint& joint);
  static void Untie(const SolverBody& body);  // before it goes
  static void BeforeStep();
};
