#pragma once

// What a screen keeps between two showings, and the actions it offers to the main window.

#include "foundation/DeclareSetting.h"

#include <QStringList>

class QAction;

/// The saved settings of a screen: a subclass declares them, and every change sets `Modified`.
/// Failures of reading and writing are thrown.
class TFormProperties : public QObject {
    Q_OBJECT

public:
    explicit TFormProperties(QObject *owner = nullptr);

    int ID = -1; ///< The screen that they belong to.
    bool Modified = false;

    virtual void Clear() {}
    /// The layout file of the screen `ID`.
    QString GetFileName() const;
    /// Copies the settings that both classes have, `ID` and `Modified`.
    virtual void Assign(const TFormProperties &source);

    /// An empty name is `GetFileName()`.
    void LoadFromFile(const QString &fileName = {});
    void SaveToFile(const QString &fileName = {});

protected:
    void changed() { Modified = true; }
};

class TFormPropertiesEx : public TFormProperties {
    Q_OBJECT
    TEXT_SETTING(GridParam)

public:
    using TFormProperties::TFormProperties;
};

/// The settings of a list screen. Its saved sets are file names: sorted, and compared without case.
class TListProperties : public TFormProperties {
    Q_OBJECT
    Q_PROPERTY(int CategoriesWidth READ CategoriesWidth WRITE SetCategoriesWidth)
    Q_PROPERTY(QStringList Columns READ Columns WRITE SetColumns)
    Q_PROPERTY(QString DefaultColumns READ DefaultColumns WRITE SetDefaultColumns)
    Q_PROPERTY(QString DefaultFilter READ DefaultFilter WRITE SetDefaultFilter)
    Q_PROPERTY(QString DefaultOrder READ DefaultOrder WRITE SetDefaultOrder)
    Q_PROPERTY(QStringList Filters READ Filters WRITE SetFilters)
    SETTING(bool, ShowCategories, false)
    SETTING(bool, ShowCategoriesDesc, false)
    SETTING(bool, ShowGroupPanel, false)
    SETTING(bool, ShowSubCategories, false)

public:
    using TFormProperties::TFormProperties;

    int CategoriesWidth() const { return categoriesWidth_; }
    /// Ignores a width outside 11 to 499.
    void SetCategoriesWidth(int width);

    const QStringList &Columns() const { return columns_; }
    const QStringList &Filters() const { return filters_; }
    void SetColumns(const QStringList &names) { setNames(columns_, names); }
    void SetFilters(const QStringList &names) { setNames(filters_, names); }

    const QString &DefaultColumns() const { return defaultColumns_; }
    const QString &DefaultFilter() const { return defaultFilter_; }
    const QString &DefaultOrder() const { return defaultOrder_; }
    void SetDefaultColumns(const QString &name) { setName(defaultColumns_, name); }
    void SetDefaultFilter(const QString &name) { setName(defaultFilter_, name); }
    void SetDefaultOrder(const QString &name) { setName(defaultOrder_, name); }

    void Clear() override;

private:
    void setName(QString &member, const QString &name);
    void setNames(QStringList &member, QStringList names);

    int categoriesWidth_ = 200;
    QStringList columns_;
    QStringList filters_;
    QString defaultColumns_;
    QString defaultFilter_;
    QString defaultOrder_;
};

struct TNavigatorFormAction {
    enum ButtonGroup {
        Main,      ///< a button of the window
        Secondary, ///< in the side bar and a list's menu; without side bar, a further button of a list
        SideBarOnly,
    };

    QAction *Action = nullptr; ///< Belongs to the screen, like this list.
    int Group = Main;
    bool AnchoredRight = false;
    bool GapBefore = false;
};

class TNavigatorFormActions : public QList<TNavigatorFormAction> {
public:
    TNavigatorFormAction &AddAction(QAction *action, int group = TNavigatorFormAction::Main,
                                    bool anchoredRight = false, bool gapBefore = false)
    {
        return emplaceBack(TNavigatorFormAction{action, group, anchoredRight, gapBefore});
    }
};
