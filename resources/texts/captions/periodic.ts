<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="es_ES" sourcelanguage="fr_FR">
<context>
<name>Tarvos</name>
<message><source>Bienvenue dans l'assistant de réapprovisionnement automatique des stocks</source><translation>Le damos la bienvenida al asistente de reposición</translation></message>
<message><source>Cliquez sur Terminer pour commencer le traitement.</source><translation>Pulse «Finalizar» para crear los pedidos.</translation></message>
<message><source>Facture de référence</source><translation>Factura modelo</translation></message>
<message><source>Il calcule ce qu'il faut commander, d'après le stock minimum des articles ou d'après des devis et commandes de clients, et crée une commande par fournisseur.</source><translation>Calcula lo que hay que pedir, según el stock mínimo de los artículos o según presupuestos y pedidos de clientes, y crea un pedido para cada proveedor.</translation></message>
<message><source>Nom du client</source><translation>Cliente</translation></message>
<message><source>Période de facturation</source><translation>Periodo de facturación</translation></message>
</context>
</TS>
