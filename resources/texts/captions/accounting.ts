<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="es_ES" sourcelanguage="fr_FR">
<context>
<name>Tarvos</name>
<message><source>(transférée, puis modifiée)</source><translation>(traspasada, y cambiada después)</translation></message>
<message><source>Antérieurs à cette période, et dans aucun transfert :</source><translation>Son anteriores a este periodo, y el último traspaso no los incluyó:</translation></message>
<message><source>Les transférer aussi, à leur propre date ?</source><translation>¿Quiere traspasarlos también, con su propia fecha?</translation></message>
<message><source>et %d de plus</source><translation>y %d más</translation></message>
<message><source>Règlement du %s, %s, %s</source><translation>Cobro del %s, %s, %s</translation></message>
<message><source>Paiement du %s, %s, %s</source><translation>Pago del %s, %s, %s</translation></message>
<message><source>Modifiées après leur transfert : %s. Leur écriture entière est de nouveau dans le fichier ; la précédente est à supprimer en comptabilité.</source><translation>Se cambiaron después de traspasarlas: %s. Su asiento completo va otra vez en el fichero; la asesoría debe eliminar el anterior.</translation></message>
<message><source>Règlements sans banque, en espèces par exemple : %d, pour %s en tout. Ils n'ont pas d'écriture ; avec une banque, ils partent au prochain transfert.</source><translation>Cobros sin banco, por ejemplo en efectivo: %d, por %s en total. No llevan asiento; si les pone un banco, irán en el próximo traspaso.</translation></message>
<message><source>Paiements sans banque, en espèces par exemple : %d, pour %s en tout. Ils n'ont pas d'écriture ; avec une banque, ils partent au prochain transfert.</source><translation>Pagos sin banco, por ejemplo en efectivo: %d, por %s en total. No llevan asiento; si les pone un banco, irán en el próximo traspaso.</translation></message>
<message><source>Les comptes et les journaux se choisissent dans le fichier Cpta.dic de ce dossier.</source><translation>Si esa carpeta contiene el fichero Cpta.dic, podrá elegir las cuentas y los diarios en una lista.</translation></message>
</context>
</TS>
