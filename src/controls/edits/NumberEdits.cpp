#include "controls/edits/NumberEdits.h"

#include "controls/edits/TypedNumber.h"
#include "foundation/tools/ValueTools.h"
#include "platform/Translation.h"
#include "platform/values/Format.h"
#include "platform/values/Regional.h"
#include "widgets/Look.h"
#include "widgets/cells/WholeNumber.h"
#include "widgets/editing/EditKeys.h"
#include "widgets/editing/Typing.h"

#include <QApplication>
#include <QStyleOptionFrame>
#include <QStylePainter>

namespace {

constexpr char AnyNumber[] = "#,##0.####";
constexpr int MoneyDecimals = 4;
/// From here on a count of decimals means "as many as the number has".
constexpr int FreeDecimals = 10;
/// More would overflow `Currency`, and a double would lose some.
constexpr int MostWholeDigits = 14;
constexpr int MostDigitsOfDouble = 15;

bool isBounded(const NumberFormat &format)
{
    return format.minValue < format.maxValue;
}

int decimalsOf(const NumberFormat &format)
{
    return format.money ? std::min(format.decimals, MoneyDecimals) : format.decimals;
}

QString aboutBounds(int minimum, int maximum)
{
    return Format(tr("La valeur doit être comprise entre %s et %s."), FormatVariant(minimum, AnyNumber),
                  FormatVariant(maximum, AnyNumber));
}

bool hasTooManyDigits(const TypedNumber &number, const NumberFormat &format)
{
    if (number.whole.size() > MostWholeDigits)
        return true;
    if (format.money)
        return false;
    QString digits = number.whole + number.fraction;
    while (digits.endsWith('0'))
        digits.chop(1);
    // Without decimals it may be bound to an integer.
    return digits.size() > MostDigitsOfDouble ||
           (format.decimals == 0 && !isBounded(format) &&
            std::abs(number.toDouble()) > std::numeric_limits<int>::max());
}

} // namespace

TECurrencyEdit::TECurrencyEdit(QWidget *parent) : TECustomEdit(parent)
{
    setAlignment(Qt::AlignRight | Qt::AlignVCenter);
    setWidthInCharacters(12);
    showValue(false);
    selectOnEnteringClick(*this, *this);
    connect(this, &QLineEdit::textEdited, this, [this] { typed_ = true; });
}

QString TECurrencyEdit::objectionTo(const QString &text) const
{
    const TypedNumber number(text);
    if (const QString objection = number.objection(decimalsOf(format_)); !objection.isEmpty())
        return objection;
    if (isBounded(format_) && format_.minValue >= 0 && number.toDouble() < 0)
        return aboutBounds(format_.minValue, format_.maxValue);
    if (hasTooManyDigits(number, format_) || (!isBounded(format_) && std::abs(number.toDouble()) > largest_))
        return tr("Ce nombre a trop de chiffres.");
    return {};
}

QVariant TECurrencyEdit::ofOwnKind(const QVariant &number) const
{
    return format_.money ? toValue(convertValue<Currency>(number).value_or(0))
                         : toValue(convertValue<double>(number).value_or(0));
}

QVariant TECurrencyEdit::current() const
{
    return typed_ ? numberOf(text()) : value_;
}

QVariant TECurrencyEdit::numberOf(const QString &text) const
{
    if (!objectionTo(text).isEmpty())
        return value_;
    const TypedNumber typed(text);
    if (isBounded(format_) && typed.toDouble() < format_.minValue)
        return ofOwnKind(format_.minValue);
    if (isBounded(format_) && typed.toDouble() > format_.maxValue)
        return ofOwnKind(format_.maxValue);
    // The sum turns -0 into 0.
    return format_.money ? toValue(Currency::fromString(typed.plain()).value_or(0))
                         : toValue(typed.toDouble() + 0.0);
}

Currency TECurrencyEdit::AsCurrency() const
{
    return convertValue<Currency>(current()).value_or(0);
}

double TECurrencyEdit::AsFloat() const
{
    return valueAs<double>(current());
}

void TECurrencyEdit::SetValue(const QVariant &value)
{
    const QVariant before = current();
    format_.money = format_.money || varType(value) == varCurrency;
    const QVariant given = ofOwnKind(value);
    const bool changed = !sameValue(before, given);
    // A binder that hands back what is being typed must not turn "1," into "1,00".
    typed_ = isChanging() && sameValue(given, numberOf(changedText()));
    entered_ = false;
    if (typed_) {
        showText(changedText());
    } else {
        value_ = given;
        showValue(hasFocus());
    }
    if (changed)
        DoChange();
}

