#include "host/documents/slices_record.h"

#include "host/big_endian.h"
#include "host/documents/edited_slices.h"
#include "host/documents/slices_property.h"

namespace {

// Three entries: the slices that a plug-in has stored, or nothing; what the file said about slices then; and the
// numbers under which their settings are stored, behind the highest that ever was. Older files have a hash for the last
// two.
constexpr uint32_t kSlicesRecord = VD_CODE('s', 'l', 'c', 's');

// The slices, whatever the order of their keys, and the size that they were drawn for.
std::string DescribeSlices(const JSON& json, const Document& document) {
  const nlohmann::json sorted = {nlohmann::json(json.value("slices", JSON::array())), document.width, document.height};
  return sorted.dump();
}

// FNV-1a.
Bytes HashText(const std::string& text) {
  uint64_t hash = 0xCBF29CE484222325;
  for (char c : text) hash = (hash ^ uint8_t(c)) * 0x100000001B3;
  BigEndianWriter bytes;
  bytes.Put32(uint32_t(hash >> 32));
  bytes.Put32(uint32_t(hash));
  return bytes.Take();
}

Bytes WriteGroups(const Document& document) {
  BigEndianWriter bytes;
  bytes.Put32(uint32_t(document.last_slice_group));
  for (const Slice& slice : document.slices) bytes.Put32(uint32_t(slice.group));
  return bytes.Take();
}

// The slices as they were when the record was written.
std::vector<Slice> ReadKnownSlices(const std::vector<Bytes>& record, int& last_group) {
  const JSON described = JSON::parse(record[1].begin(), record[1].end());
  const JSON root = {{"slices", described.at(0)}};
  std::vector<Slice> slices = ReadSlices(Node(root, ""), described.at(1).get<int>(), described.at(2).get<int>());
  BigEndianReader groups(record[2]);
  last_group = int(groups.Get32());
  for (Slice& slice : slices) slice.group = int(groups.Get32());
  return slices;
}

// Settings of files without such a record are stored by the slices' places.
void NumberGroupsByPlace(Document& document) {
  std::map<std::string, int> shared;
  for (Slice& slice : document.slices)
    slice.group = slice.settings.empty() ? slice.id : shared.try_emplace(slice.settings, slice.id).first->second;
  document.last_slice_group = int(document.slices.size());
}

void TakeEditedSlices(Document& document, const std::vector<Bytes>& record) {
  std::vector<Slice> before = ReadKnownSlices(record, document.last_slice_group);
  if (record[0].empty()) return AssignGroups(document.slices, before, document.last_slice_group);
  const std::vector<Slice> stored = ReadSlicesProperty(record[0]);
  for (const Slice& slice : stored) {
    document.last_slice_group = std::max(document.last_slice_group, slice.group);
    for (Slice& old : before)
      if (old.id == slice.id) old.group = slice.group;
  }
  AssignGroups(document.slices, before, document.last_slice_group);
  std::vector<std::string> lost;
  document.stored_slices = MakeSlicesProperty(document, ApplyEdits(document.slices, before, stored, lost));
  for (const std::string& name : lost)
    document.warnings.push_back("the slice " + name + " is gone, and with it what the window kept for it");
}

}  // namespace

std::vector<Slice> ReadSlices(const Node& root, int width, int height) {
  std::vector<Slice> slices;
  root.ForEach("slices", [&](const Node& node) {
    Slice slice;
    slice.id = int(slices.size()) + 1;
    slice.settings = node.GetText("settings");
    slice.left = node.GetInteger("left", 0, 0, width - 1);
    slice.top = node.GetInteger("top", 0, 0, height - 1);
    slice.width = node.GetInteger("width", width - slice.left, 1, width - slice.left);
    slice.height = node.GetInteger("height", height - slice.top, 1, height - slice.top);
    slice.is_selected = node.GetFlag("selected", false);
    slice.name = node.GetText("name");
    slice.link = node.GetText("link");
    slice.target = node.GetText("target");
    slice.message = node.GetText("message");
    slice.alt = node.GetText("alt");
    slice.text = node.GetText("text");
    slice.has_image = !node.Has("text");
    slices.push_back(std::move(slice));
  });
  return slices;
}

void TakeSlicesRecord(const JSON& json, Document& document) {
  document.slices_text = DescribeSlices(json, document);
  NumberGroupsByPlace(document);
  const auto found = document.records.extract(kSlicesRecord);
  if (found.empty()) return;
  const std::vector<Bytes>& record = found.mapped();
  const Bytes text(document.slices_text.begin(), document.slices_text.end());
  try {
    if (record.size() == 2 && record[1] == HashText(document.slices_text)) {
      document.stored_slices = record[0];
    } else if (record.size() == 3 && record[1] == text) {
      const std::vector<Slice> known = ReadKnownSlices(record, document.last_slice_group);
      for (size_t i = 0; i < known.size(); ++i) document.slices[i].group = known[i].group;
      document.stored_slices = record[0];
    } else if (record.size() == 3) {
      TakeEditedSlices(document, record);
    } else {
      throw Failure("");
    }
  } catch (const std::exception&) {
    document.warnings.push_back(
        "its slices or its size were changed by hand: slice options and links from the window are left out");
  }
}

void AddSlicesRecord(const Document& document, DocumentRecords& records) {
  if (document.stored_slices.empty() && document.slices.empty()) return;
  const std::string& text = document.slices_text;
  records[kSlicesRecord] = {document.stored_slices, Bytes(text.begin(), text.end()), WriteGroups(document)};
}
