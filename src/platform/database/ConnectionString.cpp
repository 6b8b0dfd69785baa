#include "platform/database/ConnectionString.h"

#include <QRegularExpression>

namespace {

QString pair(const QString &key, QString value)
{
    const bool plain =
        !value.contains(';') && !value.startsWith('"') && !value.startsWith('\'') && value == value.trimmed();
    if (!plain)
        value = '"' + value.replace('"', "\"\"") + '"';
    return key + '=' + value + ';';
}

QString pairIfGiven(const QString &key, const QString &value)
{
    return value.isEmpty() ? QString() : pair(key, value);
}

QString odbcPair(const QString &key, QString value)
{
    const bool plain =
        !value.contains(';') && !value.contains('{') && !value.contains('}') && value == value.trimmed();
    if (!plain)
        value = '{' + value.replace('}', "}}") + '}';
    return key + '=' + value + ';';
}

/// The driver speaks only TCP, and wants a port unless an instance is named.
QString tcpAddress(QString address)
{
    static const QRegularExpression pipe(R"(^\\\\(.+?)\\pipe\\(?:MSSQL\$([^\\]+))?)",
                                         QRegularExpression::CaseInsensitiveOption);
    if (const QRegularExpressionMatch match = pipe.match(address); match.hasMatch()) {
        address = match.captured(1) == u"." ? "localhost" : match.captured(1);
        if (!match.captured(2).isEmpty())
            address += '\\' + match.captured(2);
    }
    return address.isEmpty() || address.contains(',') || address.contains('\\') ? address : address + ",1433";
}

/// Takes the value at the start of `rest` out of it, with the ";" that ends it.
QString takeValue(QStringView &rest)
{
    rest = rest.trimmed();
    const bool quoted = rest.startsWith('"') || rest.startsWith('\'');
    QString value;
    qsizetype at = 0;
    if (quoted) {
        const QChar quote = rest.front();
        for (at = 1; at < rest.size(); ++at) {
            if (rest[at] == quote && (++at == rest.size() || rest[at] != quote))
                break;
            value += rest[at];
        }
    }
    const qsizetype end = rest.indexOf(';', at);
    if (!quoted)
        value = (end < 0 ? rest : rest.first(end)).trimmed().toString();
    rest = end < 0 ? QStringView() : rest.sliced(end + 1);
    return value;
}

} // namespace

QString connectionStringFor(const FileSource &source)
{
    return pair("Provider", FileProvider) + pair("Data Source", source.fileName) +
           "Persist Security Info=False;" +
           pair("User ID", source.userName.isEmpty() ? "Admin" : source.userName) +
           pairIfGiven("Password", source.password) +
           (source.readOnly    ? "Mode=1;"
            : source.exclusive ? "Mode=12;"
                               : "");
}

QString connectionStringFor(const ServerSource &source)
{
    const bool named = !source.userName.isEmpty() || !source.password.isEmpty();
    return "Persist Security Info=False;" + pair("Provider", ServerProvider) +
           pair("Data source", source.server) + pairIfGiven("Initial Catalog", source.database) +
           pairIfGiven("Network Address", source.address) + pair("Network Library", source.network) +
           (named ? pair("User ID", source.userName) + pair("Password", source.password)
                  : QString("Integrated Security=SSPI;"));
}

ConnectionSettings::ConnectionSettings(QStringView rest)
{
    for (qsizetype equals; (equals = rest.indexOf('=')) >= 0;) {
        const QStringView before = rest.first(equals);
        const QString key = before.sliced(before.lastIndexOf(';') + 1).trimmed().toString().toLower();
        rest = rest.sliced(equals + 1);
        values_.insert(key, takeValue(rest));
    }
}

QString ConnectionSettings::odbcString() const
{
    const auto either = [this](const QString &key, const QString &otherwise) {
        return value(key).isEmpty() ? otherwise : value(key);
    };
    QString text = odbcPair("DRIVER", either("ODBC Driver", "FreeTDS")) +
                   odbcPair("SERVER", tcpAddress(either("Network Address", value("Data Source"))));
    if (!value("Initial Catalog").isEmpty())
        text += odbcPair("DATABASE", value("Initial Catalog"));
    if (value("Integrated Security").isEmpty())
        text += odbcPair("UID", value("User ID")) + odbcPair("PWD", value("Password"));
    else
        text += "Trusted_Connection=Yes;";
    return text + "ClientCharset=UTF-8;";
}
