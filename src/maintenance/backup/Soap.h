#pragma once

// The two messages of the service for online backups: a call is a flat list of named values, and an answer is
// searched by name.

#include <QHash>
#include <QString>

#include <optional>

using SoapValues = QList<std::pair<QString, QString>>;

/// In UTF-8.
QByteArray soapRequest(const QString &operation, const SoapValues &values);

class SoapAnswer {
public:
    /// Throws `EConvertError` when it isn't XML. No error quotes the answer, which may hold a password.
    explicit SoapAnswer(const QByteArray &xml);

    /// An envelope, and not one with a fault.
    bool isRegular() const { return isEnvelope_ && !isFault_; }
    /// Of the first element of that name, whatever its case and prefix, that has any.
    QString text(const QString &name) const { return texts_.value(name.toLower()); }
    /// Nothing when there is no such text; throws `EConvertError` when it is no number.
    std::optional<qint64> integer(const QString &name) const;

private:
    QHash<QString, QString> texts_;
    bool isEnvelope_ = false;
    bool isFault_ = false;
};
