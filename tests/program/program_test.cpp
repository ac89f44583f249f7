// Runs the program as its users do and looks at the results with other programs.
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <map>

#include "tests/linear_pictures.h"
#include "tests/screenshot.h"
#include "tests/source_folder.h"

namespace {

struct Outcome {
  int status;
  std::string output;
};

class Program : public testing::Test {
 protected:
  Program() {
    std::string pattern = testing::TempDir() + "trimwellXXXXXX";
    folder_ = mkdtemp(pattern.data());
    // Links, as the checkout may lie in "My Projects".
    const std::filesystem::path built = std::filesystem::canonical("/proc/self/exe").parent_path();
    for (const char* file : {"trimwell", "failing_disk.so"})
      std::filesystem::create_symlink(built / file, folder_ / file);
    std::filesystem::create_symlink(SourceFolder() / "samples", folder_ / "samples");
  }
  ~Program() override {
    Run("chmod -R u+w .");
    std::filesystem::remove_all(folder_);
  }

  // A shell command in the test's folder, in which $T is the program with preferences of its own, and $L makes a
  // picture linear.
  Outcome Run(const std::string& command) const {
    const std::string line = "cd " + folder_.string() +
                             " && T=\"$PWD/trimwell --preferences $PWD/prefs\" S=$PWD/samples L='" +
                             std::string(kMakeLinear) + "' && export LC_ALL=C.UTF-8 && exec 2>&1; " + command;
    FILE* pipe = popen(line.c_str(), "r");
    std::string output;
    for (int c; (c = fgetc(pipe)) != EOF;) output += char(c);
    const int status = pclose(pipe);
    return {WIFEXITED(status) ? WEXITSTATUS(status) : -1, output};
  }

  void Expect(const std::string& command, int status = 0) const {
    const Outcome outcome = Run(command);
    EXPECT_EQ(outcome.status, status) << command << "\n" << outcome.output;
  }

  // How many pixels of two pictures differ.
  std::string CountDifferences(const std::string& a, const std::string& b) const {
    return Run("compare -metric AE " + a + " " + b + " null:").output;
  }

  std::map<std::string, std::string> ReadFiles(const std::string& folder) const {
    std::map<std::string, std::string> files;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder_ / folder)) {
      if (!entry.is_regular_file()) continue;
      std::ifstream file(entry.path(), std::ios::binary);
      files[std::filesystem::relative(entry.path(), folder_ / folder).string()] = {std::istreambuf_iterator<char>(file),
                                                                                   {}};
    }
    return files;
  }

  std::filesystem::path folder_;
};

TEST_F(Program, NeedsQtAndADisplayOnlyForItsWindow) {
  const std::string bare = "env -u DISPLAY -u WAYLAND_DISPLAY -u QT_QPA_PLATFORM ";
  const Outcome replay = Run(bare + "LD_DEBUG=files $T $S/badge.png");
  EXPECT_EQ(replay.status, 0);
  EXPECT_NE(replay.output.find("trimwell-export.so"), std::string::npos);
  EXPECT_EQ(replay.output.find("libQt"), std::string::npos);
  for (const char* display : {"", "DISPLAY=:9999 "}) {
    const Outcome window = Run(bare + display + "$T $S/badge.png --window");
    EXPECT_EQ(window.status, 1);
    EXPECT_NE(window.output.find("display"), std::string::npos);
    EXPECT_EQ(window.output.find('\n'), window.output.size() - 1) << window.output;
  }
}

TEST_F(Program, KeepsPicturesThatFitTheFormat) {
  Expect("$T $S/photo.png -f png-24 -o exact.png");
  EXPECT_EQ(CountDifferences("$S/photo.png", "exact.png"), "0");
  Expect("convert $S/badge.png -background white -flatten -colors 200 +dither PNG24:few.png");
  for (const char* reduction : {"adaptive", "selective", "perceptual"})
    for (const std::string name : {"few.gif", "few8.png"}) {
      const std::string format = name == "few.gif" ? "gif" : "png-8";
      Expect("$T few.png -f " + format + " --reduction " + reduction + " -o " + name);
      EXPECT_EQ(CountDifferences("few.png", name), "0") << reduction << " " << name;
    }
}

TEST_F(Program, WritesWhatOthersRead) {
  const struct {
    const char* name;
    const char* options;
    const char* check;  // of the file $F
  } kCases[] = {
      {"out.gif", "--colors 32 --interlaced", "giftext $F | grep -q 'Image is Interlaced'"},
      {"out.gif", "--lossy 40 -s 50", "gifsicle --info $F | grep -q 480x320"},
      {"out.png", "-f png-8 --dither pattern", "pngcheck -q $F"},
      {"out.png", "--interlaced --scale 33", "pngcheck -q $F && identify $F | grep -q 317x211"},
      {"out.jpe", "--quality 30 --progressive", "identify -verbose $F | grep -q 'Interlace: JPEG'"},
      {"out.jpeg", "--quality 80 --blur 1", "test -z \"$(djpeg $F 2>&1 >/dev/null)\""},
      {"out.wbmp", "--dither diffusion", "test $(stat -c %s $F) = 76806"},
  };
  for (const auto& [name, options, check] : kCases)
    Expect(std::string("F=") + name + "; $T $S/photo.png " + options + " -o $F && " + check);
}

TEST_F(Program, AnimationsShowTheirFrames) {
  Expect("convert $S/boat/frame-06.png -background white -flatten source.png");
  for (const char* options :
       {"", "--no-crop-frames --no-reuse-pixels", "--no-crop-frames", "--loops 3 --dither none"}) {
    Expect("$T $S/boat.json --colors 256 " + std::string(options) + " -o boat.gif");
    Expect(
        "rm -f frame*; convert boat.gif -coalesce -background white -alpha remove frame%02d.png && test -f frame11.png "
        "&& ! test -f frame12.png");
    const Outcome likeness = Run("compare -metric PSNR frame05.png source.png null:");
    EXPECT_GT(atof(likeness.output.c_str()), 30) << options;
  }
}

// The left half of the picture is white in a channel, and counts as a text and as a shape.
TEST_F(Program, ChannelsAndMasksSteerSettings) {
  Expect("convert $S/photo.png -resize 48x32! p.png");
  Expect("convert -size 48x32 xc:black -fill white -draw 'rectangle 0,0 23,31' m.png");
  std::ofstream(folder_ / "d.json")
      << R"({"layers": [{"file": "p.png"}], "channels": [{"name": "M", "file": "m.png"}],)"
      << R"("text-mask": "m.png", "vector-mask": "m.png"})";
  // How much nearer to the source the left half is than the right one, in decibels.
  const auto compare_halves = [&](const std::string& options) {
    Expect("$T d.json " + options + " -o result");
    double difference = 0;
    for (const int left : {0, 24}) {
      const std::string crop = " -crop 24x32+" + std::to_string(left) + "+0 +repage ";
      Expect("convert p.png" + crop + "a.png; convert result/*" + crop + "b.png");
      const double likeness = atof(Run("compare -metric PSNR a.png b.png null:").output.c_str());
      difference += left == 0 ? likeness : -likeness;
    }
    Expect("rm -r result");
    return difference;
  };
  const struct {
    std::string setting, options;
    bool has_floor;
  } kCases[] = {{"quality", "-f jpeg --quality 80", true},
                {"lossy", "-f gif --lossy 20", true},
                {"dither", "-f gif --colors 8", true},
                {"reduction", "-f gif --colors 8 --dither none", false}};
  for (const auto& [setting, options, has_floor] : kCases) {
    const double usual = compare_halves(options);
    const std::string steered = options + " --" + setting;
    for (const std::string mask : {"-text", "-vectors"})
      EXPECT_GT(compare_halves(steered + mask), usual + 0.1) << steered;
    const double by_channel = compare_halves(steered + "-channel M") - usual;
    EXPECT_GT(setting == "dither" ? -by_channel : by_channel, 0.1) << steered;  // more of it is less likeness
    if (!has_floor) continue;
    EXPECT_NEAR(compare_halves(steered + "-channel M --" + setting + "-floor 100"), usual, 0.3) << steered;
  }
}

// The images of a page, put together by a browser, are the picture that was cut up.
TEST_F(Program, PagesShowThePicture) {
  std::ofstream document(folder_ / "many.json");
  document << R"({"layers": [{"file": "samples/layout.png"}], "slices": [)"
           << R"({"name": "a\"--><b", "left": 50, "top": 33, "width": 300, "height": 200, "link": "a b?c&d=\"e"},)";
  for (int i = 0; i < 59; ++i)
    document << R"({"left": )" << i % 10 * 77 << R"(, "top": )" << i / 10 * 91 << R"(, "width": 70, "height": 85},)";
  document << R"({"name": "../up", "left": 340, "top": 200, "width": 101, "height": 77, "alt": "it's <\"here\">"}]})";
  document.close();
  for (const std::string sample : {"$S/layout.json", "../many.json"})
    for (const std::string layout : {"table --image-folder ../media", "layers --xhtml"}) {
      Expect("rm -rf site; mkdir site; cd site; $T " + sample + " -f png-24 --layout " + layout + " -o page.html");
      Expect(ScreenshotCommand("site/page.html", 800, 600));
      EXPECT_EQ(CountDifferences("$S/layout.png", "shot.png"), "0") << sample << " " << layout;
    }
  Expect(
      "XML_CATALOG_FILES=/usr/share/xml/w3c-sgml-lib/schema/dtd/catalog.xml xmllint --noout --nonet --valid "
      "site/page.html");
}

