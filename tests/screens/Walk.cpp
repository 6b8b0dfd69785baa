#include "business/CtrlLinks.h"
#include "controls/EComCtrls.h"
#include "foundation/AppDB.h"
#include "foundation/DataSet.h"
#include "screens/FormHandles.h"
#include "screens/NDL.h"
#include "tests/platform/StatementProbe.h"
#include "tests/screens/Desk.h"
#include "tests/support/Test.h"

namespace {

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
    const StatementProbe probe(GetAppDatabase().GetConnection());
    updateActions();
    if (probe.count() > 0)
        faults << "an update handler asks the database";
}

void turnPages(Desk &desk, TfrmNavigator &window)
{
    desk.picture(window.ClassName());
    int pictures = 0;
    for (QTabBar *tabs : window.findChildren<QTabBar *>()) {
        for (int tab = 1; tab < tabs->count(); ++tab) {
            if (!tabs->isTabVisible(tab))
                continue;
            tabs->setCurrentIndex(tab);
            desk.picture(window.ClassName() + '-' + QString::number(++pictures));
        }
    }
}

QStringList faultsOf(Desk &desk, const NavigatorClass &type)
{
    QStringList faults;
    faults << errorOf([&] {
        TfrmNavigator &window = desk.open(type.FormId, {.append = type.isRecordForm});
        if (window.GetCaption().isEmpty())
            faults << "no caption";
        if (const auto *list = dynamic_cast<TfrmNDList *>(&window); list && !list->GetDataSet().isOpen())
            faults << "its rows can't be read";
        checkBindings(window, faults);
        checkActions(window, faults);
        turnPages(desk, window);
    });
    faults << scriptedPrompts().takeShown();

    scriptedPrompts().answers = {Answer::No};
    if (!closeNavigators())
        faults << "it doesn't close";
    scriptedPrompts().reset();
    faults.removeAll(QString());
    return faults;
}

} // namespace

QStringList walkRegisteredScreens(Desk &desk, const QList<int> &skipped)
{
    QStringList faults;
    for (const NavigatorClass *type : GetNavigatorClassList()) {
        if (type != FindNavigatorClass(type->FormId) || skipped.contains(type->FormId))
            continue;
        for (const QString &fault : faultsOf(desk, *type))
            faults << type->name + ": " + fault;
    }
    return faults;
}
