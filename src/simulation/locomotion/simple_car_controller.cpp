/*
 * Enters SimpleCarController as a component through the COMPONENT macro.
 */
#include "locomotion/simple_car_controller.h"

#include "objects/component_entry.h"

COMPONENT(SimpleCarController);
