#pragma once

namespace window {

// Qt closes a combo box's list already while it asks whether Return is a shortcut. Where the list hasn't grabbed the
// keyboard, the key itself then arrives in the dialog and presses its default button. From this call on, the list
// closes on the key itself and uses it up.
void KeepReturnInPopups();

}  // namespace window
