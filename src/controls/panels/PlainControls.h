#pragma once

#include "business/ControlBinding.h"

#include <QFrame>
#include <QGroupBox>
#include <QLabel>
#include <QListWidget>
#include <QPushButton>
#include <QScrollArea>
#include <QSplitter>
#include <QStackedWidget>

/// A typed address as a link: it keeps its own http, https or mailto scheme; otherwise it gets "mailto:" when
/// it has an "@", else "http://". Blanks alone give an empty text. Of a mail link only the address is left.
QString NormalizeLink(const QString &text);
/// Hands the normalised link to the desktop. False when it is none or can't be opened.
bool openLink(const QString &text);

/// A caption, or a field that is only shown. Its text is never read as markup.
class TELabel : public QLabel, public IECaptionControl {
    Q_OBJECT
public:
    explicit TELabel(QWidget *parent = nullptr) : TELabel({}, parent) {}
    explicit TELabel(const QString &caption, QWidget *parent = nullptr);

    NotifyEvent OnClick;

    /// Always Empty.
    QVariant GetValue() override { return {}; }
    void SetValue(const QVariant &value) override;
    void SetText(const QString &text) override { setText(text); }
    void SetReadOnly(bool readOnly) override { setEnabled(!readOnly); }

    /// The control that a click and the accelerator go to, and whose accessible name the caption is.
    QWidget *FocusControl() const { return buddy(); }
    void SetFocusControl(QWidget *control) { setBuddy(control); }
    /// The caption is an address, opened by a click, Enter or Space unless there is a `FocusControl`.
    void SetLinkMode(bool linkMode);

protected:
    void mousePressEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void paintEvent(QPaintEvent *event) override;

private:
    void Click();

    bool linkMode_ = false;
};

class TEButton : public QPushButton {
    Q_OBJECT
public:
    explicit TEButton(QWidget *parent = nullptr) : TEButton({}, parent) {}
    explicit TEButton(const QString &caption, QWidget *parent = nullptr);

    NotifyEvent OnClick;
};

/// Holds other controls. It has no bevel until it is given a frame style, and rarely a caption.
class TEPanel : public QFrame, public IEContainerControl {
    Q_OBJECT
public:
    using QFrame::QFrame;

    void SetCaption(const QString &caption, Qt::Alignment alignment = Qt::AlignHCenter);

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    QString caption_;
    Qt::Alignment alignment_;
};

/// Pages without tabs. It hands the focus on to the first control of its current page.
class TENotebook : public QStackedWidget {
    Q_OBJECT
public:
    using QStackedWidget::QStackedWidget;

protected:
    void focusInEvent(QFocusEvent *event) override;
};

/// A frameless page that scrolls when its controls don't fit, and shows what lies behind it.
class TEScrollBox : public QScrollArea {
    Q_OBJECT
public:
    explicit TEScrollBox(QWidget *parent = nullptr);

    /// The widget that takes the controls and their layout.
    QWidget *content() const { return widget(); }

    // The rest of the interface, which nothing in the program calls.

    void SelectFirstControl();
};

using TEGroupBox = QGroupBox;
using TEListBox = QListWidget;
using TESplitter = QSplitter;
using TEImage = QLabel;
