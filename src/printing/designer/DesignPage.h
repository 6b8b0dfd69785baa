#pragma once

#include "printing/designer/DesignerPage.h"
#include "reports/designer/Properties.h"

class BandCanvas;
class ChoiceTree;
class ModelTree;
class PropertyInspector;
class QCheckBox;
class QTabBar;
class TEImageEdit;

/// The tab on which the model is laid out: fields and palette, the canvas, the tree and the inspector.
class DesignPage : public DesignerPage {
public:
    explicit DesignPage(ModelEditor &editor);

    /// The user wants to write that handler of the selected object.
    std::function<void(const QString &handler)> OnEditCode;

    BandCanvas &canvas() const { return *canvas_; }
    void setGrid(bool shown);
    /// Their keys work while the canvas or the tree has the focus.
    void addEditCommands(QMenu &menu) const;
    void addBandCommands(QMenu &menu) const;
    void addArrangeCommands(QMenu &menu) const;

protected:
    void refresh() override;

private:
    // DesignPage.cpp
    QWidget *createSources();
    QWidget *createCentre();
    QWidget *createProperties();
    void createToolRow(QBoxLayout &row);
    void showScopes();
    void showProperties();
    void openProperty(const DesignProperty &property);
    void openSelection();

    // DesignCommands.cpp
    void createEditCommands();
    void createBandCommands();
    void createArrangeCommands();
    TEAction &addCommand(const QString &name, const QString &caption, const QIcon &icon,
                         std::function<void()> execute, std::function<bool()> offered,
                         const QKeySequence &key = {});
    QList<QAction *> commands(const QStringList &names) const;
    bool deleteSelected();
    void askForGroup();
    void showContextMenu(QPoint at);
    void addOwnCommands(QMenu &menu);

    BandCanvas *canvas_;
    ModelTree *tree_;
    TEActionList *actions_;
    ChoiceTree *fields_ = nullptr;
    PropertyInspector *inspector_ = nullptr;
    QLabel *heading_ = nullptr;
    QTabBar *scopes_ = nullptr;
    QCheckBox *grid_ = nullptr;
    TEImageEdit *zoom_ = nullptr;
    QMenu *contextMenu_ = nullptr;
    QList<QAction *> bandCommands_;
    QList<QAction *> arrangeCommands_;
};
