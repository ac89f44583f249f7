#include "metadata/exif/exif_field.h"

#include <algorithm>

#include "metadata/xmp/xmp_namespaces.h"

namespace {

using enum ExifType;
using enum ExifForm;
constexpr XmpForm kBag = XmpForm::kList, kSequence = XmpForm::kOrderedList, kLanguages = XmpForm::kAlternatives;

constexpr ExifTag kImageTags[] = {
    {0x0100, "ImageWidth", kLong},
    {0x0101, "ImageLength", kLong},
    {0x0102, "BitsPerSample", kShort, kList, kBag},
    {0x0106, "PhotometricInterpretation", kShort},
    {0x010E, "ImageDescription", kASCII, kList, kLanguages},
    {0x010F, "Make", kASCII},
    {0x0110, "Model", kASCII},
    {0x0111, "StripOffsets", kLong},
    {0x0112, "Orientation", kShort},
    {0x0115, "SamplesPerPixel", kShort},
    {0x0116, "RowsPerStrip", kLong},
    {0x0117, "StripByteCounts", kLong},
    {0x011A, "XResolution", kRational},
    {0x011B, "YResolution", kRational},
    {0x011C, "PlanarConfiguration", kShort},
    {0x0128, "ResolutionUnit", kShort},
    {0x012D, "TransferFunction", kShort, kList, kBag},
    {0x0131, "Software", kASCII},
    {0x0132, "DateTime", kASCII},
    {0x013B, "Artist", kASCII},
    {0x013E, "WhitePoint", kRational, kList, kBag},
    {0x013F, "PrimaryChromaticities", kRational, kList, kBag},
    {0x0201, "JPEGInterchangeFormat", kLong},
    {0x0202, "JPEGInterchangeFormatLength", kLong},
    {0x0211, "YCbCrCoefficients", kRational, kList, kBag},
    {0x0212, "YCbCrSubSampling", kShort, kList, kBag},
    {0x0213, "YCbCrPositioning", kShort},
    {0x0214, "ReferenceBlackWhite", kRational, kList, kBag},
    {0x8298, "Copyright", kASCII, kList, kLanguages},
};

constexpr ExifTag kCameraTags[] = {
    {0x829A, "ExposureTime", kRational},
    {0x829D, "FNumber", kRational},
    {0x8822, "ExposureProgram", kShort},
    {0x8824, "SpectralSensitivity", kASCII, kList, kBag},
    {0x8827, "ISOSpeedRatings", kShort, kList, kSequence},
    {0x8828, "OECF", kUndefined, kRecord},
    {0x9000, "ExifVersion", kUndefined, kCharacters, kSequence},
    {0x9003, "DateTimeOriginal", kASCII},
    {0x9004, "DateTimeDigitized", kASCII},
    {0x9101, "ComponentsConfiguration", kUndefined, kList, kSequence},
    {0x9102, "CompressedBitsPerPixel", kRational},
    {0x9201, "ShutterSpeedValue", kSRational},
    {0x9202, "ApertureValue", kRational},
    {0x9203, "BrightnessValue", kSRational},
    {0x9204, "ExposureBiasValue", kSRational},
    {0x9205, "MaxApertureValue", kRational},
    {0x9206, "SubjectDistance", kRational},
    {0x9207, "MeteringMode", kShort},
    {0x9208, "LightSource", kShort},
    {0x9209, "Flash", kShort, kSingle, XmpForm::kStructure},
    {0x920A, "FocalLength", kRational},
    {0x9214, "SubjectArea", kShort, kList, kSequence},
    {0x927C, "MakerNote", kUndefined},
    {0x9286, "UserComment", kUndefined, kSingle, kLanguages},
    {0x9290, "SubSecTime", kASCII},
    {0x9291, "SubSecTimeOriginal", kASCII},
    {0x9292, "SubSecTimeDigitized", kASCII},
    {0xA000, "FlashPixVersion", kUndefined, kCharacters, kSequence},
    {0xA001, "ColorSpace", kShort},
    {0xA002, "PixelXDimension", kLong},
    {0xA003, "PixelYDimension", kLong},
    {0xA004, "RelatedSoundFile", kASCII},
    {0xA20B, "FlashEnergy", kRational},
    {0xA20C, "SpatialFrequencyResponse", kUndefined, kRecord},
    {0xA20E, "FocalPlaneXResolution", kRational},
    {0xA20F, "FocalPlaneYResolution", kRational},
    {0xA210, "FocalPlaneResolutionUnit", kShort},
    {0xA214, "SubjectLocation", kShort, kList, kBag},
    {0xA215, "ExposureIndex", kRational},
    {0xA217, "SensingMethod", kShort},
    {0xA300, "FileSource", kUndefined},
    {0xA301, "SceneType", kUndefined},
    {0xA302, "CFAPattern", kUndefined, kRecord},
    {0xA401, "CustomRendered", kShort},
    {0xA402, "ExposureMode", kShort},
    {0xA403, "WhiteBalance", kShort},
    {0xA404, "DigitalZoomRatio", kRational},
    {0xA405, "FocalLengthIn35mmFilm", kShort},
    {0xA406, "SceneCaptureType", kShort},
    {0xA407, "GainControl", kShort},
    {0xA408, "Contrast", kShort},
    {0xA409, "Saturation", kShort},
    {0xA40A, "Sharpness", kShort},
    {0xA40B, "DeviceSettingDescription", kUndefined, kRecord},
    {0xA40C, "SubjectDistanceRange", kShort},
};

constexpr ExifTag kGPSTags[] = {
    {0x0000, "GPSVersionID", kByte},
    {0x0001, "GPSLatitudeRef", kASCII},
    {0x0002, "GPSLatitude", kRational, kList, kSequence},
    {0x0003, "GPSLongitudeRef", kASCII},
    {0x0004, "GPSLongitude", kRational, kList, kSequence},
    {0x0005, "GPSAltitudeRef", kByte},
    {0x0006, "GPSAltitude", kRational},
    {0x0007, "GPSTimeStamp", kRational, kList, kSequence},
    {0x0008, "GPSSatellites", kASCII},
    {0x0009, "GPSStatus", kASCII},
    {0x000A, "GPSMeasureMode", kASCII},
    {0x000B, "GPSDOP", kRational},
    {0x000C, "GPSSpeedRef", kASCII},
    {0x000D, "GPSSpeed", kRational},
    {0x000E, "GPSTrackRef", kASCII},
    {0x000F, "GPSTrack", kRational},
    {0x0010, "GPSImgDirectionRef", kASCII},
    {0x0011, "GPSImgDirection", kRational},
    {0x0012, "GPSMapDatum", kASCII},
    {0x0013, "GPSDestLatitudeRef", kASCII},
    {0x0014, "GPSDestLatitude", kRational, kList, kSequence},
    {0x0015, "GPSDestLongitudeRef", kASCII},
    {0x0016, "GPSDestLongitude", kRational, kList, kSequence},
    {0x0017, "GPSDestBearingRef", kASCII},
    {0x0018, "GPSDestBearing", kRational},
    {0x0019, "GPSDestDistanceRef", kASCII},
    {0x001A, "GPSDestDistance", kRational},
};

template <class Key>
const ExifTag* FindTag(ExifDirectory directory, Key ExifTag::*column, Key key) {
  const std::span<const ExifTag> tags = GetExifTags(directory);
  const auto tag = std::ranges::find(tags, key, column);
  return tag != tags.end() ? &*tag : nullptr;
}

}  // namespace

bool IsIFDPointerTag(uint16_t number) {
  const ExifDirectory directory{number};
  return directory == ExifDirectory::kCamera || directory == ExifDirectory::kGPS ||
         directory == ExifDirectory::kInteroperability;
}

std::string_view GetExifSchema(ExifDirectory directory) {
  return directory == ExifDirectory::kImage ? XmpSchema::kTIFF : XmpSchema::kEXIF;
}

size_t GetExifTypeSize(ExifType type) {
  constexpr uint8_t kSizes[] = {0, 1, 1, 2, 4, 8, 1, 1, 2, 4, 8, 4, 8};
  return size_t(type) < std::size(kSizes) ? kSizes[size_t(type)] : 0;
}

std::span<const ExifTag> GetExifTags(ExifDirectory directory) {
  switch (directory) {
    case ExifDirectory::kCamera:
      return kCameraTags;
    case ExifDirectory::kGPS:
      return kGPSTags;
    default:
      return kImageTags;
  }
}

const ExifTag* FindExifTag(ExifDirectory directory, uint16_t number) {
  return FindTag(directory, &ExifTag::number, number);
}

const ExifTag* FindExifTag(ExifDirectory directory, std::string_view name) {
  return FindTag(directory, &ExifTag::name, name);
}
