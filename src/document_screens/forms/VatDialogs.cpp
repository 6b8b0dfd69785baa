#include "document_screens/forms/VatDialogs.h"

#include "controls/commands/SpeedButtons.h"
#include "controls/edits/CheckAndRadio.h"
#include "controls/edits/ListEdits.h"
#include "controls/grids/EditableTreeList.h"
#include "controls/panels/PlainControls.h"
#include "document_screens/SharedTexts.h"
#include "document_screens/forms/DocumentControls.h"
#include "documents/arithmetic/PricesAndRates.h"
#include "documents/base/DocumentVat.h"
#include "documents/trade/FormerRates.h"
#include "documents/trade/TradeDocument.h"
#include "foundation/options/Options.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Format.h"
#include "screens/windows/Dialog.h"

#include <QBoxLayout>

using namespace Form;

namespace {

constexpr TextId CodeCaption{10523};
constexpr TextId RateCaption{10524};
constexpr TextId TotalCaption{10529};
constexpr TextId ReallyUpdate{12780};
constexpr TextId DocumentRate{13052};
constexpr TextId CompanyRate{13053};
constexpr TextId KeepTotals{13054};
constexpr TextId ReplaceCode{13056};
constexpr TextId ReplaceBy{13057};
constexpr TextId ReallyExchange{13058};

constexpr char TwoDecimals[] = "#,##0.00";

Item figure(const QString &text)
{
    constexpr int Width = 14;
    auto *label = new TELabel(text);
    label->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
    return control(label).width(Width);
}

/// The surcharge follows where there is one: "21,00 + 5,20 %".
Item percentage(TaxRates rates)
{
    const QString surcharge =
        rates.surcharge == 0 ? QString() : " + " + formatNumber(rates.surcharge, TwoDecimals);
    return figure(formatNumber(rates.vat, TwoDecimals) + surcharge + " %");
}

class TfrmPceTVA : public TfrmDialog {
public:
    static constexpr TextId CaptionText{10522};
    static constexpr int HelpContext = 1213;

    explicit TfrmPceTVA(TVyPceAchVte &document) : document_(document) {}

protected:
    void CreateControls() override
    {
        addContent(make({}, grid_).named("recap").grow());
        grid_->SetFlat(GetAppOptions().Flat());
        addColumns();
        fill();

        const auto update = [this] {
            updateVatRates(document_);
            fill();
        };
        TEAction *action =
            InitAction(ActionList(), {"actMajTVA", LoadText(UpdateRatesCommand), -1, update,
                                      enabledWhen([this] { return VATChangeAllowed(document_); })});
        buttonsLayout().insertWidget(0, new TESpeedButton(*action, this));
        ActiveControl = btnOk = addButton(LoadText(Text::Close), [this] { accept(); });
        btnOk->setDefault(true);
    }

private:
    using Figure = std::function<Currency(const TRecapTVAItem &)>;
    static constexpr int ColumnWidth = 110;

    TreeColumn *addFigures(const QString &name, TextId caption)
    {
        auto *column = grid_->rows().AddColumn<TECurrencyColumn>(name, LoadText(caption));
        column->SetDisplayFormat(TwoDecimals);
        return column;
    }

    void addColumns()
    {
        RowList &rows = grid_->rows();
        rows.SetOptions({.rowSelect = true,
                         .showLines = false,
                         .showButtons = false,
                         .showRoot = false,
                         .showGrid = true});
        code_ = rows.AddColumn("Code", LoadText(CodeCaption));
        code_->Alignment = taCenter;
        rate_ = addFigures("Taux", RateCaption);

        const bool deposits = document_.UseAcomptes();
        const struct {
            const char *name;
            TextId caption;
            Figure figure;
            bool shown;
        } amounts[] = {
            {"MontHT", TextId{10525}, &TRecapTVAItem::base, true},
            {"MontTVA", TextId{10526}, &TRecapTVAItem::vat, true},
            {"MontTVAAc", TextId{11424}, &TRecapTVAItem::depositVat, deposits},
            {"MontTVASd", TextId{11425}, &TRecapTVAItem::vatLessDeposits, deposits},
            {"MontRE", TextId{10527}, &TRecapTVAItem::surcharge, document_.IsVente()},
        };
        for (const auto &amount : amounts) {
            if (amount.shown)
                amounts_.emplaceBack(addFigures(amount.name, amount.caption), amount.figure);
        }
        for (TreeColumn *column : rows.columns())
            column->SetWidth(ColumnWidth);
        // Beside the slots: the header, the gap, the totals and a margin.
        grid_->setMinimumSize(int(rows.columns().size()) * ColumnWidth + 2 * grid_->frameWidth(),
                              (TRecapTVA::Slots + 4) * rowHeightFor(*grid_));
    }

