<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="es_ES" sourcelanguage="fr_FR">
<context>
<name>Tarvos</name>
<message><source>Avoirs:</source><translation>Abonos</translation></message>
<message><source>Comptabilité</source><translation>Contabilidad</translation></message>
<message><source>Contact principal</source><translation>Contacto principal</translation></message>
<message><source>Contacts</source><translation>Contactos</translation></message>
<message><source>Coordonnées</source><translation>Datos de contacto</translation></message>
<message><source>Copier cette adresse dans celle de droite</source><translation>Copiar esta dirección en la de la derecha</translation></message>
<message><source>Divers</source><translation>Varios</translation></message>
<message><source>Dont à 1 mois:</source><translation>Hasta 1 mes</translation></message>
<message><source>Dont à 2 mois:</source><translation>De 1 a 2 meses</translation></message>
<message><source>Dont à plus de 2 mois:</source><translation>Más de 2 meses</translation></message>
<message><source>Dépassement</source><translation>Exceso</translation></message>
<message><source>Facturé:</source><translation>Sin vencer</translation></message>
<message><source>Gestion</source><translation>Gestión</translation></message>
<message><source>IBAN et BIC</source><translation>IBAN y BIC</translation></message>
<message><source>Jour de paiement</source><translation>Día de pago</translation></message>
<message><source>Le jour du mois, s'il diffère de celui du mode de règlement</source><translation>El día del mes, si no es el de la forma de pago</translation></message>
<message><source>Règlement</source><translation>Condiciones</translation></message>
<message><source>Solde actuel</source><translation>Saldo actual</translation></message>
<message><source>Total échu:</source><translation>Total vencido</translation></message>
</context>
</TS>
