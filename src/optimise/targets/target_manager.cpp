#include "optimise/targets/target_manager.h"
