#include "host/window/programs.h"

#include <unistd.h>

#include <QDesktopServices>
#include <QProcess>
#include <QStandardPaths>
#include <QUrl>
#include <memory>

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
  constexpr int kTimeToFail = 700;  // ms; a browser that can't run, or an opener that finds none, ends within it
  // Qt would start the same opener, but not tell how it ended.
  const QString path = program.isEmpty() ? QStandardPaths::findExecutable("xdg-open") : program;
  if (path.isEmpty()) return QDesktopServices::openUrl(QUrl(url));

  // It outlives us, and must neither write into our report, nor hold a pipe open, nor hear our terminal's Ctrl+C.
  auto process = std::make_unique<QProcess>();
  process->setStandardInputFile(QProcess::nullDevice());
  process->setStandardOutputFile(QProcess::nullDevice());
  process->setStandardErrorFile(QProcess::nullDevice());
  process->setChildProcessModifier([] { setsid(); });
  process->start(path, {url});
  if (!process->waitForStarted()) return false;
  if (process->waitForFinished(kTimeToFail))
    return process->exitStatus() == QProcess::NormalExit && process->exitCode() == 0;
  QProcess* const running = process.release();  // whose destructor would kill the browser
  QObject::connect(running, &QProcess::finished, running, &QObject::deleteLater);
  return true;
}

void SetURLOpener(std::function<bool(const QString&, const QString&)> replacement) { opener = std::move(replacement); }

}  // namespace window
