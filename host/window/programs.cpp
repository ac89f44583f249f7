#include "host/window/programs.h"

#include <QDesktopServices>
#include <QProcess>
#include <QUrl>

#include "host/window/conversions.h"

namespace window {
namespace {

std::function<bool(const QString&, const QString&)> replaced_opener;

}  // namespace

bool OpenURL(const char* url, const char* program) {
  const QUrl address(ToQt(url));
  if (address.scheme().isEmpty()) return false;  // without one it could pass for an option of the program
  if (replaced_opener) return replaced_opener(ToQt(url), ToQt(program));
  if (ToQt(program).isEmpty()) return QDesktopServices::openUrl(address);

  QProcess process;
  process.setProgram(ToQt(program));
  process.setArguments({ToQt(url)});
  // It outlives us, and must neither write into our report nor hold a pipe open.
  process.setStandardInputFile(QProcess::nullDevice());
  process.setStandardOutputFile(QProcess::nullDevice());
  process.setStandardErrorFile(QProcess::nullDevice());
  return process.startDetached();
}

void SetURLOpener(std::function<bool(const QString&, const QString&)> opener) { replaced_opener = std::move(opener); }

}  // namespace window
