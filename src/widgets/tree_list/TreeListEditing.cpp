#include "platform/Error.h"
#include "platform/Translation.h"
#include "platform/messages/Prompts.h"
#include "widgets/editing/EditKeys.h"
#include "widgets/editing/Refusals.h"
#include "widgets/tree_list/TreeListView.h"

#include <QAbstractTextDocumentLayout>
#include <QApplication>
#include <QLabel>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QTextBlock>
#include <QTextEdit>
#include <QToolTip>

namespace {

/// Null for an editor of one line.
QTextDocument *documentOf(QWidget &editor)
{
    if (auto *memo = qobject_cast<QPlainTextEdit *>(&editor))
        return memo->document();
    auto *rich = qobject_cast<QTextEdit *>(&editor);
    return rich ? rich->document() : nullptr;
}

int heightOfText(QWidget &editor, const QTextDocument &document)
{
    // A plain text's layout counts in lines.
    const int height = qCeil(document.size().height());
    return qobject_cast<QPlainTextEdit *>(&editor) ? rowHeightFor(editor, height) : height;
}

} // namespace

bool TreeListView::mayEditFocusedCell()
{
    if (!list_->FocusedNode() || shown_.isEmpty())
        return false;
    TreeColumn *column = shown_[currentColumn()];
    list_->SetFocusedColumn(column);
    RowNode *node = list_->FocusedNode();
    return node && list_->CanShowEditor(*node, *column) && node == list_->FocusedNode() &&
           column == list_->FocusedColumn();
}

bool TreeListView::isOnCheck() const
{
    return !shown_.isEmpty() && shown_[currentColumn()]->kind() == ColumnKind::Check;
}

void TreeListView::toggleCheck()
{
    if (!mayEditFocusedCell())
        return;
    RowNode &node = *list_->FocusedNode();
    auto &column = static_cast<TECheckColumn &>(*list_->FocusedColumn());
    const QVariant &cell = node.cell(&column);
    const bool toGrey = column.AllowGrayed && !isEmpty(cell) && !valueAs<bool>(cell);
    store(node, column, toGrey ? nullValue() : QVariant(!valueAs<bool>(cell)));
}

void TreeListView::store(RowNode &node, TreeColumn &column, const QVariant &value)
{
    RowList *const list = list_;
    const int number = node.number();
    forgetRefusedText(*this, column.displayText(value));
    node.SetValue(&column, value);
    // The list may have answered by removing the row.
    if (list == list_ && list_->FocusedNode() && list_->FocusedNode()->number() == number)
        list_->AfterEdit(node, column);
}

bool TreeListView::ShowEditor()
{
    if (isEditing())
        return true;
    if (isOnCheck() || !mayEditFocusedCell())
        return false;
    editor_ = createEditor(*list_->FocusedNode(), *list_->FocusedColumn());
    QWidget *const widget = editor_.widget;
    if (!widget)
        return false;
    editedNode_ = list_->FocusedNode();
    editedColumn_ = list_->FocusedColumn();
    editedCell_ = editedNode_->cell(editedColumn_);

    widget->setParent(viewport());
    widget->setAccessibleName(editedColumn_->Caption);
    placeInCell(*widget);
    setEntryPlace(*widget, {this, editedNode_->number(), editedColumn_->Name()});
    widget->installEventFilter(this);
    if (QTextDocument *document = documentOf(*widget)) {
        // It grows beyond its cell, and so takes the frame along.
        static_cast<QFrame *>(widget)->setFrameStyle(QFrame::Box | QFrame::Plain);
        static_cast<QFrame *>(widget)->setLineWidth(FocusFrame);
        widget->setForegroundRole(QPalette::Highlight);
        connect(
            document->documentLayout(), &QAbstractTextDocumentLayout::documentSizeChanged, widget,
            [this] { placeEditor(); }, Qt::QueuedConnection);
    }
    reveal(currentLine(), currentColumn());
    placeEditor();
    widget->show();
    widget->setFocus();
    if (widget->metaObject()->indexOfSlot("selectAll()") >= 0)
        QMetaObject::invokeMethod(widget, "selectAll");
    if (const auto shown = editor_.shown)
        shown();
    return true;
}

void TreeListView::placeEditor()
{
    if (!isEditing())
        return;
    const int column = int(shown_.indexOf(editedColumn_));
    QRect place = cellRect(lineOf(editedNode_), column);
    if (!isEditing())
        return;
    QWidget &widget = *editor_.widget;
    // Hidden, it would lose the focus.
    if (place.isNull())
        return widget.move(0, -widget.height() - 1);

    // The cell's frame stays in sight around it.
    const int lead = column == 0 ? faceOf(*editedNode_, 0).indent * PictureRoom : 0;
    const int lines = list_->Options().showGrid ? 1 : 0;
    place.adjust(lead + FocusFrame, FocusFrame, -FocusFrame - lines, -FocusFrame - lines);
    if (const QTextDocument *document = documentOf(widget)) {
        const int wanted = heightOfText(widget, *document) + fontMetrics().lineSpacing();
        place.setHeight(std::min(std::max(place.height(), wanted), viewport()->height()));
        place.moveBottom(std::min(place.bottom(), viewport()->height() - 1));
        place.adjust(-FocusFrame, -FocusFrame, FocusFrame, 0);
    } else {
        place.setHeight(std::min(place.height(), rowHeightFor(*this) - 2 * FocusFrame - lines));
    }
    widget.setGeometry(place);
}

