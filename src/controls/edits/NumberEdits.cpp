#include "controls/edits/NumberEdits.h"

#include "foundation/tools/ValueTools.h"
#include "platform/Translation.h"
#include "platform/values/Format.h"
#include "platform/values/Regional.h"
#include "widgets/Look.h"
#include "widgets/editing/EditKeys.h"
#include "widgets/editing/Typing.h"

#include <QRegularExpression>

namespace {

constexpr char AnyNumber[] = "#,##0.####";
constexpr int MoneyDecimals = 4;
/// From here on a count of decimals means "as many as the number has".
constexpr int FreeDecimals = 10;
/// More would overflow `Currency`, and a double would lose some.
constexpr int MostWholeDigits = 14;

QString withOwnSeparator(QString text)
{
    const QChar separator = regional().decimalSeparator;
    return text.replace('.', separator).replace(',', separator);
}

bool isBounded(const NumberFormat &format)
{
    return format.minValue < format.maxValue;
}

int decimalsOf(const NumberFormat &format)
{
    return format.money ? std::min(format.decimals, MoneyDecimals) : format.decimals;
}

QString aboutDecimals(int decimals)
{
    return decimals == 0
               ? tr("Tapez un nombre entier, sans séparateur des milliers.")
               : Format(tr("Tapez le nombre sans séparateur des milliers (décimales : %d au plus)."),
                        decimals);
}

} // namespace

TECurrencyEdit::TECurrencyEdit(QWidget *parent) : TECustomEdit(parent)
{
    setAlignment(Qt::AlignRight | Qt::AlignVCenter);
    setWidthInCharacters(12);
    showValue(false);
    selectOnEnteringClick(*this, *this);
    connect(this, &QLineEdit::textEdited, this, [this] { typed_ = true; });
    restrainTyping(*this, [this](TypedText &typed) {
        // An amount copied from elsewhere comes with blanks, a line end or the euro sign.
        typed.added =
            withOwnSeparator(typed.added).removeIf([](QChar c) { return c.isSpace() || c == u'€'; });
        if (accepts(typed.whole()))
            return true;
        // Who types 1.234,50 would otherwise get 1,23 without noticing.
        if (typed.whole().contains(regional().decimalSeparator))
            tellRefusal(*this, aboutDecimals(decimalsOf(format_)));
        return false;
    });
}

bool TECurrencyEdit::accepts(const QString &text) const
{
    static const QRegularExpression number("^(-?)([0-9]*)(?:([.,])([0-9]*))?$");
    const auto parts = number.match(text);
    const int decimals = decimalsOf(format_);
    const bool positiveOnly = isBounded(format_) && format_.minValue >= 0;
    return parts.hasMatch() && !(positiveOnly && parts.capturedLength(1) > 0) &&
           parts.capturedLength(2) <= MostWholeDigits && !(decimals == 0 && parts.capturedLength(3) > 0) &&
           parts.capturedLength(4) <= decimals;
}

QString TECurrencyEdit::translateKey(const QString &text) const
{
    return withOwnSeparator(text).trimmed();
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
    const QVariant number = ofOwnKind(text);
    if (isBounded(format_) && compareValues(number, format_.minValue) < 0)
        return ofOwnKind(format_.minValue);
    if (isBounded(format_) && compareValues(number, format_.maxValue) > 0)
        return ofOwnKind(format_.maxValue);
    return number;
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
    value_ = ofOwnKind(value);
    const bool changed = !sameValue(before, value_);
    // A binder that hands back what is being typed must not turn "1," into "1,00".
    typed_ = isChanging() && sameValue(value_, numberOf(changedText()));
    if (typed_)
        showText(changedText());
    else
        showValue(hasFocus());
    if (changed)
        DoChange();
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

void TECurrencyEdit::settle()
{
    value_ = current();
    if (std::exchange(typed_, false) && !sameValue(value_, ofOwnKind(text())))
        tellRefusal(*this, Format(tr("La valeur doit être comprise entre %s et %s."),
                                  FormatVariant(format_.minValue, AnyNumber),
                                  FormatVariant(format_.maxValue, AnyNumber)));
    showValue(false);
}

void TECurrencyEdit::focusInEvent(QFocusEvent *event)
{
    if (!typed_)
        showValue(true);
    TECustomEdit::focusInEvent(event);
}

TESpinEdit::TESpinEdit(QWidget *parent) : DataControl(parent)
{
    setRange(std::numeric_limits<int>::min(), std::numeric_limits<int>::max());
    setAlignment(Qt::AlignRight | Qt::AlignVCenter);
    setCorrectionMode(CorrectToNearestValue);
    setFocusPolicy(Qt::StrongFocus);
    selectOnEnteringClick(*this, *lineEdit());
    connect(this, &QSpinBox::valueChanged, this, [this] { DoChange(); });
}

QVariant TESpinEdit::GetValue()
{
    return QString::number(value());
}

void TESpinEdit::SetValue(const QVariant &value)
{
    setValue(convertValue<int>(value).value_or(0));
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
