#include "screens/picture/PictureEditor.h"

#include "controls/commands/BarLists.h"
#include "controls/commands/SpeedButtons.h"
#include "controls/panels/PlainControls.h"
#include "controls/pickers/PictureView.h"
#include "foundation/installation/PictureLibrary.h"
#include "platform/Translation.h"
#include "platform/files/Files.h"
#include "platform/messages/Prompts.h"
#include "screens/picture/PictureCanvas.h"
#include "screens/picture/PictureDialogs.h"
#include "screens/picture/Scanner.h"
#include "screens/windows/Dialog.h"
#include "widgets/Look.h"

#include <QBoxLayout>
#include <QClipboard>
#include <QFileInfo>
#include <QFutureWatcher>
#include <QGuiApplication>
#include <QMimeData>
#include <QShortcut>
#include <QStandardPaths>

namespace {

constexpr TextId EditorCaption{672};
constexpr TextId PictureFacts{673};
constexpr TextId OpenCaption{674};
constexpr TextId CopyCaption{675};
constexpr TextId PasteCaption{676};
constexpr TextId CancelCaption{679};
constexpr TextId ScanCaption{680};
constexpr TextId ScannerCaption{681};
constexpr TextId ScrollCaption{682};
constexpr TextId ZoomCaption{683};
constexpr TextId SelectCaption{684};
constexpr TextId SelectZoomCaption{685};
constexpr TextId ProcessCaption{686};
constexpr TextId ReplaceFile{694};
constexpr TextId NoScanner{700};
constexpr TextId ScanFailed{701};
constexpr TextId ResizeCaption{702};
constexpr TextId RotateCaption{705};
constexpr TextId LoadFailed{713};
constexpr TextId OkCaption{714};

constexpr int UndoSteps = 10;

void popUpOn(QWidget &widget, QMenu &menu)
{
    widget.setContextMenuPolicy(Qt::CustomContextMenu);
    QObject::connect(&widget, &QWidget::customContextMenuRequested, &menu,
                     [&widget, &menu](QPoint position) { menu.popup(widget.mapToGlobal(position)); });
}

/// The device that the user chose last; it lasts until the program ends.
QString &chosenScanner()
{
    static QString name;
    return name;
}

class TfrmDPhoto : public TfrmDialog {
public:
    static constexpr int HelpContext = 52;

    explicit TfrmDPhoto(QString folder) : folder_(std::move(folder)) {}

    /// Does nothing when there is no such file.
    void load(const QString &path);
    /// The file that holds the picture once the dialog was accepted; empty when there was no picture.
    const QString &storedFile() const { return storedFile_; }

    QSize sizeHint() const override
    {
        constexpr int Characters = 90, Lines = 22;
        const QSize line = editSize(*this, Characters);
        return {line.width(), line.height() * Lines};
    }

protected:
    void CreateControls() override;
    bool CanAccept() override;

private:
    bool hasPicture() const { return !canvas_->picture().isNull(); }
    void addPictureCommands(QMenu &menu);
    void addMouseModes(QMenu &menu);
    void addScannerCommands(QMenu &menu);
    TEAction *addCommand(QMenu &menu, const ActionSpec &spec, const QKeySequence &key = {});

    void display(const QImage &picture);
    /// A step that can be undone. A null picture is none.
    void change(const QImage &picture);
    void openFile();
    void cropOrResize();
    void scan();
    void chooseScanner();

