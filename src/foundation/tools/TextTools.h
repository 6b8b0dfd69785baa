#pragma once

// Lists in texts, widths, numeric suffixes, accents and escapes.

#include <QStringList>

#include <limits>

/// The trimmed items of a text in which each is followed by ";". The last ";" may be missing.
QStringList ListToStrings(const QString &list);
/// Whatever the case; -1 when absent. `item` itself is not trimmed.
int IndexInList(const QString &list, const QString &item);
/// Ignores the case of ASCII letters only.
bool TextInArray(const QString &text, const QStringList &texts);

/// Exactly `width` characters: a longer text keeps its front.
QString PadLeft(const QString &text, int width, QChar fill = ' ');
QString PadRight(const QString &text, int width, QChar fill = ' ');
QString KeepChars(const QString &text, const QString &allowed);
/// Bars, then blanks: `width` characters. `total` is above 0.
QString ProgressBarText(int position, int total, int width);

QString TrailingDigits(const QString &text);
/// Counts a code up, keeping its zeros: FA0099 gives FA0100, ABC gives ABC1. When the result is longer than
/// `maxLength`, `allowCut` drops the last character before the digits; without it, or when the number can't
/// grow any more, the answer is false and `text` stays.
bool IncrementNumericSuffix(QString &text, qint64 step = 1, bool allowCut = false,
                            int maxLength = std::numeric_limits<int>::max());
/// False, and `text` stays, when the number would fall below 0.
bool DecrementNumericSuffix(QString &text, qint64 step = 1);

/// Accented letters of Spanish and French, in either case, become the small plain letter.
QString FoldAccents(const QString &text);
/// And ° becomes o.
QString FoldAccentsAndDegree(const QString &text);
/// And blanks go.
QString FoldAccentsNoSpaces(const QString &text);
/// Folds accents, then keeps only ASCII letters and digits.
QString ToPlainAlphaNum(const QString &text);
/// The form of codes: small letters become plain capitals; accented capitals stay as they are.
QString UpperNoAccents(const QString &text);

/// Pure ASCII. Characters that XML forbids are dropped.
QString EscapeXml(const QString &text);
/// Everything but letters and digits is escaped, as Windows-1252 bytes or as UTF-8.
QString UrlEncode(const QString &text, bool spaceAsPlus = false);
QString UrlEncodeUtf8(const QString &text, bool spaceAsPlus = false);

// The rest of the interface, which nothing in the program calls.

QString IntegersToList(const QList<int> &numbers);
QString LeftChars(const QString &text, int count);
/// So that a name shows literally in a caption or menu.
QString EscapeAmpersands(const QString &text);
