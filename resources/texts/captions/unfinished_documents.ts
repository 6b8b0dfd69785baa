<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="es_ES" sourcelanguage="fr_FR">
<context>
<name>Tarvos</name>
<message><source>La ligne %d a une quantité, mais ni désignation ni montant. Enregistrer la pièce quand même ?</source><translation>La línea %d tiene cantidad, pero ni descripción ni importe. ¿Quiere guardar el documento de todos modos?</translation></message>
<message><source>La pièce n'a ni lignes ni montants. L'enregistrer quand même ?</source><translation>El documento no tiene líneas ni importes. ¿Quiere guardarlo de todos modos?</translation></message>
</context>
</TS>
