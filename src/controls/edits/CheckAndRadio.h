#pragma once

#include "controls/DataControl.h"
#include "foundation/dictionary/DictionaryTypes.h"
#include "widgets/editing/ChoiceLook.h"

#include <QCheckBox>
#include <QPointer>
#include <QRadioButton>

/// True, false, or grey for Null. It has the shared edit keys.
class TECheckBox : public DataControl<QCheckBox> {
    Q_OBJECT
public:
    explicit TECheckBox(QWidget *parent = nullptr) : TECheckBox({}, parent) {}
    explicit TECheckBox(const QString &caption, QWidget *parent = nullptr);

    /// Whether clicks can make it grey again. Null shows grey either way.
    bool AllowGrayed = false;
    /// The user can reach it but not change it. A binder's `SetReadOnly` disables it instead.
    bool ReadOnly = false;

    /// Grey is not checked, unlike in `isChecked`.
    bool Checked() const { return checkState() == Qt::Checked; }
    QVariant GetValue() override;
    void SetValue(const QVariant &value) override;
    bool ChangeCommitsValue() const override { return true; }

    /// Lets the caption wrap.
    void SetMultiLine(bool multiLine);
    QSize sizeHint() const override;
    QSize minimumSizeHint() const override { return sizeHint(); }
    int heightForWidth(int width) const override;

protected:
    void nextCheckState() override;
    bool hitButton(const QPoint &position) const override;
    void keyPressEvent(QKeyEvent *event) override;
    void paintEvent(QPaintEvent *event) override;

private:
    ChoiceLook look_;
};

class TERadioButton;

/// One value shown by a group of radio buttons; it is bound in their place.
///
/// The buttons whose value is the manager's, whatever the case, are checked: none when there is no such
/// button. Neither owns the other, and either may end first. The group is one stop for Tab, and the arrows
/// choose within it.
class TERadioManager : public QObject, public virtual IEDataControl {
    Q_OBJECT
public:
    explicit TERadioManager(QObject *owner = nullptr) : QObject(owner) {}

    NotifyEvent OnChange;

    const QString &Value() const { return value_; }
    /// From within `OnChange` it isn't told again, so that a refused choice can be taken back.
    void SetValue(const QVariant &value) override;
    QVariant GetValue() override { return value_; }
    /// Disables the buttons that it has now.
    void SetReadOnly(bool readOnly) override;
    NotifyEvent GetOnChange() const override { return OnChange; }
    void SetOnChange(NotifyEvent handler) override { OnChange = std::move(handler); }
    NotifyEvent GetOnExit() const override { return onExit_; }
    void SetOnExit(NotifyEvent handler) override { onExit_ = std::move(handler); }
    bool ChangeCommitsValue() const override { return true; }

    const QList<TERadioButton *> &Buttons() const { return buttons_; }
    /// A new button of this group, for a layout to take.
    TERadioButton *addChoice(const QString &value, const QString &caption, QWidget *parent = nullptr);

signals:
    void valueChanged(const QString &value);

private:
    friend class TERadioButton;

    void AddButton(TERadioButton *button);
    void RemoveButton(TERadioButton *button);
    void choose(const QString &value);
    void showValue();
    void chooseTabStop();
    void chooseNeighbour(TERadioButton *button, int direction);

    QList<TERadioButton *> buttons_;
    QString value_;
    NotifyEvent onExit_;
    bool applying_ = false;
};

enum TVerticalAlignment { vaTop, vaCenter, vaBottom };

/// Stands for one value of its manager. Without one it is an ordinary radio button. Enter moves on.
class TERadioButton : public QRadioButton {
    Q_OBJECT
public:
    explicit TERadioButton(QWidget *parent = nullptr) : TERadioButton({}, parent) {}
    explicit TERadioButton(const QString &caption, QWidget *parent = nullptr);
    ~TERadioButton() override;

    const QString &Value() const { return value_; }
    void SetValue(const QString &value);
    TERadioManager *RadioManager() const { return manager_; }
    void SetRadioManager(TERadioManager *manager);

    QSize sizeHint() const override;
    QSize minimumSizeHint() const override { return sizeHint(); }
    int heightForWidth(int width) const override;

    // The rest of the interface, which nothing in the program calls.

    void SetAlignment(TAlignment alignment);
    /// `taRightJustify` puts the mark after the caption.
    void SetAlignmentButton(TAlignment side);
    void SetVerticalAlignment(TVerticalAlignment alignment);
    void SetPushLike(bool pushLike);
    void SetWordWrap(bool wordWrap);

protected:
    void nextCheckState() override;
    bool hitButton(const QPoint &position) const override;
    void changeEvent(QEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void focusOutEvent(QFocusEvent *event) override;
    void paintEvent(QPaintEvent *event) override;

private:
    QString value_;
    QPointer<TERadioManager> manager_;
    ChoiceLook look_;
};
