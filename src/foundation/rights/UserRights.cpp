#include "foundation/rights/UserRights.h"

#include "foundation/SharedTexts.h"
#include "foundation/installation/NumberedTexts.h"
#include "platform/Translation.h"
#include "platform/messages/Prompts.h"
#include "platform/values/Collation.h"
#include "platform/values/Format.h"

#include <QRegularExpression>

#include <bit>

namespace {

constexpr TextId CompaniesGroup{536};
constexpr TextId CopyCompanyRight{538};
constexpr TextId PrintingGroup{540};
constexpr TextId OptionsRight{544};
constexpr TextId UserFieldsRight{545};
constexpr TextId AccessRefused{550};
constexpr TextId DesignReportsRight{1967};

constexpr std::pair<int, TextId> BitNames[] = {
    {RightBit::Access, TextId{532}}, {RightBit::Create, TextId{528}},    {RightBit::Delete, TextId{531}},
    {RightBit::Other, TextId{529}},  {RightBit::Print, TextId{530}},     {RightBit::Modify, TextId{533}},
    {RightBit::View, TextId{534}},   {RightBit::Duplicate, TextId{535}},
};

struct RegisteredCheck {
    UserRightCheck check;
    const void *database;
};

std::vector<RegisteredCheck> &registeredChecks()
{
    static std::vector<RegisteredCheck> checks;
    return checks;
}

int numberOf(const QString &part, const QString &line)
{
    bool ok = false;
    const int number = part.toInt(&ok);
    if (!ok)
        throw EConvertError(Format(tr("Les droits enregistrés sont illisibles : %s"), line));
    return number;
}

QList<std::pair<int, int>> parseRights(const QString &text)
{
    static const QRegularExpression lineBreak("[\r\n]");
    QList<std::pair<int, int>> values;
    for (const QString &line : text.split(lineBreak)) {
        const QString name = line.section('=', 0, 0).trimmed();
        const QString value = line.section('=', 1).trimmed();
        if (line.contains('=') && !name.isEmpty())
            values.append({numberOf(name, line), value.isEmpty() ? 0 : numberOf(value, line)});
    }
    return values;
}

} // namespace

TAppUserRight &TAppUserRights::AddRight(int id, const QString &caption, int defaultValue)
{
    TAppUserRight *right = id == Right::None ? nullptr : FindByID(id);
    // Without the language library all captions are empty; the rights must not melt into one.
    if (!right && !caption.isEmpty())
        right = FindByCaption(caption);
    if (!right)
        right = items_.emplace_back(std::make_unique<TAppUserRight>()).get();
    right->ID = id;
    right->Caption = caption;
    right->DefaultValue = right->InitialValue = right->Value = defaultValue;
    return *right;
}

TAppUserRight *TAppUserRights::findFirst(const std::function<bool(const TAppUserRight &)> &matches) const
{
    for (const auto &right : items_) {
        if (matches(*right))
            return right.get();
        if (TAppUserRight *nested = right->SubRights.findFirst(matches))
            return nested;
    }
    return nullptr;
}

TAppUserRight *TAppUserRights::FindByID(int id) const
{
    return findFirst([id](const TAppUserRight &right) { return right.ID == id; });
}

TAppUserRight *TAppUserRights::FindByCaption(const QString &caption) const
{
    return findFirst([&](const TAppUserRight &right) { return sameText(right.Caption, caption); });
}

int TAppUserRights::GetValueByID(int id) const
{
    const TAppUserRight *right = FindByID(id);
    return right ? right->Value : 0;
}

QList<TAppUserRight *> TAppUserRights::all() const
{
    QList<TAppUserRight *> rights;
    for (const auto &right : items_)
        rights << right.get() << right->SubRights.all();
    return rights;
}

void TAppUser::opening()
{
    Creatable::opening();
    DefineRights();
}

void TAppUser::DefineRights()
{
    const auto group = [this](TextId caption) -> TAppUserRights & {
        return rights_.AddRight(Right::None, LoadText(caption), 0).SubRights;
    };
    group(CompaniesGroup).AddRight(Right::CopyCompany, LoadText(CopyCompanyRight), RightBit::Access);
    TAppUserRights &tools = group(Text::Tools);
    tools.AddRight(Right::Options, LoadText(OptionsRight), RightBit::Access);
    tools.AddRight(Right::UserFields, LoadText(UserFieldsRight), RightBit::Access);
    group(PrintingGroup).AddRight(Right::DesignReports, LoadText(DesignReportsRight), RightBit::Access);

    for (const auto &[bit, name] : BitNames)
        SetRightBitName(bit, LoadText(name));
}

