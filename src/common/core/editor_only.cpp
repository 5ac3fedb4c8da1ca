/*
 * Enters the component under its name; the header holds its behaviour.
 */
#include "core/editor_only.h"

#include "objects/component_entry.h"

COMPONENT(EditorOnly);
