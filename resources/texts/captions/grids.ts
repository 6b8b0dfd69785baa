<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="es_ES" sourcelanguage="fr_FR">
<context>
<name>Tarvos</name>
<message><source>Colonnes affichées</source><translation>Columnas visibles</translation></message>
<message><source>Lecture de la liste</source><translation>Leyendo la lista</translation></message>
<message><source>Lecture de la liste...</source><translation>Leyendo la lista…</translation></message>
<message><source>Export de la liste...</source><translation>Exportando la lista…</translation></message>
<message><source>Indice de liste hors limites (%d)</source><translation>Índice de lista fuera de los límites (%d)</translation></message>
<message><source>Le fichier ne contient pas de configuration de colonnes.</source><translation>El fichero no contiene una configuración de columnas.</translation></message>
<message><source>Non</source><translation>No</translation></message>
<message><source>Oui</source><translation>Sí</translation></message>
<message><source>Abandonner le texte que vous avez écrit ?</source><translation>¿Descartar el texto que ha escrito?</translation></message>
</context>
</TS>
