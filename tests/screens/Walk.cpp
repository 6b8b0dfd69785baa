#include "business/objects/ControlLinks.h"
#include "controls/panels/PagesAndStatusBar.h"
#include "foundation/company/Database.h"
#include "foundation/data_sets/DataSet.h"
#include "foundation/rights/ProductRights.h"
#include "screens/frame/HelpPages.h"
#include "screens/lists/ListWindow.h"
#include "screens/windows/LookupHandles.h"
#include "screens/windows/NarrowWindow.h"
#include "screens/windows/RecordForm.h"
#include "tests/platform/StatementProbe.h"
#include "tests/screens/Desk.h"
#include "tests/support/Test.h"
#include "widgets/HelpContext.h"

#include <QApplication>
#include <QFileInfo>
#include <QLabel>
#include <QMdiSubWindow>
#include <QScopedValueRollback>
#include <QScrollArea>
#include <QScrollBar>

namespace {

QString nameOf(const QWidget *widget)
{
    return widget->metaObject()->className() + (' ' + widget->objectName());
}

void checkBindings(TfrmNavigator &window, QStringList &faults)
{
    if (TAppObjData *object = window.FormHandles().DataObject()) {
        const TCtrlLinks &links = object->GetCtrlLinks();
        for (int index = 0; index < links.Count(); ++index) {
            if (!links.GetItem(index).GetField())
                faults << "no field " + links.GetItem(index).FieldName();
        }
    }
    for (const TFormHandle &handle : window.FormHandles())
        window.FormHandles().FillList(handle.Control);
}

void checkActions(TfrmNavigator &window, QStringList &faults)
{
    for (const TNavigatorFormAction &entry : window.Actions()) {
        if (entry.Action->text().isEmpty())
            faults << entry.Action->objectName() + " has no caption";
    }
    for (const bool onWindow : {true, false}) {
        QList<QAction *> neighbours;
        for (const TNavigatorFormAction &entry : window.Actions()) {
            if ((entry.Group == TNavigatorFormAction::Main) == onWindow)
                neighbours << entry.Action;
        }
        faults << lookalikes(neighbours);
    }
    faults << unexplained(window);
    const StatementProbe probe(GetAppDatabase().GetConnection());
    updateActions();
    if (probe.count() > 0)
        faults << "an update handler asks the database";
}

/// In half of a small screen, no control may lie on another or hang out of what holds it.
void checkHalfWidth(Desk &desk, TfrmNavigator &window, QStringList &faults)
{
    constexpr QSize Half(540, 620);
    QMdiSubWindow *child = window.childWindow();
    if (!child)
        return;
    child->showNormal();
    child->setGeometry({{}, Half});
    desk.settle();
    desk.picture(window.ClassName() + "-narrow");

    for (const QString &fault : outOfReach(window))
        faults << fault + " in a narrow window";
    const auto scrollsSideways = [](const QScrollArea *page) {
        return page->isVisible() && page->horizontalScrollBar()->maximum() > 0;
    };
    if (dynamic_cast<TfrmNDForm *>(&window) &&
        std::ranges::any_of(window.findChildren<QScrollArea *>(), scrollsSideways))
        faults << "a page scrolls sideways in a narrow window";
    child->showMaximized();
    desk.settle();
}

/// Each box has a caption, or shares its neighbour's and says its own name.
void checkNames(const TfrmNavigator &window, QStringList &faults)
{
    const auto isNamed = [&](const QWidget *box) {
        return !box->accessibleName().isEmpty() ||
               std::ranges::any_of(window.findChildren<QLabel *>(), [box](const QLabel *label) {
                   return label->isVisible() && label->buddy() == box;
               });
    };
    for (const QWidget *box : window.findChildren<QWidget *>()) {
        const bool isBox =
            box->inherits("QLineEdit") || box->inherits("QComboBox") || box->inherits("QAbstractSpinBox");
        if (isBox && box->isVisible() && !box->parentWidget()->inherits("QComboBox") &&
            !box->parentWidget()->inherits("QAbstractSpinBox") && !isNamed(box))
            faults << nameOf(box) + " has no label";
    }
}

/// The key must stay in the window and reach every control that is shown.
void checkRound(Desk &desk, TfrmNavigator &window, Qt::Key key, QStringList &faults)
{
    QWidgetList missed = window.findChildren<QWidget *>();
    missed.removeIf([](const QWidget *control) {
        return !control->isVisible() || !control->isEnabled() || control->focusProxy() ||
               !(control->focusPolicy() & Qt::TabFocus);
    });
    for (qsizetype presses = 2 * missed.size(); presses > 0 && !missed.isEmpty(); --presses) {
        if (!window.isAncestorOf(QApplication::focusWidget()) && !QApplication::activePopupWidget()) {
            faults << "the focus is outside the window";
            return;
        }
        missed.removeIf([&](const QWidget *control) { return control->isAncestorOf(window.focusWidget()); });
        desk.press(key);
    }
    if (QWidget *list = QApplication::activePopupWidget())
        list->close();
    for (const QWidget *control : std::as_const(missed))
        faults << QKeySequence(key).toString() + " doesn't reach " + nameOf(control);
}

/// F1 must lead to a page about this screen, not just to one about any list or record.
void checkHelp(const TfrmNavigator &window, QStringList &faults)
{
    const QStringList general = {"index.html", "listas.html", "fichas.html"};
    const QFileInfo page(helpPageOf(helpContextOf(QApplication::focusWidget()), window.GetFormId()));
    if (!page.exists() || general.contains(page.fileName()))
        faults << "its help is " + page.fileName();
}

void turnPages(Desk &desk, TfrmNavigator &window, QStringList &faults)
{
    const auto visit = [&](const QString &picture) {
        desk.picture(picture);
        checkNames(window, faults);
        checkHelp(window, faults);
        for (const Qt::Key key : {Qt::Key_Tab, Qt::Key_Backtab})
            checkRound(desk, window, key, faults);
    };
    visit(window.ClassName());
    int pictures = 0;
    for (QTabBar *tabs : window.findChildren<QTabBar *>()) {
        for (int tab = 1; tab < tabs->count(); ++tab) {
            if (!tabs->isTabVisible(tab))
                continue;
            tabs->setCurrentIndex(tab);
            visit(window.ClassName() + '-' + QString::number(++pictures));
        }
    }
}

QStringList faultsOf(Desk &desk, const NavigatorClass &type, const PrintScreenQuery &prints)
{
    QStringList faults;
    faults << errorOf([&] {
        TfrmNavigator &window = desk.open(type.FormId, {.append = type.isRecordForm});
        if (window.GetCaption().isEmpty())
            faults << "no caption";
        if (const auto *list = dynamic_cast<TfrmNDList *>(&window)) {
            if (!list->GetDataSet().isOpen())
                faults << "its rows can't be read";
            const int right =
                list->ListTemplate() ? rightBehindLinks(list->ListTemplate()->MasterTable()) : Right::None;
            if (right != Right::None && right != type.RightsType)
                faults << "behind links its columns follow another right";
        }
        checkBindings(window, faults);
        checkActions(window, faults);
        if (prints && window.CanPrint() && window.GetPrintFormId() != Screen::None &&
            !prints(window.GetPrintFormId()))
            faults << "Print answers that it can't";
        checkHalfWidth(desk, window, faults);
        const bool wasModified = window.IsModified();
        turnPages(desk, window, faults);
        if (window.IsModified() && !wasModified)
            faults << "Tab alone changes the record";
    });
    faults << scriptedPrompts().takeShown();

    scriptedPrompts().answers = {Answer::No};
    if (!closeNavigators())
        faults << "it doesn't close";
    scriptedPrompts().reset();
    faults.removeAll(QString());
    return faults;
}

/// The record that the form's list stands on; Null when it has no list, or none that begins with such a
/// record.
QVariant storedRecord(Desk &desk, int formId)
{
    const int listId = Screen::listOf(formId);
    if (!FindNavigatorClass(listId))
        return {};
    const TfrmNavigator &list = desk.open(listId);
    return list.GetRecordFormId() == formId ? list.GetKey() : QVariant();
}

/// Whether the command opened nothing but told that there is no such screen.
bool leadsNowhere(Desk &desk, const TfrmNavigator &window, const QString &command)
{
    scriptedPrompts().reset();
    window.findChild<QAction *>(command)->trigger();
    desk.settle();
    const QStringList shown = scriptedPrompts().takeShown();
    return shown.contains(LoadText(TextId{49})) || shown.contains(LoadText(TextId{497}));
}

void giveUpAll()
{
    scriptedPrompts().answers = QList<Answer>(childNavigators().size(), Answer::No);
    closeNavigators();
    scriptedPrompts().reset();
}

QStringList deadEndsOf(Desk &desk, const NavigatorClass &type)
{
    const QVariant key = type.isRecordForm ? storedRecord(desk, type.FormId) : QVariant();
    const OpenRequest request{.key = key, .append = type.isRecordForm && isNothing(key)};
    giveUpAll();
    QPointer<TfrmNavigator> window = &desk.open(type.FormId, request);
    QStringList commands;
    for (const TNavigatorFormAction &entry : window->Actions())
        commands << entry.Action->objectName();
    commands.removeIf([&](const QString &command) {
        if (childNavigators() != QList{window.data()}) {
            giveUpAll();
            window = &desk.open(type.FormId, request);
        }
        return !desk.offers(command) || !leadsNowhere(desk, *window, command);
    });
    return commands;
}

} // namespace

