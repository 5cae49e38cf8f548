/*
 * Puts the header's one component class that is no template through COMPONENT.
 */
#include "ui/elements/LocalFactory.h"

#include "engine/core/ComponentClass.h"

namespace UI {

COMPONENT(SimplePoolable)

}  // namespace UI
