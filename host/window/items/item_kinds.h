// The makers of the stock items, by family. MakeItem's table says which type is which.
#pragma once

#include "host/window/items/item.h"

class QPainter;

namespace window {

// static_items.cpp
Item* MakeLabel(const ItemSeed& seed);
Item* MakePicture(const ItemSeed& seed);
Item* MakeFrame(const ItemSeed& seed);
Item* MakeProgressBar(const ItemSeed& seed);
Item* MakeGroup(const ItemSeed& seed);
// What a label of several lines needs in height.
int WrappedHeight(const QFont& font, const QString& text, int width);
// Paints the item's icon for a state (kKVXState…) in the middle of its widget. False when it has none.
bool PaintIcon(QPainter& painter, const Item& item, uint32_t state);

// button_items.cpp
Item* MakeTextButton(const ItemSeed& seed);
Item* MakePictureButton(const ItemSeed& seed);
Item* MakeMenuButton(const ItemSeed& seed);

// list_items.cpp
Item* MakePopup(const ItemSeed& seed);
Item* MakeListBox(const ItemSeed& seed);

// field_items.cpp
Item* MakeEdit(const ItemSeed& seed);
Item* MakeSpinEdit(const ItemSeed& seed);
Item* MakeEditWithList(const ItemSeed& seed);
Item* MakeEditWithSlider(const ItemSeed& seed);
Item* MakeTextBox(const ItemSeed& seed);

}  // namespace window
