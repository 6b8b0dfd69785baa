#pragma once

#include "controls/edits/TextEdits.h"
#include "platform/values/Currency.h"

#include <QSpinBox>

/// An amount, a rate or a quantity: formatted while it is shown, plain while it has the focus.
///
/// It holds `Currency` for money and a double otherwise, and gives back what was set, with all its decimals,
/// until the user types. Both "." and "," type the decimal separator. A key or a pasted text that would not
/// leave one plain number with at most `DecimalPlaces` is refused; a typed number is brought within the
/// bounds.
class TECurrencyEdit : public TECustomEdit, public IENumericControl {
    Q_OBJECT
public:
    /// Two decimals, no bounds, not money.
    explicit TECurrencyEdit(QWidget *parent = nullptr);

    QVariant GetValue() override { return current(); }
    /// Empty and Null are 0. A `Currency` makes it an edit for money.
    void SetValue(const QVariant &value) override;
    Currency AsCurrency() const;
    double AsFloat() const;

    void SetNumberFormat(const NumberFormat &format) override;
    const NumberFormat &numberFormat() const { return format_; }
    void SetDisplayFormat(const QString &format);
    int DecimalPlaces() const { return format_.decimals; }
    void SetDecimalPlaces(int decimals);

protected:
    QString translateKey(const QString &text) const override;
    void settle() override;
    void focusInEvent(QFocusEvent *event) override;
    /// Selects the whole number, not the digits on one side of its comma.
    void mouseDoubleClickEvent(QMouseEvent *) override { selectAll(); }

private:
    QVariant ofOwnKind(const QVariant &number) const;
    QVariant current() const;
    QVariant numberOf(const QString &text) const;
    bool accepts(const QString &text) const;
    void showValue(bool forEditing);

    NumberFormat format_{.decimals = 2};
    QVariant value_ = 0.0;
    bool typed_ = false;
};

/// A whole number, without bounds until `setRange`. Up and Down leave it, as they do every edit; with Shift
/// they step. It is bound as a text.
class TESpinEdit : public DataControl<QSpinBox> {
    Q_OBJECT
public:
    explicit TESpinEdit(QWidget *parent = nullptr);

    QVariant GetValue() override;
    void SetValue(const QVariant &value) override;
    QPoint GetCaretPos() const override { return GetEditCaretPos(*lineEdit()); }
    void SetCaretPos(QPoint position) override { SetEditCaretPos(*lineEdit(), position); }
    QSize sizeHint() const override;
    QSize minimumSizeHint() const override { return sizeHint(); }

protected:
    void keyPressEvent(QKeyEvent *event) override;
    void wheelEvent(QWheelEvent *event) override { wheelWhenFocused(event); }
};
