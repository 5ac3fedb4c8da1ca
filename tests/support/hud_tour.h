// Leads through every screen of a match, each as full as it can get: long names, full feeds, all alerts.
#pragma once
#include <functional>

#include "catalogue/part_types.h"
#include "support/test_hud.h"

// The match needs five bots or more. Looking may take up to a second of its time.
void TourHUD(HUDMatch& match, const std::function<void(const std::string& screen)>& look);

void TakeGun(HUDMatch& match, WeaponType weaponType);
SceneObject& PutWallBefore(const Player& robot);  // one that the camera sees over, and the gun doesn't
