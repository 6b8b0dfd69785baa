<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="es_ES" sourcelanguage="fr_FR">
<context>
<name>Tarvos</name>
<message><source>Ce règlement a été transféré en comptabilité : sa date, son montant, son moyen de paiement et sa banque ne peuvent plus changer.</source><translation>Este cobro o pago ya se ha traspasado a contabilidad: no se pueden cambiar su fecha, su importe, su medio de pago ni su banco.</translation></message>
<message><source>Cette échéance vient d'être réglée ou supprimée par un autre utilisateur.</source><translation>Otro usuario acaba de saldar o eliminar este vencimiento.</translation></message>
<message><source>L'argent rendu ne se note pas dans un nouveau règlement. Ouvrez l'original, affectez-lui aussi l'avoir et réduisez son montant à ce qui reste. S'il ne peut plus changer, soldez l'avoir dans la liste des échéances.</source><translation>El dinero que se devuelve no se anota en un cobro o pago nuevo. Abra el original, asígnele también el abono (Ctrl+A) y reduzca su importe a lo que queda. Si ya no se puede cambiar, dé el abono por saldado en la lista de vencimientos.</translation></message>
<message><source>L'échéance du %s a déjà été transmise à la banque dans une remise. Son nouveau montant ne change pas ce prélèvement : la différence est à régler à part.</source><translation>El vencimiento del %s ya se envió al banco en una remesa. Su nuevo importe no cambia ese adeudo: la diferencia hay que cobrarla o devolverla aparte.</translation></message>
<message><source>L'échéance du %s n'a pas pu être retirée de sa remise.</source><translation>No se ha podido quitar de su remesa el vencimiento del %s.</translation></message>
<message><source>La facture %s a déjà été transmise à la banque, qui la prélèvera malgré son avoir. Ce qu'elle prélève sera dû au client.</source><translation>La factura %s ya se envió al banco en una remesa, y se cobrará aunque tenga un abono. Lo que cobre el banco habrá que devolvérselo al cliente.</translation></message>
<message><source>%n %s de la facture %s sont de nouveau dus. Son échéance a déjà été transmise à la banque : ils ne seront ni dans une autre remise ni dans une relance, et sont à régler à part.</source><translation>Vuelven a deberse %n %s de la factura %s. Su recibo ya se envió al banco: no irán en otra remesa ni en un recordatorio, y hay que cobrarlos aparte.</translation></message>
<message><source>La facture rectifiée ne sera pas prélevée par sa remise, et la facture rectificative n'est dans aucune. Mettez-la dans une nouvelle remise.</source><translation>La factura rectificada ya no se cobrará con su remesa, y la rectificativa no está en ninguna. Inclúyala en una remesa nueva.</translation></message>
<message><source>La pièce d'une échéance n'a pas pu être mise à jour. Rien n'a été enregistré.</source><translation>No se ha podido actualizar el documento de un vencimiento. No se ha guardado nada.</translation></message>
<message><source>Le règlement %s n'existe plus.</source><translation>El cobro o pago %s ya no existe.</translation></message>
<message><source>Le règlement du %s compense cette échéance avec d'autres. Modifiez ou supprimez d'abord ce règlement.</source><translation>El cobro o pago del %s compensa este vencimiento con otros. Modifíquelo o elimínelo primero.</translation></message>
<message><source>Une échéance a été réglée, modifiée ou supprimée entre-temps. Rien n'a été enregistré : annulez vos modifications et recommencez.</source><translation>Entretanto se ha saldado, modificado o eliminado un vencimiento. No se ha guardado nada: cancele los cambios y vuelva a empezar.</translation></message>
</context>
</TS>
