#include "accounting/entries/Ledger.h"

#include "business/company/Province.h"
#include "foundation/company/Database.h"
#include "foundation/installation/NumberedTexts.h"
#include "platform/values/Format.h"
#include "settlements/TradeSide.h"

namespace accounting {

namespace {

constexpr TextId NoTaxIdKind{3765};
constexpr TextId DoesNotBalance{24400};
constexpr TextId LineWithoutAccount{24401};

constexpr int AllDecimals = 4;

} // namespace

Party TComptaInfo::AddTiersAccount(const QString &code, const TradeSide &side)
{
    QHash<QString, Party> &known = side.isPurchases ? suppliers_ : customers_;
    const QString key = code.toUpper();
    const auto found = known.constFind(key);
    return found != known.cend() ? *found : *known.insert(key, readParty(code, side));
}

Party TComptaInfo::readParty(const QString &code, const TradeSide &side)
{
    const QString surcharge = side.isPurchases ? "0" : "clRE";
    const QString sql =
        "SELECT clCompte,clNom,clCivilite,clTypeCompta,clAdr1,clAdr2,clCP,clVille,clpaID,clPays,"
        "coNom,clTel,clFax,clCIF,clNII,clTypeCIF," +
        surcharge + " FROM Client LEFT JOIN Contact ON coID=clcoID WHERE clID=?";
    const QVariantList row = GetAppDatabase().rows(side.sql(sql), {code}).value(0);
    if (row.isEmpty())
        return {Rules.of(side).thirdParty};

    const auto text = [&](int column) { return valueAs<QString>(row[column]); };
    const Party party{.account = Rules.thirdPartyAccount(side, text(0)),
                      .name = text(1),
                      .title = text(2),
                      .regime = vatRegimeOf(text(3))};
    const TCompte account{.number = party.account,
                          .name = party.name,
                          .kind = side.isPurchases ? AccountKind::Supplier : AccountKind::Customer,
                          .regime = party.regime,
                          .partyCode = code,
                          .exportName = party.name,
                          .address = text(4) + ' ' + text(5),
                          .postCode = text(6),
                          .city = text(7),
                          .province = provinceOf(text(6), text(8)),
                          .countryCode = text(8),
                          .country = text(9),
                          .contact = text(10),
                          .phone = text(11),
                          .fax = text(12),
                          .taxId = text(13),
                          .secondTaxId = text(14),
                          .taxIdKind = text(15),
                          .bearsSurcharge = valueAs<bool>(row[16])};
    Accounts.AddAccount(account);
    if (needs_.taxIdKinds && account.taxIdKind.isEmpty())
        Errors.AddError(FormatText(NoTaxIdKind, QString(code + ' ' + party.name)));
    return party;
}

QString TComptaInfo::provinceOf(const QString &postCode, const QString &country)
{
    const QString code = postCode.left(2), key = code + country;
    if (code.size() == 2 && !provinces_.contains(key)) {
        provinces_[key] = GetProvinceFromCP(code, country);
        // The look-up takes a failure for an unknown code.
        if (GetAppDatabase().lastFailed())
            throw *GetAppDatabase().lastError();
    }
    return provinces_.value(key);
}

void TComptaInfo::AddEntry(TEcritureCpta entry, const QString &kindName)
{
    for (const TEcritureLigne &line : entry.lines) {
        if (line.amount > 0)
            Accounts.noteUsed(line.account);
    }
    entry.DropZeroLines(needs_.KeepEmptyVatLines);
    entry.Normalize(needs_, [this](int code) { return Rules.sales.ofCode(code).carriageVatWithSurcharge; });
    entry.GroupBySense();
    check(entry, kindName);

    entry.lines.shrink_to_fit();
    lineCount_ += std::ssize(entry.lines);
    entries_.push_back(std::move(entry));
}

void TComptaInfo::check(const TEcritureCpta &entry, const QString &kindName)
{
    // A company that keeps more decimals than the format may balance and still not do so in the file.
    for (const int decimals : {AllDecimals, needs_.decimals}) {
        if (const Currency difference = entry.imbalance(decimals); !difference.isZero()) {
            Errors.AddError(FormatText(DoesNotBalance, kindName, entry.number,
                                       formatNumber(difference.abs(), "#,##0.00##")));
            break;
        }
    }
    if (std::ranges::any_of(entry.lines, [](const auto &line) { return line.account.trimmed().isEmpty(); }))
        Errors.AddError(FormatText(LineWithoutAccount, kindName, entry.number));
}

} // namespace accounting
