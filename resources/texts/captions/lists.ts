<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="es_ES" sourcelanguage="fr_FR">
<context>
<name>Tarvos</name>
<message><source>Champ '%s' introuvable</source><translation>No se encuentra el campo «%s»</translation></message>
<message><source>La requête de cette liste est refusée : elle doit être une seule instruction de lecture.</source><translation>No se admite la consulta de esta lista: debe ser una sola instrucción de lectura.</translation></message>
<message><source>Seulement ce qui est sélectionné dans la liste (%d)</source><translation>Solo lo seleccionado en la lista (%d)</translation></message>
<message><source>Seulement la fiche affichée</source><translation>Solo la ficha abierta</translation></message>
</context>
</TS>
