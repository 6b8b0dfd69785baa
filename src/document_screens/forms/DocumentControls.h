#pragma once

// What the forms and dialogs of documents declare alike.

#include "screens/builder/FormBuilder.h"

#include <QPointer>

class TEImageEdit;
class TTva;
class TVyPce;

/// The items of a document's header. Fields are named with "ve" in every family.
class HeaderItems {
public:
    explicit HeaderItems(const TVyPce &document) : document_(document) {}

    Form::Item operator()(const QString &name) const;
    Form::Item shown(const QString &name) const;
    Form::Item documentDate() const;
    /// One that goes by the document's.
    Form::Item dateBeside(const QString &name, DateSense sense) const;
    Form::Item deliveryDate() const;
    Form::Item attachedFile() const;
    Form::Item vatCode(const QString &name) const;

    // Of an address, whose fields begin with `stem`: "ve" or "veLivr"
    Form::Item contact(const QString &stem) const;
    Form::Item postCode(const QString &stem) const;
    Form::Item country(const QString &stem) const;
    Form::Item mail(const QString &stem) const;

private:
    const TVyPce &document_;
};

/// Offers the VAT codes with the rates of `vat`, which outlives the list; the value stays. A typed number is
/// understood as in the lines.
void fillVatCodes(TEImageEdit &list, const TTva &vat);

/// Keeps the text of disabled edits as dark as that of others: here they show what people come to read.
void keepDisabledTextReadable(QWidget &container);

/// Makes controls read-only, and can give back exactly what it took.
class ControlLock {
public:
    /// Those in `container` that are linked to a field of `object`.
    void lock(TAppObjData &object, const QWidget &container);
    void release();

private:
    QList<QPointer<QWidget>> locked_;
};
