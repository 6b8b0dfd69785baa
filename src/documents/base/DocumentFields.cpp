#include "documents/base/DocumentFields.h"

#include "business/objects/BusinessObject.h"

namespace {

template <class Record>
struct Named {
    HeaderField Record::*field;
    const char *name;
};

// clang-format off
#define FIELD(name) {&TpeFields::name, #name}
constexpr Named<TpeFields> Fields[] = {
    FIELD(ID), FIELD(Type), FIELD(Numero), FIELD(Ordre), FIELD(Date), FIELD(DateLivr), FIELD(Validite),
    FIELD(Etat), FIELD(Livree),
    FIELD(TiersID), FIELD(Nom), FIELD(LangueID), FIELD(mrID), FIELD(DateEch), FIELD(DocPaye),
    FIELD(Trans), FIELD(TransCpta), FIELD(CptaAvant), FIELD(IDPrec), FIELD(IDNext), FIELD(IDFactRect),
    FIELD(LinkAcComm), FIELD(LinkAcBL), FIELD(LinkAcFact), FIELD(HasAcompte), FIELD(Acompte), FIELD(AcomptePr),
    FIELD(PR), FIELD(CoutTot), FIELD(Marge), FIELD(MargeHT), FIELD(MontHT), FIELD(Remise), FIELD(RemiseHT),
    FIELD(DPP), FIELD(DPPHT),
    FIELD(PortHT), FIELD(PortTvID), FIELD(PortTVA), FIELD(PortRE),
    FIELD(TVAIdDef), FIELD(TiersRE), FIELD(MontHTNet), FIELD(TVA), FIELD(RE), FIELD(IRPF), FIELD(IRPFMt),
    FIELD(MontTTC), FIELD(NetPayer),
    FIELD(CurrRate), FIELD(MontHTNetF), FIELD(TVAF), FIELD(REF), FIELD(MontTTCF),
};
#undef FIELD

#define FIELD(name) {&TpeFields::VatSlot::name, #name}
constexpr Named<TpeFields::VatSlot> SlotFields[] = {
    FIELD(tvID), FIELD(TxTVA), FIELD(TVADom), FIELD(MontHT), FIELD(MontTVA), FIELD(TxRE), FIELD(MontRE),
    FIELD(MontTVAAc), FIELD(MontTVASd),
};
#undef FIELD
// clang-format on

} // namespace

QVariant HeaderField::loaded() const
{
    return field_ && field_->GetObjData().State() != osInsert ? field_->LoadedValue() : nullValue();
}

TpeFields TpeFields::of(const TAppObjData &document, const QString &prefix)
{
    TpeFields fields;
    for (const auto &[field, name] : Fields)
        fields.*field = document.FieldByName(prefix + name);
    for (size_t slot = 0; slot < fields.Vat.size(); ++slot) {
        for (const auto &[field, name] : SlotFields)
            fields.Vat[slot].*field = document.FieldByName(prefix + name + QString::number(slot));
    }
    return fields;
}
