<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="es_ES" sourcelanguage="fr_FR">
<context>
<name>Tarvos</name>
<message><source>Erreur : Un problème empêche la migration de vos anciennes données</source><translation>Error: un problema impide la migración de sus datos anteriores.</translation></message>
<message><source>Fichier Ini (*.ini)|*.ini|Tous (*.*)|*.*</source><translation>Ficheros de opciones (*.ini)|*.ini|Todos (*.*)|*.*</translation></message>
<message><source>Il manque la base de données « %s » : copiez-la à côté de « %s ».</source><translation>Falta la base de datos «%s»: cópiela junto a «%s».</translation></message>
<message><source>Impossible de lire le répertoire « %s » : %s</source><translation>No se puede leer la carpeta «%s»: %s</translation></message>
<message><source>Le dossier « %s » n'est pas copié : sa base de données n'est pas de type fichier.</source><translation>No se ha copiado la empresa «%s»: su base de datos es de SQL Server o de otro tipo que no se migra.</translation></message>
<message><source>Traitement en cours</source><translation>Hay un proceso en curso.</translation></message>
<message><source>« %s » est une base de données Access, que Tarvos ne peut pas ouvrir. Conservez votre ancienne installation.</source><translation>«%s» es una base de datos de Access, que Tarvos no puede abrir. Conserve su instalación anterior.</translation></message>
<message><source>« %s » n'est pas copié : son nom est écrit à l'ancienne manière. Renommez-le, puis copiez-le.</source><translation>No se ha copiado «%s»: su nombre viene escrito como en los ordenadores antiguos. Cámbiele el nombre y cópielo usted.</translation></message>
<message><source>« %s » n'est pas copié : ce n'est ni un fichier ni un répertoire.</source><translation>No se ha copiado «%s»: es un enlace roto, o no es un fichero ni una carpeta.</translation></message>
</context>
</TS>
