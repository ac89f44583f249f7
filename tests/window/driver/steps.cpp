#include "tests/window/driver/steps.h"

#include <algorithm>
#include <charconv>
#include <iomanip>
#include <sstream>

#include "tests/window/driver/dialog_check.h"
#include "tests/window/driver/driver.h"

namespace {

struct Word {
  std::string text;
  bool quoted = false;

  std::optional<int32_t> ToNumber() const {
    int32_t number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    return quoted || error != std::errc() || *end != 0 ? std::nullopt : std::optional(number);
  }
};

std::vector<std::vector<Word>> Split(std::string_view text) {
  std::vector<std::vector<Word>> steps(1);
  std::istringstream in{std::string(text)};
  for (int next; (next = in.peek()) != EOF;) {
    if (next == '"') {
      in >> std::quoted(steps.back().emplace_back("", true).text);
    } else if (next == '#') {
      while (in.peek() != '\n' && in.get() != EOF) {
      }
    } else if (next == ';' || std::isspace(next)) {
      in.get();
      if (next == ';' || next == '\n') steps.emplace_back();
    } else {
      std::string& word = steps.back().emplace_back().text;
      while (in.peek() != EOF && in.peek() != ';' && !std::isspace(in.peek())) word += char(in.get());
    }
  }
  std::erase_if(steps, [](const std::vector<Word>& words) { return words.empty(); });
  return steps;
}

// A step that is being taken. Its words count from 1.
struct Step {
  Driver& user;
  std::ostream& out;
  const std::vector<Word>& words;
  mutable size_t used = 1;

