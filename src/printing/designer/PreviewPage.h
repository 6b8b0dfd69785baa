#pragma once

#include "printing/designer/DesignerPage.h"
#include "printing/window/PrintScreen.h"

class TEpViewer;

/// The tab that prints the model as it stands, saved or not. It handles events while it runs, and leaving it
/// ends the run. A failure stays on show with a button that leads to its place.
class PreviewPage : public DesignerPage {
public:
    PreviewPage(ModelEditor &editor, ModelLoader loader);

    /// The message of a failure whose place the user wants to see.
    std::function<void(const QString &message)> OnShowFault;

    void cancel();

protected:
    void refresh() override;
    void hideEvent(QHideEvent *event) override;

private:
    void createToolRow(QBoxLayout &row);
    void run();
    void print();
    void showState();

    ModelLoader loader_;
    TEpViewer *viewer_;
    TEActionList *actions_;
    QLabel *position_ = nullptr;
    QWidget *faultBar_ = nullptr;
    QLabel *fault_ = nullptr;
    TEpReport *printing_ = nullptr;
    bool running_ = false;
    bool isWanted_ = false; ///< the pages are not those of the model
    bool isComplete_ = false;
};
