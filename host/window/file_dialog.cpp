#include "host/window/file_dialog.h"

#include <QComboBox>
#include <QDialogButtonBox>
#include <QFileDialog>
#include <QFileSystemModel>
#include <QGridLayout>
#include <QLabel>
#include <QLineEdit>
#include <QListView>
#include <QRegularExpression>
#include <QScreen>
#include <QSplitter>
#include <QStyledItemDelegate>
#include <QTreeView>
#include <optional>
#include <span>

#include "host/window/alerts.h"
#include "host/window/conversions.h"
#include "host/window/dialog.h"
#include "host/window/items/field_widgets.h"
#include "host/window/items/item.h"
#include "host/window/items/popup_rows.h"
#include "host/window/wayland.h"

namespace window {
namespace {

// Qt takes the patterns from the last brackets, and is told to show only what stands before them.
QString NameFilter(const KVXFileFilter& filter) {
  QStringList patterns = ToQt(filter.patterns).split(';');
  for (QString& pattern : patterns) {
    if (pattern == "*.*") pattern = "*";  // also names without a dot
  }
  const QString listed = patterns.join(' ');
  // Cameras write "IMG_1.JPG", and not every desktop's dialog ignores case. Qt would put the first pattern's ending
  // behind the last dot of a typed name, also in "St. Gallen": "/" has none, and no file has that name.
  return ToQt(filter.text) + " (/ " + listed + ' ' + listed.toUpper() + ")";
}

// What is typed next keeps the extension.
void SelectStem(QLineEdit& field, qsizetype start) {
  const QString name = field.text().mid(start);
  const qsizetype dot = name.lastIndexOf('.');
  field.setSelection(int(start), int(dot > 0 ? dot : name.size()));
}

// The names in the list, when a file is renamed there.
class FileNames : public QStyledItemDelegate {
 public:
  using QStyledItemDelegate::QStyledItemDelegate;

  QWidget* createEditor(QWidget* parent, const QStyleOptionViewItem& option, const QModelIndex& index) const override {
    QWidget* editor = QStyledItemDelegate::createEditor(parent, option, index);
    const QFileInfo file(index.data(QFileSystemModel::FilePathRole).toString());
    if (auto* name = qobject_cast<QLineEdit*>(editor); name && !file.isDir())
      QMetaObject::invokeMethod(
          name, [name] { SelectStem(*name, 0); }, Qt::QueuedConnection);  // Qt selects all
    return editor;
  }
};

class FileDialog : public QFileDialog {
 public:
  explicit FileDialog(const KVXFileRequest& request) : request_(request), filter_index_(request.filter_index) {
    setOption(DontUseNativeDialog, request.extra_count > 0);
    setOption(DontConfirmOverwrite);  // only once the plug-in has completed the name
    setOption(HideNameFilterDetails);
    setAcceptMode(request.save ? AcceptSave : AcceptOpen);
    if (request.save) setLabelText(LookIn, "Save in:");
    setFileMode(request.save ? AnyFile : request.several ? ExistingFiles : ExistingFile);
    if (const QString title = ToQt(request.title); !title.isEmpty()) setWindowTitle(title);
    setDirectory(ToQt(request.folder));
    SetFilters();
    name_field_ = findChild<QLineEdit*>("fileNameEdit");
    if (request.save) SetName(ToQt(request.name));
    if (name_field_) Arrange();
  }

  ~FileDialog() override {
    if (extras_) extras_->Destroy();
  }

  bool Run() {
    QString name = Name();
    Tell(kKVXFileReady, directory().path(), name);
    if (request_.save) SetName(name);
    below_ = TopWindow();
    StandOver(*this, below_);
    if (name_field_) Place();
    // The desktop's dialog has closed before we can refuse a name, so it is opened again.
    while (Execute(*this) == Accepted) {
      if (name_field_ || Confirm()) return true;
    }
    return false;
  }

  const QStringList& paths() const { return paths_; }
  int32_t filter_index() const { return filter_index_; }