// A picture among the presets lends its colours.
TEST_F(Program, FindsPalettesByName) {
  Expect("mkdir -p prefs/Orvane/Orvane\\ Vandel\\ QV3\\ XJ/Optimized\\ Colors");
  Expect("$T $S/photo.png -f gif --colors 5 -o Few.gif && mv Few.gif prefs/Orvane/*/Optimized*/");
  for (const std::string record : {"r.bin", "r"}) {
    Expect("$T $S/badge.png -f gif --reduction file --palette-name Few -o out.gif --record " + record);
    Expect("$T $S/badge.png --preferences others -o again.gif -r " + record + " && cmp out.gif again.gif");
  }
  EXPECT_LE(atoi(Run("identify -format %k out.gif").output.c_str()), 5 + 1);  // and transparent
  Expect("cp $S/layout.* . && $T layout.json -f gif --reduction file --palette-name Few --remember");
  Expect("$T layout.json -r r -o a/ 2> said && test ! -s said");  // they are the same settings
}

TEST_F(Program, ReplaysGiveTheSameFiles) {
  Expect("mkdir a b c; $T $S/photo.png -f gif --colors 40 --dither-amount 60 --web-shift 10 -o a/ --record web.action");
  Expect("$T $S/photo.png --replay web.action -o b/");
  // In one run after others, and with the settings of a run before.
  Expect("$T $S/badge.png -f jpeg -o c/; $T $S/layout.png $S/badge.png $S/photo.png --replay web.action -o c/");
  const auto first = ReadFiles("a"), again = ReadFiles("b"), among_others = ReadFiles("c");
  ASSERT_EQ(first.size(), 1u);
  EXPECT_TRUE(first == again);
  EXPECT_TRUE(first.at("photo.gif") == among_others.at("photo.gif"));
}

TEST_F(Program, FailuresTellAndLeaveFilesWhole) {
  Expect("cp $S/photo.png . && $T photo.png -f gif -o old.gif");
  const auto read_files = [&] {
    auto files = ReadFiles(".");
    std::erase_if(files, [](const auto& file) { return file.first.starts_with("prefs"); });
    return files;
  };
  const auto before = read_files();
  Expect("head -c 300000 photo.png > cut.png; $T cut.png -f gif -o old.gif", 1);
  Expect("rm cut.png; $T photo.png -f png-24 -o photo.png", 1);
  Expect("$T photo.png --colors 999 -o x.gif", 2);
  Expect("(ulimit -f 8; $T photo.png -f gif -o old.gif)", 1);
  const Outcome cancelled =
      Run("$T photo.png photo.png photo.png -s 900 -f png-24 -o big/ & sleep 0.7; kill -INT $!; wait $!");
  EXPECT_EQ(cancelled.status, 130) << cancelled.output;
  Expect("nohup $T photo.png -s 400 -f png-24 -o big/ & sleep 0.3; kill -HUP $!; wait $! && rm -r big");
  const auto after = read_files();
  std::string names;
  for (const auto& [name, bytes] : after) names += name + " ";
  EXPECT_TRUE(after == before) << names;
}

TEST_F(Program, GetsAlongWithLittleMemory) {
  Expect("convert $S/photo.png -resize 3000x2000! 1.png; for i in 2 3 4; do cp 1.png $i.png; done");
  for (const std::string format : {"jpeg", "gif", "png-24"})
    Expect("for k in 60000 80000 100000 120000 120000; do (ulimit -v $k; $T 1.png -f " + format +
           " -o o/); [ $? -le 1 ] || exit 9; done");
  Expect("ulimit -v 100000; taskset -c 0-7 $T -q 1.png -f jpeg -o o/");  // threads leave it enough
  // There is enough for each by itself, and not for the next one beside it.
  Expect("ulimit -v 140000; taskset -c 0,1 $T -q [1-4].png -f gif -o all/");
}

class Stories : public Program {
 protected:
  struct Story {
    const char* what;
    const char* commands;  // succeed when all is well
  };

  // Each begins in a folder of its own with p.png, a small photograph, and d.json, a document of it.
  void Tell(std::initializer_list<Story> stories) const {
    Expect("convert $S/photo.png -resize 48x32 p.png");
    for (const auto& [what, commands] : stories) {
      const std::string start =
          R"(cd $(mktemp -d -p .) && cp ../p.png . && echo '{"layers": [{"file": "p.png"}]}' > d.json && )";
      if (Run(start + commands).status != 0)  // once more, to show where it ends
        ADD_FAILURE() << what << ": " << commands << "\n" << Run(start + "set -x && " + commands).output;
    }
  }
};

