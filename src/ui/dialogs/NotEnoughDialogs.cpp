#include "ui/dialogs/NotEnoughDialogs.h"

namespace UI {

DIALOG(NotEnoughDialog)
DIALOG(NotEnoughGemsDialog)

}  // namespace UI
