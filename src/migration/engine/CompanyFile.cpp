#include "migration/engine/CompanyFile.h"

#include "foundation/installation/Paths.h"
#include "migration/engine/ComponentProperties.h"
#include "platform/Error.h"
#include "platform/files/CodePage.h"
#include "platform/files/ObjectTree.h"
#include "platform/values/Collation.h"

namespace {

/// In the encoding of `original`, unless it wouldn't read back from that.
QByteArray encodeLike(const QByteArray &original, const QString &text)
{
    const QByteArray narrow = encode(text, CodePage::Windows1252);
    return !isUtf8(original) && decodeText(narrow) == text ? narrow : text.toUtf8();
}

} // namespace

std::optional<MovedCompany> moveCompany(const QByteArray &content)
{
    try {
        QString text = decodeText(content);
        if (!sameText(GetComponentProperty("DatabaseType", text), u"adtAccess"))
            return MovedCompany();
        const QString name = fileNameOf(GetComponentProperty("DatabaseName", text));
        SetComponentProperty("DatabaseName", printValueNode({ValueNode::Text, name}), text);
        return MovedCompany{.isFileDatabase = true,
                            .holdsPassword = !GetComponentProperty("Password", text).isEmpty(),
                            .databaseName = name,
                            .content = encodeLike(content, text)};
    } catch (const Error &) {
        return std::nullopt; // the caller's message names the file
    }
}
