#pragma once

#include "printing/window/PrintScreen.h"
#include "reports/designer/ReportDictionary.h"

/// The way into the report designer. It keeps the dictionary of the open company as the designer offers it,
/// and the program's two pipelines.
class TModeleDesigner {
public:
    TModeleDesigner();

    const ReportDictionary &dictionary() const { return dictionary_; }
    QList<const CallbackPipeline *> pipelines() const { return {&company_, &criteria_}; }

    /// Shows the designer on that model, or on an empty one, until the user closes it; gives the file that he
    /// saved last, if any. Only with `system` are models saved as shipped ones. Without `forPreview` the
    /// preview has no criteria. Throws when the model can't be loaded.
    QString OpenDesigner(const QString &fileName, bool system, ModelLoader forPreview = {}) const;

private:
    ReportDictionary dictionary_;
    CallbackPipeline company_;
    CallbackPipeline criteria_;
};

/// Made when it is first asked for.
TModeleDesigner &GetModeleDesigner();
/// For when the columns of the company are others.
void FreeModeleDesigner();

/// Gives print screens and the main window their designer.
void registerModelDesigner();
