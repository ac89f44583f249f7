/*
 * Computes the rectangles of a tree of views and hands them to a generator. Construction merges
 * inherited, given and generator-made settings into settings_ and reads them into two Extents, one
 * per direction, so a parent must be constructed before its children. Layout then makes three
 * passes: Measure raises sizes and outsets from the children's needs, Place spreads the spare room
 * and fixes positions, and Publish writes the results back into settings_ for the generator. Code
 * that serves both directions takes an Axis, a pointer to one of the two Extents.
 */
#include "framework/layout/view.h"

#include <algorithm>

#include "foundation/rounding.h"

namespace {

constexpr std::string_view kFlagSettings[] = {"alwaysL2R", "reverse"};
// "label_width" isn't copied from the arguments, so a view has a label of its own only when the
// generator's Define sets that setting.
constexpr std::string_view kNumberSettings[] = {
    "width",       "height",           "inset",          "top_inset",     "outset",       "top_outset",
    "left_outset", "bottom_outset",    "right_outset",   "horizontal",    "vertical",     "spacing",
    "placement",   "child_horizontal", "child_vertical", "margin",        "margin_width", "margin_height",
    "margin_top",  "margin_left",      "margin_right",   "margin_bottom", "left_offset",  "top_offset"};

void Raise(int64_t& value, int64_t least) { value = std::max(value, least); }

// Relies on the order of the enumerators: kFill to kProportional are those that take spare room,
// and kUnset to kStart those that end a trailing run.
bool IsBetween(Alignment alignment, Alignment first, Alignment last) { return first <= alignment && alignment <= last; }

}  // namespace

CViewProxy::CViewProxy(CGenerator& generator, std::string_view name, const CExpressionScope& arguments,
                       const CViewProxy* parent)
    : name_(name),
      parent_(parent),
      offscreen_((parent && parent->offscreen_) ||
                 Placement(arguments.GetLongOr("placement", 0)) == Placement::kPages) {
  // The order matters: Define gets the copied settings and may add to them, and ReadSettings must
  // see the outcome.
  CopySettings(arguments);
  generator.Define(name_, arguments, settings_);
  ReadSettings(arguments);
}

CGenerator::Node* CViewProxy::Layout(CGenerator& generator) {
  Measure();
  Place();
  return Publish(generator, nullptr);
}

// Defining

void CViewProxy::CopySettings(const CExpressionScope& arguments) {
  const auto inherit = [&](std::string_view name, Alignment alignment) {
    if (alignment != Alignment::kUnset) settings_.SetLong(name, int32_t(alignment));
  };
  // Inherited alignments go in first, so that the view's own "horizontal" and "vertical" replace
  // them.
  if (parent_) {
    inherit("horizontal", parent_->across_.child_alignment);
    inherit("vertical", parent_->down_.child_alignment);
  }
  for (std::string_view name : kFlagSettings) settings_.CopyBool(arguments, name);
  for (std::string_view name : kNumberSettings) settings_.CopyLong(arguments, name);
}

void CViewProxy::ReadSettings(const CExpressionScope& arguments) {
  const auto get = [&](std::string_view name, int32_t absent = 0) { return settings_.GetLongOr(name, absent); };
  const int32_t outset = get("outset");
  // The narrower setting wins: with margin 8, margin_width 4 and margin_left 2, the left margin is
  // 2, the right one 4, and top and bottom are 8.
  const int32_t margin_width = get("margin_width", get("margin"));
  const int32_t margin_height = get("margin_height", get("margin"));

  placement_ = Placement(get("placement"));
  // Pages hand "fill" down to their children, unless "child_horizontal" says otherwise.
  const Alignment usual_across = placement_ == Placement::kPages ? Alignment::kFill : Alignment::kUnset;
  across_ = {.size = get("width"),
             .offset = get("left_offset"),
             .start_outset = get("left_outset", outset),
             .end_outset = get("right_outset", outset),
             .start_margin = get("margin_left", margin_width),
             .end_margin = get("margin_right", margin_width),
             .alignment = Alignment(get("horizontal")),
             .child_alignment = Alignment(get("child_horizontal", int32_t(usual_across)))};
  down_ = {.size = get("height"),
           .offset = get("top_offset"),
           .start_outset = get("top_outset", outset),
           .end_outset = get("bottom_outset", outset),
           .start_margin = get("margin_top", margin_height),
           .end_margin = get("margin_bottom", margin_height),
           .alignment = Alignment(get("vertical")),
           .child_alignment = Alignment(get("child_vertical"))};
  outset_ = outset;
  // "gSpace" is looked up in the arguments because CopySettings doesn't bring it into settings_.
  spacing_ = get("spacing", arguments.GetLongOr("gSpace", 0));
  inset_ = get("inset");
  top_inset_ = get("top_inset");
  label_width_ = get("label_width");
  has_label_ = settings_.IsDefined("label_width");
  reverse_ = settings_.GetBoolOr("reverse", false);
}