    QString folder_;
    QString fileName_; ///< empty for a picture that came from no file
    QString storedFile_;
    qint64 loadedKey_ = 0; ///< the `cacheKey` of the picture as it is in `fileName_`
    QList<QImage> earlier_;
    QList<Scanner> scanners_;
    bool clipboardHasPicture_ = false;
    PictureCanvas *canvas_ = nullptr;
};

void TfrmDPhoto::CreateControls()
{
    canvas_ = new PictureCanvas;
    canvas_->setObjectName("canvas");
    QWidget *panel = new QWidget;
    (new QVBoxLayout(panel))->addWidget(canvas_, 1);
    panel->layout()->setContentsMargins({});
    addContent(Form::control(panel).grow());
    ActiveControl = canvas_;

    auto *menu = new TEPopupMenu(this);
    addPictureCommands(*menu);
    menu->addSeparator();
    addMouseModes(*menu);
    menu->addSeparator();
    addScannerCommands(*menu);
    popUpOn(*canvas_, *menu);
    CreateBarDockFromMenu(*panel, *menu);

    addOkCancel();
    buttonsLayout().insertWidget(0, new TESpeedButton(*ActionList().Find("actFileOpen"), this));
    btnOk->setText(LoadText(OkCaption));
    btnCancel->setText(LoadText(CancelCaption));
    InitAction(ActionList(), {"actOk", btnOk->text(), Picture::ItemOk, [this] { accept(); }})
        ->setShortcuts({Qt::Key_Return, Qt::Key_Enter});
    display({});
}

TEAction *TfrmDPhoto::addCommand(QMenu &menu, const ActionSpec &spec, const QKeySequence &key)
{
    TEAction *action = InitAction(ActionList(), spec);
    AddActionMenuItem(menu, *action, {}, key);
    return action;
}

void TfrmDPhoto::addPictureCommands(QMenu &menu)
{
    // Asking the clipboard may mean waiting for another program, which an update handler must not.
    QClipboard *clipboard = QGuiApplication::clipboard();
    const auto lookAtClipboard = [this, clipboard] {
        clipboardHasPicture_ = clipboard->mimeData() && clipboard->mimeData()->hasImage();
    };
    connect(clipboard, &QClipboard::dataChanged, this, lookAtClipboard);
    lookAtClipboard();

    const auto withPicture = enabledWhen([this] { return hasPicture(); });
    const auto process = [this](ProcessingPage page) {
        return [this, page] { change(askProcessing(canvas_->picture(), page)); };
    };
    addCommand(menu, {"actFileOpen", LoadText(OpenCaption), Picture::FileOpen, [this] { openFile(); }},
               Qt::CTRL | Qt::Key_O);
    menu.addSeparator();
    addCommand(menu, {"actImageResize", LoadText(ResizeCaption), Picture::ImageResize,
                      [this] { cropOrResize(); }, withPicture});
    addCommand(menu, {"actImageRotate", LoadText(RotateCaption), Picture::ImageRotate,
                      process(ProcessingPage::Rotation), withPicture});
    addCommand(menu, {"actBatch", LoadText(ProcessCaption), Picture::PictureBatch,
                      process(ProcessingPage::Colours), withPicture});
    menu.addSeparator();
    addCommand(menu,
               {"actCopy", LoadText(CopyCaption), Picture::EditCopy,
                [this, clipboard] { clipboard->setImage(canvas_->picture()); }, withPicture},
               Qt::CTRL | Qt::Key_C);
    addCommand(menu,
               {"actPaste", LoadText(PasteCaption), Picture::EditPaste,
                [this, clipboard] { change(clipboard->image()); },
                enabledWhen([this] { return clipboardHasPicture_; })},
               Qt::CTRL | Qt::Key_L);
    auto *pasteKey = new QShortcut(QKeySequence::Paste, this);
    connect(pasteKey, &QShortcut::activated, ActionList().Find("actPaste"), &QAction::trigger);
    addCommand(menu,
               {"actUndo", tr("Annuler la dernière action"), Picture::EditUndo,
                [this] { display(earlier_.takeLast()); },
                enabledWhen([this] { return !earlier_.isEmpty(); })},
               Qt::CTRL | Qt::Key_Z);
}

void TfrmDPhoto::addMouseModes(QMenu &menu)
{
    using Mode = PictureCanvas::Mode;
    const auto add = [&](const QString &name, TextId caption, int image, Mode mode) {
        addCommand(menu, {name, LoadText(caption), image, [this, mode] { canvas_->setMode(mode); },
                          [this, mode](TEAction &action) { action.setChecked(canvas_->mode() == mode); }})
            ->setCheckable(true);
    };
    add("actMouseScroll", ScrollCaption, Picture::ImageScroll, Mode::Scroll);
    add("actMouseZoom", ZoomCaption, Picture::ImageZoom, Mode::Zoom);
    add("actMouseSelect", SelectCaption, Picture::ImageSelect, Mode::Select);
    add("actMouseSelectZoom", SelectZoomCaption, Picture::ImageSelectZoom, Mode::SelectZoom);
}

void TfrmDPhoto::addScannerCommands(QMenu &menu)
{
    auto *search = new QFutureWatcher<QList<Scanner>>(this);
    connect(search, &QFutureWatcherBase::finished, this, [this, search] { scanners_ = search->result(); });
    search->setFuture(findScanners());

    const auto withScanner = enabledWhen([this] { return !scanners_.isEmpty(); });
    addCommand(
        menu,
        {"actTwainAcquire", LoadText(ScanCaption), Picture::TwainAcquire, [this] { scan(); }, withScanner},
        Qt::CTRL | Qt::Key_T);
    addCommand(menu,
               {"actTwainSelect", LoadText(ScannerCaption), Picture::TwainSelect, [this] { chooseScanner(); },
                withScanner},
               Qt::CTRL | Qt::Key_E);
}

void TfrmDPhoto::display(const QImage &picture)
{
    canvas_->setPicture(picture);
    const QString facts =
        FormatText(PictureFacts, picture.width(), picture.height(), colourDepthName(picture)) + " *";
    setWindowTitle(FormatText(EditorCaption, hasPicture() ? facts : QString()).trimmed());
}

void TfrmDPhoto::change(const QImage &picture)
{
    if (picture.isNull())
        return;
    earlier_ << canvas_->picture();
    if (earlier_.size() > UndoSteps)
        earlier_.removeFirst();
    display(picture);
}

void TfrmDPhoto::load(const QString &path)
{
    if (!QFileInfo(path).isFile())
        return;
    {
        const BusyCursor busy;
        display(readPicture(path));
    }
    earlier_.clear();
    loadedKey_ = canvas_->picture().cacheKey();
    fileName_ = hasPicture() ? path : QString();
    if (!hasPicture())
        showError(FormatText(LoadFailed, QDir::toNativeSeparators(path)));
}

void TfrmDPhoto::openFile()
{
    TEOpenPictureDialog dialog(this);
    const QString pictures = QStandardPaths::writableLocation(QStandardPaths::PicturesLocation);
    const QString start = QFileInfo(pictures).isDir() ? pictures : QDir::homePath();
    dialog.FileName = fileName_.isEmpty() ? start + '/' : fileName_;
    if (dialog.Execute())
        load(dialog.FileName);
}

void TfrmDPhoto::cropOrResize()
{
    const QImage picture = canvas_->picture();
    const QRect selection = canvas_->selection();
    change(selection.isEmpty() ? askResizing(picture) : picture.copy(selection));
}

void TfrmDPhoto::scan()
{
    const auto chosen = std::ranges::find(scanners_, chosenScanner(), &Scanner::name);
    try {
        change(scanPicture(chosen == scanners_.end() ? scanners_.first().name : chosen->name));
    } catch (const Error &error) {
        showError(LoadText(ScanFailed) + '\n' + error.message());
    }
}

void TfrmDPhoto::chooseScanner()
{
    const auto name = askScanner(scanners_, chosenScanner());
    if (name && scannerAnswers(*name))
        chosenScanner() = *name;
    else if (name)
        showError(LoadText(NoScanner));
}

bool TfrmDPhoto::CanAccept()
{
    if (!hasPicture())
        return true;
    QImage picture = canvas_->picture();
    QString name = fileName_.isEmpty() ? unusedPictureName(folder_) : fileNameOf(fileName_);
    const auto choices = askStoring(picture.size(), isJpegName(name));
    if (!choices)
        return false;
    if (choices->toJpeg)
        name = QFileInfo(name).completeBaseName() + ".JPG";

    const QString target = findIgnoringCase(JoinPath(folder_, name));
    if (!QFileInfo(target).isFile() || confirm(FormatText(ReplaceFile, QDir::toNativeSeparators(target)))) {
        if (choices->box.isValid())
            picture = resampled(picture, reducedToFit(picture.size(), choices->box));
        // An untouched file is copied, since a JPEG loses a little each time that it is written.
        const bool untouched = picture.cacheKey() == loadedKey_ && !choices->toJpeg;
        writeFile(target, untouched ? readFile(fileName_) : encodedPicture(picture, name));
    }
    storedFile_ = target;
    return true;
}

} // namespace