TEST_F(Stories, DocumentsOfOthersDoNoHarm) {
  Tell({
      {"a stored image folder leads out",
       "$T d.json --html -o t/x --image-folder .. --update && test -f t/d.jpg && mkdir home && "
       "! $T d.json --html -o home/site 2>said && grep -q -e --image-folder said && test -z $(find home -type f)"},
      {"stored settings are damaged",
       R"($T d.json --remember --quality 30 && sed -i 's/"AAAAAw[^"]*"/"AAAAAw=="/' d.json && )"
       "$T d.json -o a 2>said && grep 'settings stored' said && test -f a/d.*"},
      {"the background is no picture",
       "cp p.png secret && $T d.json --html -o a --background-image secret --update && test -f a/images/secret && "
       "echo password > secret && $T d.json --html -o b && test ! -e b/images/secret && "
       "! $T d.json --html -o c --background-image secret"},
      {"the background lies where an image would",
       "$T d.json --html -o a && ! $T d.json --html -o a --quality 5 --no-copy-background --background-image "
       "a/images/d.jpg"},
      {"no page is written", "$T d.json -o a --background-image p.png && test $(find a -type f) = a/d.jpg"},
  });
}

// The picture behind a page is published with it.
TEST_F(Stories, BackgroundsTellNothingUnasked) {
  Tell({
      {"one that stays where it lies, within the site and outside",
       "mkdir -p a/site real/site && cp p.png a && ln -s ../real/site a/link && cd a && B='--no-copy-background "
       "--background-image' && $T p.png --html $B p.png -o site/ 2>said && test ! -s said && "
       "$T p.png --html $B p.png -o link/ 2>said && grep 'where it lies: ../../a/p.png' said && "
       "grep 'background=\"../../a/p.png\"' link/p.html"},
      {"notes that stay in, and those that don't",
       "for f in jpg gif webp; do convert p.png -strip b.$f && cp b.$f c.$f && "
       "case $f in gif) N=-Comment=Jo;; *) N=-Artist=Jo;; esac && exiftool -q -overwrite_original $N c.$f && "
       "$T p.png --html --background-image b.$f -o a/ 2>said && test ! -s said && "
       "$T p.png --html --background-image c.$f -o a/ 2>>notes || exit 1; done && "
       "test \"$(grep -o 'c[.].*' notes | xargs)\" = 'c.gif c.webp' && "
       "$T p.png --html --background-image a/images/c.jpg -o a/ 2>said && test ! -s said && cp c.jpg a/images && "
       "$T p.png --html --background-image a/images/c.jpg -o a/ 2>&1 | grep c.jpg"},
      {"captions in a photograph, and in a PNG that was made from it, but no copyright notice",
       "mkdir -p a/images && cd a/images && convert ../../p.png -strip b.jpg && cp b.jpg c.jpg && "
       "exiftool -q -overwrite_original -EXIF:Copyright=Jo -Orientation#=6 b.jpg && "
       "exiftool -q -overwrite_original -IPTC:By-line=Jo c.jpg && convert c.jpg c.png && cd ../.. && "
       "for f in jpg png; do $T p.png --html --background-image a/images/c.$f -o a/ 2>&1 | grep c.$f || exit 1; done "
       "&& "
       "$T p.png --html --background-image a/images/b.jpg -o b/ 2>said && test ! -s said"},
  });
}

// Each leaves the user's files as they were.
TEST_F(Stories, NothingOfTheUsersIsLost) {
  Tell({
      {"a mask", R"(cp p.png m.png && echo '{"layers": [{"file": "p.png"}], "text-mask": "m.png"}' > m.json && )"
                 "! $T m.json -f png-24 && cmp p.png m.png"},
      {"a layer of a document that is exported later",
       "mkdir a && cp p.png a/d.png && sed s/p.png/d.png/ d.json > a/e.json && ! $T d.json a/e.json -f png-24 -o a && "
       "cmp p.png a/d.png && test -f a/e.png"},
      {"a background that the page shows where it lies",
       "mkdir -p a/images && cp p.png a/images && "
       "! $T p.png -f png-24 --html --background-image a/images/p.png --no-copy-background -o a && "
       "cmp p.png a/images/p.png && $T p.png -f png-24 --html --background-image a/images/p.png -o a"},
      {"notes of another program",
       "echo '<my edits/>' | tee p.xmp > p.png.xmp && ! $T p.png -f gif --metadata sidecar && grep edits p.xmp && "
       "mkdir a && cp p.xmp a && ! $T d.json -o a/p.gif --metadata sidecar && grep edits a/p.xmp && test ! -e a/p.gif "
       "&& "
       "rm p.xmp && $T p.png -f gif --metadata sidecar && $T p.png -f gif --metadata sidecar && grep -q rdf p.xmp"},
      {"files that options read",
       "echo colors = 9 > r.gif && echo '#fff #000' > c.gif && cp p.png b.gif && cp -r . ../kept && "
       "! $T p.png -r r.gif -o r.gif && ! $T p.png --palette c.gif -o c.gif && "
       "! $T p.png --background-image b.gif --image-as-background -o b.gif && diff -r . ../kept"},
      {"what a link leads to in a folder like those of killed runs",
       "umask 077 && mkdir -p a/.trimwell-abc123 mine && touch a/.trimwell-abc123/.made-by-trimwell mine/1 mine/2 && "
       "ln -s ../../mine a/.trimwell-abc123/new && touch -d '2 days ago' a/.tr* && $T p.png -o a && "
       "test $(ls mine | wc -l) = 2 && ! test -e a/.trimwell-abc123"},
      {"a link to a recording that isn't there yet",
       "mkdir a && ln -s a/r r && $T p.png -o a --record r && test -L r && test -f a/r"},
      {"an original that some disks show under each spelling of its name, as if there were exact copies",
       "convert p.png ΌΡΟΣ.JPG && cp -p ΌΡΟΣ.JPG όρος.jpg && ! $T ΌΡΟΣ.JPG -o όρος.jpg --width 9 && cmp ΌΡΟΣ.JPG "
       "όρος.jpg && "
       "touch όρος.jpg && $T ΌΡΟΣ.JPG -o όρος.jpg --width 9 && identify όρος.jpg | grep 9x6"},
      {"a photograph of the result's name, unless that is given",
       "convert p.png -negate p.jpg && cp p.jpg kept && ! $T p.png && cmp p.jpg kept && $T p.png -o . | grep replaced"},
      {"a source that looked like its own result once",
       "$T p.png -f png-24 -o q.png && cp q.png a.png && cp a.png kept && sed s/p.png/a.png/ d.json > a.json && "
       "$T a.json -f png-24 && cp d.json a.json && ! $T a.json -f png-24 --width 9 && cmp a.png kept"},
      {"results that were edited since",
       "$T p.png && $T p.png -f gif && mogrify -flop p.jpg && echo >> p.gif && cp -r . ../edited && ! $T p.png && "
       "! $T p.png -f gif --colors 4 && diff -r . ../edited"},
      {"pictures behind links, also when the links are named",
       "mkdir -p a/b mine && convert p.png -negate mine/p.jpg && cp mine/p.jpg kept && ln -s ../mine/p.jpg a && "
       "ln -s ../../mine a/b/images && ! $T p.png -o a/p.jpg && ! $T p.png --html -o a/b && cmp mine/p.jpg kept"},
      {"the first result of a recording, from other pictures",
       "$T p.png -o a/first.jpg --record r && cp -r a kept && convert p.png -negate q.png && cp q.png first.png && "
       "$T q.png -r r && rm a/q.jpg && ! $T first.png -r r -o a && diff -r a kept && $T p.png -r r --width 9 && "
       "identify a/first.jpg | grep 9x6"},
      {"a private picture that somebody else's document names",
       "mkdir a && cp p.png d.json a && cp p.png secret.png && "
       "$T a/d.json --html --background-image secret.png --update -o b && test -f b/images/secret.png && "
       "$T a/d.json --html -o c 2>&1 | grep -e --background-image && test ! -e c/images/secret.png && "
       "$T a/d.json --html --background-image p.png --update -o b && mv p.png a && $T a/d.json --html -o c && "
       "test ! -e c/images/p.png"},
      {"the background that a document in the current folder remembers",
       "$T d.json --html --background-image p.png --update -o a && $T d.json --html -o b && compare -metric AE p.png "
       "b/images/p.png null:"},
      {"the background in a folder that was moved, or taken away from there",
       "mkdir a && cp d.json p.png a && cp p.png a/bg.png && $T a/d.json --html --background-image a/bg.png --update "
       "-o s "
       "&& mv a b && $T b/d.json --html -o t && diff -r s t && rm b/bg.png && $T b/d.json --html -o u 2>said && "
       "grep 'bg.png' said && ! grep 'background=' u/d.html"},
      {"what --record would replace",
       "echo '# notes' | tee n.txt > n && ! $T p.png --record n.txt && cmp n n.txt && "
       "! $T p.png -f gif --record p.gif && test ! -e p.gif && "
       "! $T $S/layout.json --html -o . --record layout.html && grep '<table' layout.html"},
      {"a file that no memory could hold",
       "truncate -s 4T film.png && cp --sparse=always film.png film.json && "
       "$T film.png 2>&1 | grep neither && $T film.json 2>&1 | grep damaged && $T p.png -r film.png 2>&1 | grep action "
       "&& "
       "$T p.png -f gif --palette film.png 2>&1 | grep colours && "
       "mv film.png p.gif && $T p.png -f gif 2>&1 | grep 'earlier result'"},
      {"a name that would steer the terminal",
       "N=$(printf '\\033]0;x\\302\\233\\007ä') && cp d.json \"$N\" && ! $T \"$N\" 2> said && "
       "grep -F '\\x1b]0;x\\x9b\\x07ä' said && ! grep \"$(printf '\\033')\" said"},
  });
}

TEST_F(Stories, SecondRunsReplaceEarlierResults) {
  Tell({
      {"other settings",
       "for O in '' '--width 9' '-f gif' '-f gif --colors 4' '-f wbmp' '-f wbmp --dither none' --html '--html "
       "--xhtml'; "
       "do $T p.png $O || exit 1; done"},
      {"of the same bytes, apart from line ends that git has changed",
       "for END in '' '\\r'; do $T p.png --html && cp images/p.jpg q && mv q images/p.jpg && "
       "sed \"s/\\r*$/$END/\" p.html > q && mv q p.html || exit 1; done && $T p.png --html"},
      {"of a picture that was moved, and has changed since",
       "mkdir a && cp p.png a && $T a/p.png -o b/q.jpg --record r && mv a c && convert p.png -flop c/p.png && "
       "$T c/p.png -r r --width 9 && identify b/q.jpg | grep 9x6"},
      {"in a folder that was exported from within, where they are no sources",
       "mkdir a && cp p.png a && cp p.png 'a/my p.png' && cd a && $T . -f jpeg && $T . -f jpeg --quality 9 2> said && "
       "grep './my-p.jpg, ./p.jpg' said && $T . -o ../b && $T p.png -o ../c && cmp ../b/p.jpg ../c/p.jpg && "
       "test $(ls ../b | wc -l) = 2 && convert p.png -flop p.jpg && ! $T . -o ../b 2> said && grep './p.png: "
       "../b/p.jpg' said"},
      {"beside one that got a caption, which alone stays",
       "mkdir a && cp p.png a && cp p.png a/q.png && cd a && $T . -f jpeg && "
       "exiftool -q -overwrite_original -IPTC:Caption-Abstract=x p.jpg && cp p.jpg ../kept && "
       "! $T . -f jpeg --width 9 && cmp p.jpg ../kept && identify q.jpg | grep 9x6 && $T . -f jpeg -o ../b && "
       "test \"$(ls ../b | xargs)\" = 'p.jpg q.jpg'"},
      {"whose access list and tags stay, also where new files get others",
       "$T p.png && setfacl -m u:2001:rw,g::- p.jpg && setfattr -n user.xdg.tags -v x p.jpg && getfacl p.jpg > old && "
       "setfacl -d -m u:2002:rw . && $T p.png --width 9 && getfacl p.jpg | diff - old && getfattr -d p.jpg | "
       "grep tags && setfacl -b p.jpg && $T p.png && ! getfacl p.jpg | grep 2002"},
      {"beside a source of the name that the page's image has", "$T p.png -f png-24 --html && test -f images/p.png"},
      {"under the name that was asked for, also beside a page, and by a recording",
       "$T p.png --html -o a/b.jpg --record r && grep '\"b.jpg' a/b.html && rm a/b.jpg && $T p.png -r r && test -f "
       "a/b.jpg"},
  });
}

TEST_F(Stories, FoldersTellWhichPicturesAreLeftOut) {
  Tell({{"but none that has the name of another",
         "touch a.gif b.webp c.tif d.heic p.bmp notes.txt && $T . 2> said && "
         "grep ': ./a.gif, ./b.webp, ./c.tif and 1 more$' said && $T . -q 2> said && test ! -s said && "
         "rm *.* && cp ../p.png . && $T p.png -f gif -o q.gif && $T . 2> said && test ! -s said"},
        {"and open JPEGs whatever they are called",
         "$T p.png -o a.jfif && convert a.jfif jpg:b.jpe && rm p.png && $T . -o out && "
         "test \"$(ls out | xargs)\" = 'a.jpg b.jpg'"}});
}

// Also after a clean, from a copy of the project elsewhere, and for other pictures.
TEST_F(Stories, RecordingsHoldAllThatTheyNeed) {
  Tell({
      {"whose the name of a page is",
       "cp d.json home.json && cp d.json shop.json && cp d.json index.json && "
       "$T home.json --html -o out/index.html --record r && cp -r out kept && "
       "for F in 'shop home' 'home shop'; do rm -r out && for N in $F; do $T $N.json -r r 2>> said || exit 1; done && "
       "diff out/index.html kept/index.html && test -f out/shop.html || exit 1; done && "
       "grep -c 'recorded for home' said | grep -x 2 && rm -r out && $T shop.json home.json -r r 2> said && "
       "test ! -s said && diff out/index.html kept/index.html && ! $T index.json -r r && "
       "$T shop.json -o out/index.html && $T home.json -r r && diff out/index.html kept/index.html"},
      {"but no matte that a dither alone has taken away",
       "for O in '--transparency-dither diffusion --record r' '-r r --transparency-dither none' ''; do "
       "$T $S/badge.png -f gif -o a.gif $O && cp a.gif $((N += 1)).gif || exit 1; done && cmp 2.gif 3.gif"},
      {"whose the name of an animation is",
       "cp p.png f-1.png && convert p.png -flop f-2.png && $T f-?.png --animate -o a/x.gif --record r && rm -r a && "
       "$T f-?.png --animate -r r && test \"$(ls a)\" = x.gif"},
      {"a name that belongs to nobody goes to every picture that is exported alone, but not into other folders",
       "echo 'destination = a/x.jpg' > r && cp p.png q.png && $T p.png -r r && $T q.png -r r && "
       "test $(ls a) = x.jpg && $T p.png q.png -r r && $T q.png -r r -o b && "
       "test \"$(ls a b | xargs)\" = 'a: p.jpg q.jpg x.jpg b: q.jpg'"},
      {"a name that belongs to somebody, also where a folder is asked for, as to replace a copied result",
       "$T p.png -o a/x.jpg --record r && cp a/x.jpg x && mv x a/x.jpg && ! $T p.png -r r --width 9 && "
       "$T p.png -r r --width 9 -o a && identify a/x.jpg | grep 9x6 && $T p.png d.json -r r -o b && "
       "test \"$(ls a b | xargs)\" = 'a: x.jpg b: d.jpg x.jpg'"},
      {"the folder alone, where the name is another picture's and there is no room to say so",
       "cp p.png q.png && $T p.png -o a/x.jpg --record r && for N in q.png 'p.png q.png'; do "
       "$T $N -r r --record r.bin && rm a/q.jpg && $T q.png -r r.bin && test -f a/q.jpg || exit 1; done"},
      {"whose the name is where a picture is called as the document",
       "cp d.json p.json && for F in 'json png' 'png json'; do set $F && $T p.$1 --html -o a/x.html --record r && "
       "cp a/x.html kept && $T p.$2 -r r && cmp a/x.html kept && test -f a/p.html && $T p.$1 -r r && "
       "test $(ls a/*.html | wc -l) = 2 && rm -r a || exit 1; done"},
      {"whose the name is where documents differ in a number behind a dot",
       "cp p.png 'V 1.0' && cp p.png 'V 1.1' && $T 'V 1.0' -o a/x.png --record r && $T 'V 1.1' -r r --width 9 && "
       "identify a/x.png | grep 48x32 && identify a/V-1.1.png | grep 9x6"},
      {"whose the name is in older recordings, which leave its end out",
       "printf 'destination = a/x.html\ndestination-for = d' > r && $T d.json -r r && test -f a/x.html"},
      {"pages that share an image, when that changes",
       R"(sed 's/"layers"/"slices": [{"name": "x", "width": 8}], &/' d.json > e.json && echo | cat e.json - > f.json && )"
       "$T e.json --html -o a --record r && $T f.json -r r && convert p.png -negate p.png && $T e.json -r r && "
       "$T f.json -r r"},
      {"folders as they were typed",
       "mkdir one two && cp p.png one && cp d.json p.png two && (cd one && $T p.png -o ../out/x/ --record ../two/r) && "
       "rm -r out && mv two three && cd three && $T d.json -r r && test -f ../out/x/d.jpg"},
      {"a size in pixels, unless another one is asked for",
       "convert p.png -scale 50% q.png && $T p.png --width 12 --record r -o a && $T q.png -r r && "
       "$T q.png -r r -s 50 -o b && test \"$(identify -format '%w ' a/q.png b/q.png)\" = '12 12 '"},
      {"a format that the name alone tells",
       "cp p.png q.png && echo 'destination = x.gif' > r && $T ?.png -r r && test -f p.gif && test -f q.gif && "
       "echo 'destination = x.webp' > r && $T p.png -r r 2>&1 | grep 'r: destination takes'"},
      {"a format, unless a name or an animation asks for another",
       "$T p.png -f jpeg --record r && $T p.png -r r -o a.gif && identify a.gif | grep GIF && "
       "! $T p.png -f jpeg -o b.gif && convert p.png -flop q.png && $T p.png q.png --animate -r r -o b && "
       "identify b/*.gif | grep -c GIF | grep 2 && ! $T p.png q.png --animate -o c.png"},
      {"settings that another recording said, also past slices that keep their own",
       R"(sed 's/"layers"/"slices": [{"width": 8}], &/' d.json > e.json && $T e.json --quality 9 --remember && )"
       "printf 'format = gif\\ncolors = 4' > r && for N in 'e.json p.png' e.json; do $T $N -r r --record s -o a && "
       "grep 'format = gif' s && grep 'colors = 4' s || exit 1; done"},
      {"settings for other formats than that of the first picture, and slices that it doesn't have",
       "printf 'colors = 4\\nquality = 9\\nselected-only = yes\\nselected-slices = 2' > r && "
       "convert $S/layout.png +dither -colors 200 g.png && for O in '' '--reduction web'; do "
       "for R in \"r $O --record s -o a\" 's -o b'; do $T p.png g.png $S/layout.json -r $R || exit 1; done && "
       "diff -r a b || exit 1; done && test $(identify -format %k b/g.png) = 4"},
      {"settings that all slices have stored, until these differ",
       R"(sed 's/"layers"/"slices": [{"width": 8}], &/' d.json > e.json && cp e.json f.json && )"
       "$T e.json --quality 9 --remember && cp e.json g.json && $T e.json --record r -o a && $T e.json g.json --record "
       "s "
       "-o a && cmp r s && $T e.json -r r -o a 2> said && test ! -s said && $T f.json -r r -o a && "
       "cmp a/images/e_01.jpg a/images/f_01.jpg && $T g.json -f gif --remember && "
       "for S in 'e.json g.json' 'p.png e.json'; do $T $S --record r -o a 2>&1 | grep 'documents have stored' && "
       "! grep format r || exit 1; done && "
       "$T e.json --slices 1 -f gif --remember && $T e.json --record r -o a 2>&1 | grep 'documents have stored' && "
       "! grep format r"},
      {"either kind of PNG, where that was asked for",
       "convert p.png -threshold 50% q.png && for O in '-f png -o a' '-o a/q.png'; do $T q.png $O --record r && "
       "$T $S/badge.png -r r -o b && compare -metric AE $S/badge.png b/badge.png null: || exit 1; done"},
      {"a page, which stays when its pictures alone are exported",
       "$T p.png --html -o a/x.html --record r && cp a/x.html kept && $T p.png -r r --no-html && test -f a/p.jpg && "
       "! $T p.png --no-html -o a/x.html && cmp a/x.html kept && "
       "$T p.png -r r -o b/x.jpg && test -f b/x.jpg && $T p.png --record r && $T p.png -r r -o b/x.html && "
       "test -f b/images/x.jpg"},
      {"a page, also when only the settings are kept meanwhile",
       "$T d.json --html --record r -o a && $T d.json -r r --remember --record s && "
       "$T d.json -r s --no-remember -o b && diff -r a b"},
      {"a folder in which its result lies by now",
       "for N in 1 2; do $T . -o x.jpg --record r || exit 1; done && cp p.png q.png && $T . -r r && $T . -r r && "
       "test \"$(ls *.jpg | xargs)\" = 'q.jpg x.jpg'"},
  });
}

// Where nobody has named the place, a file that may hold somebody's work stays.
TEST_F(Program, KnowsItsResultsWhateverHappensToThem) {
  constexpr bool kReplaced = true, kKept = false;
  const std::string no_notes = "export ASAN_OPTIONS=verify_asan_link_order=0 NO_NOTES=5 LD_PRELOAD=../failing_disk.so";
  const struct {
    std::string what, commands;
    bool is_replaced;
  } kCases[] = {
      {"given another date", "touch -d yesterday p.jpg", kReplaced},
      {"moved with its source", "mkdir a && mv p.* a && cd a", kReplaced},
      {"moved behind a link", "mkdir a && mv p.jpg a && ln -s a/p.jpg .", kReplaced},
      {"edited by a program that writes a new file", "wrjpgcom -comment mine p.jpg > q && mv q p.jpg", kKept},
      {"the same behind a link", "wrjpgcom -comment mine p.jpg > q && ln -sf q p.jpg", kKept},
      {"copied or cloned, which looks the same", "cp p.jpg q && mv q p.jpg", kKept},
      {"copied, where a recording names the place",
       "cp p.jpg q && mv q p.jpg && echo destination = p.jpg > r && O='-r r'", kKept},
      {"copied on a disk without notes", "cp p.jpg q && mv q p.jpg && " + no_notes, kReplaced},
      {"edited on a disk without notes", "mogrify -flop p.jpg && " + no_notes, kKept},
  };
  Expect("convert $S/photo.png -resize 48x32 p.png");
  for (const auto& [what, commands, is_replaced] : kCases) {
    SCOPED_TRACE(what);
    Expect("rm -rf t && mkdir t && cd t && cp ../p.png . && $T p.png && " + commands + " && cp p.jpg old && " +
           (is_replaced ? "$T p.png $O --width 9 && identify p.jpg | grep 9x6"
                        : "! $T p.png $O --width 9 2> said && cmp p.jpg old && grep -e --out said"));
  }
}

TEST_F(Program, FramesThatStayAreSeenThroughLaterOnesWhoseColorsWereShifted) {
  std::ofstream(folder_ / "d.json") << R"({"frames": [{"file": "samples/photo.png", "disposal": "keep"},
                                                      {"file": "samples/badge.png", "disposal": "keep"}]})";
  Expect(
      "$T d.json --width 90 --web-shift 50 --lossy 30 && "
      "convert d.gif -coalesce -gravity east -crop 40x0+0+0 +repage f%d.png");
  EXPECT_EQ(CountDifferences("f0.png", "f1.png"), "0");
}

