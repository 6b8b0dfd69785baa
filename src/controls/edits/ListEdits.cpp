#include "controls/edits/ListEdits.h"

#include "controls/panels/Bevel.h"
#include "foundation/installation/PictureLibrary.h"
#include "foundation/tools/TextTools.h"
#include "platform/Error.h"
#include "platform/values/Collation.h"
#include "platform/values/Value.h"
#include "widgets/Look.h"
#include "widgets/editing/EditKeys.h"

#include <QApplication>
#include <QElapsedTimer>
#include <QListView>
#include <QScopedValueRollback>
#include <QStylePainter>
#include <QStyledItemDelegate>

namespace {

constexpr int ImageIndexRole = Qt::UserRole + 1;
constexpr int MostRows = 15;

QStringList column(const QComboBox &list, int role)
{
    QStringList texts;
    for (int row = 0; row < list.count(); ++row)
        texts << list.itemData(row, role).toString();
    return texts;
}

} // namespace

/// Letters that follow each other quickly are one text, as in Qt. A code of several letters counts where no
/// description begins with it, and the choice goes back to where it was when nothing does.
class TEImageEdit::ItemList : public QListView {
public:
    explicit ItemList(const TEImageEdit &edit) : edit_(edit) {}

    bool isTyping() const
    {
        // Whoever looks for the 0 after the 1 still means 10.
        constexpr int BetweenDigits = 2000; // milliseconds
        const int longest = edit_.valueOfTyped ? BetweenDigits : QApplication::keyboardInputInterval();
        return sinceKey_.isValid() && !sinceKey_.hasExpired(longest);
    }
    /// What was typed last and is not in the list.
    const QString &unfound() const { return unfound_; }
    void forgetUnfound() { unfound_.clear(); }
    void forgetTyping()
    {
        sinceKey_.invalidate();
        forgetUnfound();
    }

    void keyboardSearch(const QString &key) override
    {
        // Del, Backspace and Ctrl with a letter come here too: Qt hands on whatever has a text.
        if (key.isEmpty() || key.front().category() == QChar::Other_Control)
            return;
        if (!isTyping()) {
            typed_.clear();
            before_ = currentIndex();
        }
        typed_ += key;
        const QModelIndex found = find();
        setCurrentIndex(found.isValid() ? found : QModelIndex(before_));
        unfound_ = found.isValid() ? QString() : typed_;
        sinceKey_.start();
    }

protected:
    void currentChanged(const QModelIndex &current, const QModelIndex &previous) override
    {
        forgetTyping();
        QListView::currentChanged(current, previous);
    }

private:
    QModelIndex find() const
    {
        if (model()->rowCount() == 0)
            return {};
        if (const auto value = edit_.valueOfTyped ? edit_.valueOfTyped(typed_) : std::nullopt)
            return model()->index(edit_.findData(QString::number(*value)), 0);
        const auto search = [this](int from, int role, Qt::MatchFlags how) {
            return model()->match(model()->index(from, 0), role, typed_, 1, how | Qt::MatchWrap).value(0);
        };
        // A letter goes on to the next name, but a typed 1 finds code 1, not code 10.
        const bool goesOn = typed_.size() == 1 && !typed_.front().isDigit() && before_.isValid();
        const int next = goesOn ? (before_.row() + 1) % model()->rowCount() : 0;
        const QModelIndex found = search(next, Qt::DisplayRole, Qt::MatchStartsWith);
        return found.isValid() || typed_.size() == 1 ? found : search(0, Qt::UserRole, Qt::MatchFixedString);
    }

    const TEImageEdit &edit_;
    QElapsedTimer sinceKey_;
    QPersistentModelIndex before_;
    QString typed_;
    QString unfound_;
};

TEImageEdit::TEImageEdit(QWidget *parent)
    : DataControl(parent), list_(new ItemList(*this)), images_(pictureIcon),
      buttons_(new EditButtons(*this, [this](int index) { buttonClicked(index); }))
{
    buttons_->add(EditButtons::DropDown);
    setFocusPolicy(Qt::StrongFocus);
    setMaxVisibleItems(MostRows);
    setView(list_);
    list_->setTextElideMode(Qt::ElideMiddle);
    list_->setUniformItemSizes(true);
    list_->installEventFilter(this);
    passOnClickBeside(*list_->window(), *this);
    connect(this, &QComboBox::activated, this, guardedSlot([this](int index) {
                withdrawRefusal(*this);
                if (itemData(index).toString() != value_)
                    list_->forgetUnfound();
                pick(itemData(index).toString());
                if (!turning_)
                    emit picked();
            }));
}

