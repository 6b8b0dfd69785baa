#include "printing/designer/CodeEdit.h"

#include <QFontDatabase>
#include <QPainter>
#include <QTextBlock>

CodeEdit::CodeEdit() : numbers_(new QWidget(this))
{
    QFont fixed = QFontDatabase::systemFont(QFontDatabase::FixedFont);
    fixed.setPointSizeF(font().pointSizeF());
    setFont(fixed);
    setUndoRedoEnabled(false);
    setLineWrapMode(NoWrap);
    setTabStopDistance(fontMetrics().horizontalAdvance("0000"));
    setViewportMargins(fontMetrics().horizontalAdvance("00000"), 0, 0, 0);
    numbers_->installEventFilter(this);
    connect(this, &QPlainTextEdit::updateRequest, numbers_, qOverload<>(&QWidget::update));
}

void CodeEdit::showCode(const QString &code)
{
    const QString former = toPlainText();
    if (former == code)
        return;
    setPlainText(code);
    QTextCursor caret = textCursor();
    caret.setPosition(std::min(int(std::ranges::mismatch(former, code).in2 - code.begin()),
                               document()->characterCount() - 1));
    setTextCursor(caret);
}

void CodeEdit::markLine(int line)
{
    QList<QTextEdit::ExtraSelection> marks;
    if (const QTextBlock block = document()->findBlockByNumber(line - 1); block.isValid()) {
        marks.append({QTextCursor(block), {}});
        marks.last().format.setBackground(QColor(0xFF, 0xE3, 0xE0));
        marks.last().format.setProperty(QTextFormat::FullWidthSelection, true);
    }
    setExtraSelections(marks);
}

void CodeEdit::goToLine(int line)
{
    if (const QTextBlock block = document()->findBlockByNumber(line - 1); block.isValid())
        setTextCursor(QTextCursor(block));
}

void CodeEdit::resizeEvent(QResizeEvent *event)
{
    QPlainTextEdit::resizeEvent(event);
    numbers_->setGeometry(
        QRect(contentsRect().topLeft(), QSize(viewportMargins().left(), viewport()->height())));
}

bool CodeEdit::eventFilter(QObject *watched, QEvent *event)
{
    if (watched == numbers_ && event->type() == QEvent::Paint)
        paintNumbers();
    return QPlainTextEdit::eventFilter(watched, event);
}

void CodeEdit::paintNumbers()
{
    QPainter painter(numbers_);
    painter.fillRect(numbers_->rect(), palette().window());
    painter.setPen(palette().color(QPalette::Disabled, QPalette::Text));
    for (QTextBlock block = firstVisibleBlock(); block.isValid(); block = block.next()) {
        const double top = blockBoundingGeometry(block).translated(contentOffset()).top();
        if (top > numbers_->height())
            break;
        painter.drawText(QRectF(0, top, numbers_->width() - 6, fontMetrics().height()), Qt::AlignRight,
                         QString::number(block.blockNumber() + 1));
    }
}
