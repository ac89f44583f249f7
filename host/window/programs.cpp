#include "host/window/programs.h"

#include <QDesktopServices>
#include <QProcess>
#include <QUrl>

#include "host/window/conversions.h"

namespace window {
namespace {

std::function<bool(const QString&, const QString&)> opener = StartProgram;

}  // namespace

bool OpenURL(const char* url, const char* program) {
  if (QUrl(ToQt(url)).scheme().isEmpty()) return false;  // without one it could pass for an option of the program
  return opener(ToQt(url), ToQt(program));
}

bool StartProgram(const QString& url, const QString& program) {
  if (program.isEmpty()) return QDesktopServices::openUrl(QUrl(url));

  QProcess process;
  process.setProgram(program);
  process.setArguments({url});
  // It outlives us, and must neither write into our report nor hold a pipe open.
  process.setStandardInputFile(QProcess::nullDevice());
  process.setStandardOutputFile(QProcess::nullDevice());
  process.setStandardErrorFile(QProcess::nullDevice());
  return process.startDetached();
}

void SetURLOpener(std::function<bool(const QString&, const QString&)> replacement) { opener = std::move(replacement); }

}  // namespace window
