<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="es_ES" sourcelanguage="fr_FR">
<context>
<name>Tarvos</name>
<message><source>%s : une remise ne peut pas dépasser 100 %%, car le montant deviendrait négatif.</source><translation>%s: un descuento no puede superar el 100 %%, porque el importe quedaría negativo.</translation></message>
<message><source>Avec ces modifications, l'échéance du %s, de %n %s, sort de sa remise. Celle qui la remplace n'est dans aucune.</source><translation>Con estos cambios, el vencimiento del %s, de %n %s, sale de su remesa. El que lo sustituye no está en ninguna.</translation></message>
<message><source>L'acompte %s a été modifié, supprimé ou affecté à une autre pièce entre-temps. Retirez-le de celle-ci.</source><translation>Entretanto, el anticipo %s se ha modificado, se ha eliminado o se ha vinculado a otro documento. Quítelo de este.</translation></message>
<message><source>L'échéance du %s, de %n %s, a déjà été transmise à la banque. Celle qui la remplace pourrait être prélevée une seconde fois.</source><translation>El vencimiento del %s, de %n %s, ya se envió al banco en una remesa. El que lo sustituya podría cobrarse por segunda vez.</translation></message>
<message><source>La pièce %s a des échéances dans une remise.</source><translation>El documento %s tiene vencimientos incluidos en una remesa.</translation></message>
<message><source>Le prospect %s n'a pas pu devenir client.</source><translation>No se ha podido convertir en cliente al cliente potencial %s.</translation></message>
<message><source>Une pièce enregistrée ne peut pas rester sans numéro.</source><translation>Un documento guardado no puede quedarse sin número.</translation></message>
<message><source>Voulez-vous enregistrer la pièce malgré tout ?</source><translation>¿Desea guardar el documento de todos modos?</translation></message>
<message><source>Voulez-vous rectifier la facture malgré tout ?</source><translation>¿Desea rectificar la factura de todos modos?</translation></message>
</context>
</TS>
