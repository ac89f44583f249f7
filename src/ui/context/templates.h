#pragma once

#include "ui/context/dialog_template.h"

extern const DialogTemplate kMainDialogTemplate;  // its items are in item_ids.h; its size is the window's least
extern const DialogTemplate kLargeImageTemplate;
extern const DialogTemplate kNoEmulatorTemplate;
