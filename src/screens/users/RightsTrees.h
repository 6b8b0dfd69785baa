#pragma once

#include <QHash>
#include <QWidget>

class QTreeWidget;
class QTreeWidgetItem;
class TUserCom;
struct TAppUserRight;

/// The rights of a user or a group: the catalogue on the left, and on the right the operations of the right
/// that is selected there. The marks only show what the object holds, and only a tick changes that.
class TUserComTreeLists : public QWidget {
public:
    explicit TUserComTreeLists(TUserCom &object);

    /// After the object has taken other rights.
    void RefreshMarks();

protected:
    virtual bool CanEditRights() const = 0;
    TUserCom &object() const { return object_; }

private:
    void addNodes(QTreeWidgetItem &parent, const TAppUserRight &right);
    void listOperations();
    Qt::CheckState showMark(QTreeWidgetItem &node);
    int granted(const TAppUserRight &right) const;
    /// Runs `change` on a tick of the user's, if the rights can be edited.
    void tick(const std::function<void()> &change);
    void grantAll(const TAppUserRight &right, bool all);
    void grant(const TAppUserRight &right, int operations);

    TUserCom &object_;
    QTreeWidget *const catalogue_;
    QTreeWidget *const operations_;
    QHash<const QTreeWidgetItem *, const TAppUserRight *> rights_;
    bool isAdministrator_ = false;
    bool showing_ = false;
};

/// Neither the administrator nor a member of a group has rights of his own.
class TUtilisatTreeList : public TUserComTreeLists {
public:
    using TUserComTreeLists::TUserComTreeLists;

protected:
    bool CanEditRights() const override;
};

class TUserGroupTreeList : public TUserComTreeLists {
public:
    using TUserComTreeLists::TUserComTreeLists;

protected:
    bool CanEditRights() const override;
};
