#pragma once

#include "screens/builder/FormBuilder.h"

class TEButtonEdit;
class TELabel;

/// In a dialog, the code of a customer or supplier with its picker, followed by the name that it stands for.
class PartyEdit {
public:
    enum Prospects { WithProspects, WithoutProspects };

    PartyEdit(bool sale, Prospects prospects) : sale_(sale), prospects_(prospects) {}

    /// "Cliente" or "Proveedor".
    QString kindName() const;
    /// To be built once, before anything else is asked. The name's label is called `name` and "Nom".
    Form::Item item(const QString &caption, const QString &name);

    TEButtonEdit &edit() const { return *edit_; }
    QString code() const;
    /// Nothing when the code is nobody's.
    std::optional<QString> partyName() const;

private:
    bool sale_;
    Prospects prospects_;
    TEButtonEdit *edit_ = nullptr;
    TELabel *name_ = nullptr;
};
