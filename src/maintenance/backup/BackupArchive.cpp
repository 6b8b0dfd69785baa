#include "maintenance/backup/BackupArchive.h"

#include "foundation/installation/Paths.h"
#include "foundation/options/Options.h"

namespace {

constexpr int MostLogicalFiles = 11;
constexpr char ServerType[] = "SQL Server";

constexpr std::pair<const char *, BackupPart> PartKeys[] = {
    {"IncludeData", BackupPart::Data},
    {"IncludeReport", BackupPart::Reports},
    {"IncludeConfig", BackupPart::Configuration},
    {"IncludeLinkedFile", BackupPart::LinkedFiles},
};

constexpr std::pair<const char *, QString ServerSource::*> ServerKeys[] = {
    {"DatabaseServer", &ServerSource::server},     {"DatabaseName", &ServerSource::database},
    {"DatabaseAddress", &ServerSource::address},   {"DatabaseNetwork", &ServerSource::network},
    {"DatabaseUserName", &ServerSource::userName},
};

constexpr std::pair<const char *, QString BackupDescriptor::*> ClosingKeys[] = {
    {"Date", &BackupDescriptor::Date},
    {"Time", &BackupDescriptor::Time},
    {"ComputerName", &BackupDescriptor::ComputerName},
    {"UserName", &BackupDescriptor::UserName},
};

QString logicalFileKey(qsizetype number)
{
    return "LogicalFile" + QString::number(number);
}

} // namespace

QString BackupDescriptor::toText() const
{
    QStringList lines;
    const auto add = [&lines](const QString &key, QString value) {
        lines << key + '=' + value.replace('\r', ' ').replace('\n', ' ');
    };
    add("Product", Product);
    if (parts.testFlag(BackupPart::Data)) {
        add("DBFileName", DBFileName);
        add("Path", SourcePath);
        add("DatabaseType", onServer ? ServerType : "Access");
    }
    if (onServer) {
        for (const auto &[key, member] : ServerKeys)
            add(key, server.*member);
        for (qsizetype number = 0; number < LogicalFiles.size(); ++number)
            add(logicalFileKey(number), LogicalFiles[number]);
    }
    for (const auto &[key, part] : PartKeys) {
        if (parts.testFlag(part))
            add(key, "Yes");
    }
    for (const auto &[key, member] : ClosingKeys)
        add(key, this->*member);
    return lines.join("\r\n");
}

BackupDescriptor BackupDescriptor::fromText(const QString &text)
{
    QHash<QString, QString> values;
    for (const QString &line : text.split('\n'))
        values.insert(line.section('=', 0, 0).toLower(), line.section('=', 1).remove('\r'));
    const auto value = [&values](const QString &key) { return values.value(key.toLower()); };

    BackupDescriptor descriptor{.Product = value("Product"),
                                .DBFileName = fileNameOf(value("DBFileName")),
                                .SourcePath = value("Path"),
                                .onServer = value("DatabaseType") == ServerType};
    for (const auto &[key, member] : ServerKeys)
        descriptor.server.*member = value(key);
    for (int number = 0; number < MostLogicalFiles && !value(logicalFileKey(number)).isEmpty(); ++number)
        descriptor.LogicalFiles << value(logicalFileKey(number));
    for (const auto &[key, part] : PartKeys)
        descriptor.parts.setFlag(part, !value(key).isEmpty());
    for (const auto &[key, member] : ClosingKeys)
        descriptor.*member = value(key);
    return descriptor;
}

QList<TaggedFolder> templateFolders()
{
    const TAppOptions &options = GetAppOptions();
    constexpr BackupPart part = BackupPart::Configuration;
    return {{"PathFormat", part, options.GetPathFormat()}, {"PathColumn", part, options.GetPathColumn()},
            {"PathFilter", part, options.GetPathFilter()}, {"PathForm", part, options.GetPathForm()},
            {"PathOrder", part, options.GetPathOrder()},   {"PathGridParam", part, options.GetPathGrid()}};
}

QList<TaggedFolder> taggedFolders(const QString &dataFolder)
{
    const TAppOptions &options = GetAppOptions();
    using enum BackupPart;
    return QList<TaggedFolder>{{Tag::Data, Data, dataFolder},
                               {Tag::Backup, Data, options.PathBackup()},
                               {Tag::Report, Reports, options.PathReport()},
                               {Tag::LinkedFile, LinkedFiles, options.PathLinkedFile()},
                               {Tag::Settings, Configuration, options.SettingsPath()},
                               {Tag::Program, Configuration, options.SettingsPath()}} +
           templateFolders();
}
