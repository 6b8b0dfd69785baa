<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="es_ES" sourcelanguage="fr_FR">
<context>
<name>Tarvos</name>
<message><source>Automatique</source><translation>Automático</translation></message>
<message><source>Cette pièce ne peut plus être transformée.</source><translation>Este documento ya no se puede transformar.</translation></message>
<message><source>Facturation des bons de %s…</source><translation>Facturando los albaranes de %s…</translation></message>
<message><source>La commande %s est déjà livrée ou soldée.</source><translation>El pedido %s ya está entregado o cerrado.</translation></message>
<message><source>La facture rectifiée ou son avoir est introuvable.</source><translation>No se encuentra la factura rectificada o su abono.</translation></message>
<message><source>La facture rectifiée ou son avoir ne peut pas être modifié pour le moment.</source><translation>La factura rectificada o su abono no se pueden modificar en este momento. Compruebe que nadie los está editando.</translation></message>
<message><source>Le bon %s n'a pas pu être lu.</source><translation>No se ha podido leer el albarán %s.</translation></message>
<message><source>Les bons de %s n'ont pas été facturés. %s</source><translation>No se han facturado los albaranes de %s. %s</translation></message>
</context>
</TS>
