#pragma once

#include "maintenance/purge/Purge.h"
#include "maintenance/wizards/CompanyToolParts.h"

class QLabel;
class TEDateEdit;
class TEdxInspector;
class InspectorRow;

/// The options of one plug-in, shown beside the list while its row has the focus.
class TEpurationEditor : public QWidget {
public:
    TEpurationEditor();

protected:
    /// One under the other; `changed` hears each new state.
    void addCheckBox(const QString &caption, bool checked, const std::function<void(bool)> &changed);
};

/// The wizard that chooses a company, a date and the kinds of data, and runs the purge. The company is opened
/// as soon as it is chosen; afterwards the one that was open is open again, or else the purged one stays.
class TfrmWdEpuration : public TfrmWizard {
public:
    static constexpr int HelpContext = 487;

    QString GetCaption() const override;
    TModalResult ShowModal() override;

protected:
    void CreateControls() override;

    virtual std::unique_ptr<TEpuration> createEngine(Steps &steps) = 0;
    /// Null for a plug-in without options.
    virtual TEpurationEditor *createEditor(TEpurationPlugin &) { return nullptr; }
    /// Whether the choices may be summed up; otherwise it tells the user why not.
    virtual bool CanFinish() { return true; }
    TEpuration &engine() const { return *engine_; }

private:
    void addFilePage();
    void addDataPage();
    bool openChosenFile();
    void listPlugins();
    void showEditorOf(InspectorRow *row);
    bool summarise();
    void run();

    ListedSteps steps_{wizard()};
    std::unique_ptr<TEpuration> engine_;
    TEpurationEditor *editor_ = nullptr;

    WizardPage *PageSave = nullptr;
    WizardPage *PageSelectData = nullptr;
    TEFileOpenEdit *foeDossier = nullptr;
    TEDateEdit *dteDateLimite = nullptr;
    TEdxInspector *insDatas = nullptr;
    QWidget *pnlEtat = nullptr;
    QLabel *lblTerminer = nullptr;
};
