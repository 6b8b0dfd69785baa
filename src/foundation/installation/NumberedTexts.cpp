#include "foundation/installation/NumberedTexts.h"

#include "foundation/installation/Language.h"
#include "platform/Error.h"
#include "platform/Translation.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Format.h"

#include <QFile>
#include <QMutex>

namespace {

constexpr TextId TextCannotBeFormatted{1766};
constexpr int LongestText = 1023;

QString unescaped(QStringView written)
{
    QString text;
    for (qsizetype i = 0; i < written.size(); ++i) {
        QChar c = written[i];
        if (c == '\\' && i + 1 < written.size()) {
            c = written[++i];
            c = c == 'n' ? QChar('\n') : c == 't' ? QChar('\t') : c == 'r' ? QChar('\r') : c;
        }
        text += c;
    }
    return text;
}

/// A line of the file is a number, a tab and the text.
QHash<int, QString> readHundred(int hundred)
{
    QHash<int, QString> texts;
    QFile file(Format(":/texts/%.5d.txt", hundred * 100));
    if (!openTextLibrary() || !file.open(QIODevice::ReadOnly))
        return texts;
    const QString content = QString::fromUtf8(file.readAll());
    for (const QStringView line : QStringView(content).split('\n')) {
        if (const qsizetype tab = line.indexOf('\t'); tab > 0)
            texts.insert(line.left(tab).toInt(), unescaped(line.mid(tab + 1)));
    }
    return texts;
}

QString textOfLibrary(TextId id)
{
    static QMutex mutex;
    static QHash<int, QHash<int, QString>> hundreds;
    const QMutexLocker lock(&mutex);
    const int hundred = int(id) / 100;
    if (!hundreds.contains(hundred))
        hundreds.insert(hundred, readHundred(hundred));
    return hundreds[hundred].value(int(id)).left(LongestText);
}

} // namespace

QString LoadText(TextId id)
{
    try {
        return GetTranslationDictionary().Translate(textOfLibrary(id), int(id));
    } catch (const Error &) {
        return {}; // Texts are loaded to report errors; that must not raise another one.
    }
}

QString formatTextValues(TextId id, const QVariantList &values)
{
    try {
        return formatValues(LoadText(id), values);
    } catch (const EConvertError &error) {
        showError(Format("%s\n%d - %s", LoadText(TextCannotBeFormatted), int(id), error.message()));
        return {};
    }
}
