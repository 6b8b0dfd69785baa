// The commands on the lines of a document, and the choice of their articles.

#include "document_screens/forms/DocumentForm.h"

#include "controls/commands/BarLists.h"
#include "controls/grids/EditableTreeList.h"
#include "controls/rich_text/RichEdit.h"
#include "document_screens/forms/ColumnArrangements.h"
#include "documents/articles/Article.h"
#include "documents/base/Document.h"
#include "foundation/company/Database.h"
#include "foundation/installation/DesktopServices.h"
#include "foundation/installation/Paths.h"
#include "foundation/options/Options.h"
#include "foundation/rights/ProductRights.h"
#include "platform/Translation.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Format.h"
#include "screens/frame/OutsidePrograms.h"
#include "screens/search/FindInTreeList.h"
#include "widgets/WindowTools.h"
#include "widgets/editing/EditKeys.h"
#include "widgets/editing/Refusals.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QKeyEvent>
#include <QLineEdit>
#include <QToolBar>

namespace {

constexpr TextId LoadingArticles{10496};

/// The lines that were last cut or copied in any form, until the program ends.
struct LineClipboard {
    QPointer<TTreeListCom> copies;
    QString party; ///< as `partyOf` their document
    QString partyName;
    bool isOutdated = false; ///< something else has been copied since, here or in another program
};

LineClipboard &lineClipboard()
{
    static LineClipboard clipboard;
    return clipboard;
}

/// Its customer or supplier, whose code may be another's in another company. Empty where there is none.
QString partyOf(const TVyPce &document)
{
    const QString code = document.pe().TiersID.text();
    return code.isEmpty()
               ? QString()
               : QStringList{GetAppDatabase().FileName(), document.pe().TiersID.name(), code}.join(':');
}

void keepLines(std::unique_ptr<TTreeListCom> copies, const TVyPce &document)
{
    static const auto watch = QObject::connect(QGuiApplication::clipboard(), &QClipboard::dataChanged, qApp,
                                               [] { lineClipboard().isOutdated = true; });
    LineClipboard &clipboard = lineClipboard();
    delete clipboard.copies;
    clipboard = {copies.release(), partyOf(document), document.pe().Nom.text()};
    clipboard.copies->setParent(qApp);
}

} // namespace

QList<TfrmNDFPce::ListCommand> TfrmNDFPce::lineCommands()
{
    const auto line = [this] { return lines().FocusedNode(); };
    const auto lineIs = [line](LineType type) { return line() && line()->Type() == type; };
    const auto writable = [this] { return !isLocked() && !isReadOnly(); };
    const auto inLines = [this] {
        return !isLocked() && (holdsFocus(*linesView_) || linesView_->isEditing());
    };
    const auto inWritableLines = [=] { return writable() && inLines(); };
    // Storing what is being typed may move or replace the focused line.
    const auto onLine = [this, line](auto operation) {
        return [this, line, operation] {
            linesView_->commitEditor();
            (document().*operation)(line());
        };
    };

    QList<ListCommand> commands{
        {"actLigne", TextId{10513}, "Ctrl+Ins", Picture::Article, onLine(&TVyPce::InsertLine), writable},
        {"actSsTotal", TextId{10514}, "Ctrl+T", Picture::Epsilon, onLine(&TVyPce::InsertSubtotal),
         [=] { return writable() && line(); }},
        {"actNewPage", TextId{10515}, "Ctrl+G", Picture::NewPage, onLine(&TVyPce::InsertPageBreak),
         [this] { return !isReadOnly(); }},
        {},
        {"actDelete", TextId{10499}, "Ctrl+Del", Picture::Delete, onLine(&TVyPce::DeleteLine),
         [=, this] { return writable() || (!isReadOnly() && lineIs(LineType::PageBreak)); }},
        {},
        {"actCouper", TextId{10500}, "Ctrl+X", Picture::EditCut, [this] { cutLines(); }, inWritableLines},
        {"actCopier", TextId{10501}, "Ctrl+C", Picture::EditCopy, [this] { copyLines(); }, inLines},
        {"actColler", TextId{10502}, "Ctrl+V", Picture::EditPaste, [this] { pasteLines(); }, inWritableLines},
        {"actSearch", TextId{11814}, "Ctrl+F", Picture::EditFind,
         [this] { TSearchTreeList::of(*linesView_).ShowDialog(); }},
        {},
        {"actSaveToBiblio", TextId{10503}, "Ctrl+B", Picture::SaveToBiblio, [this] { saveLineAsArticle(); },
         [=] { return lineIs(LineType::Article); }},
        {},
        {"actCalculatrice", TextId{10504}, "", Picture::Calc, [] { ShellOpenFile(calculatorProgram()); },
         [installed = !calculatorProgram().isEmpty()] { return installed; }},
        {},
        {"actFullScreen", TextId{10505}, "Ctrl+Y", Picture::FullScreen, [this] { toggleFullScreen(); }},
    };
    commands.removeIf([this](const ListCommand &command) {
        return QLatin1String(command.name) == u"actSsTotal" && document().GetFamily() == DocFamily::Stock;
    });
    return commands;
}