QStringList outOfReach(const QWidget &window)
{
    QWidgetList controls = window.findChildren<QWidget *>();
    controls.removeIf([](const QWidget *widget) {
        return !widget->isVisible() || widget->isWindow() || !widget->parentWidget()->layout();
    });
    QStringList faults;
    const QSize room = roomOn(*window.screen()).size();
    if (window.isWindow() && window.size().boundedTo(room) != window.size())
        faults << "it is larger than its screen";
    const auto scrolls = [](const QScrollArea *box) {
        return box->isVisible() && dynamic_cast<const ContentBox *>(box) &&
               !dynamic_cast<const StripBox *>(box) && box->verticalScrollBar()->maximum() > 0;
    };
    if (window.isWindow() && window.height() < room.height() &&
        std::ranges::any_of(window.findChildren<QScrollArea *>(), scrolls))
        faults << "it scrolls although its screen has room";
    for (const QWidget *control : std::as_const(controls)) {
        const auto liesOnIt = [control](const QWidget *other) {
            return other != control && other->parent() == control->parent() &&
                   other->geometry().intersects(control->geometry());
        };
        const bool isInput = control->focusPolicy() != Qt::NoFocus && !qobject_cast<const QTabBar *>(control);
        if (isInput && std::ranges::any_of(controls, liesOnIt))
            faults << nameOf(control) + " is overlapped";
        if (isInput && !control->parentWidget()->rect().contains(control->geometry()))
            faults << nameOf(control) + " is cut";
    }
    return faults;
}

QStringList findDeadEnds(Desk &desk, const QList<int> &skipped)
{
    const QScopedValueRollback cancelling(desk.cancelsDialogs, true);
    QStringList faults;
    for (const NavigatorClass *type : GetNavigatorClassList()) {
        if (type != FindNavigatorClass(type->FormId) || skipped.contains(type->FormId))
            continue;
        const QString failure = errorOf([&] {
            for (const QString &command : deadEndsOf(desk, *type))
                faults << type->name + ": " + command + " leads nowhere";
        });
        if (!failure.isEmpty())
            faults << type->name + ": " + failure;
        giveUpAll();
    }
    return faults;
}

QStringList walkRegisteredScreens(Desk &desk, const QList<int> &skipped, const PrintScreenQuery &prints)
{
    QStringList faults;
    for (const NavigatorClass *type : GetNavigatorClassList()) {
        if (type != FindNavigatorClass(type->FormId) || skipped.contains(type->FormId))
            continue;
        for (const QString &fault : faultsOf(desk, *type, prints))
            faults << type->name + ": " + fault;
    }
    return faults;
}