bool TAppUser::CheckRight(int id, int mask, bool silent) const
{
    if (id < 0 || UserCode.compare(AdministratorCode, Qt::CaseInsensitive) == 0)
        return true;
    const TAppUserRight *right = rights_.FindByID(id);
    if (!right || (right->Value & (mask | RightBit::Access)))
        return true;
    if (!silent)
        showInformation(FormatText(AccessRefused, UserName, UserCode));
    return false;
}

QStringList TAppUser::GetRightsText() const
{
    QStringList lines;
    for (const TAppUserRight *right : rights_.all()) {
        if (right->ID == Right::None || right->Value == right->InitialValue)
            continue;
        const QString name = QString::number(right->ID) + '=';
        lines.removeIf([&](const QString &line) { return line.startsWith(name); });
        lines << name + QString::number(right->Value);
    }
    return lines;
}

void TAppUser::SetRightsText(const QString &text)
{
    const auto values = parseRights(text);
    ResetRights();
    for (const auto &[id, value] : values) {
        if (TAppUserRight *right = id == Right::None ? nullptr : rights_.FindByID(id))
            right->Value = value;
    }
}

void TAppUser::ResetRights()
{
    for (TAppUserRight *right : rights_.all()) {
        if (right->ID != Right::None)
            right->Value = right->InitialValue;
    }
}

void TAppUser::SetRightBitName(int mask, const QString &name)
{
    constexpr size_t TopBit = 31;
    for (size_t index = 0; index < RightNames.size(); ++index) {
        if (static_cast<quint32>(mask) & (1U << std::min(index, TopBit)))
            RightNames[index] = name;
    }
}

int TAppUser::RightBitIndex(int mask)
{
    return mask == 0 ? -1 : std::countr_zero(static_cast<quint32>(mask));
}

int TAppUser::IndexOfRightName(const QString &name) const
{
    const auto found =
        std::ranges::find_if(RightNames, [&](const QString &other) { return sameText(other, name); });
    return found == RightNames.end() ? 0 : static_cast<int>(found - RightNames.begin());
}

void TAppUser::SetLinkedRights(int id, int triggerMask, const QList<int> &bits, const QList<int> &ids)
{
    CHECK_INVARIANT(bits.size() == ids.size());
    TAppUserRight *right = rights_.FindByID(id);
    if (!right || ids.isEmpty())
        return;
    right->TriggerMask = triggerMask;
    for (qsizetype i = 0; i < ids.size(); ++i)
        right->LinkedRights.AddRight(ids[i], QString("%1-%2").arg(i).arg(bits[i]), bits[i]);
}

TAppUserRights *TAppUser::GetLinkedRights(int id) const
{
    TAppUserRight *right = rights_.FindByID(id);
    return right ? &right->LinkedRights : nullptr;
}

bool TAppUser::ApplyImpliedRights(int id, bool applyLinks)
{
    TAppUserRight *right = rights_.FindByID(id);
    if (!right)
        return false;
    constexpr int NeedView = RightBit::Create | RightBit::Modify | RightBit::Print;
    const bool addsView = (right->Value & NeedView) && !(right->Value & RightBit::View);
    if (addsView)
        right->Value |= RightBit::View;
    if (applyLinks && (right->Value & right->TriggerMask)) {
        for (const auto &link : right->LinkedRights) {
            if (TAppUserRight *linked = rights_.FindByID(link->ID)) {
                linked->Value |= link->Value;
                DoRightChange(*linked);
            }
        }
    }
    return addsView;
}

void TAppUser::DoRightChange(TAppUserRight &right)
{
    if (OnRightChange)
        OnRightChange(right);
}

AppUserClass &GetAppUserClass()
{
    static AppUserClass userClass = [] { return create<TAppUser>(); };
    return userClass;
}

void RegisterUserRightCheck(UserRightCheck check, const void *database)
{
    registeredChecks().push_back({std::move(check), database});
}

void UnregisterUserRightCheck(const void *database)
{
    auto &checks = registeredChecks();
    // The newest entry goes, so that a database that registered twice keeps its rank.
    const auto found =
        std::ranges::find(checks.rbegin(), checks.rend(), database, &RegisteredCheck::database);
    if (found != checks.rend())
        checks.erase(std::next(found).base());
}

bool CheckUserRight(int id, int mask, bool silent)
{
    if (registeredChecks().empty())
        return true;
    const UserRightCheck check = registeredChecks().front().check;
    return check(id, mask, silent);
}
