#include "document_screens/forms/DocumentControls.h"

#include "business/objects/ControlLinks.h"
#include "controls/edits/ButtonEdits.h"
#include "controls/edits/DateEdits.h"
#include "controls/edits/ListEdits.h"
#include "document_screens/SharedTexts.h"
#include "documents/base/Document.h"
#include "documents/base/DocumentVat.h"
#include "foundation/installation/PictureLibrary.h"
#include "foundation/installation/ProgramFacts.h"
#include "platform/Translation.h"
#include "screens/ScreenIds.h"

#include <QLabel>

using namespace Form;

namespace {

constexpr TextId CountryCaption{10839};
constexpr TextId MailCaption{10843};
constexpr TextId DeliveredOn{11431};
constexpr TextId ContactCaption{11437};
constexpr TextId ReturnedOn{11533};

// The tabs of the list of contacts
constexpr int CustomerContacts = 1;
constexpr int SupplierContacts = 3;

void todayOnError(TEDateEdit &edit)
{
    edit.DateOnError = deToday;
}

} // namespace

Item HeaderItems::operator()(const QString &name) const
{
    return field(document_.MapFieldEnt(name));
}

Item HeaderItems::shown(const QString &name) const
{
    return Form::shown(document_.MapFieldEnt(name));
}

Item HeaderItems::documentDate() const
{
    return (*this)("veDate").dateSense(DateSense::Own).with<TEDateEdit>(todayOnError);
}

Item HeaderItems::dateBeside(const QString &name, DateSense sense) const
{
    return (*this)(name).dateSense(sense, [&document = document_] { return document.pe().Date.date(); });
}

Item HeaderItems::deliveryDate() const
{
    const TextId caption = document_.kind().isReturn() ? ReturnedOn
                           : document_.IsVente()       ? DeliveredOn
                                                       : Text::Receipt;
    return dateBeside("veDateLivr", document_.kind().deliverySense())
        .caption(LoadText(caption))
        .with<TEDateEdit>(todayOnError);
}

Item HeaderItems::attachedFile() const
{
    return (*this)("veFichier")
        .caption(tr("Document associé"))
        .as<TEFileOpenEdit>()
        .with<TEFileOpenEdit>(
            [](TEFileOpenEdit &edit) { edit.InitButtons(GetAppVars().DocumentFileFilter); });
}

Item HeaderItems::vatCode(const QString &name) const
{
    return field(name).as<TEImageEdit>().with<TEImageEdit>(
        [&document = document_](TEImageEdit &list) { fillVatCodes(list, document.Tva()); });
}

Item HeaderItems::contact(const QString &stem) const
{
    const LookupSpec contacts{.listId = RecordType::Contact,
                              .refreshAfterPick = true,
                              .filterId = document_.IsVente() ? CustomerContacts : SupplierContacts};
    return Row{lookup(document_.MapFieldEnt(stem + "coID"), contacts).caption(LoadText(ContactCaption)),
               (*this)(stem + "Contact").noCaption()};
}

Item HeaderItems::postCode(const QString &stem) const
{
    return lookup(document_.MapFieldEnt(stem + "CP"), {.listId = RecordType::PostCode,
                                                       .targetField = document_.MapFieldEnt(stem + "cpID"),
                                                       .refreshAfterPick = true})
        .caption(tr("CP / Ville"));
}

Item HeaderItems::country(const QString &stem) const
{
    return Row{
        lookup(document_.MapFieldEnt(stem + "paID"), RecordType::Country).caption(LoadText(CountryCaption)),
        (*this)(stem + "Pays").noCaption()};
}

Item HeaderItems::mail(const QString &stem) const
{
    return (*this)(stem + "Mail")
        .caption(LoadText(MailCaption))
        .as<TEHyperLinkEdit>()
        .with([](QWidget &edit) { SetButtonGlyphs(&edit, {Picture::MailTo}); });
}

void fillVatCodes(TEImageEdit &list, const TTva &vat)
{
    list.ClearItems();
    for (const QString &label : vat.labels())
        list.AddIntItem(list.count(), label);
    list.valueOfTyped = [&vat](const QString &typed) { return vat.codeOfNumber(typed); };
    list.setMaxVisibleItems(list.count());
    list.updateGeometry();
}

void keepDisabledTextReadable(QWidget &container)
{
    QPalette palette;
    for (const QPalette::ColorRole role : {QPalette::Text, QPalette::ButtonText})
        palette.setColor(QPalette::Disabled, role,
                         container.palette().color(QPalette::Active, role).lighter(160));
    const auto fades = [&](const QWidget &control) {
        return control.palette().color(QPalette::Disabled, QPalette::Text) ==
               container.palette().color(QPalette::Disabled, QPalette::Text);
    };
    for (QWidget *control : container.findChildren<QWidget *>()) {
        if ((qobject_cast<QLineEdit *>(control) || qobject_cast<QComboBox *>(control)) && fades(*control))
            control->setPalette(palette.resolve(control->palette()));
    }
}

void ControlLock::lock(TAppObjData &object, const QWidget &container)
{
    const TCtrlLinks &links = object.GetCtrlLinks();
    for (int index = 0; index < links.Count(); ++index) {
        auto *widget = qobject_cast<QWidget *>(links.GetItem(index).Control());
        auto *control = dynamic_cast<IEDataControl *>(widget);
        if (control && !qobject_cast<QLabel *>(widget) && container.isAncestorOf(widget) &&
            widget->isEnabled()) {
            control->SetReadOnly(true);
            locked_ << widget;
        }
    }
}

void ControlLock::release()
{
    for (const QPointer<QWidget> &widget : std::exchange(locked_, {})) {
        if (auto *control = dynamic_cast<IEDataControl *>(widget.data()))
            control->SetReadOnly(false);
    }
}
