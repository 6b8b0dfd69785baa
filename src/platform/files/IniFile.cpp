#include "platform/files/IniFile.h"

#include "platform/Error.h"
#include "platform/Translation.h"
#include "platform/files/CodePage.h"
#include "platform/files/Files.h"
#include "platform/values/Collation.h"
#include "platform/values/Format.h"

#include <QFile>

namespace {

/// Empty for a comment and for a line without "=".
QStringView keyOf(QStringView line)
{
    const QStringView key = line.left(std::max<qsizetype>(line.indexOf('='), 0)).trimmed();
    return key.startsWith(';') ? QStringView() : key;
}

qsizetype indexOfKey(const QStringList &lines, const QString &key)
{
    for (qsizetype i = 0; i < lines.size() && !key.isEmpty(); ++i) {
        if (sameText(keyOf(lines[i]), key))
            return i;
    }
    return -1;
}

} // namespace

IniFile IniFile::fromText(const QString &text)
{
    IniFile ini;
    QStringList lines = QString(text).replace("\r\n", "\n").split('\n');
    if (lines.last().isEmpty())
        lines.removeLast();
    for (const QString &line : lines) {
        const QString trimmed = line.trimmed();
        if (trimmed.startsWith('[') && trimmed.endsWith(']'))
            ini.sections_ << Section{trimmed.mid(1, trimmed.size() - 2).trimmed(), {}};
        else
            (ini.sections_.isEmpty() ? ini.head_ : ini.sections_.last().lines) << line;
    }
    return ini;
}

IniFile IniFile::load(const QString &path)
{
    const QByteArray bytes = QFile::exists(path) ? readFile(path) : QByteArray();
    IniFile ini = fromText(decodeText(bytes));
    ini.windows1252_ = !isUtf8(bytes);
    return ini;
}

QString IniFile::toText() const
{
    QStringList lines = head_;
    for (const Section &section : sections_)
        lines << '[' + section.name + ']' << section.lines;
    return lines.isEmpty() ? QString() : lines.join("\r\n") + "\r\n";
}

void IniFile::save(const QString &path) const
{
    const QString text = toText();
    const QByteArray narrow = windows1252_ ? encode(text, CodePage::Windows1252) : QByteArray();
    writeFile(path, decode(narrow, CodePage::Windows1252) == text ? narrow : text.toUtf8());
}

QStringList IniFile::keys(const QString &section) const
{
    QStringList names;
    for (const QString &line : linesOf(section)) {
        if (const QStringView key = keyOf(line); !key.isEmpty())
            names << key.toString();
    }
    return names;
}

bool IniFile::hasSection(const QString &section) const
{
    return indexOf(section) >= 0;
}

bool IniFile::contains(const QString &section, const QString &key) const
{
    return indexOfKey(linesOf(section), key) >= 0;
}

QString IniFile::value(const QString &section, const QString &key, const QString &fallback) const
{
    const QStringList lines = linesOf(section);
    const qsizetype index = indexOfKey(lines, key);
    if (index < 0)
        return fallback;
    const qsizetype sign = lines[index].indexOf('=');
    const QString text = lines[index].mid(sign + 1);
    return lines[index][sign - 1].isSpace() ? text.trimmed() : text;
}

int IniFile::integer(const QString &section, const QString &key, int fallback) const
{
    bool valid = false;
    const int number = value(section, key).toInt(&valid);
    return valid ? number : fallback;
}

bool IniFile::boolean(const QString &section, const QString &key, bool fallback) const
{
    return integer(section, key, fallback) != 0;
}

void IniFile::setValue(const QString &section, const QString &key, const QString &value)
{
    const QString line = key + '=' + value;
    if (const QString all = section + line; all.contains('\n') || all.contains('\r'))
        throw Error(Format(tr("La valeur de « %s » doit tenir sur une ligne."), key.simplified()));
    if (!hasSection(section))
        sections_ << Section{section, {}};
    QStringList &lines = sections_[indexOf(section)].lines;
    if (const qsizetype index = indexOfKey(lines, key); index >= 0) {
        lines[index] = line;
        return;
    }
    qsizetype end = lines.size();
    while (end > 0 && lines[end - 1].trimmed().isEmpty())
        --end;
    lines.insert(end, line);
}

void IniFile::setInteger(const QString &section, const QString &key, int value)
{
    setValue(section, key, QString::number(value));
}

void IniFile::setBoolean(const QString &section, const QString &key, bool value)
{
    setInteger(section, key, value);
}

void IniFile::remove(const QString &section, const QString &key)
{
    if (contains(section, key))
        sections_[indexOf(section)].lines.removeIf(
            [&](const QString &line) { return sameText(keyOf(line), key); });
}

qsizetype IniFile::indexOf(const QString &section) const
{
    for (qsizetype i = 0; i < sections_.size(); ++i) {
        if (sameText(sections_[i].name, section))
            return i;
    }
    return -1;
}

QStringList IniFile::linesOf(const QString &section) const
{
    return sections_.value(indexOf(section)).lines;
}
