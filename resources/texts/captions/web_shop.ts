<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="es_ES" sourcelanguage="fr_FR">
<context>
<name>Tarvos</name>
<message><source>&amp;Ne pas envoyer les textes vides des descriptions articles</source><translation>&amp;No enviar las descripciones vacías de los artículos</translation></message>
<message><source>&amp;Tous les articles</source><translation>T&amp;odos los artículos</translation></message>
<message><source>&amp;Tous les clients</source><translation>T&amp;odos los clientes</translation></message>
<message><source>Attention : choisir tous les articles supprime ceux du site et les remplace par ceux du dossier. Cette option sert à une première synchronisation.</source><translation>Atención: si elige todos los artículos, la tienda web borra los suyos y los sustituye por los de la empresa. Esta opción está pensada para el primer envío.</translation></message>
<message><source>Attention : choisir tous les clients supprime ceux du site et les remplace par ceux du dossier. Cette option sert à une première synchronisation.</source><translation>Atención: si elige todos los clientes, la tienda web borra los suyos y los sustituye por los de la empresa. Esta opción está pensada para el primer envío.</translation></message>
<message><source>Cliquez sur 'suivant' pour la préparation des données à envoyer.</source><translation>Pulse «Siguiente» para preparar los datos que se van a enviar.</translation></message>
<message><source>Données à envoyer</source><translation>Datos que se van a enviar</translation></message>
<message><source>Définissez la période des commandes à télécharger.</source><translation>Indique de qué fechas son los pedidos que desea descargar.</translation></message>
<message><source>Envoyer</source><translation>Enviar</translation></message>
<message><source>Envoyer les</source><translation>Datos que desea enviar</translation></message>
<message><source>Inclure les &amp;images</source><translation>Incluir las &amp;imágenes</translation></message>
<message><source>Pour poursuivre l'opération, cliquez sur le bouton 'Terminer'.</source><translation>Pulse «Finalizar» para continuar.</translation></message>
<message><source>Y compris les commandes &amp;supprimées</source><translation>Incluir los pedidos &amp;eliminados</translation></message>
<message><source>clients</source><translation>por código</translation></message>
<message><source>d'articles</source><translation>por código</translation></message>
<message><source>de familles</source><translation>por familia</translation></message>
<message><source>de fournisseurs</source><translation>por proveedor</translation></message>
<message><source>familles de client</source><translation>por familia</translation></message>
<message><source>les articles &amp;modifiés</source><translation>Los artículos &amp;modificados</translation></message>
<message><source>les clients &amp;modifiés</source><translation>Los clientes &amp;modificados</translation></message>
<message><source>ou une &amp;Sélection :</source><translation>&amp;Una selección de los modificados:</translation></message>
</context>
</TS>