 private:
  // Qt's own dialog opens where the last one for the same purpose was closed, from the centre of the window below to
  // its own. The desktop places its own. None of this counts the frames, which Qt doesn't know before a window is
  // shown.
  std::optional<QPoint>& LastPlace() const {
    static std::optional<QPoint> of_opening, of_saving;
    return request_.save ? of_saving : of_opening;
  }

  QPoint Origin() const { return below_ ? below_->geometry().center() : QPoint(); }

  void Place() {
    const QRect room = GetRoom(*(below_ ? below_.data() : this)->screen());
    resize(size().boundedTo(room.size()));
    if (!LastPlace()) return;
    QRect place = geometry();
    place.moveCenter(Origin() + *LastPlace());
    setGeometry(MoveOnto(room, place));
  }

  void SetFilters() {
    QStringList filters;
    for (const KVXFileFilter& filter : std::span(request_.filters, size_t(request_.filter_count)))
      filters << NameFilter(filter);
    if (filters.isEmpty()) return;
    filter_index_ = std::clamp(filter_index_, 0, request_.filter_count - 1);
    setNameFilters(filters);
    selectNameFilter(filters[filter_index_]);
    connect(this, &QFileDialog::filterSelected, this, [this](const QString& filter) { FollowFilter(filter); });
  }

  // Depending on the dialog, `filter` is the whole filter or only what it shows.
  void FollowFilter(const QString& filter) {
    for (int32_t i = 0; i < request_.filter_count; ++i) {
      if (filter != NameFilter(request_.filters[i]) && filter != ToQt(request_.filters[i].text)) continue;
      if (std::exchange(filter_index_, i) != i) TellOfChange(kKVXFileTypeChanged);
      return;
    }
  }

  // Arranges Qt's own dialog: the plug-in's items come below the file type, and the buttons last, in a row like ours.
  void Arrange() {
    auto* grid = qobject_cast<QGridLayout*>(layout());
    auto* buttons = findChild<QDialogButtonBox*>();
    auto* types = findChild<QComboBox*>("fileTypeCombo");
    if (!grid || !buttons || !types) return;
    types->setAccessibleName("Files of type");  // its label doesn't say so to screen readers
    new PopupRows(*types);
    grid->removeWidget(buttons);
    for (QWidget* field : std::initializer_list<QWidget*>{name_field_, types}) {
      int row = 0, column = 0, span = 0;
      grid->getItemPosition(grid->indexOf(field), &row, &column, &span, &span);
      grid->addWidget(field, row, column, 1, 2);
    }
    QWidget* last = AddExtras(*grid, types);
    buttons->setOrientation(Qt::Horizontal);
    buttons->setContentsMargins(0, 6, 0, 0);
    grid->addWidget(buttons, grid->rowCount(), 0, 1, 3);
    for (QAbstractButton* button : buttons->buttons()) setTabOrder(std::exchange(last, button), button);
    grid->setContentsMargins(16, 14, 16, 16);
    grid->setSpacing(8);
    grid->setColumnStretch(1, 1);
    setSizeGripEnabled(false);
    if (request_.save) TakeAllTyping();
    if (auto* splitter = findChild<QSplitter*>()) splitter->setSizes({150, 560});
    if (auto* places = findChild<QListView*>("sidebar")) {
      places->setIconSize({16, 16});
      places->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);  // long names are elided
    }
    for (const char* name : {"listView", "treeView"}) {
      auto* files = findChild<QAbstractItemView*>(name);
      files->setDragDropMode(QAbstractItemView::DragOnly);  // a tap that slips onto a folder would move the file there
      files->setItemDelegate(new FileNames(files));
    }
    if (auto* files = findChild<QTreeView*>()) {
      constexpr int kColumnWidths[] = {230, 80, 90, 165};  // name, size, type, date
      for (int column = 0; const int width : kColumnWidths) files->setColumnWidth(column++, width);
    }
    resize(780, 540);
  }

