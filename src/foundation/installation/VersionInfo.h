#pragma once

#include <QString>

struct FileVersion {
    int major = 0;
    int minor = 0;
    int release = 0;
    int build = 0;
};

/// The version of the running program and the texts that describe it, as the build gave them.
class TVersionInfo {
public:
    FileVersion GetFileVersion() const;
    /// "ProductName", "FileVersion" and the like; empty for an unknown key.
    QString GetStringValue(const QString &key) const;
    QString GetLegalCopyright() const { return GetStringValue("LegalCopyright"); }

    // The rest of the interface, which nothing in the program calls.

    /// Language and code page as eight hexadecimal digits.
    QString GetTranslationText() const;
};

/// "7.1.0.25"
QString VersionToStr(const FileVersion &version);

/// Major and minor version with two digits each: "0701".
QString GetVersionCode(const FileVersion &version = TVersionInfo().GetFileVersion());
