/*
 * Puts the player's objects at the head anchor of a newly fitted part, or at the origin without
 * one.
 */
#include "locomotion/movement_part.h"

#include "objects/component_entry.h"
#include "picture/visual.h"
#include "player/player.h"

COMPONENT(MovementPart);

void MovementPart::Fitted() {
  const ModelAnchor* head = Shape()->Whole()->Anchor("head");
  player->playerObjects->local = head ? head->place.pose : Origin;
  player->MovementTypeChanged();
}
