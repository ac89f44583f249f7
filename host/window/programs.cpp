#include "host/window/programs.h"

#include <unistd.h>

#include <QDeadlineTimer>
#include <QDesktopServices>
#include <QFileInfo>
#include <QProcess>
#include <QStandardPaths>
#include <QUrl>
#include <memory>

#include "api/kvx_basic.h"
#include "host/window/alerts.h"
#include "host/window/conversions.h"
#include "host/window/held_input.h"

namespace window {
namespace {

std::function<bool(const QString&, const QString&)> opener = StartProgram;

// The desktop's opener says by its code that it has found no browser; other programs end as they like.
QString DescribeFailure(const QString& program, bool is_opener, int code, QProcess::ExitStatus status) {
  constexpr int kNothingFound = 3;
  if (is_opener && code == kNothingFound) return "The desktop knows no browser that could open the page.";
  const QString name = "“" + QFileInfo(program).fileName() + "” could not open the page: it ";
  return name + (status == QProcess::CrashExit ? "crashed." : QString("ended at once with code %1.").arg(code));
}

// A browser that can't run, or an opener that finds none, ends soon; how one ends later is none of our business. The
// object stays until then: its destructor would kill the program.
void WatchForFailure(QProcess& process, bool is_opener) {
  const QDeadlineTimer soon(std::chrono::seconds(10));
  QObject::connect(&process, &QProcess::finished, [&process, is_opener, soon](int code, QProcess::ExitStatus status) {
    process.deleteLater();
    if (soon.hasExpired() || (status == QProcess::NormalExit && code == 0)) return;
    const QString text = DescribeFailure(process.program(), is_opener, code, status);
    CallWhenFree([text] { RunAlert(kKVXAlertError, text, {"OK"}, "Orvane Trimwell Error"); });
  });
}

}  // namespace

bool OpenURL(const char* url, const char* program) {
  if (QUrl(ToQt(url)).scheme().isEmpty()) return false;  // without one it could pass for an option of the program
  return opener(ToQt(url), ToQt(program));
}

bool StartProgram(const QString& url, const QString& program) {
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
  WatchForFailure(*process.release(), program.isEmpty());
  return true;
}

void SetURLOpener(std::function<bool(const QString&, const QString&)> replacement) { opener = std::move(replacement); }

}  // namespace window
