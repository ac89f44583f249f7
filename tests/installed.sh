#!/usr/bin/env bash
# installed.sh BUILD-FOLDER: an installed program, called by its link, finds what belongs to it. Another editor, the one of
# docs/embedding.md, needs no more than what is installed.
set -euo pipefail
root=$(cd "$(dirname "$0")/.." && pwd)
prefix=$(mktemp -d)
trap 'rm -rf "$prefix"' EXIT
(umask 027 && cmake --install "$1" --prefix "$prefix" >/dev/null)
test -z "$(find "$prefix"/* ! -perm -o=r)"  # others may use it too

"$prefix/bin/trimwell" "$root/samples/badge.png" --format png-8 --preferences "$prefix/preferences" --out "$prefix/" --quiet
pngcheck -q "$prefix/badge.png"
folder=$(dirname "$(readlink -f "$prefix/bin/trimwell")")
diff -r "$root/presets" "$folder/Presets"
test -f "$folder/trimwell-window.so"

sed -n '/^```c$/,/^```$/{//!p}' "$root/docs/embedding.md" > "$prefix/editor.c"
cc -std=c11 -Wall -Wextra -Wno-unused-parameter -Werror -I "$prefix/include/trimwell" "$prefix/editor.c" -o "$prefix/editor"
XDG_CONFIG_HOME="$prefix/preferences" "$prefix/editor" "$folder/trimwell-export.so" "$prefix"
test "$(convert "$prefix/sunset.png" -format '%m %wx%h %[pixel:p{63,47}]' info:)" = 'PNG 64x48 srgb(252,235,0)'

# Its window opens, and closes when the editor is asked to end.
sed 's/IsInterrupted(void) { return false; }/IsInterrupted(void) { return true; }/' "$prefix/editor.c" > "$prefix/ended.c"
cc -I "$prefix/include/trimwell" "$prefix/ended.c" -o "$prefix/ended"
result=$(XDG_CONFIG_HOME="$prefix/preferences" QT_QPA_PLATFORM=offscreen \
  "$prefix/ended" "$folder/trimwell-export.so" "$prefix" "$folder/trimwell-window.so") || true
test "$result" = 'result -128'

# An editor whose memory isn't that of malloc: nothing that one side allocates may be freed by the other.
cat > "$prefix/own_new.cpp" <<'END'
#include <cstdlib>
#include <new>
void* operator new(std::size_t size) { return static_cast<char*>(std::malloc(size + 16)) + 16; }
void operator delete(void* block) noexcept { if (block) std::free(static_cast<char*>(block) - 16); }
void operator delete(void* block, std::size_t) noexcept { operator delete(block); }
END
cc -I "$prefix/include/trimwell" -c "$prefix/editor.c" -o "$prefix/editor.o"
c++ "$prefix/editor.o" "$prefix/own_new.cpp" -o "$prefix/editor"
XDG_CONFIG_HOME="$prefix/preferences" "$prefix/editor" "$folder/trimwell-export.so" "$prefix"

# An editor made with Qt lends the window its application, whose fonts stay. A person saves twice, with Return alone.
cat > "$prefix/qt.cpp" <<'END'
#include <QApplication>
#include <QKeyEvent>
#include <QTimer>
#include <QWidget>
#include <QWindow>
extern "C" int editor(int count, char** arguments);
int main(int count, char** arguments) {
  QApplication application(count, arguments);
  const QFont font = application.font();
  QTimer person;
  person.callOnTimeout([] {
    if (QWidget* top = QApplication::activeModalWidget())
      QApplication::postEvent(top->windowHandle(), new QKeyEvent(QEvent::KeyPress, Qt::Key_Return, Qt::NoModifier));
  });
  person.start(100);
  return editor(count, arguments) || editor(count, arguments) || application.font() != font;
}
END
cc -Dmain=editor -I "$prefix/include/trimwell" -c "$prefix/editor.c" -o "$prefix/editor.o"
c++ -fPIC $(pkg-config --cflags Qt6Widgets) "$prefix/qt.cpp" "$prefix/editor.o" $(pkg-config --libs Qt6Widgets) \
  -o "$prefix/editor"
rm "$prefix/sunset.png"
XDG_CONFIG_HOME="$prefix/preferences" QT_QPA_PLATFORM=offscreen \
  timeout 60 "$prefix/editor" "$folder/trimwell-export.so" "$prefix" "$folder/trimwell-window.so" >/dev/null
pngcheck -q "$prefix/sunset.png"
