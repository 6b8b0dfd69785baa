<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="es_ES" sourcelanguage="fr_FR">
<context>
<name>Tarvos</name>
<message><source>%s : une remise ne peut pas dépasser 100 %%, car le montant deviendrait négatif.</source><translation>%s: un descuento no puede superar el 100 %%, porque el importe quedaría negativo.</translation></message>
<message><source>Avec ces modifications, l'échéance du %s, de %n %s, sort de sa remise. Celle qui la remplace n'est dans aucune.</source><translation>Con estos cambios, el vencimiento del %s, de %n %s, sale de su remesa. El que lo sustituye no está en ninguna.</translation></message>
<message><source>Des lignes viennent de la pièce %s, qui les contient toujours. Leurs marchandises ont déjà été déplacées par un bon. Voulez-vous supprimer ces lignes de l'autre pièce ? Si non, celles d'ici sont d'autres marchandises, qui changent aussi le stock.</source><translation>Hay líneas que vienen del documento %s, que todavía las contiene. Su mercancía ya la movió un albarán. ¿Desea eliminarlas del otro documento? Si responde No, las de aquí cuentan como otra mercancía, que también cambia el stock.</translation></message>
<message><source>Des lignes viennent de la pièce %s, qui n'a pas encore été enregistrée sans elles. Voulez-vous l'enregistrer maintenant ?</source><translation>Hay líneas que vienen del documento %s, que todavía no se ha guardado sin ellas. ¿Desea guardarlo ahora?</translation></message>
<message><source>Des lignes viennent de la pièce %s. Enregistrez-la d'abord sans elles.</source><translation>Hay líneas que vienen del documento %s. Guárdelo antes sin ellas.</translation></message>
<message><source>L'acompte %s a été modifié, supprimé ou affecté à une autre pièce entre-temps. Retirez-le de celle-ci.</source><translation>Entretanto, el anticipo %s se ha modificado, se ha eliminado o se ha vinculado a otro documento. Desvincúlelo de este.</translation></message>
<message><source>L'article %s doit garder une ligne dans la commande, qui en a déjà %g de livrés. Pour ne plus rien en attendre, ramenez sa quantité à ce chiffre.</source><translation>El artículo %s debe conservar una línea en el pedido, del que ya se han entregado %g. Para no esperar más, reduzca la cantidad de la línea a esa cifra.</translation></message>
<message><source>L'échéance du %s, de %n %s, a déjà été transmise à la banque. Celle qui la remplace pourrait être prélevée une seconde fois.</source><translation>El vencimiento del %s, de %n %s, ya se envió al banco en una remesa. El que lo sustituya podría cobrarse por segunda vez.</translation></message>
<message><source>La pièce %s a des échéances dans une remise.</source><translation>El documento %s tiene vencimientos incluidos en una remesa.</translation></message>
<message><source>La validité ne peut pas être antérieure au devis, qui est du %s.</source><translation>La validez no puede ser anterior al presupuesto, que es del %s.</translation></message>
<message><source>Le prospect %s n'a pas pu devenir client.</source><translation>No se ha podido convertir en cliente al cliente potencial %s.</translation></message>
<message><source>Les bons de cette pièce ont déjà déplacé des marchandises que ses lignes ne contenaient plus. Les lignes ajoutées sont-elles ces mêmes marchandises ? Si oui, elles ne changent pas le stock une seconde fois.</source><translation>Los albaranes de este documento ya movieron mercancía que sus líneas no contenían. ¿Son las líneas añadidas esa misma mercancía? Si lo son, no vuelven a cambiar el stock.</translation></message>
<message><source>Une pièce enregistrée ne peut pas rester sans numéro.</source><translation>Un documento guardado no puede quedarse sin número.</translation></message>
<message><source>Voulez-vous enregistrer la pièce malgré tout ?</source><translation>¿Desea guardar el documento de todos modos?</translation></message>
<message><source>Voulez-vous rectifier la facture malgré tout ?</source><translation>¿Desea rectificar la factura de todos modos?</translation></message>
<message><source>sans code</source><translation>sin código</translation></message>
<message><source>La quantité ne respecte pas le minimum ou le multiple de commande du fournisseur : ce serait %g.</source><translation>La cantidad no respeta el mínimo o el múltiplo de pedido del proveedor: serían %g.</translation></message>
</context>
</TS>
