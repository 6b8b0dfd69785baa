<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="es_ES" sourcelanguage="fr_FR">
<context>
<name>Tarvos</name>
<message><source>Mailing</source><translation>Mailing</translation></message>
<message><source>Du code</source><translation>Desde el código</translation></message>
<message><source>De la famille</source><translation>Desde la familia</translation></message>
<message><source>Du code postal</source><translation>Desde el código postal</translation></message>
<message><source>De l'article</source><translation>Desde el artículo</translation></message>
<message><source>Critère financier</source><translation>Criterio económico</translation></message>
<message><source>Aucun</source><translation>Ninguno</translation></message>
<message><source>Sur C.A.</source><translation>Por facturación</translation></message>
<message><source>Compris entre</source><translation>Entre</translation></message>
<message><source>et</source><translation>y</translation></message>
<message><source>Pour la période</source><translation>En el periodo</translation></message>
<message><source>Cliquez sur Terminer pour lancer la fusion</source><translation>Pulse «Finalizar» para elegir la carta y combinarla con los destinatarios.</translation></message>
</context>
</TS>
