<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="es_ES" sourcelanguage="fr_FR">
<context>
<name>Tarvos</name>
<message><source>&amp;Répertoire de l'archive</source><translation>Car&amp;peta</translation></message>
<message><source>Assistant d'archivage</source><translation>Asistente de archivado</translation></message>
<message><source>Cet assistant écrit toutes les données d'un dossier dans des fichiers texte, qui resteront lisibles sans ce logiciel.</source><translation>Este asistente guarda todos los datos de una empresa en ficheros de texto, que se podrán leer aunque ya no tenga este programa.</translation></message>
<message><source>Cliquez sur Terminer pour lancer l'archivage. Les fenêtres ouvertes seront fermées.</source><translation>Pulse «Finalizar» para archivar la empresa. Se cerrarán las ventanas abiertas.</translation></message>
<message><source>Une archive ne se restaure pas : elle ne remplace pas une sauvegarde. Les autres utilisateurs doivent d'abord quitter le dossier.</source><translation>Un archivo no se puede restaurar: no sustituye a una copia de seguridad. Antes de empezar, los demás usuarios deben salir de la empresa.</translation></message>
</context>
</TS>
