// The commands of the design tab, and its context menu.

#include "controls/edits/ListEdits.h"
#include "foundation/installation/PictureLibrary.h"
#include "platform/messages/Prompts.h"
#include "printing/designer/BandCanvas.h"
#include "printing/designer/ColumnEditor.h"
#include "printing/designer/DesignPage.h"
#include "printing/designer/ModelTree.h"
#include "reports/components/Containers.h"
#include "reports/components/RuledTable.h"
#include "reports/components/TextComponents.h"
#include "reports/designer/LayoutEdits.h"

#include <QClipboard>
#include <QGuiApplication>

using Printed::BandKind;

namespace {

constexpr TextId UpperLine{1202};
constexpr TextId LowerLine{1203};
constexpr TextId KeepLines{1213};

struct Alignment {
    const char *name;
    const char *caption;
    const char *picture;
    Qt::AlignmentFlag flag;
};

constexpr Alignment Alignments[] = {
    {"actAlignLeft", QT_TR_NOOP("Aligner les bords gauches"), PictureName::AlignLeft, Qt::AlignLeft},
    {"actAlignCentre", QT_TR_NOOP("Aligner les centres"), PictureName::AlignCentre, Qt::AlignHCenter},
    {"actAlignRight", QT_TR_NOOP("Aligner les bords droits"), PictureName::AlignRight, Qt::AlignRight},
    {"actAlignTop", QT_TR_NOOP("Aligner les hauts"), PictureName::AlignTop, Qt::AlignTop},
    {"actAlignMiddle", QT_TR_NOOP("Aligner les milieux"), PictureName::AlignMiddle, Qt::AlignVCenter},
    {"actAlignBottom", QT_TR_NOOP("Aligner les bas"), PictureName::AlignBottom, Qt::AlignBottom},
};

void addSwitch(QMenu &menu, ModelEditor &editor, const char *property, TextId caption)
{
    const bool isOn = valueAs<bool>(editor.current().property(property));
    QAction *item = AddMenuItem(menu, {property, LoadText(caption), [&editor, property, isOn] {
                                           setSelectionProperty(editor, property, !isOn);
                                       }});
    item->setCheckable(true);
    item->setChecked(isOn);
}

/// What isn't a whole number changes nothing.
void addNumberQuestion(QMenu &menu, ModelEditor &editor, const char *property, const QString &caption,
                       const QString &prompt)
{
    AddMenuItem(menu, {property, caption + "…", [=, &editor] {
                           const auto typed = askText(
                               {caption, prompt, valueAs<QString>(editor.current().property(property))});
                           bool isNumber = false;
                           const int number = typed.value_or(QString()).toInt(&isNumber);
                           if (isNumber)
                               setSelectionProperty(editor, property, number);
                       }});
}

} // namespace

TEAction &DesignPage::addCommand(const QString &name, const QString &caption, const QIcon &icon,
                                 std::function<void()> execute, std::function<bool()> offered,
                                 const QKeySequence &key)
{
    TEAction &action =
        *InitAction(*actions_, {name, caption, -1, std::move(execute),
                                enabledWhen([this, offered] { return isVisible() && offered(); })});
    action.setIcon(icon);
    action.setToolTip(caption);
    action.setShortcut(key);
    action.setShortcutContext(Qt::WidgetShortcut);
    tree_->addAction(&action);
    return action;
}

QList<QAction *> DesignPage::commands(const QStringList &names) const
{
    QList<QAction *> found;
    for (const QString &name : names)
        found << actions_->Find(name);
    return found;
}

void DesignPage::createEditCommands()
{
    const auto hasComponents = [this] {
        return std::ranges::all_of(editor.selection(),
                                   [](QObject *object) { return qobject_cast<ReportComponent *>(object); });
    };
    const auto hasBands = [this] { return currentHolder(editor) != nullptr; };
    const auto isDeletable = [this] { return !deletableSelection(editor).isEmpty(); };
    const auto cut = [this] {
        const QString text = copySelection(editor);
        if (deleteSelected())
            QGuiApplication::clipboard()->setText(text);
    };
    const auto selectAll = [this] {
        QList<ReportObject *> all;
        for (const ReportBand *band : bandsInOrder(editor.scope()))
            all << band->parts<ReportObject>();
        editor.select(all);
    };
    addCommand("actCut", tr("Couper"), pictureIcon(Picture::EditCut), cut, hasComponents, QKeySequence::Cut);
    addCommand(
        "actCopy", tr("Copier"), pictureIcon(Picture::EditCopy),
        [this] { QGuiApplication::clipboard()->setText(copySelection(editor)); }, hasComponents,
        QKeySequence::Copy);
    addCommand(
        "actPaste", tr("Coller"), pictureIcon(Picture::EditPaste),
        [this] { pasteComponents(editor, QGuiApplication::clipboard()->text()); }, hasBands,
        QKeySequence::Paste);
    addCommand(
        "actDelete", tr("Supprimer"), pictureIcon(Picture::Delete), [this] { deleteSelected(); }, isDeletable,
        Qt::Key_Delete);
    addCommand(
        "actRename", tr("Changer le nom") + "…", {}, [this] { askToRename(editor, editor.current()); },
        [this] { return deletableSelection(editor).size() == 1 && &editor.current() != &editor.scope(); },
        Qt::Key_F2);
    addCommand("actSelectAll", tr("Tout sélectionner"), {}, selectAll, hasBands, QKeySequence::SelectAll);
}

