#pragma once

#include <QString>

#include <functional>
#include <optional>

class TAppObjDB;
class TAppObjField;

/// Why `field` can't take the `code` that a counter gave; nothing when it holds the whole of it. Cut to the
/// length of the field, FAC2026-100 would be the number of an earlier record.
std::optional<QString> reasonAgainstCode(const TAppObjField &field, const QString &code);

/// While it lives, new records begin without an automatic code, because each is about to get one of its own.
class WithoutAutomaticCodes {
public:
    WithoutAutomaticCodes();
    ~WithoutAutomaticCodes();
    Q_DISABLE_COPY_MOVE(WithoutAutomaticCodes)
};

/// The next code of `counter` that no record of the object's table has, since the user can't replace an
/// automatic one; empty during a `WithoutAutomaticCodes`. Throws when there is none that fits, and the
/// counter then stays. `hasHistory` tells of a code whose deleted record has left something behind, which the
/// next one would inherit.
QString takeFreeCode(const TAppObjDB &object, const QString &counter, const QString &firstCode,
                     const std::function<bool(const QString &)> &hasHistory = {});
