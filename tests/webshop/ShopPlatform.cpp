#include "tests/webshop/ShopPlatform.h"

#include "foundation/installation/ProgramFacts.h"
#include "platform/files/Files.h"

QString PlacedOrder::xml() const
{
    return QString(R"(<order id="%1" orderdate="%2T10:30:00" shippingprice="5.00" shippingtaxrate="21">
                      <grandtotalprice>%3</grandtotalprice><specialinstructions>%6</specialinstructions>
                      <paymentname>Tarjeta</paymentname>%4<items>%5</items></order>)")
        .arg(id, day, total, customer, items, notes);
}

ShopPlatform::ShopPlatform()
    : http("tests/webshop/shop_platform.py",
           {ftp.root(), QString::number(ftp.port()), FtpServer::User, FtpServer::Password})
{
    GetAppVars().WebShopHost = http.host();
}

void ShopPlatform::setOrders(const QList<PlacedOrder> &orders) const
{
    QString all;
    for (const PlacedOrder &order : orders)
        all += order.xml();
    writeFile(http.path("orders.xml"), all.toUtf8());
}

QStringList ShopPlatform::received() const
{
    return QString::fromUtf8(readFile(http.path("received"))).split('\n');
}
