#pragma once

#include <QString>

/// The families of documents are stored alike, each in its own tables: what sales keep as `veNumero` in
/// `PceVenEnt`, purchases keep as `aeNumero` in `PceAchEnt`, and stock documents as `seNumero` in
/// `PceStkEnt`. Customers (`clNom` in `Client`) and suppliers (`foNom` in `Fournisseur`) are twins too, and
/// so are their families.
enum class DocFamily { Sales = 0, Stock = 1, Purchases = 2 };

/// SQL that serves several families is written for sales; this gives it the tables and columns of `family`.
/// A column without a twin is the caller's matter, and a text between quotes stays as it is.
///
///     onSide(DocFamily::Purchases, "SELECT veNumero FROM PceVenEnt WHERE veTiersID=?")
QString onSide(DocFamily family, const QString &sql);

/// The same for a script, which has names of columns between quotes: `Documento['veNumero']`.
QString scriptOnSide(DocFamily family, const QString &script);
