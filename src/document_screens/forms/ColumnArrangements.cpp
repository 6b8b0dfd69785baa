#include "document_screens/forms/ColumnArrangements.h"

#include "business/rows/RowList.h"
#include "controls/edits/TextEdits.h"
#include "controls/grids/EditableTreeList.h"
#include "foundation/installation/Paths.h"
#include "foundation/installation/ProgramFacts.h"
#include "platform/Translation.h"
#include "platform/messages/Prompts.h"
#include "screens/windows/Dialog.h"
#include "widgets/bars/Bars.h"

#include <QDir>

namespace {

constexpr TextId Unreadable{10497};
constexpr TextId ReallyDelete{10498};
constexpr TextId CustomizeItem{10506};
constexpr TextId SaveItem{10507};
constexpr TextId SaveAsItem{10508};
constexpr TextId DeleteItem{10509};
constexpr TextId HeaderRowsItem{10510};
constexpr TextId DefaultItem{10511};
constexpr TextId StandardItem{10512};
constexpr TextId NamePrompt{10520};
constexpr TextId NameMissing{10521};

constexpr char Section[] = "NDFPce";
constexpr int MostHeaderRows = 6;

QString withoutExtension(const QString &name)
{
    return withExtension(name, {});
}

class TfrmPceSaveColConf : public TfrmDialog {
public:
    static constexpr TextId CaptionText{10519};

    explicit TfrmPceSaveColConf(QStringList taken) : taken_(std::move(taken)) {}

    /// Spelt like the file that it replaces, if any.
    QString fileName() const
    {
        const QString name = name_->text() + '.' + GetAppVars().DocumentSetExt;
        const auto same = [&](const QString &other) { return name.compare(other, Qt::CaseInsensitive) == 0; };
        const auto found = std::ranges::find_if(taken_, same);
        return found == taken_.end() ? name : *found;
    }

protected:
    void CreateControls() override
    {
        addContent(Form::make(LoadText(NamePrompt), name_).width(30).named("name"));
        addOkCancel();
    }

    bool CanAccept() override
    {
        name_->setText(RemoveFileNameChars(name_->text()).trimmed());
        if (name_->text().isEmpty())
            throw Error(LoadText(NameMissing));
        return !taken_.contains(fileName()) ||
               confirm(tr("La configuration « %1 » existe déjà. La remplacer ?").arg(name_->text()),
                       Answer::No);
    }

private:
    const QStringList taken_;
    TEEdit *name_ = nullptr;
};

void tick(QAction &item, bool ticked)
{
    item.setCheckable(true);
    item.setChecked(ticked);
}

} // namespace

ColumnConfigs::ColumnConfigs(TEdxTreeList &view, QMenu &menu, QString folder, std::function<void()> standard,
                             std::function<void(const QString &)> makeDefault)
    : view_(view), menu_(menu), folder_(std::move(folder)), standard_(std::move(standard))
{
    menu.addSeparator();
    view.addAction(AddMenuItem(menu, {"CustomCol", LoadText(CustomizeItem),
                                      [this] { view_.ColumnsCustomizing(); }, QKeySequence("Ctrl+Shift+C")}));
    AddMenuItem(menu, {"ColSave", LoadText(SaveItem), [this] { save(!savedNames().contains(current_)); }});
    AddMenuItem(menu, {"ColSaveAs", LoadText(SaveAsItem), [this] { save(true); }});
    deleteItem_ = AddMenuItem(menu, {"ColDelete", LoadText(DeleteItem), [this] { remove(); }});
    headerRows_ = addSubMenu(menu, "EnteteL", LoadText(HeaderRowsItem));
    for (int count = 1; count <= MostHeaderRows; ++count) {
        const QString number = QString::number(count);
        AddMenuItem(*headerRows_, {"EnteteL" + number, number, [this, count] { setHeaderRows(count); }});
    }
    AddMenuItem(menu, {"ColDefault", LoadText(DefaultItem), [this, makeDefault] { makeDefault(current_); }});
    menu.addSeparator();
    addBuiltIn(Standard, LoadText(StandardItem), [] {});
    QObject::connect(&menu, &QMenu::aboutToShow, &view, guardedSlot([this] { ReloadColConfigs(); }));
}

void ColumnConfigs::addBuiltIn(const QString &name, const QString &caption, std::function<void()> arrange)
{
    builtIns_ << BuiltIn{name, AddMenuItem(menu_, {name, caption, [this, name] { apply(name); }}),
                         std::move(arrange)};
}

void ColumnConfigs::apply(const QString &name)
{
    view_.commitEditor();
    current_ = name;
    if (!savedNames().contains(name) || !load(name))
        view_.rows().updating([this] { arrangeBuiltIn(); });
}

void ColumnConfigs::arrangeBuiltIn()
{
    setHeaderRows(1);
    standard_();
    const auto builtIn = std::ranges::find(builtIns_, current_, &BuiltIn::name);
    if (builtIn == builtIns_.end())
        current_ = Standard;
    else
        builtIn->arrange();
}

void ColumnConfigs::setHeaderRows(int count)
{
    RowListOptions options = view_.rows().Options();
    if (std::exchange(options.HeaderMinRowCount, count) != count)
        view_.rows().SetOptions(options);
}

QStringList ColumnConfigs::savedNames() const
{
    return QDir(folder_).entryList({"*." + GetAppVars().DocumentSetExt}, QDir::Files | QDir::Hidden);
}

bool ColumnConfigs::load(const QString &name)
{
    try {
        view_.LoadFromIniFile(JoinPath(folder_, name), Section);
        return true;
    } catch (const Error &error) {
        showError(LoadText(Unreadable) + '\n' + error.message());
        return false;
    }
}

void ColumnConfigs::save(bool askName)
{
    QString name = current_;
    if (askName) {
        const auto dialog = create<TfrmPceSaveColConf>(savedNames());
        if (dialog->ShowModal() != mrOk)
            return;
        name = dialog->fileName();
    }
    ForceFolders(folder_);
    view_.SaveToIniFile(JoinPath(folder_, name), Section);
    current_ = name;
}

void ColumnConfigs::remove()
{
    if (!savedNames().contains(current_) ||
        !confirm(FormatText(ReallyDelete, withoutExtension(current_)), Answer::No))
        return;
    if (QFile file(JoinPath(folder_, current_)); !file.remove())
        throw Error(current_ + ": " + file.errorString());
    current_ = Standard;
}

void ColumnConfigs::ReloadColConfigs()
{
    qDeleteAll(std::exchange(savedItems_, {}));
    const QStringList names = savedNames();
    for (const QString &name : names) {
        const QString number = QString::number(savedItems_.size());
        savedItems_ << AddMenuItem(menu_, {"_C_o_l_Config" + number,
                                           number + '-' + withLiteralAmpersands(withoutExtension(name)),
                                           [this, name] { apply(name); }});
        tick(*savedItems_.last(), name == current_);
    }
    for (const BuiltIn &builtIn : std::as_const(builtIns_))
        tick(*builtIn.item, builtIn.name == current_);
    int count = 0;
    for (QAction *item : headerRows_->actions())
        tick(*item, ++count == view_.rows().Options().HeaderMinRowCount);
    deleteItem_->setEnabled(names.contains(current_));
}
