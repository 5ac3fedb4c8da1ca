// The stages of the controller's physics step: in order, each in the file that is named.
#pragma once
#include "locomotion/driven_robot.h"

void GuardAgainstTunnelling(const DrivenRobot& robot);  // tunnel_guard.cpp
void StartTurboBurst(const DrivenRobot& robot);         // turbo_burst.cpp
void Fly(const DrivenRobot& robot);                     // flight_forces.cpp
void SpinRotor(const DrivenRobot& robot);               // flight_forces.cpp
void KeepUpWheels(const DrivenRobot& robot);            // wheel_upkeep.cpp
void CancelSidewaysVelocity(const DrivenRobot& robot);  // grip.cpp