void DesignPage::createBandCommands()
{
    const auto always = [] { return true; };
    for (int i = 0; i <= int(BandKind::Summary); ++i) {
        ReportBand sample;
        const BandKind kind = sample.Kind = BandKind(i);
        bandCommands_ << &addCommand(
            QString("actAdd") + QMetaEnum::fromType<BandKind>().valueToKey(i), sample.Caption(), {},
            [this, kind] { addBand(editor, kind); },
            [this, kind] { return placeForBand(editor, kind) != nullptr; });
    }
    addCommand(
        "actAddGroup", tr("Ajouter un groupe") + "…", loadResIcon(PictureName::PartGroup),
        [this] { askForGroup(); }, always);
    addCommand(
        "actPageSetup", tr("Papier et marges"), pictureIcon(Picture::PrnEntirePage),
        [this] { editor.select({&editor.report()}); }, always);
}

void DesignPage::createArrangeCommands()
{
    const auto atLeast = [this](int count) {
        return [this, count] { return editor.selectedComponents().size() >= count; };
    };
    for (const Alignment &alignment : Alignments)
        arrangeCommands_ << &addCommand(
            alignment.name, tr(alignment.caption), loadResIcon(alignment.picture),
            [this, &alignment] { alignSelection(editor, alignment.flag); }, atLeast(2));
    const auto toFront = [this] { bringSelectionToFront(editor); };
    const auto toBack = [this] { sendSelectionToBack(editor); };
    addCommand("actToFront", tr("Mettre au premier plan"), loadResIcon(PictureName::BringToFront), toFront,
               atLeast(1));
    addCommand("actToBack", tr("Mettre à l'arrière-plan"), loadResIcon(PictureName::SendToBack), toBack,
               atLeast(1));
    arrangeCommands_ << commands({"actToFront", "actToBack"});
}

void DesignPage::addEditCommands(QMenu &menu) const
{
    menu.addActions(commands({"actCut", "actCopy", "actPaste", "actDelete", "actRename", "actSelectAll"}));
}

void DesignPage::addBandCommands(QMenu &menu) const
{
    addSubMenu(menu, "addBand", tr("Ajouter une bande"))->addActions(bandCommands_);
    menu.addActions(commands({"actAddGroup", "actPageSetup"}));
}

void DesignPage::addArrangeCommands(QMenu &menu) const
{
    menu.addActions(arrangeCommands_);
}

bool DesignPage::deleteSelected()
{
    const QList<ReportObject *> objects = deletableSelection(editor);
    if (!mayDelete(objects.size() == 1 ? nameForUser(*objects.first()) : tr("La sélection"),
                   usesOf(editor.report(), objects)))
        return false;
    deleteSelection(editor);
    return true;
}

void DesignPage::askForGroup()
{
    auto *field = new TEImageEdit;
    field->setObjectName("field");
    const DataSource source = findSource(dataSourcesOf(editor.report()), {}, editor.scope());
    for (const PipelineField &offered : source.fields)
        field->AddItem(offered.Name, offered.shownName());
    field->AddItem({}, tr("(toutes les lignes ensemble)"));
    field->SetItemIndex(0);
    QString chosen;
    if (askInForm(tr("Ajouter un groupe"),
                  Form::Stack{Form::note(tr("Les lignes qui ont la même valeur dans ce champ s'impriment "
                                            "ensemble, entre un en-tête et un pied.")),
                              Form::control(tr("Grouper par"), field).width(40).stretch()},
                  [&] { chosen = field->Value(); }))
        addGroup(editor, chosen);
}

void DesignPage::showContextMenu(QPoint at)
{
    delete contextMenu_;
    QMenu *menu = contextMenu_ = new TEPopupMenu(this);
    if (editor.selection().size() == 1)
        addOwnCommands(*menu);
    menu->addSeparator();
    addEditCommands(*menu);
    menu->addSeparator();
    if (editor.selectedComponents().isEmpty())
        addBandCommands(*menu);
    else
        addArrangeCommands(*addSubMenu(*menu, "arrange", tr("Disposer")));
    menu->popup(at);
}

void DesignPage::addOwnCommands(QMenu &menu)
{
    const ReportObject *object = &editor.current();
    if (qobject_cast<const TEpTableau *>(object)) {
        AddMenuItem(menu, {"Column", LoadText(Text::FrameColumns) + "…", [this] { openSelection(); }});
        addSwitch(menu, editor, "ShowUpperLine", UpperLine);
        addSwitch(menu, editor, "ShowLowerLine", LowerLine);
        addSwitch(menu, editor, "KeepLines", KeepLines);
    } else if (qobject_cast<const TRotatedLabel *>(object)) {
        addNumberQuestion(menu, editor, "Angle", tr("Angle"), tr("Tourner de (degrés) :"));
    } else if (qobject_cast<const TSimpleGrid *>(object)) {
        addNumberQuestion(menu, editor, "ColCount", tr("Colonnes du cadre"), tr("Nombre de colonnes"));
        addNumberQuestion(menu, editor, "RowCount", tr("Rangées"), tr("Nombre de rangées"));
    } else if (qobject_cast<const TEpSubReport *>(object)) {
        AddMenuItem(menu, {"OpenSubReport", tr("Ouvrir ses bandes"), [this] { openSelection(); }});
    }
}