// Measuring

// What the outsets of children leave beyond the margins is the container's outset.
void CViewProxy::Extent::CoverOutsets(const Extent& first, const Extent& last) {
  // With a child's outset of 5 and a margin of 3, the container's outset becomes at least 2; a
  // margin of 8 would swallow it.
  Raise(start_outset, first.start_outset - start_margin);
  Raise(end_outset, last.end_outset - end_margin);
}

void CViewProxy::Measure() {
  if (children_.empty()) return;
  for (const auto& child : children_) child->Measure();
  // Reverses the stored order itself, so front, back, placing and publishing all follow the new
  // order. A second Measure would turn it back.
  if (reverse_) std::ranges::reverse(children_);
  if (placement_ == Placement::kColumn) MeasureColumn();
  if (placement_ == Placement::kRow) MeasureRow();
  if (placement_ == Placement::kPages) MeasurePages();
}

void CViewProxy::MeasureColumn() {
  down_.CoverOutsets(children_.front()->down_, children_.back()->down_);
  int64_t widest_label = 0, widest_rest = 0, widest_whole = 0;
  for (const auto& child : children_) {
    const Extent& extent = child->across_;
    across_.CoverOutsets(extent, extent);
    const Alignment alignment = extent.AlignmentOr(Alignment::kStart);
    // Only children at the start or filling line up their labels; the others count with their
    // whole width.
    if (alignment != Alignment::kStart && alignment != Alignment::kFill) {
      Raise(widest_whole, extent.size);
    } else if (child->has_label_) {
      has_label_ = true;
      Raise(widest_label, child->label_width_);
      Raise(widest_rest, extent.size - child->label_width_);
    } else {
      Raise(widest_whole, extent.size + child->inset_);
    }
  }
  // The column's label width is counted from its own left edge, margin included, so that an
  // enclosing column can line it up like any other child. AlignAcross takes the margin off again.
  if (has_label_) Raise(label_width_, across_.start_margin + widest_label);
  Raise(down_.size, GetRunLength(&CViewProxy::down_));
  // Labels and the rest are maximised apart: children of 40 + 100 and 60 + 50 need 60 + 100 = 160,
  // more than either child's own width.
  Raise(across_.size, std::max(widest_whole, widest_label + widest_rest) + across_.Margins());
}

void CViewProxy::MeasureRow() {
  // Unlike a column, a row counts its own outsets against those of its children. Layouts are drawn with that.
  const auto cover = [](int64_t& outset, int64_t beyond) { Raise(outset, std::max<int64_t>(beyond, 0) - outset); };
  cover(across_.start_outset, children_.front()->across_.start_outset - across_.start_margin);
  cover(across_.end_outset, children_.back()->across_.end_outset - across_.end_margin);
  if (StartsWithLabel()) {
    has_label_ = true;
    // Has to follow the two covers, since ContentStart includes the outset they may have raised.
    label_width_ = children_.front()->label_width_ + across_.ContentStart();
  }
  int64_t below_line = 0;
  for (const auto& child : children_) {
    Raise(top_inset_, child->top_inset_);
    // Heights above and below the shared line are maximised apart. Heights 20 and 30 with top
    // insets 12 and 5 need 12 + 25 = 37.
    Raise(below_line, child->down_.size - child->top_inset_);
    down_.CoverOutsets(child->down_, child->down_);
  }
  Raise(down_.size, top_inset_ + below_line + down_.Margins());
  Raise(across_.size, GetRunLength(&CViewProxy::across_));
}

void CViewProxy::MeasurePages() {
  for (Axis axis : {&CViewProxy::across_, &CViewProxy::down_}) {
    Extent& own = this->*axis;
    int64_t largest = 0;
    for (const auto& child : children_) {
      own.CoverOutsets(*child.*axis, *child.*axis);
      Raise(largest, (*child.*axis).size);
    }
    Raise(own.size, largest + own.Margins());
  }
}

