<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="es_ES" sourcelanguage="fr_FR">
<context>
<name>Tarvos</name>
<message><source>À affecter : %s.</source><translation>Por asignar: %s.</translation></message>
<message><source>%s doit %n %s, et la remise lui en prélève %n %s.</source><translation>%s debe %n %s, y la remesa le cobra %n %s.</translation></message>
<message><source>À affecter d'abord : %s.</source><translation>Por asignar antes: %s.</translation></message>
<message><source>Voulez-vous écrire le fichier malgré tout ?</source><translation>¿Quiere generar el fichero de todos modos?</translation></message>
<message><source>règlement du %s, %n %s</source><translation>cobro del %s, %n %s</translation></message>
<message><source>paiement du %s, %n %s</source><translation>pago del %s, %n %s</translation></message>
<message><source>avoir %s, %n %s</source><translation>abono %s, %n %s</translation></message>
<message><source>(transféré en comptabilité)</source><translation>(traspasado a contabilidad)</translation></message>
<message><source>L'échéance du %s de %s a été réglée ou mise dans une autre remise entre-temps. Décochez-la.</source><translation>El vencimiento del %s de %s se ha cobrado o se ha incluido en otra remesa entretanto. Desmárquelo.</translation></message>
<message><source>La remise est enregistrée comme transmise. Générez de nouveau son fichier : il aura les mêmes montants, et aucun règlement ne sera créé une seconde fois.</source><translation>La remesa ha quedado registrada como remitida. Vuelva a generar su fichero: tendrá los mismos importes y no se duplicará ningún cobro.</translation></message>
<message><source>Le fichier « %s » existe déjà ; il contient peut-être une autre remise.</source><translation>El fichero «%s» ya existe y puede contener otra remesa.</translation></message>
<message><source>Ce règlement est celui du prélèvement. Voulez-vous le supprimer, pour que son montant soit de nouveau dû ? Les autres règlements restent.</source><translation>Este es el cobro del recibo remitido. ¿Desea eliminarlo, para que su importe vuelva a quedar pendiente? Los demás cobros se conservan.</translation></message>
<message><source>Ces règlements sont ceux des prélèvements. Voulez-vous les supprimer, pour que leurs montants soient de nouveau dus ? Les autres règlements restent.</source><translation>Estos son los cobros de los recibos remitidos. ¿Desea eliminarlos, para que sus importes vuelvan a quedar pendientes? Los demás cobros se conservan.</translation></message>
<message><source>Le règlement de la pièce %s de %s n'a pas pu être créé. Rien n'a été enregistré.</source><translation>No se ha podido crear el cobro del documento %s de %s. No se ha guardado nada.</translation></message>
<message><source>Les règlements de la pièce %s n'ont pas pu être supprimés. La remise est conservée.</source><translation>No se han podido eliminar los cobros del documento %s. La remesa se conserva.</translation></message>
<message><source>Les échéances de la remise ont changé entre-temps. Rien n'a été enregistré : générez de nouveau le fichier.</source><translation>Los vencimientos de la remesa han cambiado entretanto. No se ha guardado nada: vuelva a generar el fichero.</translation></message>
<message><source>Un autre utilisateur vient de générer le fichier de cette remise.</source><translation>Otro usuario acaba de generar el fichero de esta remesa, así que aquí no se ha generado. Hable con él para que se presente al banco una sola vez.</translation></message>
<message><source>Un montant ou un total est négatif ou trop grand pour le fichier de remise.</source><translation>Un importe o un total es negativo o demasiado grande para el fichero de la remesa.</translation></message>
</context>
</TS>
