#include "platform/database/DatabaseError.h"

#include "platform/Translation.h"

namespace {

QString sentenceFor(DatabaseError::Kind kind)
{
    switch (kind) {
    case DatabaseError::Other: break;
    case DatabaseError::Duplicate: return tr("Un enregistrement de même clé existe déjà.");
    case DatabaseError::Refused: return tr("Une valeur manque ou ne tient pas dans son champ.");
    case DatabaseError::Busy:
        return tr("La base de données est occupée par un autre utilisateur. Réessayez.");
    case DatabaseError::InUse: return tr("La base de données est en cours d'utilisation.");
    case DatabaseError::ReadOnly: return tr("La base de données ou son dossier est en lecture seule.");
    case DatabaseError::DiskFull: return tr("Le disque de la base de données est plein.");
    case DatabaseError::Missing:
        return tr("Le fichier de la base de données est introuvable ou inaccessible.");
    case DatabaseError::NotOurs: return tr("Ce fichier n'est pas une base de données de ce programme.");
    case DatabaseError::Damaged: return tr("La base de données est endommagée. Restaurez une sauvegarde.");
    case DatabaseError::LinkLost: return tr("La liaison avec la base de données est interrompue.");
    case DatabaseError::TransactionLost: return tr("L'opération a été annulée par une erreur précédente.");
    case DatabaseError::TimedOut: return tr("La base de données n'a pas répondu à temps.");
    case DatabaseError::Cancelled: return tr("La lecture a été interrompue.");
    case DatabaseError::Closed: return tr("La base de données n'est pas ouverte.");
    }
    return tr("La base de données n'a pas pu effectuer l'opération.");
}

} // namespace

DatabaseError::DatabaseError(Kind kind, const QString &detail, int nativeNumber, const QString &sqlState)
    : Error(detail.isEmpty() ? sentenceFor(kind) : sentenceFor(kind) + '\n' + detail), kind_(kind),
      nativeNumber_(nativeNumber), sqlState_(kind == InUse ? "3045" : sqlState)
{
}
