<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="es_ES" sourcelanguage="fr_FR">
<context>
<name>Tarvos</name>
<message><source>L'article %s n'existe plus.</source><translation>El artículo %s ya no existe.</translation></message>
</context>
</TS>