void TfrmNDFPce::connectLines()
{
    ActionList().Find("actFullScreen")->setCheckable(true);
    for (const char *name : {"actCouper", "actCopier", "actColler"})
        letPassEntries(*ActionList().Find(name));
    linesView_->OnKeyDown = [this](QKeyEvent &key) {
        const TVyNodePce *line = lines().FocusedNode();
        if (key.key() == Qt::Key_Down && line && !line->next() && !isLocked()) {
            const auto adding = document().enter(CalcState::AddingBlanks);
            lines().Add();
        }
        return IsPlainEnter(key) && goOnScanning();
    };
    static_cast<TEdxTreeListButtonColumn *>(document().pl().arID)->OnButtonClick = [this](int index) {
        articleButtonClicked(index);
    };

    document().OnLineNotice = [this](const TVyNodePce &line, const QString &text) {
        linesView_->showNotice(line, text);
    };

    auto *dock = linesView_->parentWidget()->findChild<TEdxBarDockControl *>();
    linesView_->OnInplaceRichEditShow = [this, dock](TERichEdit &edit) {
        // The lines stay where they are while one bar takes the place of the other.
        dock->setFixedHeight(dock->height());
        formattingBar_ = AddBarFromMenu(*dock, edit.PopupMenu());
        // Or a click on the bar would hand the focus to the window, and so end the editing.
        formattingBar_->toolBar()->setFocusProxy(&edit);
    };
    linesView_->OnInplaceRichEditHide = [this, dock](TERichEdit &) { RemoveMenuBar(*dock, formattingBar_); };

    linesView_->Draggable = true;
    lines().DragOptions = dragFromOtherLists | dragCopyWithCtrl | dragIntoWithShift;
    lines().OnDragOverNodes = [this](TTreeListCom &source, TNodeCom &target, TTreeListCom &) {
        // A click that slips a little is a drag that ends on its own line.
        const bool ontoItself = &source == &lines() && target.Selected();
        return dynamic_cast<TVyTreeListPce *>(&source) && !isLocked() && !isReadOnly() && !ontoItself;
    };
    lines().OnDropNodes = [this](TTreeListCom &copies, TNodeCom &target, Qt::KeyboardModifiers held) {
        document().PasteLines(&copies, static_cast<TVyNodePce *>(&target),
                              held.testFlag(Qt::ControlModifier) ? PasteMode::Copy : PasteMode::Move);
    };
}

void TfrmNDFPce::createColumnConfigs(QMenu &menu)
{
    const auto makeDefault = [this](const QString &name) {
        static_cast<TFormPropertiesEx &>(FormProperties()).SetGridParam(name);
        FormProperties().Modified = true;
        SaveFormProperties();
    };
    columnConfigs_ = std::make_unique<ColumnConfigs>(
        *linesView_, menu, JoinPath(GetAppOptions().GetPathGrid(), QString::number(GetFormId())),
        [this] { SetStandardColumns(); }, makeDefault);
    AddBuiltInConfigs(*columnConfigs_);
}

// The clipboard

/// True while a cell is being edited: the command is then meant for its text.
bool TfrmNDFPce::passToEditor(const char *slot) const
{
    QWidget *editor = linesView_->InplaceEditor();
    if (qobject_cast<QLineEdit *>(editor) || qobject_cast<QTextEdit *>(editor))
        QMetaObject::invokeMethod(editor, slot);
    return editor;
}

