#include "html/hot_spots/rollover_library.h"

#include "foundation/text/text_editing.h"
#include "html/text/escaping.h"

namespace Vireo {

namespace {

// In these texts ARRAY is the list of pairs, and READY what must hold before images are swapped.

constexpr char16_t kSniffing[] =
    uR"(
userAgent = window.navigator.userAgent;
browserVers = parseInt(userAgent.charAt(userAgent.indexOf("/")+1),10);)";

constexpr char16_t kNewImage[] =
    uR"(
function newImage(arg) {
  if (document.images) {
    rslt = new Image();
    rslt.src = arg;
    return rslt;
  }
})";

constexpr char16_t kFindElement[] =
    uR"(
function findElement(n,ly) {
  if (browserVers < 4))"
    u"\t\t"
    uR"(return document[n];
  var curDoc = ly ? ly.document : document;
  var elem = curDoc[n];
  if (!elem) {
    for (var i=0;i<curDoc.layers.length;i++) {
      elem = findElement(n,curDoc.layers[i]);
      if (elem) return elem;
    }
  }
  return elem;
})";

constexpr char16_t kSwapMembers[] =
    uR"(
  if (document.images READY) {
    for (var i=0; i<ARRAY.length; i+=2) {
      document[ARRAY[i]].src = ARRAY[i+1];
    }
  })";

constexpr char16_t kSwapFoundImages[] =
    uR"(
  if (document.images READY) {
    var img;
    for (var i=0; i<ARRAY.length; i+=2) {
      img = null;
      if (document.layers) {
        img = findElement(ARRAY[i],0);
      } else {
        img = document.images[ARRAY[i]];
      }
      if (img) {
        img.src = ARRAY[i+1];
      }
    }
  })";

constexpr char16_t kToggleImages[] =
    uR"(
function changeImages() {
  changeImagesArray(changeImages.arguments);
}
function toggleImages() {
  for (var i=0; i<toggleImages.arguments.length; i+=2) {
    if (selected == toggleImages.arguments[i])      changeImagesArray(toggleImages.arguments[i+1]);
  }
})";

std::u16string WriteRolloverFunctions(const RolloverLibrary& library) {
  std::u16string swap = library.finds_images ? kSwapFoundImages : kSwapMembers;
  ReplaceText(swap, u"READY", library.preload_statements.empty() ? u"" : u"&& (preloadFlag == true)");
  ReplaceText(swap, u"ARRAY", library.has_selected_states ? u"array" : u"changeImages.arguments");
  std::u16string text = kNewImage;
  if (library.finds_images) text = kSniffing + text + kFindElement;
  if (!library.has_selected_states) return text + u"function changeImages() {" + swap + u"}";
  text += u"function changeImagesArray(array) {" + swap + u"}" + kToggleImages;
  if (library.selected_name.empty()) return text + u"var selected = '';";
  return text + u"var selected ='" + EscapeScriptString(library.selected_name) + u"'; ";
}

std::u16string WritePreloadFunction(const std::u16string& statements) {
  if (statements.empty()) return {};
  return u"var preloadFlag = false;function preloadImages() {  if (document.images) {" + statements +
         u"preloadFlag = true;}}";
}

}  // namespace

std::u16string RolloverLibrary::WriteScript() const {
  return u"<!--" + WriteRolloverFunctions(*this) + WritePreloadFunction(preload_statements) + state_functions +
         u"// -->";
}

// The variable only keeps the image alive. Its "_" keeps it apart from reserved words and the browser's own names.
std::u16string WritePreloadStatements(const StateImageTable& images) {
  std::u16string statements;
  for (const StateImageRecord& image : CollectPreload(images))
    statements += image.js_name + u"_ = newImage(\"" + image.url + u"\");";
  return statements;
}

}  // namespace Vireo
