#include "controls/edits/CheckAndRadio.h"

#include "controls/panels/Bevel.h"
#include "platform/values/Value.h"
#include "widgets/editing/EditKeys.h"

#include <QScopedValueRollback>

TECheckBox::TECheckBox(const QString &caption, QWidget *parent) : DataControl(parent)
{
    setText(caption);
    connect(this, &QCheckBox::stateChanged, this, [this] { DoChange(); });
}

QVariant TECheckBox::GetValue()
{
    return checkState() == Qt::PartiallyChecked ? nullValue() : Checked();
}

void TECheckBox::SetValue(const QVariant &value)
{
    if (isNull(value))
        setCheckState(Qt::PartiallyChecked);
    else
        setCheckState(convertValue<bool>(value).value_or(false) ? Qt::Checked : Qt::Unchecked);
}

void TECheckBox::nextCheckState()
{
    if (ReadOnly)
        return;
    switch (checkState()) {
    case Qt::Unchecked: return setCheckState(AllowGrayed ? Qt::PartiallyChecked : Qt::Checked);
    case Qt::PartiallyChecked: return setCheckState(Qt::Checked);
    case Qt::Checked: return setCheckState(Qt::Unchecked);
    }
}

void TECheckBox::SetMultiLine(bool multiLine)
{
    look_.wordWrap = multiLine;
    look_.applyTo(*this);
}

QSize TECheckBox::sizeHint() const
{
    return look_.isPlain() ? QCheckBox::sizeHint() : look_.size(*this);
}

int TECheckBox::heightForWidth(int width) const
{
    return look_.size(*this, width).height();
}

bool TECheckBox::hitButton(const QPoint &position) const
{
    return look_.isPlain() ? QCheckBox::hitButton(position) : rect().contains(position);
}

void TECheckBox::keyPressEvent(QKeyEvent *event)
{
    if (!HandleEditNavigationKeys(*this, *event))
        QCheckBox::keyPressEvent(event);
}

void TECheckBox::paintEvent(QPaintEvent *event)
{
    if (look_.isPlain())
        return QCheckBox::paintEvent(event);
    QStyleOptionButton option;
    initStyleOption(&option);
    look_.paint(*this, option);
}

void TERadioManager::choose(const QString &value)
{
    if (applying_ || value == value_)
        return;
    const QScopedValueRollback applying(applying_, true);
    value_ = value;
    showValue();
    fireEvent(OnChange, this);
    emit valueChanged(value_);
}

void TERadioManager::SetValue(const QVariant &value)
{
    if (!applying_)
        return choose(shownText(value));
    value_ = shownText(value);
    showValue();
}

void TERadioManager::SetReadOnly(bool readOnly)
{
    for (TERadioButton *button : std::as_const(buttons_))
        button->setEnabled(!readOnly);
}

TERadioButton *TERadioManager::addChoice(const QString &value, const QString &caption, QWidget *parent)
{
    auto *button = new TERadioButton(caption, parent);
    button->SetValue(value);
    button->SetRadioManager(this);
    return button;
}

void TERadioManager::AddButton(TERadioButton *button)
{
    buttons_ << button;
    showValue();
}

void TERadioManager::RemoveButton(TERadioButton *button)
{
    buttons_.removeOne(button);
    chooseTabStop();
}

void TERadioManager::showValue()
{
    const QScopedValueRollback applying(applying_, true);
    for (TERadioButton *button : std::as_const(buttons_))
        button->setChecked(button->Value().compare(value_, Qt::CaseInsensitive) == 0);
    chooseTabStop();
}

void TERadioManager::chooseTabStop()
{
    const TERadioButton *stop = nullptr;
    for (const TERadioButton *button : std::as_const(buttons_)) {
        if (button->isEnabled() && (!stop || button->isChecked()))
            stop = button;
    }
    for (TERadioButton *button : std::as_const(buttons_))
        button->setFocusPolicy(button == stop ? Qt::StrongFocus : Qt::ClickFocus);
}

