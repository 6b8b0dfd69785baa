#pragma once

#include "controls/panels/PagesAndStatusBar.h"

#include <QPointer>

/// The property in which a window keeps the part of its title that names its record.
inline constexpr char RecordInTitle[] = "recordInTitle";

class QMdiArea;
class QMdiSubWindow;

/// A tab for each open child window of a frame, in the order in which they were opened.
///
/// It follows the windows without their help: a new or closed one shows once the event loop runs. Choosing
/// a tab activates its window, and a right click offers the window's menu. The strip never takes the focus.
/// Where a title doesn't fit, its state in brackets goes first, and then the kind of its record, which the
/// picture tells: a document keeps its number and a customer his name.
class TMDITabControl : public TETabControl {
    Q_OBJECT
public:
    explicit TMDITabControl(QWidget *parent = nullptr);

    /// The user clicked the tab of this window, which is active by now.
    std::function<void(QMdiSubWindow &window)> OnWindowClicked;

    /// Null detaches it. Throws for a form that holds no area for child windows.
    void SetMDIForm(QWidget *form);
    /// Null for a tab that isn't there.
    QMdiSubWindow *WindowAt(int tab) const;

    // The rest of the interface, which nothing in the program calls.

    bool IsAttached() const;

protected:
    QSize tabSizeHint(int index) const override;
    QSize minimumTabSizeHint(int index) const override { return tabSizeHint(index); }
    bool eventFilter(QObject *watched, QEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void contextMenuEvent(QContextMenuEvent *event) override;

private:
    int widestTab() const;
    int tabOf(const QObject *window) const;
    void rebuildSoon();
    void rebuild();
    void describe(int tab);
    void selectActiveTab();

    QPointer<QMdiArea> area_;
    QList<QPointer<QMdiSubWindow>> windows_;
    bool rebuildPending_ = false;
    bool following_ = false; ///< the tabs are being brought in line with the windows, not the reverse
};
