// A robot that stands where nobody sees it and has its picture taken in each camo.
#pragma once
#include <map>

#include "assembly/robot_parts.h"
#include "assembly/shape_icon.h"
#include "objects/component.h"

class Camera;
class Image;
class Player;
struct PlayerCustomizable;

class ItemImageRenderer : public Component {
  MEMBERS(ItemImageRenderer);
  FIELD(Ref<Camera>, renderCamera);
  FIELD(RobotParts, humanParts);
  FIELD(RobotParts, alienParts);
  FIELD(int, width) = IconWidth;
  FIELD(int, height) = IconHeight;
  FIELD(bool, randomizeSkins) = false;             // then it shows off in `picture`
  FIELD(float, timeBetweenSkinRandomization) = 5;  // seconds
  FIELD(Ref<Image>, picture);
  static inline Ref<ItemImageRenderer> Instance;  // which takes the pictures that all others show

  // Drawn when first asked for, and kept. None while the robot is getting ready: ask again in the next frame.
  Asset<Texture> PictureOf(const PlayerCustomizable& camo, int team);

 private:
  Ref<Player> player;
  bool isAlien = false;
  float timeStood = 0;
  double timeLastAsked = 0, timeLastRandomizedSkin = -INFINITY;
  const PlayerCustomizable* shownOff = nullptr;
  std::map<std::tuple<const PlayerCustomizable*, bool, std::string>, Asset<Texture>> camosRendered;

  void Created() override;
  void Update() override;
  void ShowAnother();
  const RobotParts& Parts() const { return isAlien ? alienParts : humanParts; }
  bool Stands(bool asAlien);
  void PlaceRobot();
  Asset<Texture> TakePicture() const;
};