void TEImageEdit::SetValue(const QVariant &value)
{
    const QString given = shownText(value);
    const bool changed = std::exchange(value_, given) != given;
    const int exact = findData(given);
    setCurrentIndex(exact >= 0 ? exact : findData(given, Qt::UserRole, Qt::MatchFixedString));
    if (changed) {
        DoChange();
        emit valueChanged(value_);
    }
}

int TEImageEdit::ValueInt() const
{
    bool isInteger = false;
    const int number = value_.toInt(&isInteger);
    return isInteger ? number : -1;
}

QString TEImageEdit::Description() const
{
    return itemText(isDroppedDown() ? view()->currentIndex().row() : currentIndex());
}

QStringList TEImageEdit::Values() const
{
    return column(*this, Qt::UserRole);
}

QStringList TEImageEdit::Descriptions() const
{
    return column(*this, Qt::DisplayRole);
}

QIcon TEImageEdit::picture(int index) const
{
    return images_ && index >= 0 ? images_(index) : QIcon();
}

void TEImageEdit::AddItem(const QString &value, const QString &description, int imageIndex)
{
    // Qt would choose the first item by itself.
    const int shown = currentIndex();
    addItem(picture(imageIndex), description.isEmpty() ? value : description, value);
    const int added = count() - 1;
    if (imageIndex >= 0)
        setItemData(added, imageIndex, ImageIndexRole);
    const bool isIt = shown < 0 ? sameText(value, value_) : value == value_ && itemData(shown) != value_;
    setCurrentIndex(isIt ? added : shown);
}

int TEImageEdit::AddIntItem(int value, const QString &description, int imageIndex)
{
    AddItem(QString::number(value), description, imageIndex);
    return count() - 1;
}

void TEImageEdit::ClearItems()
{
    clear();
}

void TEImageEdit::Clear()
{
    SetValue({});
    ClearItems();
}

void TEImageEdit::SetImages(ImageSource images)
{
    images_ = std::move(images);
    for (int row = 0; row < count(); ++row)
        setItemIcon(row, picture(valueAs<int>(itemData(row, ImageIndexRole), -1)));
}

void TEImageEdit::SetItems(const QString &values, const QString &descriptions, ImageSource images,
                           const QString &imageIndexes)
{
    ClearItems();
    const QStringList stored = ListToStrings(values), shown = ListToStrings(descriptions),
                      pictures = ListToStrings(imageIndexes);
    if (!stored.isEmpty() && !pictures.isEmpty())
        SetImages(std::move(images));
    for (int item = 0; item < stored.size(); ++item)
        AddItem(stored[item], shown.value(item), convertValue<int>(pictures.value(item)).value_or(-1));
    setMaxVisibleItems(MostRows);
}

void TEImageEdit::SetShowDescription(bool show)
{
    showsDescription_ = show;
    updateGeometry();
    update();
}

void TEImageEdit::SetAlignment(TAlignment alignment)
{
    alignment_ = toQtAlignment(alignment);
    update();
}

void TEImageEdit::SetMultiLineText(bool multiLine)
{
    auto *list = static_cast<QListView *>(view());
    list->setWordWrap(multiLine);
    list->setUniformItemSizes(!multiLine);
    // A style may draw the items as those of a menu, which never wrap.
    if (multiLine && !qobject_cast<QStyledItemDelegate *>(itemDelegate()))
        setItemDelegate(new QStyledItemDelegate(this));
}

bool TEImageEdit::isDroppedDown() const
{
    return view()->isVisible();
}

