#pragma once

#include "tests/platform/TestServers.h"

/// An order as the platform tells it: two nails at 10.00 less 10 %, and 5.00 for shipping, all at 21 %.
struct PlacedOrder {
    QString id;
    QString day = "2024-03-05";
    QString customer =
        R"(<customer email="eva@sol.example"><firstname>Eva</firstname><lastname>Peña</lastname>
                          <Address>Mayor, 1</Address><zipcode>28001</zipcode><city>Madrid</city>
                          <countrycode>ES</countrycode><billcity>Getafe</billcity></customer>)";
    QString items = R"(<item sku="nail" taxratevalue="21" grossprice="10.00" quantity="2" discount="10"
                       price="9"><name>Clavo</name></item>)";
    QString total = "27.83";
    QString notes = "Frágil";

    QString xml() const;
};

/// The shops' platform with its FTP server. The installation is pointed at it.
class ShopPlatform {
public:
    static constexpr char Site[] = "demo", Password[] = "tienda-s3cret";

    ShopPlatform();

    FtpServer ftp;
    PythonServer http;

    /// These are all the orders that it has from now on.
    void setOrders(const QList<PlacedOrder> &orders) const;
    /// Of the last archive: its files, then each section and record of its data.
    QStringList received() const;
};
