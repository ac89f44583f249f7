// ./bench window: how the window answers, measured through the driver. Runs in a folder with the photographs
// 1-megapixels.png, 2-…, 8-…, 24-… and 100-….
#include <sys/resource.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <ctime>
#include <fstream>
#include <thread>

#include "tests/source_folder.h"
#include "tests/window/program_driver.h"

namespace {

constexpr int32_t kPreviews = 11, kFormatPopup = 15, kZoom = 80, kFrameCounter = 127, kPlay = 130;

std::string Picture(int megapixels) {
  return std::filesystem::absolute(std::to_string(megapixels) + "-megapixels.png");
}

double Time(const std::function<void()>& work) {
  const auto start = std::chrono::steady_clock::now();
  work();
  return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

// Until the window rests again.
double Time(Driver& user, const std::function<void()>& steps) {
  return Time([&] {
    steps();
    user.WaitForIdle();
  });
}

double ProcessorTime(const std::function<void()>& work) {
  const std::clock_t before = std::clock();
  work();
  return double(std::clock() - before) / CLOCKS_PER_SEC;
}

// Of the thread of the windows alone: the driver's own looks at them until it believes that they rest.
double WindowTime(Driver& user, const std::function<void()>& steps) {
  const auto read_clock = [&] {
    timespec time;
    user.OnWindowThread([&] { clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time); });
    return double(time.tv_sec) + double(time.tv_nsec) / 1e9;
  };
  const double before = read_clock();
  steps();
  return read_clock() - before;
}

double Median(std::vector<double> values) {
  std::ranges::sort(values);
  return values[values.size() / 2];
}

void Print(const std::string& what, double value, const char* unit, double goal) {
  std::printf("%-58s %8.2f %-14s goal %g%s\n", what.c_str(), value, unit, goal, value <= goal ? "" : "  MISSED");
  std::fflush(stdout);
}

void InWindow(int megapixels, const char* format, const std::function<void(Driver&)>& steps) {
  TemporaryHome().RunWindow({Picture(megapixels), "--format", format}, [&](Driver& user) {
    user.WaitForDialog();
    if (user.Find("Yes")) user.Click("Yes");
    user.WaitForIdle();
    user.Resize(1068, 680);  // where the smallest picture fills the pane too
    user.WaitForIdle();
    steps(user);
  });
}

// First of all, since the peak is that of the process.
void MeasureMemory() {
  InWindow(24, "gif", [](Driver& user) { Time(user, [&] { user.Click("4-Up"); }); });
  rusage usage;
  getrusage(RUSAGE_SELF, &usage);
  Print("peak memory in 4-Up, 24 megapixels", double(usage.ru_maxrss) * 1024 / 24e6, "bytes a pixel", 48);
}

// What the process has now.
double ReadMegabytes() {
  int64_t all = 0, resident = 0;
  std::ifstream("/proc/self/statm") >> all >> resident;
  return double(resident) * double(sysconf(_SC_PAGESIZE)) / 1e6;
}

// Previews are kept for those who go back, but not without end.
void MeasureKeptPreviews(int megapixels, int changes) {
  for (const auto& [format, field] : {std::pair("gif", "Colors"), std::pair("jpeg", "Quality")})
    InWindow(megapixels, format, [&, field = field](Driver& user) {
      const double before = ReadMegabytes();
      for (int i = 0; i < changes; ++i) Time(user, [&] { user.Enter(field, std::to_string(100 - i % 60)); });
      Print("memory for " + std::to_string(changes) + " changes of " + field + ", " + std::to_string(megapixels) +
                " megapixels",
            ReadMegabytes() - before, "MB", 600);
    });
}

void MeasureLooking() {
  const std::pair<const char*, void (*)(Driver&)> kSteps[] = {
      {"panning",
       [](Driver& user) {
         user.Drag(kPreviews, {300, 300}, {290, 295});
       }},
      {"zooming",
       [](Driver& user) {
         for (const char* key : {"Ctrl+-", "Ctrl+="}) user.Key(key);
       }},
      {"a change of tab",
       [](Driver& user) {
         for (const char* tab : {"Original", "Optimized"}) user.Click(tab);
       }},
  };
  const auto measure = [&](int megapixels) {
    std::vector<double> seconds;
    InWindow(megapixels, "gif", [&](Driver& user) {
      for (const auto& step : kSteps)
        seconds.push_back(Time(user, [&] {
          for (int i = 0; i < 10; ++i) step.second(user);
        }));
    });
    return seconds;
  };
  const std::vector<double> small = measure(1), large = measure(24);
  for (size_t i = 0; i < small.size(); ++i)
    Print(kSteps[i].first + std::string(", 24 megapixels against 1"), large[i] / small[i], "times", 1.5);
}

void MeasureRestAndEscape() {
  InWindow(24, "gif", [](Driver& user) {
    constexpr std::chrono::seconds kRest(3);
    const double resting = ProcessorTime([&] { std::this_thread::sleep_for(kRest); });
    Print("an open window that nobody touches", 100 * resting / kRest.count(), "% of a core", 1);

    const auto measure = [&](const char* what, const std::function<double()>& disturb) {
      std::vector<double> waits;
      for (int delay = 0; delay < 250; delay += 50) {  // so that it meets different steps of the work
        user.Click("Optimized");
        user.SetWaiting(false);
        user.Click("4-Up");
        user.WaitForWork();
        std::this_thread::sleep_for(std::chrono::milliseconds(delay));
        waits.push_back(disturb());
        user.SetWaiting(true);
      }
      Print(what, 1000 * Median(waits), "ms", 100);
      Print("the longest of these", 1000 * std::ranges::max(waits), "ms", 100);
    };
    const auto escape = [&] { return Time(user, [&] { user.Key("Esc"); }); };
    measure("from Escape to the end of the work, 24 megapixels", escape);
    measure("from another key during work to its effect, 24 megapixels", [&] {
      const std::string zoom = user.Read(kZoom).text;
      const double seconds = Time([&] {
        user.Key("Ctrl+=");
        while (user.Read(kZoom).text == zoom) std::this_thread::yield();
      });
      user.WaitForWork();  // it has begun again
      escape();
      return seconds;
    });
  });
}

// The mean time for which a frame stands, the first time round and the second.
void MeasurePlaying(const std::string& document, int frame_count, int delay) {
  TemporaryHome().RunWindow({document, "--format", "gif"}, [&](Driver& user) {
    user.WaitForIdle();
    const auto time_round = [&] {
      const auto is_first = [&] { return user.Read(kFrameCounter).text.starts_with("1 "); };
      return 1000 / double(frame_count) * Time([&] {
               while (is_first()) std::this_thread::yield();
               while (!is_first()) std::this_thread::yield();
             });
    };
    user.SetWaiting(false);
    user.Click(kPlay);
    const std::string label = std::to_string(frame_count) + " frames of " + std::to_string(delay) + " ms each, ";
    for (const char* round : {"at first", "then"}) Print(label + round, time_round(), "ms", delay * 1.05);
  });
}

void MeasureAnimations() {
  MeasurePlaying(SourceFolder() / "samples/boat.json", 12, 80);
  constexpr int kFrames = 100, kDelay = 50;
  std::ofstream document("animation.json");
  for (int i = 0; i < kFrames; ++i) {
    const std::string file = "frame-" + std::to_string(i) + ".png", corner = '+' + std::to_string(4 * i) + "+0";
    if (std::system(("convert 1-megapixels.png -crop 600x400" + corner + " +repage " + file).c_str()) != 0) return;
    document << (i == 0 ? R"({"frames": [)" : ", ") << R"({"file": ")" << file << R"(", "delay": )" << kDelay / 10
             << '}';
  }
  document << "]}";
  document.close();
  MeasurePlaying(std::filesystem::absolute("animation.json"), kFrames, kDelay);
}

void MeasureFourPanes() {
  InWindow(8, "gif", [](Driver& user) {
    user.Click("Image Size");
    const auto remake = [&](const char* percent) {
      user.Enter("Percent", percent);
      return Time(user, [&] { user.Click("Apply"); });
    };
    user.Click("Original");
    const double loading = remake("90");
    const double one = Time(user, [&] { user.Click("Optimized"); });
    Time(user, [&] { user.Click("4-Up"); });
    Print("all panes of 4-Up against one, 8 megapixels", (remake("90.1") - loading) / one, "times", 3);
  });
}

// A page of slices, all of one size.
std::string WriteSlicedPage(int megapixels, int columns, int rows, int width, int height) {
  std::ofstream document("slices.json");
  document << R"({"layers": [{"file": ")" << Picture(megapixels) << R"("}], "slices": [)";
  for (int i = 0; i < columns * rows; ++i)
    document << (i == 0 ? "" : ", ") << R"({"left": )" << i % columns * width << R"(, "top": )" << i / columns * height
             << R"(, "width": )" << width << R"(, "height": )" << height << '}';
  document << "]}";
  return std::filesystem::absolute("slices.json");
}

void MeasureManySlices() {
  TemporaryHome().RunWindow({WriteSlicedPage(2, 40, 25, 43, 46), "--format", "jpeg"}, [](Driver& user) {
    user.WaitForIdle();
    for (const char* key : {"K", "Ctrl+A"}) user.Key(key);
    std::vector<double> seconds;
    for (int quality = 30; quality < 80; ++quality)
      seconds.push_back(Time(user, [&] { user.Enter("Quality", std::to_string(quality)); }));
    Print("1000 slices: the 46th to 50th change against the first 5",
          Median({seconds.end() - 5, seconds.end()}) / Median({seconds.begin(), seconds.begin() + 5}), "times", 1.1);
    Print("1000 slices: memory after 50 changes", ReadMegabytes(), "MB", 1000);
  });
}

void MeasureSizeSearch() {
  TemporaryHome().RunWindow({WriteSlicedPage(1, 20, 20, 24, 16), "--format", "jpeg"}, [](Driver& user) {
    user.WaitForIdle();
    user.Choose("Optimize Menu", "Optimize to File Size...");
    user.Click("Each Slice");
    Print("a file size for each of 400 small slices", 1000 * Time(user, [&] { user.Key("Return"); }), "ms", 1000);
  });
}

void MeasureChanges(int megapixels) {
  const std::pair<const char*, const char*> kFormats[] = {
      {"GIF", "gif"}, {"JPEG", "jpeg"}, {"PNG-8", "png-8"}, {"PNG-24", "png-24"}, {"WBMP", "wbmp"}};
  for (const auto& format : kFormats) {
    const char* const name = format.first;
    const auto& other = kFormats[&format == kFormats ? 1 : 0];
    const std::string label = name + (", " + std::to_string(megapixels) + " megapixels: ");
    std::vector<double> exporting, making, back;
    for (int i = 0; i < 5; ++i) {
      {
        const TemporaryHome home;
        exporting.push_back(Time([&] {
          home.Run({Picture(megapixels), "--format", format.second, "--out", home.path() / ""});
        }));
      }
      InWindow(megapixels, other.second, [&](Driver& user) {
        const auto choose = [&](const char* entry) {
          user.Click(kFormatPopup);
          return user.TimeUntilShown([&] { user.Choose(entry); });
        };
        making.push_back(choose(name));
        // The wait for rest is far longer than going back takes. That work has one thread and waits for nothing, so its
        // processor time is its length.
        choose(other.first);
        user.Click(kFormatPopup);
        back.push_back(WindowTime(user, [&] { user.Choose(name); }));
      });
    }
    Print(label + "a new preview against an export", Median(making) / Median(exporting), "times", 1);
    Print(label + "going back against making", Median(back) / Median(making), "times", 0.1);
  }
}

}  // namespace

int main() try {
  MeasureMemory();
  MeasureManySlices();
  MeasureKeptPreviews(24, 100);
  MeasureKeptPreviews(100, 20);  // by then the bound is reached, and each takes seconds
  MeasureLooking();
  MeasureRestAndEscape();
  MeasureAnimations();
  MeasureFourPanes();
  MeasureSizeSearch();
  for (int megapixels : {2, 8}) MeasureChanges(megapixels);
} catch (const StepFailure& failure) {
  std::fprintf(stderr, "%s\n", failure.what());
  return 1;
}
