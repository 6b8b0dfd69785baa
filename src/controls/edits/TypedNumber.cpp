#include "controls/edits/TypedNumber.h"

#include "platform/Translation.h"
#include "platform/values/Format.h"
#include "platform/values/Regional.h"

#include <QRegularExpression>

namespace {

QString withoutOrnaments(const QString &text)
{
    QString bare;
    for (const QChar c : text) {
        if (c.isDigit())
            bare += QChar('0' + c.digitValue());
        else if (!c.isSpace() && c != u'€' && c != u'%' && c.category() != QChar::Other_Format)
            bare += c;
    }
    return bare;
}

} // namespace

TypedNumber::TypedNumber(const QString &text)
{
    const QString bare = withoutOrnaments(text);
    const QString decimal = QRegularExpression::escape(QString(regional().decimalSeparator));
    const QString thousands = QRegularExpression::escape(QString(regional().thousandsSeparator));
    // The class doesn't begin with a bare point: "[." would open a collating element.
    const QString simple = "^([-+]?)([0-9]*)(?:([" + decimal + ",.])([0-9]*))?$";
    const QString grouped =
        "^([-+]?)([1-9][0-9]{0,2}(?:" + thousands + "[0-9]{3})+)(" + decimal + ")([0-9]*)$";

    auto parts = QRegularExpression(simple).match(bare);
    if (!parts.hasMatch())
        parts = QRegularExpression(grouped).match(bare);
    const bool maybeThousands = parts.captured(3) != QString(regional().decimalSeparator) &&
                                parts.capturedLength(4) == 3 && !parts.captured(2).isEmpty() &&
                                !parts.captured(2).startsWith('0');
    readable = parts.hasMatch() && !maybeThousands;
    negative = parts.captured(1) == u"-";
    whole = parts.captured(2).remove(regional().thousandsSeparator);
    while (whole.startsWith('0'))
        whole.remove(0, 1);
    fraction = parts.captured(4);
}

QString TypedNumber::plain() const
{
    return (negative ? "-0" : "0") + whole + (fraction.isEmpty() ? QString() : '.' + fraction);
}

QString TypedNumber::objection(int decimals) const
{
    if (readable && fraction.size() <= decimals)
        return {};
    if (decimals == 0)
        return tr("Tapez un nombre entier, sans séparateur des milliers.");
    const QString reason =
        readable ? Format(tr("Décimales admises : %d."), decimals) : tr("Ce nombre n'est pas clair.");
    return reason + ' ' +
           Format(tr("Le séparateur décimal est « %s » ; les milliers n'en ont pas."),
                  QString(regional().decimalSeparator));
}