void TreeListView::cancelEditor()
{
    withdrawn_.reset();
    const CellEditor editor = std::exchange(editor_, {});
    if (!editor.widget)
        return;
    editedNode_ = nullptr;
    editedColumn_ = nullptr;
    editor.widget->removeEventFilter(this);
    dropsTyping([&] {
        if (hasKeyboard())
            setFocus();
        editor.widget->hide();
    });
    // It may be in the middle of the event that ends it.
    editor.widget->deleteLater();
    if (editor.hidden)
        editor.hidden();
}

void TreeListView::commitEditor()
{
    resumeTyping();
    if (!isEditing())
        return;
    RowNode &node = *editedNode_;
    TreeColumn &column = *editedColumn_;
    const std::optional<QVariant> value = editor_.result();
    QWidget &closed = *editor_.widget; // until the event loop deletes it
    cancelEditor();
    if (value)
        tellErrorsAsRefusals(closed, [&] { store(node, column, *value); });
}

bool TreeListView::mayDropText() const
{
    const QTextDocument *document = documentOf(*editor_.widget);
    const bool isLong =
        document && (document->blockCount() > 1 || document->begin().layout()->lineCount() > 1);
    return !isLong || !document->isModified() ||
           confirm(tr("Abandonner le texte que vous avez écrit ?"), Answer::No);
}

std::optional<QString> TreeListView::withdrawText()
{
    const auto *edit = qobject_cast<QLineEdit *>(editor_.widget);
    std::optional<WithdrawnText> withdrawn;
    if (edit)
        withdrawn = {editedNode_->number(), editedColumn_->Name(), edit->text(), edit->isModified()};
    cancelEditor();
    cellIsDone_ = true;
    withdrawn_ = withdrawn;
    resumeOnceFocused(); // the list may not open
    return withdrawn ? std::optional(withdrawn->text) : std::nullopt;
}

void TreeListView::resumeOnceFocused()
{
    // A window that opens takes the focus in several steps.
    QTimer::singleShot(0, this, guardedSlot([this] {
                           if (isAncestorOf(QApplication::focusWidget()))
                               resumeTyping();
                       }));
}

void TreeListView::resumeTyping()
{
    const auto withdrawn = std::exchange(withdrawn_, std::nullopt);
    const RowNode *node = list_->FocusedNode();
    if (!withdrawn || !node || node->number() != withdrawn->row || !list_->FocusedColumn() ||
        list_->FocusedColumn()->Name() != withdrawn->column || !ShowEditor())
        return;
    auto *edit = static_cast<QLineEdit *>(editor_.widget);
    edit->setText(withdrawn->text);
    edit->setModified(withdrawn->typed);
}

void TreeListView::acceptChoice()
{
    commitEditor();
    cellIsDone_ = true;
}

// Notices

void TreeListView::showNotice(const RowNode &row, const QString &text)
{
    if (!notice_) {
        notice_ = new QLabel(this);
        notice_->setObjectName("notice");
        notice_->setAttribute(Qt::WA_TransparentForMouseEvents);
        notice_->setTextFormat(Qt::PlainText);
        notice_->setWordWrap(true);
        notice_->setPalette(QToolTip::palette());
        notice_->setForegroundRole(QPalette::ToolTipText);
        notice_->setBackgroundRole(QPalette::ToolTipBase);
        notice_->setAutoFillBackground(true);
        notice_->setFrameShape(QFrame::Box);
        notice_->setMargin(fontMetrics().height() / 4);
    }
    noticeRow_ = &row;
    notice_->setText(text);
    placeNotice();
}

void TreeListView::withdrawNotice()
{
    noticeRow_ = nullptr;
    if (notice_)
        notice_->hide();
}

void TreeListView::placeNotice()
{
    const int line = lineOf(noticeRow_);
    QRect row;
    for (int column = 0; line >= 0 && column < shown_.size(); ++column)
        row |= cellRect(line, column);
    if (row.isNull())
        return notice_ ? notice_->hide() : void();

    // By itself a label that wraps is narrow.
    notice_->setWordWrap(false);
    const int width = std::min(notice_->sizeHint().width(), viewport()->width());
    notice_->setWordWrap(true);
    notice_->resize(width, notice_->heightForWidth(width));
    row.translate(viewport()->pos());
    const bool below = currentLine() >= 0 && currentLine() < line;
    notice_->move(row.left(), below ? row.bottom() + 1 : std::max(0, row.top() - notice_->height()));
    notice_->show();
    notice_->raise();
}
