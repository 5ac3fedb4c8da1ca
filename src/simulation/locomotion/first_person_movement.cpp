#include "locomotion/first_person_movement.h"

#include "objects/component_entry.h"

COMPONENT(FirstPersonMovement);