  // In a dialog that saves, what is typed is the name, wherever a click or Tab has led: it searches no list.
  void TakeAllTyping() {
    name_field_->setCompleter(nullptr);  // its list opens over the buttons once a folder is read
    // A folder that is opened takes the place of one that was typed before the name.
    connect(findChild<QFileSystemModel*>(), &QFileSystemModel::rootPathChanged, name_field_,
            [this] { name_field_->setText(Name()); });
    for (QWidget* widget : findChildren<QWidget*>())
      if (!qobject_cast<QLineEdit*>(widget)) widget->installEventFilter(this);
    for (const QComboBox* box : findChildren<QComboBox*>()) {
      connect(box->view(), &QAbstractItemView::pressed, this, [this] { name_field_->setFocus(); });
      connect(box, &QComboBox::activated, this, [this] {
        if (focusWidget() == name_field_) SetName(Name());
      });
    }
  }

  bool eventFilter(QObject* watched, QEvent* event) override {
    if (watched != focusWidget()) return false;
    // Dead keys give accents only to who answers that he takes text.
    if (event->type() == QEvent::InputMethodQuery) return QCoreApplication::sendEvent(name_field_, event);
    if (!IsForName(*event)) return false;
    name_field_->setFocus();
    SetName(Name());
    return QCoreApplication::sendEvent(name_field_, event);
  }

  // Whether an event of another widget is meant for the name. A space isn't: it presses buttons and opens popups.
  // Return is, in a list that has nothing to open, and so is Backspace, with which Qt would leave the folder.
  bool IsForName(const QEvent& event) const {
    if (event.type() == QEvent::InputMethod)
      return !static_cast<const QInputMethodEvent&>(event).commitString().isEmpty();
    if (event.type() != QEvent::KeyPress) return false;
    const auto& key = static_cast<const QKeyEvent&>(event);
    if (key.key() == Qt::Key_Return || key.key() == Qt::Key_Enter) {
      const auto* list = qobject_cast<QAbstractItemView*>(focusWidget());
      return list && !list->currentIndex().isValid();
    }
    return Writes(key) || (key.key() == Qt::Key_Backspace && !(key.modifiers() & Qt::AltModifier));
  }

  // Answers the last field.
  QWidget* AddExtras(QGridLayout& grid, QWidget* last) {
    if (request_.extra_count <= 0) return last;
    auto* home = new QWidget(this);  // of the items' widgets, until the grid takes them
    home->hide();
    extras_ = new Dialog(home);
    extras_->user_data = this;
    extras_->procs.notify = [](KVXDialogHandle extras, const KVXNotifier* notifier) {
      const Item* item = Item::From(notifier->item);
      if (item == nullptr || notifier->kind != kKVXNotifyUserChanged) return;
      static_cast<FileDialog*>(Dialog::From(extras)->user_data)->TellOfChange(kKVXFileExtraChanged, item->id());
    };
    for (const KVXFileExtra& extra : std::span(request_.extras, size_t(request_.extra_count))) {
      Item* item = extra.type ? MakeItem(*extras_.get(), extra.id, extra.type, {0, 0, 400, 24}, 0) : nullptr;
      if (item == nullptr || item->widget() == nullptr) continue;
      const int row = grid.rowCount();
      item->SetFont(kKVXDialogFont);
      item->SetAccessibleName(ToQt(extra.label));
      item->Is(kKVXTextCheckBoxType) ? item->SetText(ToQt(extra.label))
                                     : grid.addWidget(new QLabel(ToQt(extra.label)), row, 0);
      grid.addWidget(item->widget(), row, 1, 1, 2);
      setTabOrder(std::exchange(last, item->widget()), item->widget());
    }
    return last;
  }

  // What was typed may begin with folders, which aren't part of the name.
  QString Name() const { return (name_field_ ? name_field_->text() : selectedFiles().value(0)).section('/', -1); }

  void SetName(const QString& name) {
    if (name_field_ == nullptr) return selectFile(name);
    const QString typed = name_field_->text();
    const qsizetype start = typed.lastIndexOf('/') + 1;
    name_field_->setText(typed.left(start) + name);
    SelectStem(*name_field_, start);
  }

