#pragma once

#include "screens/windows/Dialog.h"

class InspectorNumberRow;
class InspectorRow;
class ModelEditor;
class QListWidget;
class TEdxInspector;
class TEdxInspectorTextCheckRow;
class TInspectorColorRow;
struct TEpColumn;

namespace Text {
inline constexpr TextId FrameColumns{1201};
}

/// Edits the columns of the selected table frame. Each change shows in the model at once, and all together
/// are one step to undo.
class TfrmTableau : public TfrmDialog {
public:
    static constexpr TextId CaptionText = Text::FrameColumns;

    explicit TfrmTableau(ModelEditor &editor) : editor_(editor) {}

protected:
    void CreateControls() override;

private:
    QList<TEpColumn> columns() const;
    void change(const std::function<void(QList<TEpColumn> &)> &work);
    QWidget *createListButtons();
    void createInspector();
    void fillList(int current);
    void showColumn();
    void takeColumn(const InspectorRow &edited);

    ModelEditor &editor_;
    QListWidget *list_ = nullptr;
    TEdxInspector *inspector_ = nullptr;
    InspectorNumberRow *width_ = nullptr;
    TEdxInspectorTextCheckRow *transparent_ = nullptr;
    TInspectorColorRow *colour_ = nullptr;
};
