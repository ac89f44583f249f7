#include "host/documents/edited_slices.h"

#include <algorithm>
#include <map>

namespace {

constexpr int kNew = -1;

bool LieTheSame(const Slice& a, const Slice& b) {
  return a.left == b.left && a.top == b.top && a.width == b.width && a.height == b.height;
}

const Slice* FindByID(const std::vector<Slice>& slices, int id) {
  const auto found = std::ranges::find(slices, id, &Slice::id);
  return found == slices.end() ? nullptr : &*found;
}

// What both the file and the window can say.
template <typename Visit>
void VisitFields(const Visit& visit) {
  for (int Slice::*field : {&Slice::left, &Slice::top, &Slice::width, &Slice::height}) visit(field);
  for (std::string Slice::*field :
       {&Slice::name, &Slice::link, &Slice::target, &Slice::message, &Slice::alt, &Slice::text})
    visit(field);
  visit(&Slice::has_image);
}

// Where the file says the same as before, what was stored holds.
Slice Merge(Slice now, const Slice& before, const Slice& stored) {
  VisitFields([&](auto field) {
    if (now.*field == before.*field) now.*field = stored.*field;
  });
  now.horizontal_alignment = stored.horizontal_alignment;
  now.vertical_alignment = stored.vertical_alignment;
  now.background = stored.background;
  return now;
}

}  // namespace

std::vector<int> RecognizeSlices(const std::vector<Slice>& now, const std::vector<Slice>& before) {
  std::vector<int> places(now.size(), kNew);
  std::vector<bool> is_taken(before.size());
  const auto match = [&](auto is_same) {
    for (size_t i = 0; i < now.size(); ++i)
      for (size_t j = 0; j < before.size() && places[i] == kNew; ++j)
        if (!is_taken[j] && is_same(now[i], before[j])) {
          places[i] = int(j);
          is_taken[j] = true;
        }
  };
  match([](const Slice& a, const Slice& b) { return !a.name.empty() && a.name == b.name; });
  match(LieTheSame);
  match([](const Slice& a, const Slice& b) { return a.name.empty() && b.name.empty(); });
  return places;
}

void AssignGroups(std::vector<Slice>& now, const std::vector<Slice>& before, int& last_group) {
  const std::vector<int> places = RecognizeSlices(now, before);
  std::map<std::string, int> shared;  // by the word for the settings
  for (const Slice& slice : before)
    if (!slice.settings.empty()) shared.emplace(slice.settings, slice.group);
  for (size_t i = 0; i < now.size(); ++i) {
    Slice& slice = now[i];
    const auto word = shared.find(slice.settings);
    const bool had_own = places[i] != kNew && before[size_t(places[i])].settings.empty();
    if (word != shared.end()) {
      slice.group = word->second;
    } else {
      slice.group = had_own ? before[size_t(places[i])].group : ++last_group;
      if (!slice.settings.empty()) shared.emplace(slice.settings, slice.group);
    }
  }
}

std::vector<Slice> ApplyEdits(const std::vector<Slice>& now, const std::vector<Slice>& before,
                              const std::vector<Slice>& stored, std::vector<std::string>& lost) {
  std::vector<Slice> merged;
  for (const Slice& slice : stored)  // drawn since then, over the others
    if (!FindByID(before, slice.id)) merged.push_back(slice);
  for (size_t i = 0; i < merged.size(); ++i) merged[i].id = int(now.size() + i) + 1;

  const std::vector<int> places = RecognizeSlices(now, before);
  for (size_t i = 0; i < now.size(); ++i) {
    if (places[i] == kNew) {
      merged.push_back(now[i]);
      continue;
    }
    const Slice& old = before[size_t(places[i])];
    if (const Slice* kept = FindByID(stored, old.id)) merged.push_back(Merge(now[i], old, *kept));
  }
  for (size_t j = 0; j < before.size(); ++j) {
    const Slice* kept = FindByID(stored, before[j].id);
    if (kept == nullptr || std::ranges::count(places, int(j)) > 0) continue;
    bool has_options = false;
    VisitFields([&](auto field) { has_options |= kept->*field != before[j].*field; });
    if (has_options) lost.push_back(kept->name.empty() ? "slices[" + std::to_string(j) + "]" : kept->name);
  }
  return merged;
}
