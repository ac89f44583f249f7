#pragma once

#include "optimise/targets/target_request.h"
#include "optimise/targets/target_result.h"

class LProgressScope;

// An optimised picture as a browser shows it on a display that has only the 216 web colours: each of the request's
// cells is dithered by itself.
TargetResult MakeBrowserDitheredTarget(const TargetRequest& request, const TargetResult& plain,
                                       LProgressScope* progress);
