<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="es_ES" sourcelanguage="fr_FR">
<context>
<name>Tarvos</name>
<message><source>%s n'a pas été accepté : vous avez répondu Non.</source><translation>%s no se ha aceptado: ha respondido «No».</translation></message>
<message><source>Acomptes</source><translation>Anticipos</translation></message>
<message><source>CP / Ville</source><translation>C.P. y población</translation></message>
<message><source>Civilité</source><translation>Tratamiento</translation></message>
<message><source>Co&amp;mplément</source><translation>&amp;Más datos</translation></message>
<message><source>Commande livrée en partie</source><translation>Pedido entregado en parte</translation></message>
<message><source>Contact</source><translation>Contacto</translation></message>
<message><source>Document</source><translation>Documento</translation></message>
<message><source>Document associé</source><translation>Adjunto</translation></message>
<message><source>Echéances</source><translation>Vencimientos</translation></message>
<message><source>Etat</source><translation>Estado</translation></message>
<message><source>Factures à créer</source><translation>Facturas que se crearán</translation></message>
<message><source>La configuration « %1 » existe déjà. La remplacer ?</source><translation>La configuración «%1» ya existe. ¿Desea sustituirla?</translation></message>
<message><source>Langue</source><translation>Idioma</translation></message>
<message><source>Les bons dont les remises, la retenue ou les taux de TVA diffèrent vont sur des factures séparées.</source><translation>Los albaranes que no coinciden en descuentos, retención o tipos de IVA van en facturas separadas.</translation></message>
<message><source>Lignes</source><translation>Líneas</translation></message>
<message><source>Livraison</source><translation>Entrega</translation></message>
<message><source>Mode de règlement</source><translation>Forma de pago</translation></message>
<message><source>Nom</source><translation>Nombre</translation></message>
<message><source>Numéro</source><translation>Número</translation></message>
<message><source>Recargo de Equivalencia</source><translation>Recargo de equivalencia</translation></message>
<message><source>Reste à répartir</source><translation>Queda por repartir</translation></message>
<message><source>Référence</source><translation>Referencia</translation></message>
<message><source>T&amp;VA</source><translation>Desgl&amp;ose de IVA</translation></message>
<message><source>Taux de TVA</source><translation>Tipos de IVA</translation></message>
<message><source>Total échéances</source><translation>Total de los vencimientos</translation></message>
<message><source>Validité</source><translation>Validez</translation></message>
<message><source>Verrouillé</source><translation>Bloqueado</translation></message>
<message><source>Verrouillé : commande livrée</source><translation>Bloqueado: pedido entregado por completo</translation></message>
<message><source>Verrouillé : commande soldée</source><translation>Bloqueado: pedido cerrado</translation></message>
<message><source>Verrouillé : déduit d'une autre pièce</source><translation>Bloqueado: se descuenta en otro documento</translation></message>
<message><source>Verrouillé : déjà transformé</source><translation>Bloqueado: ya se ha transformado</translation></message>
<message><source>Verrouillé : transformé en %s</source><translation>Bloqueado: transformado en %s</translation></message>
<message><source>Verrouillé : transféré en comptabilité</source><translation>Bloqueado: traspasado a contabilidad</translation></message>
<message><source>Vérif. &amp;stock</source><translation>Comprobar &amp;stock</translation></message>
<message><source>Cette TVA n'existe plus : %s</source><translation>Este IVA ya no existe: %s</translation></message>
<message><source>La TVA a changé : %s</source><translation>El IVA ha cambiado: %s</translation></message>
<message><source>Vous avez copié autre chose depuis. Coller quand même les lignes d'une pièce de %s ?</source><translation>Desde entonces ha copiado otra cosa. ¿Pegar de todos modos las líneas de un documento de %s?</translation></message>
</context>
</TS>
