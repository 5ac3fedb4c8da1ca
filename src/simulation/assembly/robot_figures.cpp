// What the parts of a robot come to: weight, size, speed.
#include <algorithm>

#include "assembly/player_customization.h"
#include "catalogue/body.h"
#include "catalogue/body_class.h"
#include "catalogue/movement.h"
#include "robot/player.h"
#include "robot/simple_car_controller.h"
#include "tuning/game_general_settings.h"
#include "tuning/game_settings.h"
#include "tuning/global_config.h"

float PlayerCustomization::CalculatedTotalWeight() const {
  float weight = 0;
  for (const CustomizedPart* slot : slots)
    if (slot->enabledForUse) weight += slot->playerCustomizable->weight;
  // GetSpeedFromWeight divides by this, so a robot with no slot in use must not come to 0.
  return std::max(weight, 1.f);
}

SizeTotals PlayerCustomization::CalculatedTotalSize() const {
  const Body& body = *player->body;
  SizeTotals totals;
  // Gathered over the slots and applied once at the end, so that one part's multiplier acts on the
  // health and shield of all counted parts, whatever their order. Parts of 100 and 50 health with
  // multipliers 1.1 and 2 come to 150 * 2.2 = 330.
  float factor = 1;
  for (const CustomizedPart* slot : slots) {
    if (!slot->enabledForUse || slot->customizationGroup == CustomizationGroup::Aesthetics) continue;
    const PlayerCustomizable& part = *slot->playerCustomizable;
    float size =
        part.sizeForScaleOne * std::pow(slot->ScaledObjSize().x, GameSettings::General().totalSizeScalePow);
    // Only the body's size depends on how the robot moves; the first kind leaves it as it is.
    if (&part == &body)
      size *= player->movement->ByKind(1.f, body.sizeMultLegs, body.sizeMultWings, body.sizeMultHeli);
    totals.size += size;
    totals.health += size * part.healthPerSize + part.baseHPShieldAdd;
    totals.shield += size * part.shieldPerSize + part.baseHPShieldAdd;
    factor *= part.finalHPShieldMult;
  }
  return {totals.size, totals.health * factor, totals.shield * factor};
}

float PlayerCustomization::GetSpeedFromWeight() const {
  const Body& body = *player->body;
  // The ratio stops at 1: at twice the optimal weight the speed halves, but at half of it nothing
  // is gained.
  return body.maxSpeed * std::min(body.optimalWeight / CalculatedTotalWeight(), 1.f) *
         GameSettings::General().botWeightFinalSpeedMultiplier * body.bodyClass->speedMultiplier *
         GlobalConfig::Current().topSpeedMultiplier *
         player->bodyClassCustomizationStatsChange.topSpeedMultiplier;
}

float PlayerCustomization::LevelSpeed(bool isFlying) const {
  const Movement& part = *player->movement;
  return player->carController->maxSpeed * player->movementSizeSpeed *
         (isFlying ? part.ungroundedSpeedMultiplier : part.onGroundSpeedMultiplier) *
         player->statsChange.movementSpeedMultiplier;
}

float PlayerCustomization::TopSpeed(bool hasTurbo) const {
  const Movement& part = *player->movement;
  // The flat addition comes after the turbo, which doesn't multiply it: 20 * 1.5 + 2 is 32, not
  // 33.
  return LevelSpeed(player->IsAircraft()) * (hasTurbo ? part.turboBoostMultiplier : 1) + part.maxSpeedAdd;
}

float PlayerCustomization::WeightAccelMult() const {
  // The curve is read at the share of the optimal weight, 1.5 for 150 on a body made for 100.
  return GameSettings::General().botAccelVsWeightOfMaxWeight.At(CalculatedTotalWeight() /
                                                                player->body->optimalWeight);
}

float PlayerCustomization::GetAccelFromWeight() const {
  return player->body->vehicleAcceleration * WeightAccelMult();
}

int PlayerCustomization::PointsUsed() const {
  int points = 0;
  // Slots that are not enabled count here too, unlike in the weight and size.
  for (const CustomizedPart* slot : slots) points += slot->playerCustomizable->points;
  return points;
}
