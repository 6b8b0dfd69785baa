#pragma once

#include "controls/edits/TextEdits.h"
#include "platform/values/DateSense.h"
#include "widgets/editing/Refusals.h"

#include <QDateTimeEdit>

enum TDateOnError { deNull, deToday };

/// A date that is typed or taken from a calendar (F4), and may be empty.
///
/// The separators and the year can be left out: "0503" is the 5th of March. What was typed counts once the
/// edit is left or asked for its value; a text that is no date then brings the last date back.
class TEDateEdit : public TECustomEdit, public JudgedEntry {
    Q_OBJECT
public:
    explicit TEDateEdit(QWidget *parent = nullptr);

    /// With `deToday`, a text that is no date gives today.
    TDateOnError DateOnError = deNull;
    /// Which year a date gets that is typed without one. Screens declare it with `Item::dateSense`.
    DateCompletion Completion;
    /// For the end of a period; invalid while that has no start.
    std::function<QDate()> PeriodStart;

    /// Invalid when it is empty.
    QDate Date() const;
    void SetDate(QDate date);
    /// Null when it is empty. A moment that was set keeps its time until another day is chosen.
    QVariant GetValue() override;
    void SetValue(const QVariant &value) override;

    void DropDown();
    bool refusesEntry() override;

signals:
    /// Once for each new date, not for each key.
    void dateChanged(QDate date);

protected:
    QString translateKey(const QString &text) const override;
    void buttonClicked(int) override { DropDown(); }
    void settle() override;

private:
    std::optional<QDate> dateIn(QString text) const;
    QDateTime momentOf(const QString &text) const;
    QDateTime current() const { return momentOf(text()); }
    void take(const QDateTime &moment, bool notify);

    QDateTime moment_;
};

/// A time of day, bound as a fraction of a day. Up and Down step the part under the caret; Enter moves on.
class TETimeEdit : public DataControl<QTimeEdit> {
    Q_OBJECT
public:
    explicit TETimeEdit(QWidget *parent = nullptr);

    QVariant GetValue() override;
    /// What is no time gives midnight.
    void SetValue(const QVariant &value) override;
    QPoint GetCaretPos() const override { return GetEditCaretPos(*lineEdit()); }
    void SetCaretPos(QPoint position) override { SetEditCaretPos(*lineEdit(), position); }

protected:
    void keyPressEvent(QKeyEvent *event) override;
    void wheelEvent(QWheelEvent *event) override { wheelWhenFocused(event); }
};
