<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="es_ES" sourcelanguage="fr_FR">
<context>
<name>Tarvos</name>
<message><source>&amp;Fichier de sauvegarde</source><translation>F&amp;ichero de la copia</translation></message>
<message><source>&amp;Identifiant</source><translation>&amp;Usuario</translation></message>
<message><source>&amp;Le même, vu du serveur</source><translation>Su &amp;ruta en el servidor</translation></message>
<message><source>&amp;Mot de passe</source><translation>C&amp;ontraseña</translation></message>
<message><source>&amp;Protocole réseau</source><translation>&amp;Protocolo de red</translation></message>
<message><source>&amp;Répertoire partagé</source><translation>Car&amp;peta compartida</translation></message>
<message><source>Assistant de maintenance</source><translation>Asistente de mantenimiento</translation></message>
<message><source>Assistant de restauration</source><translation>Asistente de restauración</translation></message>
<message><source>Assistant de sauvegarde</source><translation>Asistente de copia de seguridad</translation></message>
<message><source>Aucun disque amovible n'est connecté. Connectez-en un, puis revenez à cette page.</source><translation>No hay ningún disco extraíble conectado. Conecte uno, vuelva a la página anterior y continúe.</translation></message>
<message><source>C'est un des fichiers à sauvegarder.</source><translation>Es uno de los ficheros que hay que copiar.</translation></message>
<message><source>Ce code d'utilisateur n'existe pas dans ce dossier.</source><translation>Ese código de usuario no existe en esta empresa.</translation></message>
<message><source>Ce répertoire doit exister sur le serveur.</source><translation>Esta carpeta debe existir en el servidor.</translation></message>
<message><source>Cet assistant rassemble dans une archive votre dossier, vos modèles d'impression et votre configuration.</source><translation>Este asistente guarda en un fichero comprimido su empresa, sus modelos de impresión y su configuración.</translation></message>
<message><source>Cet assistant remet en place le contenu d'une sauvegarde.</source><translation>Este asistente recupera el contenido de una copia de seguridad.</translation></message>
<message><source>Cet assistant répare et compacte un dossier, le débloque après un arrêt brutal et recalcule ses soldes, ses compteurs et son stock.</source><translation>Este asistente repara y compacta una empresa, la desbloquea tras un cierre inesperado y recalcula sus saldos, sus contadores y su stock.</translation></message>
<message><source>Cliquez sur Terminer pour lancer la maintenance. Les fenêtres ouvertes seront fermées.</source><translation>Pulse «Finalizar» para empezar. Se cerrarán las ventanas abiertas.</translation></message>
<message><source>Cliquez sur Terminer pour lancer la restauration. Les fenêtres ouvertes seront fermées.</source><translation>Pulse «Finalizar» para restaurar la copia. Se cerrarán las ventanas abiertas.</translation></message>
<message><source>Cliquez sur Terminer pour lancer la sauvegarde. Les fenêtres ouvertes seront fermées.</source><translation>Pulse «Finalizar» para hacer la copia. Se cerrarán las ventanas abiertas.</translation></message>
<message><source>D&amp;ossier</source><translation>&amp;Empresa</translation></message>
<message><source>Dans &amp;un autre répertoire</source><translation>&amp;En otra carpeta</translation></message>
<message><source>Dans le répertoire d'&amp;origine</source><translation>En la carpeta de &amp;origen</translation></message>
<message><source>Dans un &amp;fichier</source><translation>&amp;En un fichero</translation></message>
<message><source>Dossier</source><translation>Empresa</translation></message>
<message><source>Fichier</source><translation>Fichero</translation></message>
<message><source>Il est prudent de sauvegarder le dossier avant toute réparation.</source><translation>Conviene hacer una copia de seguridad antes de cualquier reparación.</translation></message>
<message><source>Il n'y a aucun fichier à sauvegarder.</source><translation>No hay ningún fichero que copiar.</translation></message>
<message><source>Il s'ouvre à la fermeture du dossier, les jours cochés dans Outils &gt; Options &gt; Sauvegardes.</source><translation>Aparece al cerrar la empresa los días marcados en Herramientas › Opciones › Copias de seguridad › Días de aviso.</translation></message>
<message><source>Indiquez d'abord votre compte du service de sauvegarde dans les options.</source><translation>Indique antes su cuenta del servicio de copias, en Herramientas › Opciones › Copias de seguridad › Copia en línea.</translation></message>
<message><source>Internet</source><translation>Internet</translation></message>
<message><source>L'archive est endommagée.</source><translation>El fichero comprimido está dañado.</translation></message>
<message><source>L'archive ne contient pas le fichier « %s ».</source><translation>La copia de seguridad no contiene el fichero «%s».</translation></message>
<message><source>La &amp;configuration, les formats d'import/export et l'environnement de travail</source><translation>La c&amp;onfiguración, los formatos de importación y exportación y el entorno de trabajo</translation></message>
<message><source>La copie se trouve ici : %s</source><translation>La encontrará en: %s</translation></message>
<message><source>La sauvegarde passe par un répertoire partagé du serveur, dans lequel ce poste et SQL Server peuvent écrire.</source><translation>La copia pasa por una carpeta compartida del servidor, en la que deben poder escribir este equipo y SQL Server.</translation></message>
<message><source>Le fichier « %s » de l'archive est endommagé.</source><translation>El fichero «%s», dentro del fichero comprimido, está dañado.</translation></message>
<message><source>Lecteur</source><translation>Unidad</translation></message>
<message><source>Les &amp;données du dossier</source><translation>Los &amp;datos de la empresa</translation></message>
<message><source>Les &amp;fichiers liés (images et documents)</source><translation>Los ficheros &amp;vinculados (imágenes y documentos)</translation></message>
<message><source>Les &amp;modèles d'impression</source><translation>Los &amp;modelos de impresión</translation></message>
<message><source>Les autres utilisateurs doivent d'abord quitter le dossier. Seules les tâches pour un utilisateur ne les dérangent pas.</source><translation>Antes deben salir de la empresa los demás usuarios, salvo que solo vaya a desbloquear o a desconectar a uno de ellos.</translation></message>
<message><source>Les autres utilisateurs doivent d'abord quitter le dossier.</source><translation>Antes deben salir de la empresa los demás usuarios.</translation></message>
<message><source>Les autres utilisateurs doivent quitter le dossier pendant la sauvegarde. Gardez-en une copie ailleurs que sur cet ordinateur.</source><translation>Los demás usuarios deben salir de la empresa mientras dure la copia. Guarde siempre una fuera de este ordenador.</translation></message>
<message><source>Logical_File_Name introuvable</source><translation>La copia no indica los nombres lógicos de los ficheros de la base de datos.</translation></message>
<message><source>Mettez vos données à l'abri</source><translation>Ponga sus datos a salvo</translation></message>
<message><source>Restauration en cours...</source><translation>Restaurando…</translation></message>
<message><source>Retrouvez vos données</source><translation>Recupere sus datos</translation></message>
<message><source>Sauve&amp;garder...</source><translation>&amp;Hacer una copia...</translation></message>
<message><source>Sauvegarde en cours...</source><translation>Haciendo la copia…</translation></message>
<message><source>Serveur</source><translation>Servidor</translation></message>
<message><source>Si la sauvegarde occupe plusieurs disques, commencez par le dernier.</source><translation>Si la copia ocupa varios discos, empiece por el último.</translation></message>
<message><source>Si vous remplacez un dossier, tout ce qui y a été saisi depuis la sauvegarde sera perdu. Pour garder les deux, restaurez dans un autre répertoire.</source><translation>Si sustituye una empresa, perderá todo lo introducido en ella desde que se hizo la copia. Para conservar las dos, restaure en otra carpeta.</translation></message>
<message><source>Sur des &amp;disques amovibles</source><translation>En &amp;discos extraíbles</translation></message>
<message><source>Un autre programme est en train de le modifier.</source><translation>Otro programa lo está modificando.</translation></message>
<message><source>Une archive de cette taille ne peut pas être répartie sur plusieurs disques.</source><translation>Una copia de este tamaño no se puede repartir entre varios discos.</translation></message>
<message><source>Le dossier « %s » utilise cette base de données, qui restera telle qu'elle est :
%s

La sauvegarde sera restaurée dans une autre, que le dossier utilisera désormais :
%s

Voulez-vous continuer ?</source><translation>La empresa «%s» trabaja ahora con esta base de datos, que se quedará como está:
%s

La copia se restaurará en otra, y desde entonces la empresa trabajará con ella:
%s

Si otros equipos usan la primera, no verán lo restaurado. ¿Desea continuar?</translation></message>
</context>
</TS>
