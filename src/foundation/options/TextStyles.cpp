#include "foundation/options/TextStyles.h"

#include "platform/values/Collation.h"

TAppStyle::TAppStyle()
{
    AppColor::registerType();
}

bool TAppStyle::isStored(QByteArrayView property) const
{
    if (property == "FontName")
        return !sameText(FontName(), QString(DefaultFontName));
    return property != "Description";
}

void TAppStyle::changed()
{
    if (auto *styles = qobject_cast<TAppStyles *>(Collection()))
        styles->Changed();
}

void TAppStyles::Changed()
{
    if (OnChange)
        OnChange();
}