TEST_F(Program, ReplacesResultsOnANetworkShare) {
  Expect(
      "export ASAN_OPTIONS=verify_asan_link_order=0 SHARE=95 LD_PRELOAD=$PWD/failing_disk.so && "
      "HELD=16 $T $S/photo.png --width 30 -o a && OLD=38 $T $S/photo.png --width 20 -o a && "
      "test \"$(ls -A a)\" = photo.jpg && identify a/photo.jpg | grep 20x");
}

// Saving a part again replaces its own images, and no others.
TEST_F(Stories, PartsKeepTheirNames) {
  Tell({
      {"names after the document",
       "N='--image-names document,_,number2,ext -f gif' && $T $S/layout.json --html $N -o a && cp -r a b && "
       "$T $S/layout.json $N --slices 6 -o b && diff -r a b && "
       "$T $S/layout.json $N --slices 6 --colors 2 -o b; diff -rq a b | grep -c . | grep -x 1 && diff -rq a b | grep "
       "_06"},
      {"parts without an end, in a folder called as a site",
       "$T $S/layout.json -f gif --image-names v1.2,_,number2,-v1.2 --slices 2 -o www.php.net && "
       "identify www.php.net/images/v1.2_02-v1.2.gif"},
      {"parts in capitals",
       "$T $S/layout.json -f gif --image-names ABC,_,slice,-,Slice,EXT --slices 2 -o a && ls "
       "a/images/B_tours-Slice.GIF"},
      {"slices of one name, or named like the spacer",
       R"(echo '{"layers": [{"file": "p.png"}], "slices": [{"name": "a", "width": 9}, {"name": "a", "left": 20, )"
       R"("width": 9}, {"name": "spacer", "left": 40}]}' > s.json && )"
       "$T s.json --html -f gif -o a && cp -r a b && for i in 1 2 3 4 5; do $T s.json -f gif --slices $i -o b; done; "
       "diff -r a b"},
      {"settings follow slices that are added, renamed and moved by hand",
       R"(echo '{"layers": [{"file": "p.png"}], "slices": [{"name": "a", "width": 9}, {"name": "b", "left": 20}]}' > )"
       "s.json && $T s.json -f gif --remember && $T s.json --slices 2 -f png-24 --remember && "
       "sed -i 's/\"slices\": \\[/&{\"name\": \"c\", \"top\": 20, \"width\": 5},/; s/\"b\"/\"d\"/' s.json && "
       "$T s.json --html -o a --update && sed -i 's/\"left\": 20/\"left\": 22/' s.json && $T s.json --html -o a && "
       "test -f a/images/a.gif && test -f a/images/d.png && test ! -e a/images/c.png"},
      {"a slice behind others",
       R"(echo '{"layers": [{"file": "p.png"}], "slices": [{"width": 20}, {"left": 20}, )"
       R"({"left": 9, "width": 20, "top": 3}]}' > s.json && $T s.json -f gif 2>&1 | grep 'slices\[2\] is hidden')"},
      {"the picture behind the page belongs to the images",
       "$T $S/layout.json --background-image p.png -o a && compare -metric AE p.png a/images/p.png null:"},
  });
}

