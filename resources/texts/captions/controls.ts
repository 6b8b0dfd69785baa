<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="es_ES" sourcelanguage="fr_FR">
<context>
<name>Tarvos</name>
<message><source>Aperçu</source><translation>Vista previa</translation></message>
<message><source>Calendrier</source><translation>Calendario</translation></message>
<message><source>Choisir</source><translation>Seleccionar</translation></message>
<message><source>Choisir dans la liste</source><translation>Seleccionar de la lista</translation></message>
<message><source>Choisir un dossier</source><translation>Seleccionar una carpeta</translation></message>
<message><source>Choisir un fichier</source><translation>Seleccionar un fichero</translation></message>
<message><source>Image</source><translation>Imagen</translation></message>
<message><source>Images</source><translation>Imágenes</translation></message>
<message><source>Ouvrir la fiche</source><translation>Abrir la ficha</translation></message>
<message><source>Ouvrir la liste</source><translation>Abrir la lista</translation></message>
<message><source>Ouvrir le fichier</source><translation>Abrir el fichero</translation></message>
<message><source>Ouvrir le lien</source><translation>Abrir el enlace</translation></message>
<message><source>Ouvrir une image</source><translation>Abrir una imagen</translation></message>
<message><source>Période</source><translation>Periodo</translation></message>
<message><source>Tous les fichiers</source><translation>Todos los ficheros</translation></message>
<message><source>Zoom</source><translation>Zoom</translation></message>
<message><source>Écrire un message</source><translation>Escribir un mensaje</translation></message>
<message><source>Ce n'est pas dans la liste.</source><translation>No está en la lista.</translation></message>
<message><source>Il n'y a de place que pour %d caractères.</source><translation>Solo caben %d caracteres.</translation></message>
</context>
</TS>