// The children one after the other, with the gaps between them and the margins.
int64_t CViewProxy::GetRunLength(Axis axis) const {
  // One gap is taken off in advance because the loop adds one per child. Sizes 20 and 30 with
  // spacing 8 and margins of 10 in all give 10 - 8 + 28 + 38 = 68. There must be at least one
  // child.
  int64_t length = (this->*axis).Margins() - spacing_;
  for (const auto& child : children_) length += (*child.*axis).size + spacing_;
  return length;
}

bool CViewProxy::StartsWithLabel() const {
  return children_.front()->has_label_ && children_.front()->across_.alignment != Alignment::kCenter;
}

// Placing

void CViewProxy::Place() {
  if (children_.empty()) return;
  if (placement_ == Placement::kRow) {
    PlaceRow();
  } else if (placement_ == Placement::kPages) {
    PlacePages();
  } else {
    PlaceColumn();
  }
  for (const auto& child : children_) {
    // The offset comes after the run is placed, so it moves this child without pushing its
    // siblings. The child's own Place comes last, because it shares out the size that was just
    // settled here.
    child->across_.position += child->across_.offset;
    child->down_.position += child->down_.offset;
    child->Place();
  }
}

void CViewProxy::PlaceColumn() {
  PlaceRun(&CViewProxy::down_, Alignment::kCenter);
  for (const auto& child : children_) AlignAcross(*child, has_label_);
}

void CViewProxy::PlaceRow() {
  // An enclosing column may have widened this row's label, and the first child passes that on. A
  // label width of 70 with the content starting at 10 makes the child's label 60. This must
  // precede PlaceRun, which shares out what the widths leave.
  if (label_width_ > 0 && StartsWithLabel()) children_.front()->WidenLabel(label_width_ - across_.ContentStart());
  for (const auto& child : children_) AlignDown(*child);
  PlaceRun(&CViewProxy::across_, Alignment::kStart);
}

void CViewProxy::PlacePages() {
  // Positions are relative to the enclosing view, so pages within pages are already out of sight
  // and mustn't be shifted again.
  const int64_t shift = parent_ && parent_->offscreen_ ? 0 : kOffscreenShift;
  for (const auto& child : children_) {
    AlignAcross(*child, false);
    child->down_.position = down_.ContentStart() + shift;
    child->down_.size = down_.size - down_.Margins();
  }
}

// Puts the children one after the other. Spare room goes in equal shares to those that fill, centre or are
// proportional.
void CViewProxy::PlaceRun(Axis axis, Alignment unset) {
  const Extent& own = this->*axis;
  const int64_t takers = std::ranges::count_if(children_, [&](const auto& child) {
    return IsBetween((*child.*axis).AlignmentOr(unset), Alignment::kFill, Alignment::kProportional);
  });
  // Taken before any child grows, as GetRunLength reads the current sizes. A size of 200 and a run
  // of 170 with two takers give 15 each; a remainder of the division stays unused, and a run that
  // is too long gives 0.
  const int64_t share = takers == 0 ? 0 : std::max<int64_t>(own.size - GetRunLength(axis), 0) / takers;

  const size_t leading = PlaceTrailingRun(axis);
  int64_t next = own.ContentStart();
  for (size_t i = 0; i < leading; ++i) {
    Extent& child = *children_[i].*axis;
    switch (child.AlignmentOr(unset)) {
      case Alignment::kFill:
        child.size += share;
        child.position = next;
        break;
      case Alignment::kCenter:
        // The child keeps its size and stands in the middle of its share, while the whole share is
        // used up.
        child.position = next + share / 2;
        next += share;
        break;
      case Alignment::kProportional: {
        // The share is split before and after the child as the other content is. With 200 in all,
        // a child of 40 and a share of 60, the others have 100; if 25 of that lies before it, 60 *
        // 25 / 100 = 15 goes in front. A first child gets nothing in front.
        const int64_t others = own.size - own.end_outset - own.end_margin - own.ContentStart() - child.size - share;
        const double before = others == 0 ? 0 : double(share) * double(next - own.ContentStart()) / double(others);
        child.position = RoundToLong(double(next) + before);
        next += share;
        break;
      }
      case Alignment::kStart:
      // Reached only by a child with something other than kEnd after it; it then follows its
      // predecessor like kStart.
      case Alignment::kEnd:
        child.position = next;
        break;
      default:
        break;
    }
    next += child.size + spacing_;
  }
}