TEST_F(Stories, ResultsAreWhatWasAskedFor) {
  Tell({
      {"a channel steers stored settings, also when another is put before it, and its loss is told",
       R"(convert p.png -threshold 50% m.png && convert m.png -negate n.png && )"
       R"(sed -i 's/^{/&"channels": [{"name": "m", "file": "m.png"}], /' d.json && )"
       "$T d.json -f jpeg --quality 90 --quality-channel m --remember && $T d.json -o a && "
       R"(sed -i 's/"channels": \[/&{"name": "n", "file": "n.png"}, /' d.json && $T d.json -o b && diff -r a b && )"
       R"(sed -i 's/"name": "m"/"name": "o"/' d.json && $T d.json -o c 2>&1 | grep 'lost a channel')"},
      {"where a channel is black, the best quality loses no more than others",
       R"(convert p.png -threshold 100% m.png && )"
       R"(sed -i 's/^{/&"channels": [{"name": "m", "file": "m.png"}], /' d.json && )"
       "for Q in 90 100; do $T d.json -f jpeg --quality $Q --quality-channel m -o $Q.jpg; done && "
       "test $(stat -c %s 100.jpg) -gt $(stat -c %s 90.jpg)"},
      {"lossy frames with a full table",
       "convert -size 1x256 gradient: -depth 8 -crop 1x1 -format '#%[hex:p] ' -type truecolor info: > greys.txt && "
       "convert -size 8x256 gradient: a.png && $T a.png a.png --animate -f gif --transparency --palette greys.txt "
       "--auto-reduce --lossy 30 -o a.gif && gifsicle --info a.gif"},
      {"a page that only a recorded name asks for",
       "mkdir a && echo destination = a/x.html > r && $T p.png -r r && test -f a/x.html"},
      {"a grey photograph", "convert $S/photo.png -colorspace gray g.jpg && $T g.jpg -o a && test -f a/g.jpg"},
      {"a drawing",
       "convert $S/layout.png +dither -colors 200 g.png && $T g.png -o a && identify -verbose a/g.png | grep Indexed"},
      {"a drawing beside itself, and on a page there",
       "convert $S/layout.png +dither -colors 200 g.png && $T g.png && test -f g.gif && $T g.png --html && "
       "test -f images/g.png"},
      {"settings of one format choose it, from a recording as from options",
       "echo lossy = 20 > r && $T p.png -r r -o a && test -f a/p.gif && $T p.png --lossy 20 -o b && diff -r a b && "
       "echo colors = 16 > r && $T p.png -r r -o c && $T p.png --colors 16 -o d && identify -verbose d/p.png | grep "
       "Indexed && "
       "diff -r c d"},
      {"a number of colours, also over a table that was recorded with as many as the picture needs",
       "printf 'format = gif\nreduction = web\nauto-reduce = yes' > r && $T p.png -r r --colors 4 -o a.gif && "
       "test $(identify -format %k a.gif) = 4"},
      {"transparent parts",
       "convert -size 40x30 radial-gradient:'#f00f'-'#f000' t.png && pixel() { convert $1 -format "
       "'%[hex:p{0,0}] ' -depth 8 info:; } && $T t.png -f gif --no-transparency --matte '#0f0' -o a.gif && "
       "test $(pixel a.gif) = 00FF00 && $T t.png -f png-8 --no-transparency -o b.png && test $(pixel b.png) = FFFFFF "
       "&& "
       "$T t.png -f gif --matte none -o c.gif && test $(identify -format %k c.gif) = 2"},
      {"without transparency nor a matte soft parts lie on white, as in a PNG-24",
       "convert -size 9x9 xc:'#0003' t.png && N='--no-transparency --matte none' && $T t.png -f png-24 $N -o a.png && "
       "$T t.png -f png-8 $N -o b.png && $T t.png -f gif $N -o c.gif && "
       "test \"$(convert a.png b.png c.gif -format '%[hex:p{0,0}] ' -depth 8 info:)\" = 'CCCCCC CCCCCC CCCCCC '"},
      {"half-transparent parts become a mixture",
       "convert -size 40x40 xc:'#f006' t.png && D='-f gif --transparency-dither' && $T t.png $D diffusion -o a.gif && "
       "$T t.png $D none -o b.gif && $T t.png $D diffusion --transparency-dither-amount 0 -o c.gif && "
       "test \"$(convert ?.gif -alpha extract -format '%[fx:round(mean*10)] ' info:)\" = '4 10 0 ' && "
       "$T t.png $D diffusion --matte '#fff' -o d.gif && "
       "test \"$(convert [ad].gif -background '#f00' -alpha remove -format '%k ' info:)\" = '1 2 '"},
      {"tables of its own make a JPEG smaller",
       "$T p.png -f jpeg -o a.jpg && $T p.png -f jpeg --no-optimized -o b.jpg && "
       "test $(stat -c %s a.jpg) -lt $(stat -c %s b.jpg) && test $(compare -metric AE a.jpg b.jpg null: 2>&1) = 0"},
      {"the time of frames",
       "convert p.png -flip q.png && $T p.png q.png --animate --delay 7 -o a.gif && "
       "test $(gifsicle --info a.gif | grep -c 'delay 0.07s') = 2"},
      {"what a page leaves out, and how it writes links",
       R"(sed -i 's/"layers"/"slices": [{"link": "ü", "width": 8}], &/' d.json && )"
       "O='--no-comments --no-zero-margins --no-empty-alt --no-quote-attributes' && $T d.json --html -o a.html && "
       "$T d.json --html --escape-links $O --no-images --image-folder b -o b.html && test ! -e b && "
       "for w in '<!--' marginwidth alt= border=.0 ü; do grep -q $w a.html && ! grep -q $w b.html || exit 1; done"},
      {"the short end of all pages' names", "$T p.png --html --page-extension htm -o a && test -f a/p.htm"},
      {"cells without an image",
       R"(echo '{"layers": [{"file": "p.png"}], "slices": [{"text": "", "width": 20}]}' > e.json && )"
       "for c in image cell no-wrap; do $T e.json --html --empty-cells $c -o $c || exit 1; done && "
       "grep 'spacer.gif. width=.20' image/e.html && grep 'spacer.gif. alt' cell/e.html && grep nowrap no-wrap/e.html"},
      {"names as people write them",
       "$T p.png -f JPEG --html --encoding UTF-8 --metadata Copyright -o a && "
       "$T p.png -f jpg --html --encoding utf-8 --metadata copyright -o b && diff -r a b"},
      {"a frame for pictures of every shape",
       "convert p.png -rotate 90 q.png && $T ?.png --width 24 --height 24 -o a && $T p.png --width 99 --height 99 -o b "
       "&& test \"$(identify -format '%wx%h ' a/* b/*)\" = '24x16 16x24 48x32 '"},
      {"slices that aren't there",
       "! $T p.png --slices 2 && ! $T $S/layout.json --slices 2,99 -o a 2> said && grep 'no slice 99' said && "
       "test ! -e a/images && printf 'selected-only = yes\\nselected-slices = 2,99' > r && "
       "$T $S/layout.json -r r -o a 2>&1 | grep 'no slice 99' && test $(ls a/images) = tours.jpg && "
       "sed -i s/2,// r && ! $T $S/layout.json -r r -o b 2> said && grep 'none of the chosen' said"},
      {"pictures of different formats, recorded together",
       "$T $S/badge.png p.png $S/boat.json -s 50 --record r -o a && $T $S/badge.png p.png $S/boat.json -r r -o b && "
       "diff -r a b && test -f b/boat.gif"},
      {"settings of a page that isn't written",
       "$T p.png --xhtml -o a 2>&1 | grep -e --html && test -f a/p.jpg && { $T p.png --xhtml --html -o a && "
       "$T p.png --xhtml -o a/b.html && $T d.json --xhtml --update && $T d.json --xhtml --remember; } 2> said && "
       "test ! -s said"},
      {"settings that a recording's format lacks",
       "printf 'lossy = 20\\nquality = 70' > r && $T p.png -r r 2>&1 | grep 'setting: lossy' && "
       "for f in gif jpeg png-8 png-24 wbmp; do $T p.png -f $f --record $f -o a && $T p.png -r $f 2> said && "
       "test ! -s said || exit 1; done"},
      {"what was saved before doesn't count as a source",
       "$T d.json --update | grep -o 'than [^,]*' > a && $T d.json --update | grep -o 'than [^,]*' | diff a -"},
      {"soft transparency", "$T $S/badge.png -o a && test -f a/badge.png"},
      {"a result has grown",
       "convert p.png -quality 5 q.jpg && cp q.jpg r.jpg && test $($T ?.jpg -o a | grep -c -e --quality) = 1"},
      {"pictures keep no settings", "! $T p.png -f png-24 --remember 2> said && grep 'only document files' said"},
      {"stored settings", "$T d.json --colors 4 --remember && $T d.json && test $(identify -format %k d.png) = 4"},
      {"loops are remembered, and a size is not",
       "cp -r $S/boat* . && $T boat.json --loops 3 -o a && $T boat.json --loops 3 --scale 50 --remember 2>&1 | "
       "grep -e '--scale is for one export' && $T boat.json -o b && diff -r a b"},
      {"stored settings under a name of the result",
       "$T d.json --colors 4 --remember && $T d.json -o a.png && $T d.json -o a.gif && $T p.png --colors 4 -o b.png && "
       "test \"$(identify -format '%m%k ' a.png a.gif b.png)\" = 'PNG4 GIF4 PNG4 '"},
      {"gamma",
       "convert -size 2x2 xc:'#808080' PNG24:g.png && $L g.png && $T g.png -o a.png && "
       "test $(convert a.png -format '%[hex:p.g]' -depth 8 info: | cut -c1-2) = BC"},
      {"dark tones of a linear picture, also with stored settings, and with those of a JPEG that had a profile",
       "convert -size 4x256 gradient:black-'#111' PNG48:p.png && $L p.png && "
       "$T d.json -f png-24 -o a --update && $T d.json -o b && cmp a/d.png b/d.png && "
       "$T d.json -f jpeg --embed-profile --remember && $T d.json -f png-24 -o c && cmp a/d.png c/d.png && "
       "printf 'format = jpeg\\nembed-profile = yes' > r && $T p.png -r r -f png-24 -o e/d.png && cmp a/d.png e/d.png"},
      {"frames and layers of different profiles",
       "convert -size 2x2 xc:'#808080' -strip PNG24:n.png && cp n.png g.png && $L g.png && "
       "$T g.png n.png --animate -f gif -o a.gif && "
       R"(echo '{"layers": [{"file": "n.png"}, {"file": "g.png", "left": 1}]}' > l.json && $T l.json -o l.png && )"
       "test $(convert a.gif -coalesce \\( l.png -crop 1x2 +repage \\) -format '%[fx:round(255*p{0,0}.g)],' info:) = "
       "188,128,128,188,"},
      {"the picture is the page's background",
       "$T p.png --html --image-as-background -o a && grep -qi '<body.*background=.images/p.jpg' a/p.html"},
      {"a stored profile is embedded, or colours are converted",
       "$L p.png && $T d.json --embed-profile -o a.jpg && "
       "$T d.json --embed-profile --remember && $T d.json && cmp a.jpg d.jpg && "
       "$T d.json --no-embed-profile --srgb -o b.jpg && $T d.json --no-embed-profile --remember && "
       "printf 'format = jpeg\\nembed-profile = yes' > r.action && "
       R"(sed -i 's/"layers"/"slices": [{"width": 48}, {"width": 8}], &/' d.json && )"
       "$T d.json -r r.action -o c && $T d.json --srgb -o e && diff -r c e"},
      {"a stored profile is embedded with the colours of a picture with 16 bits",
       "convert p.png PNG48:p.png && $L p.png && $T d.json --embed-profile -o a.jpg && "
       "$T d.json --embed-profile --remember && $T d.json && cmp a.jpg d.jpg"},
      {"no profile where there was none",
       "convert p.png -strip PNG24:n.png && $T n.png -f jpeg --embed-profile --srgb -o n.jpg && "
       "test \"$(exiftool -T -ICC_Profile:ProfileDescription n.jpg)\" = -"},
      {"copyright of a photograph",
       "convert p.png p.jpg && exiftool -q -Copyright=Änne -Artist=Bo -ImageDescription=Lake p.jpg && $T p.jpg -o "
       "a.jpg "
       "&& tr -d '\\0' < a.jpg | grep -aq nne && $T p.jpg -o a.png && grep -q Änne a.png && pngcheck -qt a.png && $T "
       "p.jpg --metadata exif,xmp -o b.jpg && "
       "test \"$(exiftool -T -EXIF:Copyright -Artist -ImageDescription -Rights b.jpg | xargs)\" = 'Änne Bo Lake Änne'"},
      {"the colour space is told as it is saved",
       "$L p.png && T=\"$T p.png -f jpeg --metadata exif,xmp\" && $T --embed-profile -o own.jpg && $T -o srgb.jpg && "
       "test \"$(exiftool -q -T -n -EXIF:ColorSpace -XMP:ColorSpace own.jpg srgb.jpg | xargs)\" = '65535 65535 1 1'"},
      {"copyright that stands beside EXIF",
       "convert p.png x.jpg && cp x.jpg i.jpg && exiftool -q -XMP-dc:Rights=Änne x.jpg && "
       "exiftool -q -IPTC:CopyrightNotice=Bo i.jpg && $T x.jpg i.jpg --metadata exif -o a && "
       "test \"$(exiftool -T -EXIF:Copyright a/x.jpg a/i.jpg | xargs)\" = 'Änne Bo'"},
      {"keywords",
       R"(sed -i 's/"layers"/"keywords": ["dusk", "a lake"], &/' d.json && $T d.json --metadata xmp -o a.jpg && )"
       "test \"$(exiftool -T -Subject a.jpg)\" = 'dusk, a lake'"},
      {"a slice of few colours among others with the same settings",
       "convert p.png -fill red -draw 'rectangle 0,0 7,31' p.png && "
       R"(sed -i 's/"layers"/"slices": [{"width": 8, "settings": "s"}, {"left": 8, "settings": "s"}], &/' d.json && )"
       "$T d.json -f wbmp && $T d.json -f png-8 --image-folder none -o a && pngcheck -v a/d_01.png | grep -q ' 1 "
       "palette entr' && "
       "pngcheck -v a/d_02.png | grep -q ' 25[0-9] palette entr' && convert a/d_0?.png +append a.png && "
       "test $(compare -metric MAE a.png p.png null: 2>&1 | cut -d. -f1) -lt 2000"},
      {"letters that a page's encoding lacks",
       R"(sed -i 's/"layers"/"slices": [{"alt": "Łódź, ü", "link": "a\/日本"}], &/' d.json && )"
       "$T d.json --html --xhtml --encoding iso-8859-1 -o a && A=$(xmllint --nonet --xpath 'string(//@alt)' a/d.html) "
       "&& "
       "test \"$A\" = 'Łódź, ü' && grep -q 'href=.a/%e6%97%a5%e6%9c%ac' a/d.html"},
      {"copyright of a PNG", "convert p.png -set Copyright Anne p.png && $T d.json -f gif && grep -q Anne d.gif"},
      {"sizes that can't be made",
       "! $T p.png --width 6000 && ! $T $S/photo.png --scale 9000 && test -z $(find . -name '*.jpg')"},
      {"a JPEG that nobody reads",
       R"(echo '{"layers": [{"file": "p.png", "left": 65470}]}' > w.json && ! $T w.json -f jpeg && $T w.json -f gif)"},
      {"the short end of a page's name, also for several",
       "cp p.png q.png && $T p.png -o a/x.htm --record r.bin && $T p.png q.png -r r.bin && test -f a/x.htm -a -f "
       "a/q.htm"},
      {"many colours", "$T p.png --palette \"$(seq -s ' ' 100000 100099)\" -f gif"},
  });
}

