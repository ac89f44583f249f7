// Slices of a document file that was edited by hand since settings and options were stored for them.
#pragma once

#include <string>
#include <vector>

#include "host/documents/document.h"

// For each slice the place in `before` where it was, or -1 when it is new: by its name, else by where it lies. Slices
// without a name that were moved are told by their order.
std::vector<int> RecognizeSlices(const std::vector<Slice>& now, const std::vector<Slice>& before);

// Gives the slices the numbers under which settings were stored for them. New ones get numbers beyond `last_group`,
// the highest that ever was, which follows.
void AssignGroups(std::vector<Slice>& now, const std::vector<Slice>& before, int& last_group);

// Puts what was edited between `before` and `now` into the slices that a plug-in had stored in between, which know the
// others by their IDs. Options of slices that are gone are named in `lost`.
std::vector<Slice> ApplyEdits(const std::vector<Slice>& now, const std::vector<Slice>& before,
                              const std::vector<Slice>& stored, std::vector<std::string>& lost);
