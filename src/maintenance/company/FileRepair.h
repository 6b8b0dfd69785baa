#pragma once

// The repairs of one company, apart from their wizard. They need no company to be open, and none that opens.

#include "foundation/installation/NumberedTexts.h"
#include "settlements/third_parties/Balances.h"

/// A task that the product adds to the repairs, or the header of a group of them.
struct TFileRepairTool {
    QString Name;
    TextId Caption{};
    TextId Description{}; ///< what the user is told when it fails
    /// Runs on the open database, with nobody else in it. It may also fail by throwing. A header has none.
    std::function<bool(TAppDatabase &, TaskProgress &)> Execute;
};

/// In the order in which they are listed and run.
class TFileRepairTools : public QList<TFileRepairTool> {
public:
    /// Replaces the tool of the same name, or appends it.
    void Add(const TFileRepairTool &tool);
};
TFileRepairTools &GetFileRepairTools();

/// The names of the built-in tasks.
namespace RepairTask {
inline constexpr char Repair[] = "Réparer";
inline constexpr char Compact[] = "Compacter";
inline constexpr char UnlockOne[] = "OneUser";
inline constexpr char UnlockAll[] = "AllUsers";
inline constexpr char LogOutOne[] = "LogoutOneUser";
inline constexpr char LogOutAll[] = "LogoutUsers";
inline constexpr char FolderRights[] = "UpdateDirRight";
} // namespace RepairTask

struct RepairListItem {
    QString name;
    QString caption;

    bool isHeader() const { return !caption.isEmpty() && !caption.startsWith(' '); }
};
/// The built-in tasks, then the tools, each group under its header.
QList<RepairListItem> repairList();

struct RepairPlan {
    QString companyFile;
    QStringList tasks;
    /// The task for one user is skipped while its code is empty.
    QString userToUnlock;
    QString userToLogOut;
};

/// Shows the steps: a status begins one, and a position tells how it goes on and ends.
class RepairProgress : public TaskProgress {
public:
    /// Gives the step that runs another text.
    virtual void rename(const QString &text) = 0;
};

/// Closes the open company, which stays closed, and runs the tasks in their fixed order. The first that fails
/// or can't be run ends it: the user is told, and the answer is false.
bool runRepair(const RepairPlan &plan, RepairProgress &progress);
