#pragma once

#include <QStringList>

/// An ini text in memory. Values stay as written: nothing is quoted, escaped or split, and comments, order
/// and encoding survive a change. Names of sections and keys are found whatever their case.
class IniFile {
public:
    static IniFile fromText(const QString &text);
    /// A missing file is an empty one. Throws when the file exists and can't be read.
    static IniFile load(const QString &path);

    QString toText() const;
    void save(const QString &path) const;

    QStringList keys(const QString &section) const;
    bool hasSection(const QString &section) const;
    bool contains(const QString &section, const QString &key) const;

    /// All that follows the "="; trimmed only in a line written as `key = value`.
    QString value(const QString &section, const QString &key, const QString &fallback = {}) const;
    int integer(const QString &section, const QString &key, int fallback = 0) const;
    /// Any number but 0 is true.
    bool boolean(const QString &section, const QString &key, bool fallback = false) const;

    /// Throws for a line break, which would turn the rest of the text into keys of its own.
    void setValue(const QString &section, const QString &key, const QString &value);
    void setInteger(const QString &section, const QString &key, int value);
    void setBoolean(const QString &section, const QString &key, bool value);
    void remove(const QString &section, const QString &key);

private:
    struct Section {
        QString name;
        QStringList lines;
    };

    qsizetype indexOf(const QString &section) const;
    QStringList linesOf(const QString &section) const;

    QStringList head_; ///< the lines before the first section
    QList<Section> sections_;
    bool windows1252_ = false;
};
