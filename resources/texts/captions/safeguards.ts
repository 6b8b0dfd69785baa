<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="es_ES" sourcelanguage="fr_FR">
<context>
<name>Tarvos</name>
<message><source>Bon %s : facture %s</source><translation>Albarán %s: factura %s</translation></message>
<message><source>Ce nombre a trop de chiffres.</source><translation>El número tiene demasiadas cifras.</translation></message>
<message><source>Ceci ne se lit pas comme un nombre. Tapez-le sans séparateur des milliers.</source><translation>No se entiende como número. Escríbalo sin puntos de millar.</translation></message>
<message><source>Ces bons sont déjà compris dans la facture de leur commande. Voulez-vous les facturer une seconde fois ? Sinon, seuls les autres sont facturés.</source><translation>Estos albaranes ya están incluidos en la factura de su pedido. ¿Quiere facturarlos por segunda vez? Si responde No, solo se facturan los demás.</translation></message>
<message><source>Cette pièce vient de la commande %s, déjà facturée : ses articles et ses quantités ne peuvent plus changer. Pour reprendre des marchandises, transformez-la en bon de retour ou en avoir.</source><translation>Este documento procede del pedido %s, ya facturado: sus artículos y cantidades ya no pueden cambiar. Para recuperar mercancía, transfórmelo en una devolución o en un abono.</translation></message>
<message><source>Cette pièce vient de la commande %s, qui la compte comme livrée, et ne peut pas être supprimée. Pour l'annuler, transformez-la en bon de retour ou en avoir.</source><translation>Este documento procede del pedido %s, que lo cuenta como servido, y no se puede eliminar. Para anularlo, transfórmelo en una devolución o en un abono.</translation></message>
<message><source>De nouveau à facturer en entier : %s, avec aussi les marchandises qui avaient été retirées de la pièce supprimée.</source><translation>De nuevo por facturar al completo: %s, incluidos los artículos que se habían quitado del documento eliminado.</translation></message>
<message><source>Des livraisons de la commande %s sont déjà facturées : %s. Voulez-vous les facturer une seconde fois ?</source><translation>El pedido %s tiene entregas ya facturadas: %s. ¿Quiere facturarlas por segunda vez?</translation></message>
<message><source>L'acompte %s a été annulé par l'avoir %s, mais cette pièce le déduit. Affectez-lui aussi cet avoir, ou retirez l'acompte.</source><translation>El anticipo %s se anuló con el abono %s, pero este documento lo descuenta. Asígnele también ese abono o quite el anticipo.</translation></message>
<message><source>L'acompte %s a été annulé par un avoir, épuré depuis, mais cette pièce le déduit. Retirez l'acompte.</source><translation>El anticipo %s se anuló con un abono que ya se ha depurado, pero este documento lo descuenta. Quite el anticipo.</translation></message>
<message><source>L'acompte %s reste déduit des pièces suivantes. Affectez-leur aussi l'avoir %s, ou retirez l'acompte.</source><translation>El anticipo %s se sigue descontando en los documentos siguientes. Asígneles también el abono %s o quite el anticipo.</translation></message>
<message><source>La commande %s a déjà des livraisons. Si elle change de client ou de fournisseur, la facture du nouveau les comprendra aussi. Voulez-vous la changer malgré tout ?</source><translation>El pedido %s ya tiene entregas. Si cambia de cliente o de proveedor, la factura del nuevo las incluirá también. ¿Quiere cambiarlo de todos modos?</translation></message>
<message><source>La commande %s n'a pas pu être lue.</source><translation>No se ha podido leer el pedido %s.</translation></message>
<message><source>Le bon %s a déjà un retour ou un avoir : %s. Voulez-vous en faire un autre ?</source><translation>El documento %s ya tiene una devolución o un abono: %s. ¿Quiere hacer otro más?</translation></message>
<message><source>Le bon %s est déjà compris dans la facture %s de sa commande. Voulez-vous le facturer une seconde fois ?</source><translation>El albarán %s ya está incluido en la factura %s de su pedido. ¿Quiere facturarlo por segunda vez?</translation></message>
<message><source>Les affectations de ce règlement s'annulent. Voulez-vous mettre à 0 son montant de %n %s ? Sinon il reste enregistré, sans être affecté.</source><translation>Las asignaciones de este cobro o pago se compensan entre sí. ¿Quiere poner a 0 su importe de %n %s? Si no, se conserva y queda sin asignar.</translation></message>
</context>
</TS>