void TECurrencyEdit::SetReadOnly(bool readOnly)
{
    onlyShown_ = readOnly;
    TECustomEdit::SetReadOnly(readOnly);
    showBox(isEnabled() || !onlyShown_);
}

void TECurrencyEdit::changeEvent(QEvent *event)
{
    TECustomEdit::changeEvent(event);
    if (event->type() == QEvent::EnabledChange)
        showBox(isEnabled() || !onlyShown_);
}

void TECurrencyEdit::showBox(bool boxed)
{
    if (boxed == hasFrame())
        return;
    setFrame(boxed);
    // The digits stay below those of the boxes.
    const int frame = style()->pixelMetric(QStyle::PM_DefaultFrameWidth, nullptr, this);
    const QMargins sides(frame, 0, frame, 0);
    setTextMargins(boxed ? textMargins() - sides : textMargins() + sides);
    QPalette colours = palette();
    colours.setBrush(QPalette::Disabled, QPalette::Base,
                     boxed ? QApplication::palette().brush(QPalette::Disabled, QPalette::Base) : Qt::NoBrush);
    setPalette(colours);
}

void TECurrencyEdit::SetNumberFormat(const NumberFormat &format)
{
    const QVariant number = current();
    format_ = format;
    value_ = ofOwnKind(number);
    typed_ = false;
    showValue(hasFocus());
}

void TECurrencyEdit::SetDisplayFormat(const QString &format)
{
    NumberFormat changed = format_;
    changed.displayFormat = format;
    SetNumberFormat(changed);
}

void TECurrencyEdit::SetDecimalPlaces(int decimals)
{
    NumberFormat changed = format_;
    changed.decimals = decimals;
    SetNumberFormat(changed);
}

void TECurrencyEdit::showValue(bool forEditing)
{
    QString plain = PlainNumberFormat(format_.decimals);
    if (format_.decimals >= FreeDecimals)
        plain = "0." + QString(format_.decimals, '#');
    else if (forEditing && format_.decimals > MoneyDecimals) // a rate is edited as 21,00, not 21,00000000
        plain = "0.00" + QString(format_.decimals - 2, '#');
    const QString formatted = format_.displayFormat.isEmpty() ? "#,##" + plain : format_.displayFormat;
    const QString shown = FormatVariant(value_, forEditing ? plain : formatted);
    const bool allSelected = hasSelectedText() && selectedText() == text();
    showText(shown);
    if (allSelected && forEditing)
        selectAll();
}

bool TECurrencyEdit::refusesEntry()
{
    if (!typed_)
        return false;
    const QString typed = text();
    QString objection = objectionTo(typed);
    if (const double number = TypedNumber(typed).toDouble();
        objection.isEmpty() && isBounded(format_) &&
        (number < format_.minValue || number > format_.maxValue)) {
        objection = aboutBounds(format_.minValue, format_.maxValue);
        value_ = current();
    }
    if (objection.isEmpty())
        return false;
    typed_ = false;
    showValue(hasFocus());
    if (hasFocus())
        selectAll();
    tellRefusal(*this, typed, objection);
    return true;
}

void TECurrencyEdit::settle()
{
    refusesEntry();
    value_ = current();
    entered_ = std::exchange(typed_, false) || entered_;
    showValue(false);
}

void TECurrencyEdit::focusInEvent(QFocusEvent *event)
{
    if (!typed_)
        showValue(true);
    TECustomEdit::focusInEvent(event);
}

void TECurrencyEdit::keyPressEvent(QKeyEvent *event)
{
    const bool isPadPoint =
        event->modifiers() == Qt::KeypadModifier && (event->text() == u"." || event->text() == u",");
    if (!isPadPoint)
        return TECustomEdit::keyPressEvent(event);
    QKeyEvent decimal(event->type(), event->key(), {}, QString(regional().decimalSeparator));
    TECustomEdit::keyPressEvent(&decimal);
}

