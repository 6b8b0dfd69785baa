#include "platform/Translation.h"

#include <QCoreApplication>
#include <QLibraryInfo>
#include <QResource>
#include <QTranslator>

#include <atomic>

namespace {

constexpr char Context[] = "Tarvos";
constinit std::atomic<bool> translating = true;

class OneContextTranslator : public QTranslator {
public:
    using QTranslator::QTranslator;

    QString translate(const char *, const char *source, const char *disambiguation, int n) const override
    {
        return translating ? QTranslator::translate(Context, source, disambiguation, n) : QString();
    }
};

} // namespace

QString tr(const char *caption)
{
    return QCoreApplication::translate(Context, caption);
}

bool openTextLibrary()
{
    static const bool open =
        QResource::registerResource(QCoreApplication::applicationDirPath() + "/Tarvos.DLR");
    return open;
}

void installTranslations()
{
    auto *qt = new QTranslator(QCoreApplication::instance());
    if (qt->load("qtbase_es", QLibraryInfo::path(QLibraryInfo::TranslationsPath)))
        QCoreApplication::installTranslator(qt);

    auto *captions = new OneContextTranslator(QCoreApplication::instance());
    if (openTextLibrary() && captions->load(":/texts/captions.qm"))
        QCoreApplication::installTranslator(captions);
}

void setCaptionsTranslated(bool translated)
{
    translating = translated;
}

bool captionsAreTranslated()
{
    return translating;
}
