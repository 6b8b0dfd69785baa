#include "document_screens/forms/MoreFieldsDialog.h"

#include "business/company/ProductParameters.h"
#include "controls/panels/PlainControls.h"
#include "document_screens/SharedTexts.h"
#include "document_screens/forms/DocumentControls.h"
#include "documents/trade/Deposits.h"
#include "documents/trade/TradeDocument.h"
#include "foundation/options/ProductOptions.h"
#include "platform/messages/Prompts.h"
#include "screens/windows/Dialog.h"
#include "screens/windows/LookupHandles.h"

using namespace Form;

namespace {

constexpr TextId CounterValues{10535};
constexpr TextId DefaultVatCode{10539};
constexpr TextId PreviousDocument{10540};
constexpr TextId Margins{10541};
constexpr TextId WithholdingRate{10543};
constexpr TextId Charges{11534};
constexpr TextId Costs{12144};
constexpr TextId NextDocument{12152};
constexpr TextId CopyContact{12154};
constexpr TextId ReallyCopyContact{12159};
constexpr TextId ContactIsGone{12766};

class TfrmPceComplement : public TfrmDialog {
public:
    static constexpr TextId CaptionText{10530};
    static constexpr int HelpContext = 1214;

    explicit TfrmPceComplement(TVyPceAchVte &document) : document_(document), ve(document) {}

    /// There is nothing to cancel, so Esc too hands over what is being typed.
    void reject() override { accept(); }

protected:
    void CreateControls() override
    {
        FormHandles().SetDataObject(&document_);
        const Item figures = Stack{margins(), counterValues()}.stretch(0);
        addContent(Row{Stack{contact(), documents()}.width(64).stretch(),
                       figures.when(!figures.spec().children.empty())});
        btnOk = addButton(LoadText(Text::Close), [this] { accept(); });
        btnOk->setDefault(true);

        keepDisabledTextReadable(*this);
        if (document_.Lines().ReadOnly || document_.IsReadOnly())
            ControlLock().lock(document_, *this);
        document_.RefreshControls();
    }

    bool CanAccept() override
    {
        commitFocusedControl();
        return true;
    }

private:
    Item contact()
    {
        TEAction *copy =
            InitAction(ActionList(), {"actCopyContact", LoadText(CopyContact), -1, [this] { copyContact(); },
                                      enabledWhen([this] { return mayCopyContact(); })});
        const LookupSpec representatives{.listId = RecordType::Representative,
                                         .table = "Representant",
                                         .keyColumn = "rpID",
                                         .displayColumn = "rpNom",
                                         .targetField = "verpID"};
        return Group{tr("Contact"),
                     ve.contact("ve"),
                     button(*copy),
                     dropDown("verpID", representatives)
                         .caption(LoadText(Text::Representative))
                         .when(document_.IsVente()),
                     ve("veTel").caption(LoadText(Text::Phone)),
                     ve("veFax").caption(LoadText(Text::Fax)),
                     ve.mail("ve"),
                     ve.country("ve"),
                     ve("vecpdpID").caption(LoadText(Text::Province))};
    }

    Item documents() const
    {
        const DocumentKind &kind = document_.kind();
        const Items terms{ve.deliveryDate(),
                          ve.vatCode(document_.pe().TVAIdDef.name()).caption(LoadText(DefaultVatCode)),
                          ve("veIRPF").caption(LoadText(WithholdingRate)).width(6).unit("%")};
        return Group{tr("Document"), ve.shown("veDocPrec").caption(LoadText(PreviousDocument)),
                     ve.shown("veDocNext").caption(LoadText(NextDocument)).when(kind.is(DocRole::Invoice)),
                     kind.isDeposit() ? Items() : terms}
            .when(!kind.is(DocRole::DepositInvoice));
    }

    Item margins() const
    {
        if (!document_.IsVente())
            return Group{LoadText(Costs), ve("veMontHTNet").readOnly(),
                         field("peMontCout").caption(LoadText(Charges)).readOnly(),
                         ve("veCoutTot").readOnly()};
        return Group{LoadText(Margins), ve("vePR").readOnly(), ve("veMarge").readOnly(),
                     ve("veMargeHT").readOnly()}
            .when(!document_.IsPceAcompte());
    }

    Item counterValues() const
    {
        Items amounts;
        for (const QString name : {"veMontHTNet", "veTVA", "veRE", "veMontTTC"}) {
            if (name != u"veRE" || document_.IsVente())
                amounts.push_back(ve(name + 'F').caption(document_.header(name).get()->Caption).readOnly());
        }
        return Group{FormatText(CounterValues, GetAppParamsVy().GetExchangeCurrencyName()), amounts}.when(
            GetAppOptionsVy().ShowContreValeurs());
    }

    bool mayCopyContact() const
    {
        const auto isSet = [this](const QString &link) { return document_.header(link).integer(-1) != -1; };
        return !document_.isClosedToChanges() && std::ranges::none_of(DepositLink::All, isSet);
    }

    void copyContact()
    {
        commitFocusedControl();
        if (!document_.header("vecoID").text().isEmpty() && confirm(LoadText(ReallyCopyContact)) &&
            document_.EnsureEditing(false) && !document_.copyContactDetails())
            showError(LoadText(ContactIsGone));
    }

    TVyPceAchVte &document_;
    const HeaderItems ve;
};

} // namespace

void showComplement(TVyPceAchVte &document)
{
    create<TfrmPceComplement>(document)->ShowModal();
}