void TECurrencyEdit::paintEvent(QPaintEvent *event)
{
    constexpr int MarginOfQt = 2;
    QStyleOptionFrame option;
    initStyleOption(&option);
    const QRect room = style()
                           ->subElementRect(QStyle::SE_LineEditContents, &option, this)
                           .marginsRemoved(textMargins())
                           .adjusted(MarginOfQt, 0, -MarginOfQt, 0);
    if (hasFocus() || fontMetrics().horizontalAdvance(text()) <= room.width())
        return TECustomEdit::paintEvent(event);
    QStylePainter painter(this);
    painter.drawPrimitive(QStyle::PE_PanelLineEdit, option);
    painter.setPen(palette().color(QPalette::Text));
    paintWholeNumber(painter, room, alignment(), text());
}

TESpinEdit::TESpinEdit(QWidget *parent) : DataControl(parent)
{
    setRange(std::numeric_limits<int>::min(), std::numeric_limits<int>::max());
    setAlignment(Qt::AlignRight | Qt::AlignVCenter);
    setCorrectionMode(CorrectToNearestValue);
    setFocusPolicy(Qt::StrongFocus);
    selectOnEnteringClick(*this, *lineEdit());
    guardButtons();
    connect(this, &QSpinBox::valueChanged, this, [this] { DoChange(); });
    connect(lineEdit(), &QLineEdit::textEdited, this, [this] {
        withdrawRefusal(*this);
        former_ = former_.value_or(meaningOf(value()));
    });
    connect(lineEdit(), &QLineEdit::textChanged, this, [this] {
        if (former_ && hasAcceptableInput() && numberOf(text()).toDouble() != given_)
            forgetGiven();
    });
}

int TESpinEdit::meaningOf(int value) const
{
    return given_ && std::clamp(*given_, minimum(), maximum()) == value ? *given_ : value;
}

void TESpinEdit::forgetGiven()
{
    const bool wasOutside = meaningOf(value()) != value();
    given_.reset();
    if (wasOutside)
        DoChange();
}

QVariant TESpinEdit::GetValue()
{
    return QString::number(meaningOf(value()));
}

void TESpinEdit::SetValue(const QVariant &value)
{
    given_ = convertValue<int>(value).value_or(0);
    setValue(*given_);
}

TypedNumber TESpinEdit::numberOf(QString text) const
{
    return TypedNumber(text.remove(prefix()).remove(suffix()));
}

QString TESpinEdit::objectionTo(const QString &text) const
{
    const TypedNumber number = numberOf(text);
    if (const QString objection = number.objection(0); !objection.isEmpty())
        return objection;
    const bool outside = number.toDouble() > maximum() || number.toDouble() < std::min(minimum(), 0);
    return outside ? aboutBounds(minimum(), maximum()) : QString();
}

/// Nothing is invalid, since Qt would drop that key and join the next to what stands.
QValidator::State TESpinEdit::validate(QString &text, int &) const
{
    const bool complete = std::ranges::any_of(text, [](QChar c) { return c.isDigit(); }) &&
                          objectionTo(text).isEmpty() && numberOf(text).toDouble() >= minimum();
    const bool asGiven = given_ && numberOf(text).toDouble() == *given_;
    return complete || asGiven ? QValidator::Acceptable : QValidator::Intermediate;
}

int TESpinEdit::valueFromText(const QString &text) const
{
    return int(std::clamp<double>(numberOf(text).toDouble(), minimum(), maximum()));
}

QString TESpinEdit::textFromValue(int value) const
{
    return QString::number(meaningOf(value));
}

bool TESpinEdit::refusesEntry()
{
    const QString typed = text(), objection = former_ ? objectionTo(typed) : QString();
    if (objection.isEmpty())
        return false;
    SetValue(*std::exchange(former_, std::nullopt));
    selectAll();
    tellRefusal(*this, typed, objection);
    return true;
}

void TESpinEdit::stepBy(int steps)
{
    if (refusesEntry())
        return;
    withdrawRefusal(*this);
    forgetGiven();
    QSpinBox::stepBy(steps);
}

void TESpinEdit::focusOutEvent(QFocusEvent *event)
{
    if (leavesControl(*event)) {
        refusesEntry();
        former_.reset();
    } else if (former_) {
        return; // Qt would correct the text, although only a menu borrows the focus
    }
    DataControl::focusOutEvent(event);
}

QSize TESpinEdit::sizeHint() const
{
    // Qt would make room for the longest number of the range.
    return QSpinBox::sizeHint().boundedTo(editSize(*this, 9));
}

void TESpinEdit::keyPressEvent(QKeyEvent *event)
{
    if (!HandleEditNavigationKeys(*this, *event))
        QSpinBox::keyPressEvent(event);
}
