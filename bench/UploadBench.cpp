// The upload of an online backup costs what libcurl itself needs, and holds no more than a piece of the file.

#include "bench/Bench.h"
#include "maintenance/backup/OnlineClient.h"
#include "tests/foundation/Installation.h"
#include "tests/maintenance/BackupService.h"
#include "tests/maintenance/MaintenanceShop.h"

#include <curl/curl.h>

namespace {

constexpr int Megabytes = 500, Runs = 3;

void uploadBare(const FtpServer &server)
{
    FILE *file = fopen("big.zip", "rb");
    CURL *curl = curl_easy_init();
    const QString url =
        QString("ftp://%1:%2@%3/in/bare.zip").arg(FtpServer::User, FtpServer::Password, server.host());
    curl_easy_setopt(curl, CURLOPT_URL, qPrintable(url));
    curl_easy_setopt(curl, CURLOPT_PROXY, "");
    curl_easy_setopt(curl, CURLOPT_UPLOAD, 1L);
    curl_easy_setopt(curl, CURLOPT_READDATA, file);
    CHECK_INVARIANT(curl_easy_perform(curl) == CURLE_OK);
    curl_easy_cleanup(curl);
    fclose(file);
}

/// The time of the second step alone.
double uploadOurs(const BackupService &service, double &longestPause)
{
    TObxBackupObject run;
    run.Init = {.AccountNumber = 77,
                .AccountPassword = "cuenta-s3cret",
                .AccountKey1 = "key-one",
                .AccountKey2 = "key-two"};
    run.FTPPort = service.ftp.port();
    run.FTPPassive = true;
    QElapsedTimer step, pause;
    double time = 0;
    run.OnStatus = [&](const QString &text) {
        if (run.Step == run.UploadStep && !step.isValid())
            step.start();
        if (text == run.finalisingText())
            time = double(step.elapsed());
    };
    run.OnQueryCancel = [&] {
        longestPause = std::max(longestPause, double(pause.restart()));
        return false;
    };
    pause.start();
    CHECK_INVARIANT(run.Run("big.zip"));
    return time;
}

void measure()
{
    const Installation installation;
    const BackupService service;
    QFile file("big.zip");
    CHECK_INVARIANT(file.open(QIODevice::WriteOnly));
    const QByteArray megabyte = MaintenanceShop::noise(1 << 20);
    for (int n = 0; n < Megabytes; ++n)
        file.write(megabyte);
    file.close();

    const auto emptyServer = [&] {
        for (const QFileInfo &stored : QDir(service.ftp.root() + "/in").entryInfoList(QDir::Files))
            QFile::remove(stored.filePath());
    };
    const double before = megabytesInUse();
    double ours = INFINITY, bare = INFINITY, longestPause = 0;
    for (int n = 0; n < Runs; ++n) {
        ours = std::min(ours, uploadOurs(service, longestPause));
        emptyServer();
        bare = std::min(bare, millisecondsOf([&] { uploadBare(service.ftp); }));
        emptyServer();
    }
    report({.name = "Upload 500 MB", .ours = ours, .yardstick = bare, .goalRatio = 1.2});
    report({.name = "Memory that it takes", .ours = peakMegabytes() - before, .goal = 20, .unit = "MB"});
    report({.name = "Longest wait of the window meanwhile", .ours = longestPause, .goal = 200});
}

} // namespace

TARVOS_BENCH(measure)