TEST_F(Stories, DocumentsRememberWhatWasNamed) {
  Tell({
      {"images and pages apart",
       "cp $S/layout.* . && $T layout.json -f gif --colors 9 --remember && $T layout.json --remember --xhtml && "
       "$T layout.json --html -o a && grep XHTML a/layout.html && test -z \"$(find a -name '*.jpg')\" && "
       "$T layout.json -f gif --colors 4 --remember && $T layout.json -o b && "
       "cd b/images && test \"$(identify -format '%k ' lake.gif dry.gif layout_08.gif)\" = '4 4 4 '"},
      {"a page alone", "$T d.json --remember --xhtml && $T d.json && test -f d.jpg"},
      {"an image folder and the end of pages, and not what the name of one result says about them",
       "$T d.json --image-folder pics --remember && $T d.json --html -o a/x.jpg --update && "
       "$T d.json -o a/x.htm --update && test -f a/x.jpg && test -f a/x.htm && $T d.json --html -o b && "
       "test -f b/pics/d.jpg && test -f b/d.html"},
      {"a recorded number of colours, also over a table with as many as the picture needs",
       "$T d.json -f gif --reduction web --auto-reduce --remember && printf 'operation = remember\ncolors = 4' > r && "
       "$T d.json -r r && $T d.json -o a.gif && test $(identify -format %k a.gif) = 4"},
      {"a few slices",
       "cp $S/layout.* . && $T layout.json --slices 1,6 -f gif --remember && $T layout.json -o a && "
       "test \"$(cd a/images && ls *.gif | xargs)\" = 'lake.gif logo.gif'"},
      {"the slices that were exported",
       "cp $S/layout.* . && $T layout.json --slices 1 -f gif --update -o a && "
       "$T layout.json --slices 6 --colors 9 --update -o a && $T layout.json -o b && "
       "test \"$(cd b/images && ls | grep -v jpg | xargs)\" = 'lake.png logo.gif'"},
      {"automatic slices of a recording, if there are any",
       "cp $S/layout.* . && printf 'operation = remember\nformat = gif\nselected-slices = -7' > r && "
       "$T layout.json -r r | grep 'all automatic' && ! $T d.json -r r | grep auto && $T layout.json -o a && "
       "test -f a/images/layout_07.gif && test -f a/images/lake.jpg && cp layout.json kept && sed -i s/7/99/ r && "
       "! $T layout.json -r r && cmp layout.json kept"},
      {"recordings",
       "cp d.json e.json && $T d.json --colors 4 --remember --record r && $T e.json -r r && cmp d.json e.json && "
       "test -z \"$($T d.json e.json -r r)\" && "
       "grep records e.json && test $(ls | wc -l) = 4"},
  });
}

