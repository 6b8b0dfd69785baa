#include "printing/designer/DesignerWindow.h"

#include "foundation/installation/Paths.h"
#include "foundation/installation/ProgramFacts.h"
#include "foundation/options/Options.h"
#include "platform/files/IniFile.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Collation.h"
#include "platform/values/Format.h"
#include "printing/designer/BandCanvas.h"
#include "printing/designer/CodePage.h"
#include "printing/designer/DataPage.h"
#include "printing/designer/DesignPage.h"
#include "printing/designer/PreviewPage.h"
#include "reports/designer/References.h"
#include "widgets/HelpContext.h"

#include <QApplication>
#include <QBoxLayout>
#include <QKeyEvent>
#include <QMenuBar>
#include <QRegularExpression>
#include <QScreen>
#include <QSplitter>
#include <QTabWidget>

namespace {

constexpr TextId ModelFiles{1200};
constexpr auto LayoutSection = "Window";

QString layoutFile()
{
    return JoinPath(GetAppOptions().AppDataPath(), "Designer.ini");
}

} // namespace

TfrmReportDesigner::TfrmReportDesigner(ModelEditor &editor, QString extension, ModelLoader forPreview)
    : editor_(editor), extension_(std::move(extension)), forPreview_(std::move(forPreview)),
      folder_(GetAppOptions().PathReport())
{
}

void TfrmReportDesigner::CreateControls()
{
    setWindowFlags(Qt::Window);
    createPages();
    createCommands();
    createMenus();
    ActiveControl = &design_->canvas();
    resize(screen()->availableSize() * 0.85); // more would push the title bar off the screen
    restoreLayout();
    showTitle();
    connect(&editor_, &ModelEditor::changed, this, [this] { showTitle(); });
    connect(&editor_.history(), &QUndoStack::cleanChanged, this, [this] { showTitle(); });
    qApp->installEventFilter(this);
}

void TfrmReportDesigner::closing()
{
    qApp->removeEventFilter(this);
    if (preview_)
        guarded([this] { storeLayout(); });
    TfrmDialog::closing();
}

void TfrmReportDesigner::createPages()
{
    tabs_ = new QTabWidget;
    tabs_->setObjectName("tabs");
    tabs_->addTab(design_ = new DesignPage(editor_), tr("Dessin"));
    tabs_->addTab(data_ = new DataPage(editor_), tr("Données"));
    tabs_->addTab(code_ = new CodePage(editor_), tr("Code du modèle"));
    tabs_->addTab(preview_ = new PreviewPage(editor_, forPreview_), tr("Aperçu"));
    bodyLayout().addWidget(tabs_);
    design_->OnEditCode = [this](const QString &handler) {
        tabs_->setCurrentWidget(code_);
        code_->showHandler(handler);
    };
    preview_->OnShowFault = [this](const QString &message) { showFault(message); };
}

void TfrmReportDesigner::createCommands()
{
    const auto add = [this](const char *name, const QString &caption, int picture,
                            const QList<QKeySequence> &keys, std::function<void()> execute) {
        TEAction *action = InitAction(ActionList(), {name, caption, picture, std::move(execute)});
        action->setShortcuts(keys);
        return action;
    };
    const auto startEmpty = [this] {
        if (mayDropChanges())
            editor_.startEmpty();
    };
    add("actNew", tr("Nouveau modèle"), Picture::FileNew, {Qt::CTRL | Qt::Key_N}, startEmpty);
    add("actOpen", tr("Ouvrir un modèle…"), Picture::FileOpen, {Qt::CTRL | Qt::Key_O},
        [this] { openOther(); });
    add("actSave", tr("Enregistrer"), Picture::FileSave, {Qt::CTRL | Qt::Key_S}, [this] { save(); });
    add("actSaveAs", tr("Enregistrer sous") + "…", -1, {Qt::CTRL | Qt::SHIFT | Qt::Key_S},
        [this] { saveAs(); });
    add("actClose", tr("Fermer"), Picture::Close, {}, [this] { reject(); });
    add("actHelp", tr("Aide du dessinateur"), Picture::HelpOn, {Qt::Key_F1}, [] { showHelp(HelpContext); });

    QUndoStack &history = editor_.history();
    add("actUndo", tr("Défaire"), Picture::EditUndo, {Qt::CTRL | Qt::Key_Z}, [&history] {
        history.undo();
    })->OnUpdate = [&history](TEAction &action) {
        action.setEnabled(history.canUndo());
        action.setToolTip(history.canUndo() ? action.text() + ": " + history.undoText() : action.text());
    };
    add("actRedo", tr("Refaire"), Picture::EditRedo, {Qt::CTRL | Qt::Key_Y, Qt::CTRL | Qt::SHIFT | Qt::Key_Z},
        [&history] { history.redo(); })
        ->OnUpdate = [&history](TEAction &action) {
        action.setEnabled(history.canRedo());
        action.setToolTip(history.canRedo() ? action.text() + ": " + history.redoText() : action.text());
    };
}

