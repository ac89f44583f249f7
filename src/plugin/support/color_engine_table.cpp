#include "plugin/support/color_engine_table.h"

#include <string>

#include "plugin/support/support_library.h"

namespace {

constexpr const char* kNames[] = {
    // clang-format off
    "DefaultCallbacks", "Initialize", "Terminate", "GetOption", "SetOption", "PurgeCaches", "BuildDatabase",
    "MakeProfileList", "ReferenceProfileList", "UnReferenceProfileList", "ProfileListCount",
    "ProfileListItemDescription", "ProfileListItemCode", "ProfileFromDescription", "ProfileFromCode",
    "OutputToInputCode", "EngineCount", "EngineInfo", "SetEngine", "ProfilesMatch", "QueryProfile", "MonitorProfile",
    "MainMonitorProfile", "MakeBufferProfile", "MakeRAMProfile", "MakeROMProfile", "ReferenceProfile",
    "UnReferenceProfile", "ProfileSize", "ProfileData", "ProfileInputCapable", "ProfileOutputCapable",
    "ProfileColorSpace", "ProfileIntent", "SetProfileIntent", "ProfileDescription", "ProfilesEqual", "ProfileFileName",
    "ProfileCopyright", "ProfileHeader", "ProfileTagInfo", "ProfileCopyData", "SetProfileTag", "MakeString",
    "ReferenceString", "UnReferenceString", "StringASCII", "StringUnicode", "MakeColorTransform", "MakeGamutTest",
    "ReferenceTransform", "UnReferenceTransform", "LoadTransform", "UnloadTransform", "TransformColorSpaces",
    "TransformComponents", "ApplyTransform", "ApplyGeneral", "ConcatTransforms", "MergeTransforms", "OptimizeTransform",
    "MakeCompressXYZ", "MakeExtractChannel", "MakeSubsetChannels", "MakeSpotMixerXYZ", "MakeAlphaMixerXYZ",
    "MakeCheckerMixerXYZ", "MakeNOPTransform", "MakeTableTransform", "MakeCalRGB", "ExtractCalRGB", "MakeSimpleRGB",
    "ExtractSimpleRGB", "MakeCalGray", "ExtractCalGray", "MakeCalBlack", "ExtractCalBlack", "MakeCalLab",
    "ExtractCalLab", "MakeCalCMYK", "MakeCallbackCMYK", "MakeCalCSA", "ExtractCSA", "ExtractCRD", "MakeSettings",
    "ReferenceSettings", "UnReferenceSettings", "GetSettingsProfile", "SetSettingsProfile", "GetSettingsString",
    "SetSettingsString", "GetSettingsUnsigned32", "SetSettingsUnsigned32", "LoadSettings", "SaveSettings",
    "MakePresetList", "ReferencePresetList", "UnReferencePresetList", "PresetListCount", "PresetListItemFile",
    "PresetFileToName", "PresetDirectory", "GetQRVGlobals", "MakeNullWhiteXYZ", "MakeTintMixerXYZ",
    "ProfilesEquivalent", "SetProfileHeader", "StringLocalized", "FindDirectory", "QueryTransform", "ProfileID",
    "ProfileFromID", "RestrictJPEG2000", "RestrictV2Profile", "ProfileFromJPXLabParams", "ProfileColorants",
    "RegisterApplication", "UnRegisterApplication", "GetCentralConfigState", "SetColorWorkflow", "GetColorWorkflow",
    "ApplicationCount", "GetApplications"
    // clang-format on
};
static_assert(std::size(kNames) == CQRV::kCount);

constexpr size_t kInSecondVersion = 116;  // those behind them came later, and have only a first

}  // namespace

bool BindQRVProcs(const SupportLibrary& library, CQRV::Table& table) {
  std::array<std::string, CQRV::kCount> full_names;
  std::array<ProcName, CQRV::kCount> names;
  for (size_t i = 0; i < CQRV::kCount; ++i) {
    full_names[i] = std::string("QRV_") + kNames[i] + (i < kInSecondVersion ? "Proc2" : "Proc");
    names[i] = {kNames[i], full_names[i].c_str()};
  }
  return library.ResolveInterfaceProcs(names, "QRVInterface2", table);
}

CQRV& CQRV::Instance() {
  static CQRV engine(SupportLibrary::Instance());
  return engine;
}

const CQRV::Table& CQRV::EnsureInitialized() {
  is_bound_ = is_bound_ || BindQRVProcs(library_, table_);
  if (!is_bound_) throw ZMFException("couldn't init CQRV");
  return table_;
}
