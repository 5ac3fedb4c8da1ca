/*
 * Holds just the component's entry; the circle test is in the header.
 */
#include "widgets/circle_graphic.h"

#include "objects/component_entry.h"

COMPONENT(CircleGraphic);
