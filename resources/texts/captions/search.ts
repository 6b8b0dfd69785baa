<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="es_ES" sourcelanguage="fr_FR">
<context>
<name>Tarvos</name>
<message><source>&amp;Champs</source><translation>&amp;Campos</translation></message>
<message><source>&amp;Dernier</source><translation>Ú&amp;ltimo</translation></message>
<message><source>&amp;Opérateur</source><translation>&amp;Operador</translation></message>
<message><source>&amp;Premier</source><translation>&amp;Primero</translation></message>
<message><source>&amp;Suivant</source><translation>&amp;Siguiente</translation></message>
<message><source>&amp;Valeur</source><translation>&amp;Valor</translation></message>
<message><source>Opérateur</source><translation>Operador</translation></message>
<message><source>P&amp;récédent</source><translation>&amp;Anterior</translation></message>
<message><source>Rechercher</source><translation>Buscar</translation></message>
</context>
</TS>