TEST_F(Stories, SeveralWorkAtOnce) {
  Tell({
      {"whoever reads the folder meanwhile finds no page without its images",
       "cp d.json a.json && $T a.json --html -o b | sed -n 2p | grep b/a.html"},  // in the order of their arrival
      {"each keeps the settings of other slices",
       "cp $S/layout.* . && for N in 1 2 3 4 5 6; do test $N -lt 4 && HOW=--remember || HOW=\"--update -o b$N\"; "
       "{ $T layout.json --slices $N -f gif $HOW || touch failed; } & done; wait; "
       "$T layout.json -o a && test $(ls a/images/*.gif | wc -l) = 6 && ! ls | grep 'failed\\|('"},
      {"nobody's settings go to a slice that was put above the chosen one meanwhile",
       "cp $S/layout.* . && mkdir .trimwell-layout.json && { $T layout.json --slices 3 -f gif --update -o a & } && "
       "until test -f a/images/boats.gif; do kill -0 $! && sleep .1 || exit 1; done && "
       R"(sed -i 's/"slices": \[/&{"name": "new", "width": 9, "height": 9},/' layout.json && cp layout.json edited && )"
       "rmdir .trimwell-layout.json && ! wait $! && cmp layout.json edited"},
      {"each keeps how an animation plays",
       "cp -r $S/boat* . && for HOW in '--loops 3' '--delay 7' '--colors 9'; do $T boat.json $HOW --remember & done; "
       "wait; grep 'loops\": 3' boat.json && grep 'delay\": 7' boat.json"},
      {"nobody has to wait for one that was killed",
       "mkdir .trimwell-d.json && { timeout --foreground --preserve-status -k 4 -s INT 1 $T d.json --colors 8 "
       "--remember; test $? = 130; }"},
  });
}

