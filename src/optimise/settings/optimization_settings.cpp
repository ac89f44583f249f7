#include "optimise/settings/optimization_settings.h"
