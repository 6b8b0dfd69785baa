#include "maintenance/exchange/DelimitedRow.h"

#include <algorithm>
#include <optional>

namespace {

class Splitter {
public:
    Splitter(const QString &line, const QString &separators, const QString &quote, const LineSource &nextLine)
        : lines_{line}, separators_(separators), quote_(quote), nextLine_(nextLine)
    {
    }

    DelimitedRow split()
    {
        constexpr int UsualColumns = 16;
        row_.values.reserve(UsualColumns);
        row_.separators.reserve(UsualColumns);
        for (;;) {
            row_.values << takeValue();
            if (at_ >= line().size())
                break;
            row_.separators += line()[at_++];
        }
        row_.lines = current_ + 1;
        return std::move(row_);
    }

private:
    const QString &line() const { return lines_[current_]; }
    bool isSeparator(QChar sign) const { return std::ranges::find(separators_, sign) != separators_.end(); }

    QString takeValue()
    {
        if (quote_.isEmpty() || !QStringView(line()).sliced(at_).startsWith(quote_))
            return takeToSeparator();
        if (auto quoted = takeQuoted()) {
            ++row_.quoted;
            return *std::move(quoted);
        }
        row_.regular = false;
        const QString text = takeToSeparator();
        const QString trimmed = text.trimmed();
        const bool hasSecond = text.indexOf(quote_, 1) > 0;
        row_.unclosed |= !hasSecond;
        return hasSecond && trimmed.endsWith(quote_) ? trimmed.sliced(1).chopped(1) : text;
    }

    QString takeToSeparator()
    {
        const QStringView rest = QStringView(line()).sliced(at_);
        const qsizetype size = std::ranges::find_first_of(rest, separators_) - rest.begin();
        at_ += size;
        return rest.first(size).toString();
    }

    /// Nothing, and the place stays, when the value isn't written by the rules.
    std::optional<QString> takeQuoted()
    {
        QString value;
        qsizetype from = at_ + 1;
        for (int index = current_; index < lines_.size() || readAhead(); ++index, from = 0) {
            if (index > current_)
                value += '\n';
            const QString &text = lines_[index];
            for (;;) {
                const qsizetype found = text.indexOf(quote_, from);
                value += QStringView(text).sliced(from, (found < 0 ? text.size() : found) - from);
                if (found < 0)
                    break;
                from = found + 1;
                if (from == text.size() || isSeparator(text[from])) {
                    current_ = index;
                    at_ = from;
                    return value;
                }
                if (text[from] != quote_.front())
                    return std::nullopt;
                value += quote_;
                ++from;
            }
        }
        return std::nullopt;
    }

    bool readAhead()
    {
        QString line;
        if (!nextLine_ || !nextLine_(line))
            return false;
        lines_ << line;
        return true;
    }

    DelimitedRow row_;
    QStringList lines_; ///< that of the present value is the current one
    int current_ = 0;
    qsizetype at_ = 0;
    const QString &separators_, &quote_;
    const LineSource &nextLine_;
};

} // namespace

DelimitedRow splitRow(const QString &line, const QString &separators, const QString &quote,
                      const LineSource &nextLine)
{
    return Splitter(line, separators, quote, nextLine).split();
}
