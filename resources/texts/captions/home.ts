<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="es_ES" sourcelanguage="fr_FR">
<context>
<name>Tarvos</name>
<message><source>%s (chiffres du %s)</source><translation>%s (cifras del %s)</translation></message>
<message><source>Relances devis</source><translation>Seguimiento de presupuestos</translation></message>
</context>
</TS>
