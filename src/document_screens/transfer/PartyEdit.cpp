#include "document_screens/transfer/PartyEdit.h"

#include "controls/edits/ButtonEdits.h"
#include "controls/panels/PlainControls.h"
#include "foundation/installation/NumberedTexts.h"
#include "screens/ScreenIds.h"
#include "settlements/SharedTexts.h"
#include "settlements/TradeSide.h"
#include "settlements/third_parties/StoredParties.h"
#include "widgets/Look.h"

namespace {

constexpr int CodeWidth = 16;
constexpr int NameWidth = 32;

} // namespace

QString PartyEdit::kindName() const
{
    return LoadText(sale_ ? Text::Customer : Text::Supplier);
}

Form::Item PartyEdit::item(const QString &caption, const QString &name)
{
    using namespace Form;
    const auto followCode = [this](TEButtonEdit &edit) {
        edit.SetEditFormat(ecUpperCase, 0);
        QObject::connect(&edit, &QLineEdit::textChanged, &edit,
                         [this] { guarded([this] { name_->setText(partyName().value_or(QString())); }); });
    };
    return Row{lookup({}, {.listId = sale_ ? RecordType::Customer : RecordType::Supplier, .listOnly = true})
                   .caption(caption)
                   .named(name)
                   .width(CodeWidth)
                   .into(edit_)
                   .with<TEButtonEdit>(followCode),
               make({}, name_).named(name + "Nom").stretch().with<TELabel>([](TELabel &label) {
                   // A dialog that grew with the name would take its button from under the mouse.
                   label.setMinimumWidth(editSize(label, NameWidth).width());
               })};
}

QString PartyEdit::code() const
{
    return edit_->text().trimmed();
}

std::optional<QString> PartyEdit::partyName() const
{
    const auto party = storedParty(sale_ ? salesSide() : purchaseSide(), code());
    if (!party || (sale_ && prospects_ == WithoutProspects && party->typeCode != "C"))
        return std::nullopt;
    return party->name;
}
