#pragma once

#include "printing/designer/DesignerPage.h"

class ChoiceTree;
class CodeEdit;
class ModelTree;
class QTabBar;

/// The tab on which the handlers of the selected object are written. Each key goes into the model at once,
/// and the syntax is checked as it is typed.
class CodePage : public DesignerPage {
public:
    explicit CodePage(ModelEditor &editor);

    /// Of the selected object; at that line unless it is 0.
    void showHandler(const QString &handler, int line = 0);

protected:
    void refresh() override;

private:
    QWidget *createCentre();
    void offerHandlers();
    /// Empty when the selected object has none.
    QString handler() const;
    void showCode();
    void takeCode();
    void checkAll();

    ModelTree *tree_;
    ChoiceTree *words_;
    CodeEdit *code_;
    QTabBar *handlers_ = nullptr;
    QLabel *fault_ = nullptr;
    std::optional<ObjectPath> shownObject_;
    bool showing_ = false;
};