// Packs the last children against the far margin as long as they ask for it, and answers how many stand before them.
size_t CViewProxy::PlaceTrailingRun(Axis axis) {
  int64_t edge = (this->*axis).size - (this->*axis).end_margin;
  size_t leading = children_.size();
  for (; leading > 0; --leading) {
    Extent& child = *children_[leading - 1].*axis;
    // Tests the child's own alignment, without the default, so an unset one ends the run. With
    // size 200, end margin 10 and spacing 5, a last child of 40 goes to 150 and a 30 before it to
    // 115.
    if (IsBetween(child.alignment, Alignment::kUnset, Alignment::kStart)) break;
    if (child.alignment == Alignment::kEnd) child.position = edge - child.size;
    edge -= child.size + spacing_;
  }
  return leading;
}

void CViewProxy::AlignAcross(CViewProxy& child, bool aligns_labels) const {
  Extent& extent = child.across_;
  const int64_t label_width = label_width_ - across_.start_margin;
  switch (extent.AlignmentOr(Alignment::kStart)) {
    case Alignment::kFill:
      // Setting the label is enough here, since the width is replaced in the next step. A child at
      // the start has to grow through WidenLabel instead.
      if (aligns_labels) child.label_width_ = label_width;
      extent.size = across_.size - across_.Margins();
      extent.position = across_.ContentStart();
      break;
    case Alignment::kCenter:
    case Alignment::kProportional:
      extent.position = across_.start_outset + (across_.size - extent.size) / 2;
      break;
    case Alignment::kStart:
      if (aligns_labels && child.has_label_) child.WidenLabel(label_width);
      extent.position = across_.ContentStart() + child.inset_;
      break;
    case Alignment::kEnd:  // keeps the distance of the left side; layouts are drawn with that
      extent.position = across_.size - extent.size - across_.ContentStart();
      break;
    default:
      break;
  }
}

void CViewProxy::AlignDown(CViewProxy& child) const {
  Extent& extent = child.down_;
  // Puts the child's line on the row's: with insets of 12 for the row and 5 for the child, it
  // begins 7 below the content start. Filling and kStart keep to that, centring moves down by half
  // the room left, and kEnd looks only at the bottom.
  const int64_t top = down_.ContentStart() + top_inset_ - child.top_inset_;
  const int64_t bottom = down_.size - down_.end_margin + down_.start_outset;
  switch (extent.AlignmentOr(Alignment::kCenter)) {
    case Alignment::kFill:
      extent.position = top;
      extent.size = bottom - top;
      break;
    case Alignment::kCenter:
      extent.position = top + (bottom - top - extent.size) / 2;
      break;
    case Alignment::kStart:
      extent.position = top;
      break;
    case Alignment::kEnd:
      extent.position = bottom - extent.size;
      break;
    default:
      break;
  }
}

void CViewProxy::WidenLabel(int64_t label_width) {
  // The width grows by as much as the label, so what follows the label keeps its room: 140 with a
  // label of 40 becomes 160 with one of 60.
  across_.size += label_width - label_width_;
  label_width_ = label_width;
}

// Publishing

CGenerator::Node* CViewProxy::Publish(CGenerator& generator, CGenerator::Node* enclosing) {
  const std::pair<std::string_view, int64_t> results[] = {{"left", across_.position},
                                                          {"top", down_.position},
                                                          {"width", across_.size},
                                                          {"height", down_.size},
                                                          {"outset", outset_},
                                                          {"left_outset", across_.start_outset},
                                                          {"top_outset", down_.start_outset},
                                                          {"right_outset", across_.end_outset},
                                                          {"bottom_outset", down_.end_outset},
                                                          {"label_width", label_width_}};
  // Overwrites the given settings with the computed ones; sums beyond 32 bits are clamped rather
  // than wrapped.
  for (const auto& [name, value] : results) settings_.SetLong(name, Saturate<int32_t>(value));

  // A parent is generated before its children, which need its node as their enclosing one.
  CGenerator::Node* node = generator.Generate(name_, settings_, enclosing);
  for (const auto& child : children_) child->Publish(generator, node);
  return node;
}
