<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="es_ES" sourcelanguage="fr_FR">
<context>
<name>Tarvos</name>
<message><source>Attention : port sans TVA</source><translation>Atención: los portes no llevan IVA</translation></message>
<message><source>Cette pièce est déjà transformée ou transférée en comptabilité : sa date, son tiers, ses lignes et ses montants ne peuvent plus changer.</source><translation>Este documento ya está transformado o traspasado a contabilidad: su fecha, su cliente o proveedor, sus líneas y sus importes ya no pueden cambiar.</translation></message>
<message><source>Ligne %d : la quantité doit être comprise entre 0 et 9 000 000 000.</source><translation>Línea %d: la cantidad debe estar entre 0 y 9.000.000.000.</translation></message>
<message><source>C'est trop long pour un code. Un texte s'écrit dans « %s ».</source><translation>Es demasiado largo para un código. Los textos se escriben en «%s».</translation></message>
<message><source>Pour une ligne sans TVA, tapez 0.</source><translation>Para una línea sin IVA, escriba 0.</translation></message>
<message><source>« %s » n'est pas un taux de TVA. F4 en donne la liste.</source><translation>«%s» no es un tipo de IVA. F4 muestra la lista.</translation></message>
</context>
</TS>
