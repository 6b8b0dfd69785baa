<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="es_ES" sourcelanguage="fr_FR">
<context>
<name>Tarvos</name>
<message><source>&amp;Lancer l'assistant de sauvegarde</source><translation>&amp;Hacer una copia de seguridad...</translation></message>
<message><source>(épurée)</source><translation>(depurada)</translation></message>
<message><source>A&amp;rchiver le dossier...</source><translation>A&amp;rchivar...</translation></message>
<message><source>ATTENTION, AVANT TOUTE OPERATION IL EST FORTEMENT RECOMMANDE D'EFFECTUER UNE SAUVEGARDE DE VOTRE DOSSIER.</source><translation>Atención: la empresa abierta perderá todos sus datos. Es muy recomendable hacer antes una copia de seguridad.</translation></message>
<message><source>Assistant d'épuration</source><translation>Asistente de depuración</translation></message>
<message><source>Assistant de suppression</source><translation>Asistente de eliminación</translation></message>
<message><source>Ce règlement paie encore une échéance, qui serait due de nouveau.</source><translation>Este cobro aún paga un vencimiento, que volvería a quedar pendiente.</translation></message>
<message><source>Cet assistant supprime pour toujours les anciennes pièces de vente et les anciens règlements d'un dossier. Les soldes des clients et le stock ne changent pas.</source><translation>Este asistente elimina para siempre los documentos de venta y los cobros antiguos de una empresa. Los saldos de los clientes y las existencias no cambian.</translation></message>
<message><source>Cet assistant supprime un dossier pour toujours : ses données, ses images et ses documents liés.</source><translation>Este asistente elimina una empresa para siempre: sus datos, sus imágenes y sus documentos vinculados.</translation></message>
<message><source>Cette pièce a été transformée en une autre, épurée depuis, et ne peut plus être supprimée.</source><translation>Este documento se transformó en otro que ya se ha depurado, y no se puede eliminar.</translation></message>
<message><source>Cliquez sur Terminer pour lancer l'épuration. Les fenêtres ouvertes seront fermées.</source><translation>Pulse «Finalizar» para depurar la empresa. Se cerrarán las ventanas abiertas.</translation></message>
<message><source>Cliquez sur Terminer pour supprimer le dossier. Les fenêtres ouvertes seront fermées.</source><translation>Pulse «Finalizar» para eliminar la empresa. Se cerrarán las ventanas abiertas.</translation></message>
<message><source>Seule une sauvegarde permettra de retrouver ces données.</source><translation>Solo podrá recuperar estos datos si tiene una copia de seguridad.</translation></message>
<message><source>Épurer &amp;jusqu'au</source><translation>&amp;Depurar hasta el</translation></message>
<message><source>%s (serveur %s)</source><translation>%s (servidor %s)</translation></message>
</context>
</TS>
