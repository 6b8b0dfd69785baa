#pragma once

#include "webshop/orders/OrderFetcher.h"

/// Makes a sales order of a web order, and a customer of its buyer unless his e-mail is known. No order comes
/// in twice, whoever imports at the same time. The shop's grand total is reached through the discount.
class TWebServerGetCommandeVy : public TWebServerGetCommande {
protected:
    bool OrderExists(const QString &id, const XmlElement &values) override;
    void CreateOrder(const WebOrder &order) override;

private:
    QString FindOrCreateCustomer(const XmlElement *values);
};