void TfrmReportDesigner::createMenus()
{
    const auto commands = [this](std::initializer_list<const char *> names) {
        QList<QAction *> found;
        for (const char *name : names)
            found << ActionList().Find(name);
        return found;
    };
    auto *bar = new QMenuBar;
    const auto addMenu = [bar](const QString &caption) -> QMenu & {
        auto *menu = new TEPopupMenu(bar);
        menu->setTitle(caption);
        bar->addMenu(menu);
        return *menu;
    };
    addMenu(tr("&Modèle"))
        .addActions(commands({"actNew", "actOpen", "actSave", "actSaveAs", "actHelp", "actClose"}));
    QMenu &edit = addMenu(tr("&Retouche"));
    edit.addActions(commands({"actUndo", "actRedo"}));
    edit.addSeparator();
    design_->addEditCommands(edit);
    design_->addBandCommands(addMenu(tr("&Bandes")));
    design_->addArrangeCommands(addMenu(tr("&Disposer")));
    headerLayout().addWidget(bar);

    QBoxLayout &row = addToolRow(headerLayout());
    addToolButtons(row, commands({"actNew", "actOpen", "actSave"}), true);
    addToolButtons(row, commands({"actUndo", "actRedo"}), true);
    row.addStretch();
    addToolButtons(row, commands({"actHelp", "actClose"}), true);
}

void TfrmReportDesigner::showTitle()
{
    const QString &file = editor_.fileName();
    if (!file.isEmpty())
        folder_ = folderOf(file);
    setWindowTitle(GetCaption() + " - " +
                   (file.isEmpty() ? tr("Modèle sans nom") : fileNameOf(withOwnExtension(file))) +
                   (editor_.isModified() ? " *" : ""));
}

void TfrmReportDesigner::showFault(const QString &message)
{
    ReportObject *object = blamedObject(editor_.report(), message);
    if (const auto *view = qobject_cast<ReportDataView *>(object)) {
        tabs_->setCurrentWidget(data_);
        return data_->showView(*view);
    }
    static const QRegularExpression handlerAndLine(R"(\n[^:]*: (On\w+): (?:\w+ (\d+))?)",
                                                   QRegularExpression::UseUnicodePropertiesOption);
    const QRegularExpressionMatch inScript = handlerAndLine.match(message);
    tabs_->setCurrentWidget(inScript.hasMatch() ? static_cast<QWidget *>(code_) : design_);
    editor_.select({object});
    if (inScript.hasMatch())
        code_->showHandler(inScript.captured(1), inScript.captured(2).toInt());
}

// Closing and keys

bool TfrmReportDesigner::CanReject()
{
    preview_->cancel();
    return mayDropChanges();
}

void TfrmReportDesigner::keyPressEvent(QKeyEvent *event)
{
    // Esc is pressed too often here to mean "close".
    if (event->key() == Qt::Key_Escape)
        preview_->cancel();
    else
        TfrmDialog::keyPressEvent(event);
}

/// The keys of undo and redo are the model's, also in an edit that has an undo of its own.
bool TfrmReportDesigner::eventFilter(QObject *watched, QEvent *event)
{
    if (event->type() != QEvent::ShortcutOverride || !watched->isWidgetType() ||
        static_cast<QWidget *>(watched)->window() != this)
        return false;
    const QKeySequence key(static_cast<QKeyEvent *>(event)->keyCombination());
    return (ActionList().Find("actUndo")->shortcuts() + ActionList().Find("actRedo")->shortcuts())
        .contains(key);
}

// The file

