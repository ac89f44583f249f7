#pragma once

#include "foundation/regions/grect.h"

class PropertyScope;

// The main dialog opens where it was last, if that lies wholly on the main screen; else it nearly fills that screen.
GRect ChooseWindowPlace(const PropertyScope& preferences, const GRect& main_screen);
void StoreWindowPlace(PropertyScope& preferences, const GRect& place);