  bool Has(size_t i) const {
    used = std::max(used, i + 1);
    return i < words.size();
  }
  const std::string& Text(size_t i) const { return Has(i) ? words[i].text : throw StepFailure("a word is missing"); }
  int32_t Number(size_t i) const {
    const std::string& text = Text(i);
    return words[i].ToNumber() ? *words[i].ToNumber() : throw StepFailure(text + " is no number");
  }
  Control Target() const { return Has(1) && words[1].ToNumber() ? Control(Number(1)) : Control(Text(1)); }
  KVXPoint Point(size_t i) const { return {Number(i), Number(i + 1)}; }
  Driver::Place Place() const { return Has(2) ? Driver::Place(Point(2)) : std::nullopt; }
};

void Print(std::ostream& out, const Reading& item) {
  const KVXRect& box = item.bounds;
  out << item.id << ' ' << item.type << ' ' << QuoteWord(item.name) << " at " << box.left << ' ' << box.top << ' '
      << box.right - box.left << 'x' << box.bottom - box.top << " text " << QuoteWord(item.text) << " value "
      << item.value << (item.visible ? "" : " hidden") << (item.enabled ? "" : " disabled")
      << (item.known ? "" : " unknown") << (item.focused ? " focused" : "");
  for (const std::string& entry : item.entries) out << " | " << entry;
  out << std::endl;
}

void Expect(const Step& step) {
  const std::string text = step.user.Read(step.Target()).text;
  if (text.find(step.Text(2)) == text.npos) throw StepFailure("it says " + QuoteWord(text));
}

void Check(const Step& step) {
  std::string faults;
  for (const std::string& fault : CheckDialog(step.user)) faults += '\n' + fault;
  if (!faults.empty()) throw StepFailure("the dialog has faults:" + faults);
}

void List(const Step& step) {
  step.out << "dialog " << QuoteWord(step.user.GetTitle()) << std::endl;
  for (const Reading& item : step.user.ReadAll()) Print(step.out, item);
  for (const std::string& entry : step.user.ReadMenu()) step.out << "menu " << QuoteWord(entry) << std::endl;
}

using S = const Step&;

constexpr struct Kind {
  std::string_view name;
  std::string_view help;
  void (*take)(S);
} kKinds[] = {
    {"click", "CONTROL [X Y]", [](S s) { s.user.Click(s.Target(), s.Place()); }},
    {"double-click", "CONTROL [X Y]", [](S s) { s.user.DoubleClick(s.Target(), s.Place()); }},
    {"right-click", "CONTROL [X Y]", [](S s) { s.user.RightClick(s.Target(), s.Place()); }},
    {"drag", "CONTROL X Y X Y", [](S s) { s.user.Drag(s.Target(), s.Point(2), s.Point(4)); }},
    {"turn", "CONTROL NOTCHES [X Y]: the wheel; up is positive",
     [](S s) { s.user.Turn(s.Target(), s.Number(2), s.Has(3) ? Driver::Place(s.Point(3)) : std::nullopt); }},
    {"move", "CONTROL [X Y]", [](S s) { s.user.Move(s.Target(), s.Place()); }},
    {"press", "", [](S s) { s.user.Press(); }},
    {"release", "", [](S s) { s.user.Release(); }},
    {"type", "TEXT", [](S s) { s.user.Type(s.Text(1)); }},
    {"key", "KEY: Return, Esc, Shift+Tab, Ctrl+A, Left …", [](S s) { s.user.Key(s.Text(1)); }},
    {"hold", "[KEYS]: Shift, Ctrl+Alt, Space; none lets go", [](S s) { s.user.Hold(s.Has(1) ? s.Text(1) : ""); }},
    {"enter", "FIELD TEXT: replaces its text", [](S s) { s.user.Enter(s.Target(), s.Text(2)); }},
    {"choose", "[CONTROL] ENTRY: of a popup, a list or the open menu",
     [](S s) { s.Has(2) ? s.user.Choose(s.Target(), s.Text(2)) : s.user.Choose(s.Text(1)); }},
    {"file", "PATH: answers the file dialog", [](S s) { s.user.ChooseFile(s.Text(1)); }},
    {"resize", "WIDTH HEIGHT", [](S s) { s.user.Resize(s.Number(1), s.Number(2)); }},
    {"close", "", [](S s) { s.user.Close(); }},
    {"dark", "", [](S s) { s.user.SetDark(true); }},
    {"light", "", [](S s) { s.user.SetDark(false); }},
    {"wait", "[TITLE]: for a dialog, and until it rests", [](S s) { s.user.WaitForDialog(s.Has(1) ? s.Text(1) : ""); }},
    {"read", "CONTROL: prints it", [](S s) { Print(s.out, s.user.Read(s.Target())); }},
    {"list", "prints all that is shown", List},
    {"expect", "CONTROL TEXT: fails unless its text has this in it", Expect},
    {"check", "fails on cut texts, overlaps, shared shortcuts, and controls without a name or Tab stop", Check},
    {"screenshot", "FILE.png", [](S s) { s.user.Screenshot(s.Text(1)); }},
};

}  // namespace

void RunSteps(Driver& driver, std::string_view text, std::ostream& out) {
  for (const std::vector<Word>& words : Split(text)) {
    try {
      const Kind* kind = std::ranges::find(kKinds, words[0].text, &Kind::name);
      if (kind == std::end(kKinds)) throw StepFailure("there is no such step");
      const Step taken{driver, out, words};
      kind->take(taken);
      if (taken.used < words.size()) throw StepFailure("a text of several words goes in quotes");
    } catch (const StepFailure& failure) {
      std::string step;
      for (const Word& word : words)
        step += (step.empty() ? "" : " ") + (word.quoted ? QuoteWord(word.text) : word.text);
      throw StepFailure(step + ": " + failure.what());
    }
  }
}

std::string DescribeSteps() {
  std::ostringstream text;
  for (const Kind& kind : kKinds) text << "  " << std::left << std::setw(14) << kind.name << kind.help << '\n';
  return text.str();
}

std::string QuoteWord(const std::string& text) { return (std::ostringstream() << std::quoted(text)).str(); }
