#pragma once

#include <QPlainTextEdit>

/// A script with numbered lines, one of which can be marked as wrong. It has no undo of its own.
class CodeEdit : public QPlainTextEdit {
public:
    CodeEdit();

    /// Replaces the text unless it is that already, and leaves the caret where the two differ.
    void showCode(const QString &code);
    /// Lines count from 1; 0 is none.
    void markLine(int line);
    void goToLine(int line);

protected:
    void resizeEvent(QResizeEvent *event) override;
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    void paintNumbers();

    QWidget *numbers_;
};