void ShowPictureEditor(TEPictureView *view)
{
    if (!view)
        return;
    const auto editor = create<TfrmDPhoto>(view->Folder());
    if (!view->GetFileName().isEmpty())
        editor->load(findIgnoringCase(JoinPath(view->Folder(), view->GetFileName())));
    if (editor->ShowModal() != mrOk || editor->storedFile().isEmpty())
        return;
    view->SetFileName(editor->storedFile());
    view->reload();
}

Form::Item pictureWithCommands(TEPictureView &view, const QString &editCaption, const QString &removeCaption,
                               std::function<bool()> isReadOnly)
{
    auto *panel = new QWidget;
    (new QVBoxLayout(panel))->addWidget(&view, 1);
    panel->layout()->setContentsMargins({});
    auto *actions = new TEActionList(panel);
    auto *menu = new TEPopupMenu(panel);

    const auto add = [&](ActionSpec spec, Qt::Key key, bool needsName) {
        // The view never has the focus, so it is never left either.
        spec.execute = [&view, work = spec.execute] {
            work();
            fireEvent(view.GetOnExit(), &view);
        };
        // A name whose file has gone can be removed too.
        spec.update = [&view, needsName, isReadOnly](TEAction &action) {
            action.setEnabled(view.isVisible() && view.isEnabled() && !(isReadOnly && isReadOnly()) &&
                              !(needsName && view.GetFileName().isEmpty()));
        };
        AddActionMenuItem(*menu, *InitAction(*actions, spec), {}, Qt::CTRL | key);
    };
    add({"actImgModify", editCaption, Picture::Edit, [&view] { ShowPictureEditor(&view); }}, Qt::Key_Insert,
        false);
    add({"actImgDelete", removeCaption, Picture::Delete, [&view] { view.SetFileName({}); }}, Qt::Key_Delete,
        true);
    popUpOn(view, *menu);
    CreateBarDockFromMenu(*panel, *menu, {.showCaptions = true});
    return Form::control(panel).wide().grow();
}
