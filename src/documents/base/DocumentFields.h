#pragma once

#include "business/objects/ObjectFields.h"
#include "documents/arithmetic/VatRecap.h"

#include <array>

/// A field of a header that some kinds of document lack. A missing one reads as Null and takes nothing.
class HeaderField {
public:
    HeaderField(TAppObjField *field = nullptr) : field_(field) {}

    explicit operator bool() const { return field_; }
    TAppObjField *get() const { return field_; }
    /// Never true of a missing one, so it tells what `DoFieldChange` was given.
    bool is(const TAppObjField *field) const { return field_ && field_ == field; }
    QString name() const { return field_ ? field_->GetFieldName() : QString(); }

    QVariant value() const { return field_ ? field_->Value() : nullValue(); }
    /// As stored; Null while the document is new.
    QVariant loaded() const;
    bool isOn() const { return valueAs<bool>(value()); }
    int integer(int ifNull = 0) const { return valueAs<int>(value(), ifNull); }
    double number() const { return valueAs<double>(value()); }
    Currency money() const { return valueAs<Currency>(value()); }
    QString text() const { return valueAs<QString>(value()); }
    QDate date() const { return valueAs<QDate>(value()); }

    template <class T>
    void set(const T &value) const
    {
        if (field_)
            field_->SetValue(value);
    }

private:
    TAppObjField *field_;
};

/// The fields of a document's header, named like their columns without the prefix.
struct TpeFields {
    HeaderField ID, Type, Numero, Ordre, Date, DateLivr, Validite, Etat, Livree;
    HeaderField TiersID, Nom, LangueID, mrID, DateEch, DocPaye;
    HeaderField Trans, TransCpta, CptaAvant, IDPrec, IDNext, IDFactRect;
    HeaderField LinkAcComm, LinkAcBL, LinkAcFact, HasAcompte, Acompte, AcomptePr;
    HeaderField PR, CoutTot, Marge, MargeHT, MontHT, Remise, RemiseHT, DPP, DPPHT;
    HeaderField PortHT, PortTvID, PortTVA, PortRE;
    HeaderField TVAIdDef, TiersRE, MontHTNet, TVA, RE, IRPF, IRPFMt, MontTTC, NetPayer;
    HeaderField CurrRate, MontHTNetF, TVAF, REF, MontTTCF;

    struct VatSlot {
        HeaderField tvID, TxTVA, TVADom, MontHT, MontTVA, TxRE, MontRE, MontTVAAc, MontTVASd;
    };
    std::array<VatSlot, TRecapTVA::Slots> Vat;

    static TpeFields of(const TAppObjData &document, const QString &prefix);
};