void TEImageEdit::showPopup()
{
    if (isDroppedDown())
        return;
    auto *list = static_cast<QListView *>(view());
    if (list->wordWrap()) {
        // Qt adds up the rows' heights before it gives the list its width.
        list->setMinimumWidth(DropDownWidth);
        list->resize(std::max(DropDownWidth, width()), list->height());
        list->doItemsLayout();
    } else {
        // The list may be wider than the edit, so that no description is cut.
        const int scrollBar = style()->pixelMetric(QStyle::PM_ScrollBarExtent);
        list->setMinimumWidth(DropDownWidth > 0 ? DropDownWidth : list->sizeHintForColumn(0) + scrollBar);
    }
    QComboBox::showPopup();
}

QSize TEImageEdit::sizeHint() const
{
    if (!showsDescription_)
        return minimumSizeHint();
    // The first items tell the width well enough, and a list may have thousands.
    constexpr int ItemsMeasured = 50;
    int widest = 0;
    for (int row = 0; row < std::min(count(), ItemsMeasured); ++row) {
        const int picture = itemIcon(row).isNull() ? 0 : iconSize().width() * 5 / 4;
        widest = std::max(widest, picture + fontMetrics().horizontalAdvance(itemText(row)));
    }
    const QSize content = editSize(*this, 1) + QSize(widest, 0);
    return content.expandedTo(editSize(*this, count() ? 6 : 20)).boundedTo(editSize(*this, 45)) +
           QSize(buttons_->width(), 0);
}

QSize TEImageEdit::minimumSizeHint() const
{
    return editSize(*this, showsDescription_ ? 6 : 3) + QSize(buttons_->width(), 0);
}

bool TEImageEdit::eventFilter(QObject *watched, QEvent *event)
{
    if (watched != view() || event->type() != QEvent::KeyPress)
        return QComboBox::eventFilter(watched, event);

    const auto &key = static_cast<QKeyEvent &>(*event);
    if (searches(key)) {
        list_->keyboardSearch(key.text());
        return true;
    }
    const bool saves = key.keyCombination() == QKeyCombination(Qt::Key_F8) || key.matches(QKeySequence::Save);
    if (key.key() == Qt::Key_Tab || key.key() == Qt::Key_Backtab || saves) {
        const int highlighted = list_->unfound().isEmpty() ? view()->currentIndex().row() : -1;
        hidePopup();
        if (highlighted >= 0) {
            const QScopedValueRollback turning(turning_, true); // the key has yet to leave the edit
            emit activated(highlighted);
        }
        if (hasFocus()) {
            QKeyEvent copy(key.type(), key.key(), key.modifiers());
            QApplication::sendEvent(this, &copy);
        }
        return true;
    }
    // With no item highlighted, Qt would keep the list open.
    if (IsPlainEnter(key) && (!view()->currentIndex().isValid() || !list_->unfound().isEmpty())) {
        hidePopup();
        refusesEntry();
        return true;
    }
    return false;
}

void TEImageEdit::keyPressEvent(QKeyEvent *event)
{
    if (HandleEditNavigationKeys(*this, *event) || buttons_->handleKey(*event))
        return;
    const QScopedValueRollback turning(turning_, true);
    if (!list_->isTyping())
        valueBefore_ = value_;
    if (searches(*event))
        chooseTyped(event->text());
    else
        QComboBox::keyPressEvent(event);
}

bool TEImageEdit::searches(const QKeyEvent &key) const
{
    return typesText(key) && (key.key() != Qt::Key_Space || list_->isTyping());
}

void TEImageEdit::chooseTyped(const QString &key)
{
    if (!list_->isTyping())
        list_->setCurrentIndex(model()->index(currentIndex(), 0));
    list_->keyboardSearch(key);
    const int found = list_->currentIndex().row();
    if (!list_->unfound().isEmpty()) {
        if (value_ != valueBefore_)
            pick(valueBefore_);
    } else if (found != currentIndex()) {
        setCurrentIndex(found);
        emit activated(found);
    }
}

bool TEImageEdit::refusesEntry()
{
    const QString typed = list_->unfound();
    list_->forgetTyping();
    if (!typed.isEmpty())
        tellRefusal(*this, typed, tr("Ce n'est pas dans la liste."));
    return !typed.isEmpty();
}

void TEImageEdit::wheelEvent(QWheelEvent *event)
{
    const QScopedValueRollback turning(turning_, true);
    wheelWhenFocused(event);
}