void TERadioManager::chooseNeighbour(TERadioButton *button, int direction)
{
    const qsizetype count = buttons_.size(), start = buttons_.indexOf(button);
    for (qsizetype distance = 1; distance < count; ++distance) {
        TERadioButton *next = buttons_[(start + count + direction * distance) % count];
        if (next->isEnabled() && next->isVisible()) {
            next->setFocus(direction > 0 ? Qt::TabFocusReason : Qt::BacktabFocusReason);
            return next->click();
        }
    }
}

TERadioButton::TERadioButton(const QString &caption, QWidget *parent) : QRadioButton(caption, parent)
{
    connect(this, &QRadioButton::toggled, this, [this](bool checked) {
        if (checked && manager_)
            manager_->choose(value_);
    });
}

TERadioButton::~TERadioButton()
{
    if (manager_)
        manager_->RemoveButton(this);
}

void TERadioButton::SetValue(const QString &value)
{
    value_ = value;
    if (manager_)
        manager_->showValue();
}

void TERadioButton::SetRadioManager(TERadioManager *manager)
{
    if (manager_)
        manager_->RemoveButton(this);
    manager_ = manager;
    // Qt would make one group of all the buttons of a parent.
    setAutoExclusive(!manager);
    setFocusPolicy(Qt::StrongFocus);
    if (manager)
        manager->AddButton(this);
}

void TERadioButton::SetAlignment(TAlignment alignment)
{
    look_.horizontal = toQtAlignment(alignment);
    look_.applyTo(*this);
}

void TERadioButton::SetAlignmentButton(TAlignment side)
{
    look_.markOnRight = side == taRightJustify;
    look_.applyTo(*this);
}

void TERadioButton::SetVerticalAlignment(TVerticalAlignment alignment)
{
    look_.vertical = alignment == vaTop      ? Qt::AlignTop
                     : alignment == vaBottom ? Qt::AlignBottom
                                             : Qt::AlignVCenter;
    look_.applyTo(*this);
}

void TERadioButton::SetPushLike(bool pushLike)
{
    look_.pushLike = pushLike;
    look_.applyTo(*this);
}

void TERadioButton::SetWordWrap(bool wordWrap)
{
    look_.wordWrap = wordWrap;
    look_.applyTo(*this);
}

QSize TERadioButton::sizeHint() const
{
    return look_.isPlain() ? QRadioButton::sizeHint() : look_.size(*this);
}

int TERadioButton::heightForWidth(int width) const
{
    return look_.size(*this, width).height();
}

void TERadioButton::nextCheckState()
{
    setChecked(true);
}

bool TERadioButton::hitButton(const QPoint &position) const
{
    return look_.isPlain() ? QRadioButton::hitButton(position) : rect().contains(position);
}

void TERadioButton::changeEvent(QEvent *event)
{
    if (event->type() == QEvent::EnabledChange && manager_)
        manager_->chooseTabStop();
    QRadioButton::changeEvent(event);
}

void TERadioButton::keyPressEvent(QKeyEvent *event)
{
    const int key = event->key();
    if (manager_ && (key == Qt::Key_Down || key == Qt::Key_Right))
        manager_->chooseNeighbour(this, 1);
    else if (manager_ && (key == Qt::Key_Up || key == Qt::Key_Left))
        manager_->chooseNeighbour(this, -1);
    else if (!HandleEnterAsTab(*this, *event))
        QRadioButton::keyPressEvent(event);
}

void TERadioButton::focusOutEvent(QFocusEvent *event)
{
    QRadioButton::focusOutEvent(event);
    if (manager_ && leavesControl(*event))
        fireEvent(manager_->onExit_, manager_);
}

void TERadioButton::paintEvent(QPaintEvent *event)
{
    if (look_.isPlain())
        return QRadioButton::paintEvent(event);
    QStyleOptionButton option;
    initStyleOption(&option);
    look_.paint(*this, option);
}
