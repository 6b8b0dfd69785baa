#pragma once

#include <QStringList>

#include <functional>

class QAction;
class QMenu;
class TEdxTreeList;

/// The named arrangements of the columns of a document's lines, and their items at the end of the lines'
/// menu. A built-in one has a fixed name; one that the user has saved is named like its file, with the
/// extension.
class ColumnConfigs {
public:
    static constexpr QLatin1String Standard{"ColStandard"};

    /// `standard` arranges the columns of `Standard`; `makeDefault` gets the name that the user wants to
    /// start with. The view and the menu must outlive this.
    ColumnConfigs(TEdxTreeList &view, QMenu &menu, QString folder, std::function<void()> standard,
                  std::function<void(const QString &)> makeDefault);
    Q_DISABLE_COPY_MOVE(ColumnConfigs)

    /// `arrange` starts from the standard arrangement.
    void addBuiltIn(const QString &name, const QString &caption, std::function<void()> arrange);
    /// A name that is unknown or can't be read gives the standard arrangement.
    void apply(const QString &name);
    void setHeaderRows(int count);

private:
    struct BuiltIn {
        QString name;
        QAction *item;
        std::function<void()> arrange;
    };

    QStringList savedNames() const;
    bool load(const QString &name);
    void arrangeBuiltIn();
    void save(bool askName);
    void remove();
    void ReloadColConfigs();

    TEdxTreeList &view_;
    QMenu &menu_;
    const QString folder_;
    const std::function<void()> standard_;
    QString current_ = Standard;
    QList<BuiltIn> builtIns_;
    QList<QAction *> savedItems_;
    QMenu *headerRows_ = nullptr;
    QAction *deleteItem_ = nullptr;
};