    void fill()
    {
        const auto setUnlessZero = [](RowNode &row, const TreeColumn *column, auto value) {
            if (value != decltype(value)())
                row.SetValue(column, value);
        };
        RowList &rows = grid_->rows();
        const TRecapTVA &recap = document_.Recap();
        rows.Clear();
        while (rows.Count() < std::max<int>(TRecapTVA::Slots, recap.size()) + 2)
            rows.Add();

        RowNode &totals = *rows.GetLastNode();
        totals.SetText(code_, LoadText(TotalCaption));
        for (int index = 0; index < recap.size(); ++index) {
            rows.Item(index)->SetText(code_, QString::number(recap[index].code));
            setUnlessZero(*rows.Item(index), rate_, recap[index].rates.vat);
        }
        for (const auto &[column, figure] : std::as_const(amounts_)) {
            Currency sum;
            for (int index = 0; index < recap.size(); ++index) {
                setUnlessZero(*rows.Item(index), column, figure(recap[index]));
                sum += figure(recap[index]);
            }
            setUnlessZero(totals, column, sum);
        }
    }

    TVyPceAchVte &document_;
    TEdxTreeList *grid_ = nullptr;
    TreeColumn *code_ = nullptr;
    TreeColumn *rate_ = nullptr;
    QList<std::pair<TreeColumn *, Figure>> amounts_;
};

/// A row for each VAT code of the document and, for a sale, the choice to keep the amounts with VAT.
class VatCodesDialog : public TfrmDialog {
public:
    explicit VatCodesDialog(const TVyPceAchVte &document) : document_(document) {}

    bool keepsTotals() const { return keepTotals_ && keepTotals_->isChecked(); }

protected:
    virtual Item heading() { return {}; }
    virtual Item rowOf(const TRecapTVAItem &item) = 0;

    void CreateControls() override
    {
        Items rows{heading()};
        for (const TRecapTVAItem &item : document_.Recap())
            rows.push_back(rowOf(item));
        addContent(Stack{rows});
        if (document_.IsVente())
            addContent(make(LoadText(KeepTotals), keepTotals_).named("keepTotals"));
        addOkCancel();
    }

    const TVyPceAchVte &document_;

private:
    TECheckBox *keepTotals_ = nullptr;
};

class TfrmChoiceTVA : public VatCodesDialog {
public:
    static constexpr TextId CaptionText{12781};
    using VatCodesDialog::VatCodesDialog;

    QList<int> chosenCodes() const
    {
        QList<int> codes = boxes_.keys();
        codes.removeIf([this](int code) { return !boxes_[code]->isChecked(); });
        return codes;
    }

protected:
    Item heading() override
    {
        return Row{control(new TELabel(LoadText(RateCaption))).bold().stretch(),
                   figure(LoadText(DocumentRate)).bold(), figure(LoadText(CompanyRate)).bold()};
    }

    Item rowOf(const TRecapTVAItem &item) override
    {
        const QString code = QString::number(item.code);
        const TaxRates present{TTva().GetRate(item.code),
                               document_.UseRE() ? TTva().GetRateRE(item.code) : 0};
        auto *box = boxes_[item.code] = new TECheckBox;
        box->setChecked(former_.codes.contains(item.code));
        return Row{control(LoadText(RateCaption) + ' ' + code, box).named("code" + code).stretch(),
                   percentage(document_.ratesOf(item.code)), percentage(present)};
    }

private:
    const FormerRates former_ = formerRatesOf(document_);
    QMap<int, TECheckBox *> boxes_;
};

class TfrmPermutTVA : public VatCodesDialog {
public:
    static constexpr TextId CaptionText{13055};
    using VatCodesDialog::VatCodesDialog;

    QMap<int, int> newByOld() const
    {
        QMap<int, int> changes;
        for (const auto &[code, list] : lists_.asKeyValueRange()) {
            if (list->ValueInt() != code)
                changes.insert(code, list->ValueInt());
        }
        return changes;
    }

protected:
    Item rowOf(const TRecapTVAItem &item) override
    {
        auto *list = lists_[item.code] = new TEImageEdit;
        fillVatCodes(*list, document_.Tva());
        list->SetValueInt(item.code);
        return Row{percentage({.vat = item.rates.vat}).width(7).caption(FormatText(ReplaceCode, item.code)),
                   control(LoadText(ReplaceBy), list).unit("%").named("code" + QString::number(item.code))};
    }

private:
    QMap<int, TEImageEdit *> lists_;
};

} // namespace

bool VATChangeAllowed(const TVyPceAchVte &document)
{
    return !document.IsReadOnly() && !document.Recap().isEmpty() && !document.isClosedToChanges() &&
           document.header("veDocLink").text().isEmpty();
}

void showVatRecap(TVyPceAchVte &document)
{
    create<TfrmPceTVA>(document)->ShowModal();
}

void updateVatRates(TVyPceAchVte &document)
{
    const auto dialog = create<TfrmChoiceTVA>(document);
    if (dialog->ShowModal() == mrOk && !dialog->chosenCodes().isEmpty() && confirm(LoadText(ReallyUpdate)))
        document.ApplyTVARates(dialog->chosenCodes(), dialog->keepsTotals(), !document.IsPceAcompte());
}

void exchangeVatCodes(TVyPceAchVte &document)
{
    const auto dialog = create<TfrmPermutTVA>(document);
    if (dialog->ShowModal() == mrOk && !dialog->newByOld().isEmpty() && confirm(LoadText(ReallyExchange)))
        document.ChangeTVACodes(dialog->newByOld(), dialog->keepsTotals());
}