void TfrmNDFPce::copyLines()
{
    if (!passToEditor("copy"))
        keepLines(lines().CopySelectionTo(false), document());
}

void TfrmNDFPce::cutLines()
{
    if (!passToEditor("cut") && document().EnsureEditing(true))
        keepLines(document().CutSelection(), document());
}

void TfrmNDFPce::pasteLines()
{
    LineClipboard &clipboard = lineClipboard();
    if (passToEditor("paste") || !clipboard.copies || clipboard.copies->Count() == 0)
        return;
    const bool isOthers = !clipboard.party.isEmpty() && clipboard.party != partyOf(document());
    if (clipboard.isOutdated && isOthers) {
        if (!confirm(Format(tr("Vous avez copié autre chose depuis. Coller quand même les lignes d'une pièce "
                               "de %s ?"),
                            clipboard.partyName),
                     Answer::No))
            return;
        clipboard.isOutdated = false;
    }
    if (document().EnsureEditing(true))
        document().PasteLines(clipboard.copies, lines().FocusedNode(), PasteMode::Copy);
}

// Articles

bool TfrmNDFPce::goOnScanning()
{
    TVyNodePce *line = lines().FocusedNode();
    if (!line || lines().FocusedColumn() != document().pl().arID || !std::exchange(line->IsScanned, false) ||
        !line->next())
        return false;
    lines().SetFocusedNode(line->next());
    linesView_->ShowEditor();
    return true;
}

void TfrmNDFPce::saveLineAsArticle()
{
    linesView_->commitEditor();
    TVyTreeArticle articles;
    if (!CheckUserRight(Right::Articles, RightBit::Create, false) ||
        !document().LineToArticle(lines().FocusedNode(), &articles) || !TVyArticle::CreateFromTree(articles))
        return;
    if (!articles.isEmpty() && !isLocked() && document().EnsureEditing(true)) {
        const auto updating = document().enter(CalcState::Updating);
        TVyNodePce &line = *lines().FocusedNode();
        line.ArticleCode = articles.first().arID;
        line.store(document().pl().arID, line.ArticleCode);
        line.SetItemType(TVyNodePce::ArticleItem);
        line.SetSuiviStk(articles.first().arSuiviStk);
        document().UpdateArticleButton(&line);
    }
    SendMessageToAllForms(WM_DATACHANGED{Handle(), RecordType::Article});
}

void TfrmNDFPce::articleButtonClicked(int index)
{
    const TVyNodePce *line = lines().FocusedNode();
    if (index != 0 || !line || line->ItemType() == TVyNodePce::NoItem)
        return LookupArticle();
    linesView_->commitEditor();
    if (const TVyNodePce *now = lines().FocusedNode(); now && now->ItemType() != TVyNodePce::NoItem)
        openScreen(now->ItemType(), {.key = now->GetValue(document().pl().arID)});
}

void TfrmNDFPce::LookupArticle()
{
    const TVyNodePce *line = lines().FocusedNode();
    if (!line)
        return;
    const QString stored = valueAs<QString>(line->GetValue(document().pl().arID));
    OpenForSelection(RecordType::Article, articlePicker_,
                     {.typed = linesView_->withdrawText().value_or(stored)});
}

void TfrmNDFPce::ReceiveSelection(WindowId picker, const TFormSelect &selection)
{
    TfrmNDForm::ReceiveSelection(picker, selection);
    if (picker == articlePicker_ && picksForMe(picker))
        takeArticles(selection.Values);
}

void TfrmNDFPce::takeArticles(const QVariantList &keys)
{
    linesView_->cancelEditor();
    if (!lines().FocusedNode() || isLocked() || !document().EnsureEditing(false))
        return;
    TVyTreeArticle articles;
    {
        const ProgressScope progress;
        for (const QVariant &key : keys) {
            if (keys.size() > 1)
                progress.show({LoadText(LoadingArticles), articles.size() + 1, keys.size()});
            TVyArticle::LoadTreeItem(articles, valueAs<QString>(key));
        }
    }
    document().SetFocusedLineArticle(nullptr, &articles);
}

void TfrmNDFPce::NavigatorClosed(WindowId window)
{
    TfrmNDForm::NavigatorClosed(window);
    if (window == articlePicker_)
        articlePicker_ = WindowId::None;
}
