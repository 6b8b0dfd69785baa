#pragma once

#include "foundation/lists/OrderTemplate.h"
#include "screens/list_editors/FieldPicker.h"

class TERadioManager;

/// Composes a sort order: fields, each ascending or descending. One without fields is saved too.
class TfrmDPropOrder : public FieldPicker {
public:
    static constexpr int HelpContext = 28;

    explicit TfrmDPropOrder(const DefinitionRequest &request);

protected:
    void CreateControls() override;
    bool CanAccept() override;

    AppObj::TNamedCollection &fields() override { return order_.Columns(); }
    QStringList pickedPaths() override { return order_.Columns().GetNames(); }
    void addField(const QString &path) override { order_.Columns().AddColumn(path); }
    void removeField(const QString &path) override { fields().Delete(fields().IndexOf(path)); }
    void removeAllFields() override { order_.Clear(); }
    void showProperties() override;
    bool takesMemos() const override { return false; }

private:
    TOrderTemplate order_;
    TERadioManager *direction_ = nullptr;
    bool showing_ = false;
};

/// `mrOk` when an order has been saved.
TModalResult EditSortOrder(const DefinitionRequest &request);
