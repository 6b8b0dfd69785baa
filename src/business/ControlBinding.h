#pragma once

// The only way in which business objects and look-ups know the controls of a screen.
//
// A control is a QObject that also inherits one or more of these interfaces; a binder asks for
// them with `dynamic_cast` and leaves alone a control that lacks one. The interfaces hold no
// state and never own the control. Conversions never throw: Empty and Null show as the empty
// text, no date or 0.

#include <QPoint>
#include <QString>
#include <QVariant>

#include <functional>

class EditButtons;
class QIcon;
class QObject;

using NotifyEvent = std::function<void(QObject *sender)>;
using ButtonClickEvent = std::function<void(QObject *sender, int buttonIndex)>;

/// The picture at a position of an image list; an empty function stands for no pictures.
using ImageSource = std::function<QIcon(int index)>;

enum TEditCharCase { ecNormal, ecUpperCase, ecLowerCase };

/// A control that shows and edits one value.
///
/// Texts travel as strings, a check box as true, false or Null (grey), an empty date and an
/// empty choice of a list edit as Null, numbers as `Currency` or double, a time of day as a
/// fraction of a day.
class IEDataControl {
public:
    /// (column, line) of the caret; (0, 0) for a control without one.
    virtual QPoint GetCaretPos() const { return {}; }
    /// Line -1 is the caret's own line; (-1, -1) only removes the selection.
    virtual void SetCaretPos(QPoint) {}

    /// Not const: an edit first settles what was typed (an unreadable date is dropped).
    virtual QVariant GetValue() = 0;
    virtual void SetValue(const QVariant &value) = 0;
    virtual void SetReadOnly(bool readOnly) = 0;

    /// The control's own change and exit (focus lost) events, which a binder replaces and later
    /// puts back. A control without them returns nothing and ignores the setters.
    virtual NotifyEvent GetOnChange() const { return {}; }
    virtual void SetOnChange(NotifyEvent) {}
    virtual NotifyEvent GetOnExit() const { return {}; }
    virtual void SetOnExit(NotifyEvent) {}

    /// Restrains typing only; a `maxLength` of 0 means unlimited.
    virtual void SetEditFormat(TEditCharCase, int /*maxLength*/) {}

    /// True when every change is a complete value (selection controls), false when the value
    /// is complete only once the control is left (typing controls).
    virtual bool ChangeCommitsValue() const { return false; }

protected:
    virtual ~IEDataControl() = default;
};

struct NumberFormat {
    QString displayFormat;
    int decimals = 15;
    int minValue = 0; ///< Equal bounds mean no limit.
    int maxValue = 0;
    bool money = false; ///< The value is exchanged as `Currency`, otherwise as a double.
};

class IENumericControl : public virtual IEDataControl {
public:
    virtual void SetNumberFormat(const NumberFormat &format) = 0;
};

/// A control that only displays: it is never read back into a field.
class IECaptionControl : public virtual IEDataControl {
public:
    virtual void SetText(const QString &text) = 0;
};

/// A control that stores one of several values and shows its description.
class IEListControl : public virtual IEDataControl {
public:
    /// An empty description shows the value itself.
    virtual void AddItem(const QString &value, const QString &description, int imageIndex = -1) = 0;
    /// The edit text stays.
    virtual void ClearItems() = 0;
    virtual void SetImages(ImageSource images) = 0;
    /// Replaces the items by those of three parallel ";" lists. Without descriptions the values
    /// are shown; `images` is taken only together with `imageIndexes`.
    virtual void SetItems(const QString &values, const QString &descriptions, ImageSource images,
                          const QString &imageIndexes) = 0;
};

/// An edit that carries look-up or browse buttons in its frame.
class IEButtonControl {
public:
    /// True when the edit also has a button of its own that drops a list down.
    virtual bool HasListButton() const { return false; }
    virtual EditButtons &GetButtons() = 0;
    virtual QString GetText() const = 0;
    virtual void SetText(const QString &text) = 0;
    virtual void SetOnButtonClick(ButtonClickEvent handler) = 0;
    /// Fired when the user asks a list edit for a value that it doesn't offer yet.
    virtual void SetOnValueNew(NotifyEvent) {}

protected:
    virtual ~IEButtonControl() = default;
};

/// Lets a page control keep the tool bars of its hidden pages from answering their keys.
class IEBarDockActions {
public:
    /// Suspends the actions of all bars of the window.
    virtual void SuspendActions() = 0;
    /// Flips the suspension of the actions of the bars in this dock.
    virtual void ToggleActions() = 0;

protected:
    virtual ~IEBarDockActions() = default;
};

/// Marks a control that only holds other controls.
class IEContainerControl {
protected:
    virtual ~IEContainerControl() = default;
};
