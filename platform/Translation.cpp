#include "platform/Translation.h"

#include <QCoreApplication>
#include <QLibraryInfo>
#include <QResource>
#include <QTranslator>

namespace {

constexpr char Context[] = "Tarvos";

class OneContextTranslator : public QTranslator {
public:
    using QTranslator::QTranslator;

    QString translate(const char *, const char *source, const char *disambiguation, int n) const override
    {
        return QTranslator::translate(Context, source, disambiguation, n);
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
