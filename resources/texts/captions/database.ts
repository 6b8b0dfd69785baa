<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="es_ES" sourcelanguage="fr_FR">
<context>
<name>Tarvos</name>
<message><source>C'est une base de données Access, un format que ce programme ne lit pas.</source><translation>Es una base de datos de Access, un formato que este programa no puede leer.</translation></message>
<message><source>Ce fichier existe déjà :</source><translation>Este fichero ya existe:</translation></message>
<message><source>Ce fichier n'est pas une base de données de ce programme.</source><translation>Este fichero no es una base de datos de este programa. Si antes se abría, se ha dañado: restaure una copia de seguridad.</translation></message>
<message><source>Ce type de base de données n'est pas pris en charge.</source><translation>Este tipo de base de datos no es compatible.</translation></message>
<message><source>Dictionnaire non valide</source><translation>El diccionario no es válido</translation></message>
<message><source>L'opération a été annulée par une erreur précédente.</source><translation>La operación se ha anulado por un error anterior.</translation></message>
<message><source>La base de données est en cours d'utilisation.</source><translation>La base de datos está en uso. Vuelva a intentarlo cuando los demás usuarios la hayan cerrado.</translation></message>
<message><source>La base de données est endommagée. Restaurez une sauvegarde.</source><translation>La base de datos está dañada. Guarde aparte su fichero, por si aún se puede rescatar algo, y restaure una copia de seguridad (menú Herramientas).</translation></message>
<message><source>La base de données est occupée par un autre utilisateur. Réessayez.</source><translation>La base de datos está ocupada por otro usuario. Vuelva a intentarlo en unos instantes.</translation></message>
<message><source>La base de données n'a pas pu effectuer l'opération.</source><translation>La base de datos no ha podido realizar la operación.</translation></message>
<message><source>La base de données n'a pas répondu à temps.</source><translation>La base de datos no ha respondido a tiempo.</translation></message>
<message><source>La base de données n'est pas ouverte.</source><translation>La base de datos no está abierta.</translation></message>
<message><source>La base de données ou son dossier est en lecture seule.</source><translation>La base de datos o su carpeta son de solo lectura. Pida permiso de escritura en ambas a quien administre el equipo.</translation></message>
<message><source>La fin de votre session n'a pas pu être enregistrée.</source><translation>No se ha podido registrar el fin de su sesión. Lo que ya había guardado no se ha perdido. Si al volver figura como conectado o encuentra fichas bloqueadas, use el asistente de mantenimiento (menú Herramientas).</translation></message>
<message><source>La lecture a été interrompue.</source><translation>Se ha cancelado la lectura.</translation></message>
<message><source>La liaison avec la base de données est interrompue.</source><translation>Se ha interrumpido la conexión con la base de datos.</translation></message>
<message><source>La valeur par défaut « %s » ne convient pas au champ %s.</source><translation>El valor predeterminado «%s» no es válido para el campo %s.</translation></message>
<message><source>Le disque de la base de données est plein.</source><translation>El disco de la base de datos está lleno. Libere espacio y vuelva a intentarlo.</translation></message>
<message><source>Le fichier de la base de données est introuvable ou inaccessible.</source><translation>No se encuentra el fichero de la base de datos o no se puede acceder a él. Compruebe que su disco o su carpeta compartida estén disponibles; si se ha borrado, restaure una copia de seguridad.</translation></message>
<message><source>Le fichier de société « %1 » est endommagé. Restaurez une sauvegarde, ou refaites-le.</source><translation>El fichero de empresa «%1» está dañado. Sus datos no están en él, sino en la base de datos: rehágalo con el asistente de nueva empresa («Usar una base de datos existente») o restaure una copia de seguridad.</translation></message>
<message><source>Un enregistrement de même clé existe déjà.</source><translation>Ya existe un registro con la misma clave.</translation></message>
<message><source>Une valeur manque ou ne tient pas dans son champ.</source><translation>Falta un valor o no cabe en su campo.</translation></message>
<message><source>Un texte est trop long.</source><translation>Un texto es demasiado largo.</translation></message>
<message><source>Un texte contient un caractère que le serveur ne connaît pas.</source><translation>Un texto contiene un carácter que el servidor no admite.</translation></message>
<message><source>Connexion au serveur...</source><translation>Conectando con el servidor…</translation></message>
<message><source>%s : %d lignes</source><translation>%s: %d filas</translation></message>
<message><source>il y a trop de données pour cet ordinateur. Restreignez les critères, ou vérifiez les liens entre les tables.</source><translation>hay demasiados datos para este equipo. Limite los criterios o revise las relaciones entre las tablas.</translation></message>
<message><source>Le programme de « %s » s'est arrêté pendant un enregistrement, que lui seul peut annuler. Il doit d'abord ouvrir ce dossier : %s</source><translation>A «%s» se le cerró el programa de forma inesperada mientras guardaba, y solo en su sesión se puede deshacer lo que quedó a medias. Lo que ya estaba guardado se conserva: pídale que abra la empresa una vez; después la podrán abrir todos.
%s</translation></message>
</context>
</TS>
