<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="es_ES" sourcelanguage="fr_FR">
<context>
<name>Tarvos</name>
<message><source>&amp;Stock</source><translation>&amp;Stock</translation></message>
<message><source>Angle</source><translation>Ángulo</translation></message>
<message><source>Annuler la dernière action</source><translation>Deshacer</translation></message>
<message><source>Autres ventes</source><translation>Otras ventas</translation></message>
<message><source>Choix du scanner</source><translation>Elegir el escáner</translation></message>
<message><source>Contraste</source><translation>Contraste</translation></message>
<message><source>Couleurs</source><translation>Colores</translation></message>
<message><source>Dépôt</source><translation>Almacén</translation></message>
<message><source>Fourn.</source><translation>Proveedores</translation></message>
<message><source>Il manque l'image « %s ».</source><translation>Falta la imagen «%s».</translation></message>
<message><source>L'article %s n'existe plus.</source><translation>El artículo %s ya no existe.</translation></message>
<message><source>L'image ne peut pas être enregistrée dans le format de %1. Convertissez-la en JPEG.</source><translation>La imagen no se puede guardar en el formato de %1. Conviértala al formato JPEG.</translation></message>
<message><source>L'image serait trop grande.</source><translation>La imagen sería demasiado grande.</translation></message>
<message><source>Langue des descriptions</source><translation>Idioma de las descripciones</translation></message>
<message><source>Luminosité</source><translation>Brillo</translation></message>
<message><source>Miroir horizontal</source><translation>Voltear horizontalmente</translation></message>
<message><source>Miroir vertical</source><translation>Voltear verticalmente</translation></message>
<message><source>Niveaux de gris</source><translation>Escala de grises</translation></message>
<message><source>Numérisation en cours...</source><translation>Escaneando…</translation></message>
<message><source>Quantités</source><translation>Cantidades</translation></message>
<message><source>Rotation</source><translation>Giro</translation></message>
<message><source>Scanner</source><translation>Escáner</translation></message>
<message><source>Tarif</source><translation>Tarifa</translation></message>
<message><source>Traitement de l'image</source><translation>Retocar la imagen</translation></message>
<message><source>Valorisation</source><translation>Valoración</translation></message>
<message><source>Ventes nationales</source><translation>Ventas nacionales</translation></message>
<message><source>degrés</source><translation>grados</translation></message>
<message><source>pixels</source><translation>píxeles</translation></message>
</context>
</TS>
