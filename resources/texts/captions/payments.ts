<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="es_ES" sourcelanguage="fr_FR">
<context>
<name>Tarvos</name>
<message><source>Au</source><translation>Hasta</translation></message>
<message><source>Banque</source><translation>Banco</translation></message>
<message><source>Code</source><translation>Código</translation></message>
<message><source>Date</source><translation>Fecha</translation></message>
<message><source>Du</source><translation>Desde</translation></message>
<message><source>Filtres</source><translation>Filtros</translation></message>
<message><source>Générer CSB19</source><translation>Generar el fichero</translation></message>
<message><source>Infos remise</source><translation>Datos de la remesa</translation></message>
<message><source>Le fichier de cette remise a déjà été généré. La copie reprend, avec leurs montants, les échéances qui y sont encore : ne la remettez pas une seconde fois à la banque.</source><translation>Esta remesa ya consta como generada. Obtendrá un fichero con los recibos que siguen en ella, cada uno con su importe de entonces; faltarán los de las facturas eliminadas o cuyos vencimientos se hayan rehecho. No se duplicará ningún cobro. Preséntelo al banco solo si aún no le ha presentado esta remesa.</translation></message>
<message><source>Libellé</source><translation>Descripción</translation></message>
<message><source>Montant total</source><translation>Importe total</translation></message>
<message><source>Solder/Désolder</source><translation>Saldar o reabrir</translation></message>
<message><source>Total remise</source><translation>Total de la remesa</translation></message>
<message><source>Tous les fichiers (*.*)|*.*</source><translation>Todos los ficheros (*.*)|*.*</translation></message>
<message><source>Tout désaffecter</source><translation>Desasignar todo</translation></message>
</context>
</TS>
