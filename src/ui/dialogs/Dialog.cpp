#include "ui/dialogs/Dialog.h"

namespace UI {

COMPONENT(NoticeDialog)

OrderedMap<std::string, DialogSample::Open>& DialogSample::All() {
    static OrderedMap<std::string, Open> all;
    return all;
}

}  // namespace UI
