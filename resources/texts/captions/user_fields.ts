<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="es_ES" sourcelanguage="fr_FR">
<context>
<name>Tarvos</name>
<message><source>Propriétés du champ</source><translation>Propiedades del campo</translation></message>
<message><source>Table</source><translation>Tabla</translation></message>
<message><source>Type</source><translation>Tipo</translation></message>
</context>
</TS>
