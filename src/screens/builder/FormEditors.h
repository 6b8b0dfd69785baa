#pragma once

// Which control a declared item gets, and how it is bound.

#include "screens/builder/FormBuilder.h"

class TroDicoColumn;

namespace Form {

/// A control with what its layout needs to know.
struct Editor {
    QWidget *widget = nullptr;
    QString caption; ///< empty: it gets no label
    int stretch = 0;
    bool grows = false;
    QWidget *trailer = nullptr; ///< its unit or description
};

/// Makes and binds the control of a `Control` or `Choices` item, as a child of `parent`.
Editor makeEditor(const Item::Spec &spec, const Binding &binding, QWidget &parent);

/// For a foreign key to the table of a registered business object: its screen, table and key column.
std::optional<LookupSpec> relatedRecords(const TroDicoColumn &column);

} // namespace Form
