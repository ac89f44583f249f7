#include "imaging/colors/color_profile.h"

#include "foundation/byte_order.h"

CQRVException::CQRVException(uint32_t status)
    : OperationFailedException(NanoTrellis::StringKey(
          "$$$/ColorManagement/Error=a color management error has occurred (QRV ^0)", int64_t(int32_t(status)))) {}

platform::ColorProfile ReadICC(SReadStream& stream) {
  std::vector<uint8_t> icc = stream.ReadBlock(sizeof(uint32_t));
  const uint32_t length = LoadBig<uint32_t>(icc.data());
  NanoTrellis::Require(length >= icc.size());
  const std::vector<uint8_t> rest = stream.ReadBlock(length - icc.size());
  icc.insert(icc.end(), rest.begin(), rest.end());
  const platform::ColorProfile profile(icc);
  if (profile.IsNone()) throw CQRVException(CQRVException::kBadProfile);
  return profile;
}