  bool Tell(int32_t kind, const QString& folder, QString& name, int32_t extra_id = 0) {
    if (request_.callback == nullptr) return true;
    const QByteArray folder_bytes = folder.toUtf8();
    KVXFileEvent event = {kind, extras_.get(), extra_id, filter_index_, folder_bytes.constData(), {}};
    qstrncpy(event.name, name.toUtf8().constData(), sizeof event.name);
    const bool answer = request_.callback(&event, request_.user_data);
    event.name[sizeof event.name - 1] = 0;
    name = ToQt(event.name);
    return answer;
  }

  void TellOfChange(int32_t kind, int32_t extra_id = 0) {
    QString name = Name();
    Tell(kind, directory().path(), name, extra_id);
    if (request_.save && name != Name()) SetName(name);
  }

  // A folder whose name is typed is opened, and the proposed name comes back for the file. Typing keeps the extension,
  // which is no name in "site/.png" and "...png". Blanks around a name aren't seen, and would stay as dashes.
  void accept() override {
    if (!request_.save || !name_field_) return QFileDialog::accept();
    static const QRegularExpression blanks("/\\K\\s+(?=[^/]*$)|\\s+(?=\\.[^./]+$)"), home("^~(?=/|$)"),
        extension_alone("(^|/)\\.{0,2}\\K\\.[^./]+$");
    const QString typed =
        name_field_->text().trimmed().remove(blanks).remove(extension_alone).replace(home, QDir::homePath());
    const QFileInfo target(directory(), typed);
    paths_ = QStringList{target.filePath()};            // Qt would take only what stands between quotation marks
    if (!target.isDir()) return QFileDialog::accept();  // or opens a folder that is chosen in the list
    setDirectory(target.filePath());
    SetName(ToQt(request_.name));
    TellOfChange(kKVXFileTypeChanged);
  }

  void done(int result) override {
    if (name_field_) LastPlace() = geometry().center() - Origin();
    if (result != Accepted || name_field_ == nullptr || Confirm()) QFileDialog::done(result);
  }

  bool Confirm() {
    FollowFilter(selectedNameFilter());  // not every desktop's dialog tells of a change
    if (!request_.save || !name_field_) paths_ = selectedFiles();
    if (paths_.isEmpty() || !request_.save) return !paths_.isEmpty();

    const QFileInfo typed(paths_[0]);
    QString name = typed.fileName();
    if (name.lastIndexOf('.') == 0) return SetName(ToQt(request_.name)), false;  // emptied in the desktop's dialog
    const bool accepted = Tell(kKVXFileAccept, typed.absolutePath(), name);
    paths_ = QStringList{typed.absolutePath() + '/' + name};
    if (accepted && MayWrite(QFileInfo(paths_[0]))) return true;
    SetName(name);
    return false;
  }

  bool MayWrite(const QFileInfo& file) const {
    const auto refuse = [](const QString& text) { return RunAlert(kKVXAlertWarning, text, {"OK"}), false; };
    if (!file.absoluteDir().exists()) return refuse(QString("There is no folder “%1”.").arg(file.absolutePath()));
    if (file.isDir()) return refuse(QString("“%1” is a folder. Choose another name.").arg(file.fileName()));
    if (!request_.ask_before_replacing || !file.exists()) return true;
    const QString question = QString("“%1” already exists. Do you want to replace it?").arg(file.fileName());
    return RunAlert(kKVXAlertWarning, question, {"Replace", "Cancel"}) == 0;
  }

  const KVXFileRequest& request_;
  int32_t filter_index_;
  QPointer<QWidget> below_;
  QLineEdit* name_field_ = nullptr;  // null in the desktop's dialog
  Alive<Dialog> extras_;
  QStringList paths_;
};

}  // namespace

bool ChooseFile(const KVXFileRequest* request, KVXFileChoice* choice) {
  if (request == nullptr || choice == nullptr) return false;
  FileDialog dialog(*request);
  if (!dialog.Run()) return false;

  static std::vector<QByteArray> paths;
  static std::vector<const char*> pointers;
  paths.clear();
  pointers.clear();
  for (const QString& path : dialog.paths()) pointers.push_back(paths.emplace_back(path.toUtf8()).constData());
  *choice = {pointers.data(), int32_t(pointers.size()), dialog.filter_index()};
  return true;
}

}  // namespace window
