#pragma once

#include <QColor>
#include <QMetaType>
#include <QPalette>

#include <optional>

/// A colour of stored settings: a fixed one, or one of the desktop that follows its theme. In object text it
/// is its name (clWindow, clRed) when it has one, else the number blue × 65536 + green × 256 + red.
class AppColor {
public:
    AppColor() = default;
    AppColor(const QColor &color) : color_(color.toRgb()) {}
    AppColor(QPalette::ColorRole role) : role_(role) {}

    static AppColor window() { return QPalette::Base; }
    static AppColor windowText() { return QPalette::Text; }
    /// "clRed", "clWindow"…, whatever the case. A colour of the desktop is the nearest role of the palette.
    static std::optional<AppColor> named(QStringView name);

    /// Invalid for clNone, which a new `AppColor` is.
    QColor toColor() const { return role_ == QPalette::NoRole ? color_ : QPalette().color(role_); }
    QColor toColor(const QPalette &palette) const
    {
        return role_ == QPalette::NoRole ? color_ : palette.color(role_);
    }
    bool operator==(const AppColor &) const = default;

    /// Teaches object text this type. The constructor of a class with such a property calls it.
    static void registerType();

private:
    QColor color_;
    QPalette::ColorRole role_ = QPalette::NoRole;
};
Q_DECLARE_METATYPE(AppColor)
