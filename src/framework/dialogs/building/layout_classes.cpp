/*
 * Keeps two tables by class name, one of creators and one of metric adjustors, which the generator
 * and the builder of objects consult; a class may be in either one alone.
 */
#include "framework/dialogs/building/layout_classes.h"

#include <map>

namespace {

std::map<Atom, ClassCreator>& Creators() {
  // Made at the first call, so that classes can register during static initialization, in whatever
  // order the files come.
  static std::map<Atom, ClassCreator> creators;
  return creators;
}

std::map<Atom, ClassMetricAdjustor>& Adjustors() {
  static std::map<Atom, ClassMetricAdjustor> adjustors;
  return adjustors;
}

}  // namespace

void RegisterClassCreator(Atom name, ClassCreator creator) { Creators()[name] = std::move(creator); }
void RegisterClassMetricAdjustor(Atom name, ClassMetricAdjustor adjustor) { Adjustors()[name] = std::move(adjustor); }
bool HasClassCreator(Atom name) { return Creators().contains(name); }
bool HasMetricAdjustor(Atom name) { return Adjustors().contains(name); }

LayoutObject CreateByClass(Atom name, const ValueDictionary& description) {
  // Asked first because operator[] would add an empty function, and the name would then count as
  // known.
  if (!HasClassCreator(name)) return {};
  const ClassCreator creator = Creators()[name];  // a copy: it may register its own name anew
  return creator(description);
}

void AdjustMetrics(Atom name, Trellis::MetricAdjustor& metrics, ValueDictionary& description) {
  if (HasMetricAdjustor(name)) Adjustors()[name](metrics, description);
}
