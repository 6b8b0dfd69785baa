#include "platform/Error.h"

#include "platform/Translation.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Format.h"

#include <QFileInfo>

void invariantBroken(const char *condition, std::source_location place)
{
    const QString where = Format("%s:%d", QFileInfo(place.file_name()).fileName(), place.line());
    qCritical("Broken invariant at %s: %s", qUtf8Printable(where), condition);
    throw BrokenInvariant(Format(tr("Erreur interne (%s). L'opération n'a pas été effectuée."), where));
}

QString currentErrorText()
{
    try {
        throw;
    } catch (const std::exception &error) {
        return QString::fromUtf8(error.what());
    } catch (...) {
        return tr("Erreur inconnue.");
    }
}

bool guarded(const std::function<void()> &work) noexcept
{
    QString text;
    try {
        work();
        return true;
    } catch (const EAbort &) {
        return false;
    } catch (...) {
        text = currentErrorText();
    }
    try {
        showError(text);
    } catch (...) {
        // Nothing is left to show it with.
        qCritical("%s", qUtf8Printable(text));
    }
    return false;
}
