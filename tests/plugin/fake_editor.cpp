#include "tests/plugin/fake_editor.h"

FakeEditor* FakeEditor::current_ = nullptr;

FakeEditor::FakeEditor(int32_t image_mode, int32_t width, int32_t height) {
  current_ = this;
  handles_ = kHandleProcs;
  handles_.SetSize = [](VDHandle handle, int64_t bytes) -> VDError {
    return current_->refuses_writing ? VDError{kVDErrorMemoryFull} : kHandleProcs.SetSize(handle, bytes);
  };
  properties_ = {
      .size = sizeof properties_,
      .version = 1,
      .Get = [](VDCode, VDCode key, int32_t, intptr_t* simple, VDHandle* complex) -> VDError {
        if (const auto found = current_->numbers.find(key); found != current_->numbers.end()) {
          if (simple) *simple = found->second;
          return kVDNoError;
        }
        const auto found = current_->data.find(key);
        if (found == current_->data.end()) return kVDErrorUnknownProperty;
        *complex = MakeHandle(found->second);
        return kVDNoError;
      },
      .Set = [](VDCode, VDCode key, int32_t, intptr_t simple, VDHandle complex) -> VDError {
        if (current_->refuses_writing) return kVDErrorBadParameter;
        complex ? void(current_->data[key] = complex->bytes) : void(current_->numbers[key] = simple);
        return kVDNoError;
      },
  };
  resource_procs_ = {
      .size = sizeof resource_procs_,
      .version = 1,
      .Count = [](VDCode type) { return int32_t(current_->resources.count(type)); },
      .Get = [](VDCode type, int32_t) -> VDHandle {
        const auto found = current_->resources.find(type);
        return found == current_->resources.end() ? nullptr : &found->second;
      },
      .Delete = [](VDCode type, int32_t) { current_->resources.erase(type); },
      .Add = [](VDCode type, VDHandle handle) -> VDError {
        if (current_->refuses_writing) return kVDErrorMemoryFull;
        current_->resources[type] = *handle;
        return kVDNoError;
      },
  };
  channel_procs_ = {
      .size = sizeof channel_procs_,
      .version = 1,
      .ReadPixels = [](VDChannelPort port, const VDScaling*, const VDRect* area, const VDPixelMemory* memory,
                       VDRect* written) -> VDError {
        if (current_->reads_until_failure-- == 0) return kVDErrorBadParameter;
        for (int32_t y = area->top; y < area->bottom; ++y)
          for (int32_t x = area->left; x < area->right; ++x) {
            const int64_t place = (y - area->top) * memory->row_bits + (x - area->left) * int64_t{memory->column_bits};
            static_cast<uint8_t*>(memory->data)[place / 8] =
                port->samples[size_t(y) * size_t(current_->record.image_width) + size_t(x)];
          }
        *written = *area;
        return kVDNoError;
      },
  };
  // Converts by taking the first three components that count as red, green and blue.
  color_spaces_ = {
      .size = sizeof color_spaces_,
      .version = 1,
      .Convert8 = [](int32_t source, int32_t, VDColor8* colors, int64_t count) -> VDError {
        for (int64_t i = 0; i < count && source == kVDColorSpaceCMYK; ++i)
          std::memmove(&colors[i].components[1], &colors[i].components[0], 3);
        return kVDNoError;
      },
  };
  basic_suite_ = {
      .size = sizeof basic_suite_,
      .version = 1,
      .AcquireSuite = [](const char* name, int32_t version, const void** suite) -> VDError {
        if (std::string_view(name) == kVDAnimationSuiteName) return kVDErrorSuiteNotFound;
        const VDError error = kBasicSuite.AcquireSuite(name, version, suite);
        if (std::string_view(name) == kVDColorSpaceSuiteName) *suite = &current_->color_spaces_;
        return error;
      },
      .ReleaseSuite = kBasicSuite.ReleaseSuite,
  };
  record.size = sizeof record;
  record.basic_suite = &basic_suite_;
  record.plugin = reinterpret_cast<VDPluginReference>(this);
  record.image_mode = image_mode;
  record.image_width = width;
  record.image_height = height;
  record.resolution = 72;
  record.transparent_index = kVDNoTransparentIndex;
  record.document_file_name = "poster.png";
  record.document = &document;
  record.handles = &handles_;
  record.properties = &properties_;
  record.resources = &resource_procs_;
  record.cancel_query = []() -> int32_t { return 0; };
  record.progress = [](int64_t, int64_t) {};
  record.channels = &channel_procs_;
}
