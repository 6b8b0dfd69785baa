#pragma once

#include "foundation/DeclareSetting.h"
#include "foundation/NamedCollections.h"
#include "foundation/options/StoredColor.h"

/// A named look of text that the user can change in the options.
class TAppStyle : public AppObj::TNamedItem, public ObjectTextHooks {
    Q_OBJECT
    DEFAULT_SETTING(AppColor, BackColor, AppColor::window(), "clWindow")
    TEXT_SETTING(Description) ///< Given by the program, never stored.
    SETTING(QString, FontName, DefaultFontName)
    NUMBER_SETTING(FontSize, 8)
    DEFAULT_SETTING(AppColor, FontColor, AppColor::windowText(), "clWindowText")
    SETTING_OFF(FontBold)
    SETTING_OFF(FontItalic)
    SETTING_OFF(FontStrikeout)
    SETTING_OFF(FontUnderline)

public:
    TAppStyle();

    bool isStored(QByteArrayView property) const override;
    void beginReading() override { descriptionBeforeReading_ = Description(); }
    void endReading() override { Description_ = descriptionBeforeReading_; }

private:
    static constexpr char DefaultFontName[] = "MS Sans Serif";
    void changed();

    QString descriptionBeforeReading_;
};

class TAppStyles : public AppObj::NamedCollectionOf<TAppStyle> {
    Q_OBJECT

public:
    using NamedCollectionOf::NamedCollectionOf;

    /// A style was added, changed or removed.
    std::function<void()> OnChange;

    void Changed() override;
};
