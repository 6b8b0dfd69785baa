#pragma once

#include <QByteArray>
#include <QString>
#include <QtEndian>

/// Builds the bytes of a binary format whose numbers have their low byte first.
class LittleEndian : public QByteArray {
public:
    LittleEndian &u8(quint8 value) { return put(value); }
    LittleEndian &u16(quint16 value) { return put(value); }
    LittleEndian &u32(quint32 value) { return put(value); }
    LittleEndian &f64(double value) { return put(value); }
    LittleEndian &bytes(QByteArrayView more) { return append(more), *this; }
    LittleEndian &zeros(qsizetype count) { return append(count, '\0'), *this; }
    LittleEndian &utf16(QStringView text)
    {
        for (const QChar c : text)
            u16(c.unicode());
        return *this;
    }

private:
    template <class T>
    LittleEndian &put(T value)
    {
        char raw[sizeof value];
        qToLittleEndian(value, raw);
        return bytes({raw, sizeof raw});
    }
};
