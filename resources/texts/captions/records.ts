<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="es_ES" sourcelanguage="fr_FR">
<context>
<name>Tarvos</name>
<message><source>Boutique en ligne</source><translation>Tienda web</translation></message>
<message><source>Description</source><translation>Descripción</translation></message>
<message><source>La liste n'a pas été enregistrée. Le nom doit finir par .xls, .htm, .txt ou .xml.</source><translation>No se ha guardado la lista: el nombre del fichero debe terminar en .xls, .htm, .txt o .xml.</translation></message>
<message><source>Ouvrez une image (Ctrl+O) ou collez-en une (Ctrl+V).</source><translation>Abra una imagen (Ctrl+O) o péguela (Ctrl+V).</translation></message>
</context>
</TS>
