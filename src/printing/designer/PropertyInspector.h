#pragma once

#include "controls/grids/InspectorRows.h"
#include "reports/designer/Properties.h"

/// Shows properties under their sections, each with the editor that suits it. It holds no value itself: it
/// asks its owner for each, and hands over what the user enters at once.
class PropertyInspector : public TEdxInspector {
public:
    PropertyInspector();

    std::function<QVariant(const DesignProperty &)> OnRead;
    std::function<void(const DesignProperty &, const QVariant &)> OnWrite;
    std::function<QList<PropertyChoice>(const DesignProperty &)> OnChoices;
    /// The button of a value that can't be typed into a row.
    std::function<void(const DesignProperty &)> OnOpen;

    /// Reads all values again. While `subject` and the properties stay the same, so does what is being typed.
    void showProperties(const QList<DesignProperty> &properties, const QVariant &subject);

private:
    void rebuild();
    InspectorRow &addRowFor(const DesignProperty &property, InspectorRow *section);
    InspectorRow &addNumberRow(const DesignProperty &property, InspectorRow *section);
    InspectorRow &addButtonRow(const DesignProperty &property, InspectorRow *section);
    void showValue(InspectorRow &row, const DesignProperty &property) const;
    void take(InspectorRow &row, const DesignProperty &property);

    QList<DesignProperty> properties_;
    QList<InspectorRow *> rows_; ///< one for each property
    QVariant subject_;
    const InspectorRow *typedRow_ = nullptr;
};
