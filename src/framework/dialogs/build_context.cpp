/*
 * Holds the one build context, made at the first call.
 */
#include "framework/dialogs/build_context.h"

BuildContext& GetBuildContext() {
  static BuildContext context;
  return context;
}