bool TfrmReportDesigner::mayDropChanges()
{
    if (!editor_.isModified())
        return true;
    const Answer answer = ask({.text = tr("Le modèle a changé. Voulez-vous l'enregistrer ?"),
                               .buttons = Answer::Yes | Answer::No | Answer::Cancel});
    return answer == Answer::No || (answer == Answer::Yes && save());
}

void TfrmReportDesigner::openOther()
{
    if (!mayDropChanges())
        return;
    if (const auto path =
            ExecuteFileDialog(fileDialog({GetAppVars().ReportExtUser, GetAppVars().ReportExtSys})))
        editor_.open(*path);
}

bool TfrmReportDesigner::save()
{
    if (editor_.fileName().isEmpty())
        return saveAs();
    const QString path = withOwnExtension(editor_.fileName());
    if (path != editor_.fileName() && QFile::exists(path)) {
        const Answer answer = ask({.text = Format(tr("Vous avez déjà un modèle « %s ». Voulez-vous le "
                                                     "remplacer ? Sinon, vous pourrez choisir un autre nom."),
                                                  fileNameOf(path)),
                                   .buttons = Answer::Yes | Answer::No | Answer::Cancel,
                                   .defaultAnswer = Answer::No});
        if (answer != Answer::Yes)
            return answer == Answer::No && saveAs();
    }
    write(path);
    return true;
}

bool TfrmReportDesigner::saveAs()
{
    FileDialog dialog = fileDialog({extension_});
    dialog.Open = false;
    dialog.FileName = editor_.fileName().isEmpty() ? QString() : withOwnExtension(editor_.fileName());
    const std::optional<QString> typed = ExecuteFileDialog(dialog);
    if (!typed)
        return false;
    // The dialog has asked about the name as it was typed, and about no other.
    const QString path = withOwnExtension(*typed);
    if (path != *typed && QFile::exists(path) &&
        !confirm(Format(tr("Le fichier « %s » existe déjà. Voulez-vous le remplacer ?"),
                        QDir::toNativeSeparators(path)),
                 Answer::No))
        return false;
    write(path);
    return true;
}

void TfrmReportDesigner::write(const QString &path)
{
    editor_.save(path);
    savedFile_ = path;
    showTitle();
}

QString TfrmReportDesigner::withOwnExtension(const QString &path) const
{
    const QString given = extensionOf(path).mid(1);
    if (sameText(given, extension_))
        return path;
    // The dot in "Factura 2.0" begins no extension.
    const bool isOfModel =
        sameText(given, GetAppVars().ReportExtUser) || sameText(given, GetAppVars().ReportExtSys);
    return findIgnoringCase((isOfModel ? withExtension(path, {}) : path) + '.' + extension_);
}

FileDialog TfrmReportDesigner::fileDialog(const QStringList &extensions) const
{
    return {.DefaultExt = extension_,
            .Filter = LoadText(ModelFiles) + "|*." + extensions.join(";*."),
            .InitialDir = folder_};
}

// The layout

void TfrmReportDesigner::restoreLayout()
{
    guarded([this] {
        const IniFile ini = IniFile::load(layoutFile());
        const auto bytes = [&](const QString &key) {
            return QByteArray::fromHex(ini.value(LayoutSection, key).toLatin1());
        };
        restoreGeometry(bytes("Geometry"));
        for (QSplitter *splitter : findChildren<QSplitter *>())
            splitter->restoreState(bytes(splitter->objectName()));
        design_->canvas().setZoom(ini.integer(LayoutSection, "Zoom"));
        design_->setGrid(ini.boolean(LayoutSection, "Grid", true));
    });
}

void TfrmReportDesigner::storeLayout() const
{
    IniFile ini = IniFile::load(layoutFile());
    ini.setValue(LayoutSection, "Geometry", saveGeometry().toHex());
    // One on a tab that was never shown has no sizes yet.
    for (const QSplitter *splitter : findChildren<QSplitter *>())
        if (!splitter->sizes().contains(0))
            ini.setValue(LayoutSection, splitter->objectName(), splitter->saveState().toHex());
    ini.setInteger(LayoutSection, "Zoom", design_->canvas().zoom());
    ini.setBoolean(LayoutSection, "Grid", design_->canvas().hasGrid());
    ForceFolders(folderOf(layoutFile()));
    ini.save(layoutFile());
}
