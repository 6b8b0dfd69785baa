#include "migration/engine/FolderWalk.h"

#include "platform/Error.h"
#include "platform/Translation.h"
#include "platform/files/CodePage.h"
#include "platform/values/Format.h"

#include <QFileInfo>

#include <dirent.h>
#include <sys/stat.h>

namespace {

QString realPath(const QString &path)
{
    return QFileInfo(path).canonicalFilePath();
}

/// Of two real paths. A folder holds itself, and a missing one nothing.
bool holds(const QString &folder, const QString &path)
{
    return !folder.isEmpty() && (path + '/').startsWith(folder == u"/" ? folder : folder + '/');
}

[[noreturn]] void cannotList(const QString &folder, int systemError)
{
    throw Error(
        Format(tr("Impossible de lire le répertoire « %s » : %s"), folder, qt_error_string(systemError)));
}

WalkEntry lookAt(DIR *folder, const char *name)
{
    struct stat facts = {};
    // What may not even be looked at counts as a file, whose reader will say why.
    if (::fstatat(::dirfd(folder), name, &facts, 0) != 0)
        return {.kind = errno == ENOENT || errno == ELOOP ? WalkEntry::Other : WalkEntry::File};
    if (S_ISREG(facts.st_mode))
        return {.kind = WalkEntry::File, .size = facts.st_size};
    return {.kind = S_ISDIR(facts.st_mode) ? WalkEntry::Folder : WalkEntry::Other};
}

class Walk {
public:
    Walk(const QString &root, const WalkRules &rules, const std::function<bool(const WalkEntry &)> &visit)
        : root_(root), rules_(rules), visit_(visit), way_{realPath(root)}
    {
    }

    void list(const QString &path)
    {
        DIR *folder = ::opendir(QFile::encodeName(root_ + path));
        if (!folder)
            cannotList(root_ + path, errno);
        const auto closing = qScopeGuard([folder] { ::closedir(folder); });
        while (const dirent *entry = next(folder, path)) {
            if (qstrcmp(entry->d_name, ".") != 0 && qstrcmp(entry->d_name, "..") != 0)
                meet(folder, entry->d_name, path);
        }
    }

private:
    const dirent *next(DIR *folder, const QString &path) const
    {
        rules_.pause();
        errno = 0;
        const dirent *entry = ::readdir(folder);
        if (const int failure = errno; !entry && failure != 0)
            cannotList(root_ + path, failure);
        return entry;
    }

    void meet(DIR *folder, const char *nativeName, const QString &parent)
    {
        const QString name = decodeText(nativeName);
        WalkEntry entry = isUtf8(nativeName) ? lookAt(folder, nativeName) : WalkEntry{WalkEntry::Misnamed};
        entry.path = parent + '/' + name;
        if (entry.kind == WalkEntry::Folder)
            enter(entry);
        else if (!isIgnored(name))
            visit_(entry);
    }

    void enter(const WalkEntry &folder)
    {
        const QString real = realPath(root_ + folder.path);
        const bool leadsBack =
            std::ranges::any_of(way_, [&](const QString &open) { return holds(real, open); });
        if (leadsBack || isBeingWritten(real) || !visit_(folder))
            return;
        way_ << real;
        list(folder.path);
        way_.removeLast();
    }

    bool isBeingWritten(const QString &folder) const
    {
        const QString &root = way_.first();
        return std::ranges::any_of(rules_.destinations, [&](const QString &destination) {
            const QString real = realPath(destination);
            return holds(real, folder) && !(holds(real, root) && holds(root, folder));
        });
    }

    bool isIgnored(const QString &name) const
    {
        const qsizetype dot = name.lastIndexOf('.');
        return rules_.ignoredFiles.contains(name, Qt::CaseInsensitive) ||
               (dot >= 0 &&
                rules_.ignoredExtensions.contains(QStringView(name).mid(dot), Qt::CaseInsensitive));
    }

    const QString &root_;
    const WalkRules &rules_;
    const std::function<bool(const WalkEntry &)> &visit_;
    QStringList way_; ///< the real paths of the folders that are open, the root first
};

} // namespace

void walkFolder(const QString &folder, const WalkRules &rules,
                const std::function<bool(const WalkEntry &)> &visit)
{
    Walk(folder, rules, visit).list({});
}

qint64 FolderSize(const QString &folder, const WalkRules &rules)
{
    if (!QFileInfo(folder).isDir())
        return 0;
    qint64 total = 0;
    walkFolder(folder, rules, [&total](const WalkEntry &entry) {
        total += entry.size;
        return true;
    });
    return total;
}