void TEImageEdit::paintEvent(QPaintEvent *)
{
    // It looks like the edits around it, where a style would draw a push button.
    QStylePainter painter(this);
    QStyleOptionFrame frame;
    frame.initFrom(this);
    frame.state |= QStyle::State_Sunken;
    frame.lineWidth = hasFrame() ? style()->pixelMetric(QStyle::PM_DefaultFrameWidth, &frame, this) : 0;
    painter.drawPrimitive(QStyle::PE_PanelLineEdit, frame);

    const int margin = frame.lineWidth + 2 * textInset(*this);
    QRect room = rect().adjusted(margin, 0, -margin - buttons_->width(), 0);
    room.translate(buttons_->leftWidth(), 0);
    const QIcon icon = itemIcon(currentIndex());
    const int iconRoom = icon.isNull() ? 0 : iconSize().width() * 5 / 4;
    const QString text =
        showsDescription_ ? fontMetrics().elidedText(currentText(), Qt::ElideRight, room.width() - iconRoom)
                          : QString();
    const QSize content(iconRoom + fontMetrics().horizontalAdvance(text), room.height());
    room.setLeft(QStyle::alignedRect(Qt::LeftToRight, alignment_, content, room).left());
    if (!icon.isNull()) {
        icon.paint(&painter,
                   QStyle::alignedRect(Qt::LeftToRight, Qt::AlignLeft | Qt::AlignVCenter, iconSize(), room),
                   Qt::AlignCenter, isEnabled() ? QIcon::Normal : QIcon::Disabled);
        room.setLeft(room.left() + iconRoom);
    }
    painter.drawItemText(room, Qt::AlignLeft | Qt::AlignVCenter, palette(), isEnabled(), text,
                         QPalette::Text);
}

QVariant TEListEdit::GetValue()
{
    return Value().isEmpty() ? nullValue() : Value();
}

void TEListEdit::SetValue(const QVariant &value)
{
    const bool asksForNew = shownText(value) == NewValueMarker;
    TEImageEdit::SetValue(asksForNew ? Value() : value);
    if (asksForNew)
        fireEvent(OnValueNew, this);
}

void TEListEdit::showPopup()
{
    buttons().click(buttons().count() - 1);
}

void TEListEdit::buttonClicked(int index)
{
    if (const ButtonClickEvent handler = OnButtonClick)
        handler(this, index);
    if (index == buttons().count() - 1)
        TEImageEdit::showPopup();
}

bool TEListEdit::eventFilter(QObject *watched, QEvent *event)
{
    if (watched == view() && event->type() == QEvent::KeyPress) {
        const auto &key = static_cast<QKeyEvent &>(*event);
        if (key.keyCombination() == QKeyCombination(Qt::Key_F4)) {
            showPopup();
            return true;
        }
    }
    return TEImageEdit::eventFilter(watched, event);
}

void TEListEdit::focusInEvent(QFocusEvent *event)
{
    TEImageEdit::focusInEvent(event);
    // Not when the focus only comes back, and a click opens the list by itself.
    const Qt::FocusReason reason = event->reason();
    const bool isTurn =
        reason == Qt::TabFocusReason || reason == Qt::BacktabFocusReason || reason == Qt::ShortcutFocusReason;
    if (!isTurn || isFollowingArrow())
        return;
    // A pop-up can't take the focus while it is still on its way here.
    QTimer::singleShot(0, this, [this] {
        if (hasFocus())
            showPopup();
    });
}

void TEListEdit::keyPressEvent(QKeyEvent *event)
{
    // Searched in the closed list, a letter could choose the item that opens a new record.
    const QString letter = event->text();
    if (letter.isEmpty() || !letter.front().isLetterOrNumber() || (event->modifiers() & Qt::AltModifier))
        return TEImageEdit::keyPressEvent(event);
    showPopup();
    if (isDroppedDown())
        view()->keyboardSearch(letter);
}

TEComboBox::TEComboBox(QWidget *parent) : TEImageEdit(parent)
{
    constexpr int DropDownRows = 7;
    setMaxVisibleItems(DropDownRows);
}
