#include "foundation/installation/Countries.h"

#include "foundation/installation/NumberedTexts.h"
#include "platform/values/Collation.h"

namespace {

/// The names are numbered texts in the order of this list.
constexpr int FirstNameText = 1520;
constexpr const char *Codes =
    "AF ZA AL DZ DE AD AO AN SA AR AM AW AU AT AZ BS BH BD BE BZ BJ BM BT BY MM BO BA BW BR BN "
    "BG BF BI KH CM CA CV CF CL CN CY CO KM CG CD KP KR CR CI HR CU DK DJ DO DM EG AE EC ER ES "
    "EE US ET FO FJ FI FR FX GA GM GE GH GI GR GD GL GP GU GT GN GQ GW GY GF HT HN HK HU IN ID "
    "IQ IR IE IS IL IT JM JP JO KZ KE KI KW KG LA LS LV LB LR LY LI LT LU MO MK MG MY MW MV ML "
    "FK MT MA MH MQ MU MR YT MX FM MD MC MN MS MZ NA NP NI NE NG NO NC NZ OM UG UZ PK PW PA PG "
    "PY NL PE PH PN PL PF PR PT QA RE RO GB RU RW EH KN PM VC SH LC SB SV WS SM ST SN SC SL SG "
    "SK SI SO SD LK SE CH SR SZ SY TJ TW TZ TD CZ TF TH TP TG TO TT TN TM TR UA UY VU VE VN WF "
    "YE YU ZM ZW";

struct Lengths {
    const char *code;
    int iban;
    int vatMin;
    int vatMax;
};

constexpr Lengths KnownLengths[] = {
    {"DE", 22, 11, 11}, {"AT", 20, 11, 11}, {"BE", 16, 12, 12}, {"CY", 0, 11, 11},  {"DK", 18, 10, 10},
    {"ES", 24, 10, 11}, {"EE", 0, 11, 11},  {"FI", 18, 10, 10}, {"FR", 27, 13, 13}, {"GR", 27, 11, 11},
    {"HU", 0, 10, 10},  {"IE", 22, 10, 10}, {"IS", 26, 0, 0},   {"IT", 27, 13, 13}, {"LV", 0, 13, 13},
    {"LU", 20, 10, 10}, {"MT", 0, 10, 10},  {"NO", 15, 0, 0},   {"NL", 18, 14, 14}, {"PL", 28, 12, 12},
    {"PT", 25, 11, 11}, {"GB", 22, 11, 11}, {"SI", 0, 10, 10},  {"SE", 24, 14, 14}, {"CH", 21, 0, 0},
};

Lengths lengthsOf(const QString &code)
{
    const auto *found =
        std::ranges::find_if(KnownLengths, [&](const Lengths &known) { return code == known.code; });
    return found == std::end(KnownLengths) ? Lengths{} : *found;
}

TPaysList knownCountries()
{
    TPaysList list;
    for (const QString &code : QString(Codes).split(' ')) {
        const Lengths lengths = lengthsOf(code);
        const QString name = LoadText(TextId(FirstNameText + list.Count()));
        list.AddCountryEx(code, name, lengths.iban, lengths.vatMax, lengths.vatMin);
    }
    list.SortByName();
    return list;
}

} // namespace

void TPaysList::AddCountry(const QString &code, const QString &name)
{
    countries_.append({code, name.isEmpty() ? code : name});
}

void TPaysList::AddCountryEx(const QString &code, const QString &name, int ibanLength, int vatMax, int vatMin)
{
    AddCountry(code, name);
    TPays &country = countries_.last();
    country.IbanLength = std::max(ibanLength, 0);
    country.VatMaxLength = std::max(vatMax, 0);
    country.VatMinLength = vatMin > 0 ? vatMin : country.VatMaxLength;
}

void TPaysList::SortByName()
{
    std::ranges::sort(countries_,
                      [](const TPays &a, const TPays &b) { return compareForPeople(a.Name, b.Name) < 0; });
}

const TPays *TPaysList::FindByCode(const QString &code) const
{
    const auto found = std::ranges::find(countries_, code, &TPays::Code);
    return found == countries_.end() ? nullptr : &*found;
}

void TPaysList::FillCodesAndNames(QStringList &codes, QStringList &names, bool clearFirst) const
{
    if (clearFirst) {
        codes.clear();
        names.clear();
    }
    for (const TPays &country : countries_) {
        codes << country.Code;
        names << country.Name;
    }
}

const TPaysList &PaysList()
{
    static const TPaysList list = knownCountries();
    return list;
}