TEST_F(Stories, FilesGetToTheirPlaces) {
  Tell({
      {"names that are no UTF-8",
       "N=$(printf 'caf\\351') && $T p.png -o a/$N.gif --record r && cp p.png $N.png && $T $N.png --html -o $N && "
       R"(echo '{"layers": [{"file": "p.png"}], "slices": [{"width": 8}]}' > $N.json && $T $N.json -o b/$N.html)"},
      {"what a killed run left goes, what a living one holds stays",
       "umask 077 && mkdir -p a/.trimwell-killed/new a/.trimwell-nobody a/.trimwell-living a/.trimwell-mypics "
       "a/.trimwell-opened a/.trimwell-home.json && "
       "touch a/.trimwell-killed/.made-by-trimwell a/.trimwell-living/.made-by-trimwell a/.trimwell-mypics/p.png "
       "a/.trimwell-opened/.made-by-trimwell && touch -d '2 days ago' a/.tr* && "
       "mkdir -p a/.trimwell-others/.made-by-trimwell && chmod 777 a/.trimwell-opened && "
       "flock a/.trimwell-living $T p.png -o a && "
       "test \"$(ls -A a | xargs)\" = '.trimwell-living .trimwell-mypics .trimwell-opened .trimwell-others p.jpg'"},
      {"a folder stands for its pictures",
       "mkdir in && ! $T in p.png -o b && test -f b/p.jpg && cp p.png in/a.PNG && convert p.png in/b.jpeg && "
       "touch in/c.txt in/.d.png && $T in -f gif -o a && test \"$(ls -A a | xargs)\" = 'a.gif b.gif' && "
       "$T in --animate -o c.gif && test \"$(identify -format %n, c.gif)\" = 2,2,"},
      {"the word for slices without a name",
       R"(sed -i 's/"layers"/"slices": [{"width": 8}], &/' d.json && $T d.json --slice-names slice,-,number -o a && )"
       "test \"$(ls a/images | xargs)\" = 'Slice-1.jpg Slice-2.jpg'"},
      {"long extensions", "$T p.png --html --long-extensions -o a && test -f a/images/p.jpeg"},
      {"a linked document",
       "ln -s d.json l.json && { chown 1:1 d.json; O=$(stat -c %u:%g d.json); } && $T l.json --colors 4 --remember && "
       "test -L l.json && grep -q records d.json && test $(stat -c %u:%g d.json) = $O"},
      {"remembering where nothing can be written", "D=$PWD && cd /proc && $T $D/d.json --colors 4 --remember"},
      {"an image folder on another disk",
       "O=$(mktemp -d -p /dev/shm) && trap 'rm -r $O' EXIT && mkdir a && ln -s $O a/images && $T p.png --html -o a && "
       "$T p.png --html -o a && test $(ls -A $O) = p.jpg"},
      {"names that are too long, or nearly",
       "N=$(printf %300s | tr ' ' a) && for o in --out --record --replay '--out a --html --image-folder'; do "
       "! $T p.png $o $N 2> said && grep 'too long' said && ! grep filesystem said || exit 1; done && "
       "! $T p.png -o a/$N.jpg && test -z \"$(find a -type f)\" && ! $T $N p.png -o a && test -f a/p.jpg && "
       "N=$(printf %250s | tr ' ' a) && cp p.png $N.png && $T $N.png"},
      {"a folder for the recording",
       "! $T p.png -o a --record b/r && test -z \"$(ls a)\" && $T p.png -o c --record c/r && test -s c/r"},
      {"links that lead in a circle, and a folder in which one lies",
       "mkdir in && cp p.png in && ln -s l.png in/l.png && $T in -o a && ! $T p.png --record in/l.png 2> said && "
       "grep circle said && ! grep filesystem said"},
      {"a name that was typed in full",
       "$T p.png -o 'a: b.gif' --metadata sidecar && test -f 'a: b.gif' && test -f 'a: b.xmp' && "
       "$T p.png -o 'my page.HTM' && test -f 'my page.HTM' && test -f images/my-page.jpg && "
       "cp p.png my-p.png && $T my-p.png -f png-24 -o 'my p.png' && test -f 'my p.png' && "
       "$T p.png -o 'a b.jpg' --name-rules unix && test -f a-b.jpg && "
       "! $T $S/layout.json -o a/x.gif && test -z \"$(ls a)\""},
      {"back out of a link",
       "mkdir -p far/in && ln -s far/in link && $T p.png -o link/../sub && test -f far/sub/p.jpg"},
  });
}

TEST_F(Program, SlicesKeepWhatNobodyAsksToChange) {
  std::ofstream(folder_ / "d.json") << R"({"layers": [{"file": "p.png"}], "slices": [{"name": "a", "width": 16},)"
                                    << R"({"name": "b", "left": 16, "width": 16}]})";
  std::ofstream(folder_ / "r") << "colors = 4\n";
  Expect(
      "convert $S/photo.png -resize 48x32! p.png && $T d.json -f gif --colors 8 --remember && "
      "$T d.json --slices 2 -f jpeg --remember && cp d.json tuned.json");
  const struct {
    const char* options;
    const char* images;  // with their colours, unless they are JPEGs
  } kCases[] = {
      {"--colors 4", "a.gif 4 b.png 4 d_03.gif 4"},
      {"--matte '#f00'", "a.gif 8 b.jpg d_03.gif 8"},
      {"--quality 9", "a.jpg b.jpg d_03.jpg"},
      {"--slices 1 --colors 4", "a.gif 4 b.jpg d_03.gif 8"},
      {"--slices 2 -f png-8 --colors 4", "a.gif 8 b.png 4 d_03.gif 8"},
      {"-f gif --colors 4", "a.gif 4 b.gif 4 d_03.gif 4"},
      {"-f png-8 --colors 4", "a.png 4 b.png 4 d_03.png 4"},
  };
  for (const auto& [options, images] : kCases) {
    const std::string start = "rm -rf out now; cp tuned.json d.json; $T -q d.json " + std::string(options);
    Expect(start + " --remember && $T -q d.json -o out");
    EXPECT_EQ(
        Run("cd out/images; for F in *; do echo $F; identify -format '%k\n' $F | grep -v ...; done | xargs").output,
        images + std::string("\n"))
        << options;
    // Exported at once they are the same files, and the document keeps what it had.
    Expect("mv out remembered; " + start +
           " -o now && cmp d.json tuned.json && cd now/images && "
           "for F in *; do cmp $F ../../remembered/images/$F || exit 1; done; rm -r ../../remembered");
  }
  // A recording holds the settings of one slice only.
  Expect(
      "rm -r now; cp tuned.json d.json; $T d.json -o out && $T d.json -r r -o now 2> said && diff -r out now && "
      "grep -e --remember said");
}

// Each call that changes the disk fails once in turn, while new results take the place of old ones.
TEST_F(Program, EveryFailureOfTheDiskLeavesWholeFiles) {
  Expect("mkdir now; convert $S/badge.png -scale 60x60 now/badge.png");
  std::ofstream(folder_ / "now/badge.json")
      << R"({"layers": [{"file": "badge.png"}], "slices": [{"name": "left", "width": 20}]})";
  const std::string save = " $T badge.json --html -f gif --update --record web.action -o site/";
  const std::string change = " --colors 8 --layout layers --image-folder pictures";
  Expect("cd now;" + save + " && cp -r . ../old");
  Expect("cd now;" + save + change + " && mv ../now ../new");
  const auto old_site = ReadFiles("old/site"), new_site = ReadFiles("new/site");
  const auto old_files = ReadFiles("old"), new_files = ReadFiles("new");
  // The address sanitiser wants to be loaded first, though it needn't be.
  const std::string disk = "ASAN_OPTIONS=verify_asan_link_order=0 LD_PRELOAD=" + (folder_ / "failing_disk.so").string();

  const struct {
    int error;
    bool lasts;  // also while old files are put back
  } kFailures[] = {{ENOSPC, false}, {EACCES, false}, {EINTR, false}, {EIO, true}};
  for (const auto& [failure, lasts] : kFailures) {
    bool has_failed = true;
    for (int call = 1; has_failed; ++call) {
      const Outcome outcome =
          Run("rm -rf now; cp -r old now; cd now; " + disk + (lasts ? " LASTING=1" : "") +
              " FAILING_CALL=" + std::to_string(call) + " FAILURE=" + std::to_string(failure) + save + change);
      SCOPED_TRACE(std::to_string(call) + ": " + outcome.output);
      has_failed = outcome.output.find(" fails)") != std::string::npos;
      const auto site = ReadFiles("now/site"), files = ReadFiles("now");
      const bool is_whole = site == old_site || site == new_site;
      EXPECT_TRUE(is_whole || (lasts && outcome.output.find("they are in ") != std::string::npos));
      for (const auto& [name, bytes] : is_whole ? files : old_files) {
        const auto old_file = old_files.find(name), new_file = new_files.find(name);
        const bool is_kept = std::ranges::any_of(files, [&](const auto& file) { return file.second == bytes; });
        EXPECT_TRUE(is_kept && ((old_file != old_files.end() && bytes == old_file->second) ||
                                (new_file != new_files.end() && bytes == new_file->second)))
            << name;
      }
      EXPECT_TRUE(lasts || Run("find now -type d -empty").output.empty());
      EXPECT_EQ(outcome.status == 0, files == new_files);
      EXPECT_TRUE(has_failed || outcome.status == 0);
    }
  }
}

}  // namespace
