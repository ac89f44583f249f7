/*
 * Holds the one build context that all callers share and change.
 */
#include "framework/dialogs/building/build_context.h"

BuildContext& GetBuildContext() {
  static BuildContext context;
  return context;
}
