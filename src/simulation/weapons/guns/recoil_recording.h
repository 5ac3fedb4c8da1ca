// Makes a gun's pattern of recoil from the way that a person moves the view during a burst. The start option
// --record-recoil asks for it: the own guns have no recoil until each has been recorded once.
#pragma once

class CarGun;

struct RecoilRecording {
  static bool IsMaking(const CarGun& gun);  // its recoil
  static void Shot(const CarGun& gun);
  static void BurstEnded(const CarGun& gun);
};
