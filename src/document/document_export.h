#pragma once

#include <memory>

#include "export/export_job.h"

class CImageDocument;

// The job that exports a document as it is now, with all that the job refers to: of the whole picture, or layer by
// layer when the editor hands its layers over.
class DocumentExport {
 public:
  enum class Metadata { kNone, kOfEachImage };  // XMP and EXIF, as the output settings say; layers never get them

  // The document must outlive this object, and stay as it is.
  DocumentExport(CImageDocument& document, const FilePath& target, const ExportChoice& choice, Metadata metadata,
                 LProgressScope& progress);
  // Takes other settings than the document's.
  DocumentExport(CImageDocument& document, const FilePath& target, HTMLSettings settings, const ExportChoice& choice,
                 Metadata metadata, LProgressScope& progress);

  ExportJob& GetJob() { return *job_; }

 private:
  FilePath target_;
  HTMLSettings settings_;
  std::unique_ptr<Vireo::TargetGenerationContext> context_;
  std::unique_ptr<ExportJob> job_;
};
