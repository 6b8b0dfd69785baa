#pragma once

#include "business/company/ParameterTable.h"
#include "business/objects/NameValueObject.h"
#include "foundation/ProcessWide.h"

/// The parameters that belong to a company, as opposed to a workstation. The framework declares the
/// languages; the product's subclass names the table and declares the rest.
class TAppParams : public TAppObjDBFlat {
public:
    using TAppObjDBFlat::TAppObjDBFlat;

    /// Names are found whatever their case. A parameter that isn't declared reads as empty, false or 0.
    QVariant value(const QString &name) const;
    QString text(const QString &name) const { return valueAs<QString>(value(name)); }
    bool isOn(const QString &name) const { return valueAs<bool>(value(name)); }
    int integer(const QString &name, int fallback = 0) const { return valueAs<int>(value(name), fallback); }
    double number(const QString &name) const { return valueAs<double>(value(name)); }

    virtual QString GetCompanyName() const { return {}; }
    virtual QString GetProductCode() const { return "###"; }

    /// The names, and the numbers from 1, of the languages that are set: "Español;Català" and "1;3".
    QString GetLanguageCodes() const;
    QString GetLanguageIndexes() const;

    /// The company's own folder of documents, created when missing; where it can't be, that of all linked
    /// files.
    QString GetDocsFolder() const;
    /// Need not exist.
    QString GetImagesFolder() const;
    static QString imagesFolderOf(const QString &companyFile);

protected:
    void DeclareFields() override;
    void declare(const QList<Parameter> &parameters);
};

/// Those of the open company, loaded on first use; the defaults while none is open. It throws when the
/// company's can't be read. Don't keep the reference: the object ends with the company.
TAppParams &GetAppParams();
void FreeAppParams();

template <class T>
void RegisterAppParamsClass()
{
    ProcessWide<TAppParams>::setClass<T>();
}
