<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="es_ES" sourcelanguage="fr_FR">
<context>
<name>Tarvos</name>
<message><source>La ligne %d a une quantité, mais ni désignation ni montant.</source><translation>La línea %d tiene cantidad, pero ni descripción ni importe.</translation></message>
<message><source>La désignation de la ligne %d n'est qu'un nombre, « %s », et sa quantité est %g.</source><translation>La descripción de la línea %d es solo un número, «%s», y su cantidad es %g.</translation></message>
<message><source>La pièce n'a ni lignes ni montants.</source><translation>El documento no tiene líneas ni importes.</translation></message>
<message><source>Attention : %s sans affectation</source><translation>Atención: %s sin asignar</translation></message>
</context>
</TS>
