#pragma once

#include <bit>
#include <vector>

#include "imaging/persistence/image_resources.h"

// Calls `read` with a big-endian stream over the data of a resource, and answers whether there were any.
template <class Read>
bool ReadUnlessEmpty(const VMBuffer& data, Read read) {
  if (data.GetSize() == 0) return false;
  const std::vector<uint8_t> bytes = data.GetBytes();
  SReadStream stream(bytes, std::endian::big);
  read(stream);
  return true;
}
