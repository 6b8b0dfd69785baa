<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="es_ES" sourcelanguage="fr_FR">
<context>
<name>Tarvos</name>
<message><source>Attention : port sans TVA</source><translation>Atención: los portes no llevan IVA</translation></message>
<message><source>Cette pièce est déjà transformée ou transférée en comptabilité : sa date, son tiers, ses lignes et ses montants ne peuvent plus changer.</source><translation>Este documento ya está transformado o traspasado a contabilidad: su fecha, su cliente o proveedor, sus líneas y sus importes ya no pueden cambiar.</translation></message>
<message><source>Ligne %d : la quantité doit être comprise entre 0 et 9 000 000 000.</source><translation>Línea %d: la cantidad debe estar entre 0 y 9.000.000.000.</translation></message>
<message><source>Gardent la TVA de leur modèle, car son code n'a plus de taux : %s.</source><translation>Estas conservan el IVA de su modelo, cuyo código ya no tiene tipo: %s.</translation></message>
<message><source>Les taux de TVA ont changé depuis leur modèle. Ont les taux actuels : %s.</source><translation>El IVA ha cambiado desde que se hizo su modelo. Estas facturas llevan los tipos actuales: %s.</translation></message>
<message><source>Seulement %d des %d pièces sélectionnées : les autres, d'un autre type, s'impriment à part</source><translation>Solo %d de los %d documentos seleccionados: los demás son de otro tipo y se imprimen aparte</translation></message>
<message><source>Des %d pièces sélectionnées, une seule est envoyée : %s %s</source><translation>De los %d documentos seleccionados se envía uno: %s %s</translation></message>
<message><source>C'est trop long pour un code. Un texte s'écrit dans « %s ».</source><translation>Es demasiado largo para un código. Los textos se escriben en «%s».</translation></message>
<message><source>Pour une ligne sans TVA, tapez 0.</source><translation>Para una línea sin IVA, escriba 0.</translation></message>
<message><source>« %s » n'est pas un taux de TVA. F4 en donne la liste.</source><translation>«%s» no es un tipo de IVA. F4 muestra la lista.</translation></message>
</context>
</TS>
