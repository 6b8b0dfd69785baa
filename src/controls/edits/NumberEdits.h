#pragma once

#include "controls/edits/TextEdits.h"
#include "platform/values/Currency.h"
#include "widgets/editing/Refusals.h"

#include <QSpinBox>

struct TypedNumber;

/// An amount, a rate or a quantity: formatted while it is shown, plain while it has the focus.
///
/// It holds `Currency` for money and a double otherwise, and gives back what was set, with all its decimals,
/// until the user types. What he types or pastes is judged whole, as a `TypedNumber`: one that it can't keep
/// to the last digit is refused, and the former value stays. A typed number is brought within the bounds.
/// The point of the numeric pad types the region's decimal separator.
class TECurrencyEdit : public TECustomEdit, public IENumericControl, public JudgedEntry {
    Q_OBJECT
public:
    /// Two decimals, no bounds, not money.
    explicit TECurrencyEdit(QWidget *parent = nullptr);

    QVariant GetValue() override { return current(); }
    /// Empty and Null are 0. A `Currency` makes it an edit for money.
    void SetValue(const QVariant &value) override;
    Currency AsCurrency() const;
    double AsFloat() const;

    /// A number that is only shown has no box.
    void SetReadOnly(bool readOnly) override;
    void SetNumberFormat(const NumberFormat &format) override;
    const NumberFormat &numberFormat() const { return format_; }
    void SetDisplayFormat(const QString &format);
    int DecimalPlaces() const { return format_.decimals; }
    void SetDecimalPlaces(int decimals);

    /// Whatever the sign. Without bounds, a number beyond it is refused.
    void setLargest(double largest) { largest_ = largest; }

    bool refusesEntry() override;
    /// Whether a number has been typed, and not refused, since the value was set.
    bool holdsEntry() const { return typed_ || entered_; }

protected:
    void settle() override;
    void changeEvent(QEvent *event) override;
    void focusInEvent(QFocusEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    /// Until the user goes to it, it shows all its digits however narrow it is.
    void paintEvent(QPaintEvent *event) override;
    /// Selects the whole number, not the digits on one side of its comma.
    void mouseDoubleClickEvent(QMouseEvent *) override { selectAll(); }

private:
    QVariant ofOwnKind(const QVariant &number) const;
    QVariant current() const;
    QVariant numberOf(const QString &text) const;
    QString objectionTo(const QString &text) const;
    void showValue(bool forEditing);
    void showBox(bool boxed);

    NumberFormat format_{.decimals = 2};
    double largest_ = std::numeric_limits<double>::max();
    QVariant value_ = 0.0; ///< while the user types, that from before
    bool typed_ = false;
    bool entered_ = false;
    bool onlyShown_ = false;
};

/// A whole number, without bounds until `setRange`. Up and Down leave it, as they do every edit; with Shift
/// they step. It is bound as a text.
///
/// A value that is set outside the range is shown, and given back, until the user changes it. An entry that
/// is no whole number, or lies above the range, is refused whole.
class TESpinEdit : public DataControl<QSpinBox>, public JudgedEntry {
    Q_OBJECT
public:
    explicit TESpinEdit(QWidget *parent = nullptr);

    QVariant GetValue() override;
    void SetValue(const QVariant &value) override;
    QPoint GetCaretPos() const override { return GetEditCaretPos(*lineEdit()); }
    void SetCaretPos(QPoint position) override { SetEditCaretPos(*lineEdit(), position); }
    QSize sizeHint() const override;
    QSize minimumSizeHint() const override { return sizeHint(); }
    bool refusesEntry() override;
    void stepBy(int steps) override;

protected:
    QValidator::State validate(QString &text, int &caret) const override;
    int valueFromText(const QString &text) const override;
    QString textFromValue(int value) const override;
    void keyPressEvent(QKeyEvent *event) override;
    void focusOutEvent(QFocusEvent *event) override;
    void wheelEvent(QWheelEvent *event) override { wheelWhenFocused(event); }

private:
    TypedNumber numberOf(QString text) const;
    QString objectionTo(const QString &text) const;
    /// What `value`, which Qt keeps within the range, stands for.
    int meaningOf(int value) const;
    void forgetGiven();

    std::optional<int> given_;  ///< what was set, until the user changes it
    std::optional<int> former_; ///< while he types
};
