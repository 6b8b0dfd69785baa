<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="es_ES" sourcelanguage="fr_FR">
<context>
<name>Tarvos</name>
<message><source>&amp;Actualiser</source><translation>&amp;Actualizar</translation></message>
<message><source>&amp;Article</source><translation>A&amp;rtículo</translation></message>
<message><source>&amp;Document</source><translation>&amp;Documento</translation></message>
<message><source>&amp;Famille article</source><translation>&amp;Familia del artículo</translation></message>
<message><source>&amp;Imprimer</source><translation>&amp;Imprimir</translation></message>
<message><source>&amp;Tiers</source><translation>&amp;Tercero</translation></message>
<message><source>(0 : tous)</source><translation>(0: todas)</translation></message>
<message><source>3D</source><translation>3D</translation></message>
<message><source>Changer la couleur...</source><translation>Cambiar el color...</translation></message>
<message><source>Code du</source><translation>Código desde</translation></message>
<message><source>Données</source><translation>Datos</translation></message>
<message><source>Fa&amp;mille tiers</source><translation>Fa&amp;milia del tercero</translation></message>
<message><source>Famille</source><translation>Familia</translation></message>
<message><source>Famille de</source><translation>Familia desde</translation></message>
<message><source>Fichiers BMP (*.BMP)|*.BMP|Tous les fichiers (*.*)|*.*</source><translation>Ficheros BMP|*.bmp|Todos los ficheros|*.*</translation></message>
<message><source>Fichiers SVG (*.SVG)|*.SVG|Tous les fichiers (*.*)|*.*</source><translation>Ficheros SVG|*.svg|Todos los ficheros|*.*</translation></message>
<message><source>Graphique</source><translation>Gráfico</translation></message>
<message><source>Historique détaillé</source><translation>Historial detallado</translation></message>
<message><source>Impossible d'enregistrer l'image sous :</source><translation>No se ha podido guardar la imagen como:</translation></message>
<message><source>La même pour tous</source><translation>El mismo para todos</translation></message>
<message><source>Les</source><translation>Solo los</translation></message>
<message><source>Légende</source><translation>Leyenda</translation></message>
<message><source>N° </source><translation>N.º</translation></message>
<message><source>Points par page</source><translation>Barras por página</translation></message>
<message><source>Sous-titre</source><translation>Subtítulo</translation></message>
<message><source>Sélection</source><translation>Selección</translation></message>
<message><source>Titre</source><translation>Título</translation></message>
<message><source>Valeurs sur le graphique</source><translation>Valores en el gráfico</translation></message>
<message><source>au</source><translation>hasta</translation></message>
<message><source>premiers uniquement</source><translation>primeros (0: todos)</translation></message>
<message><source>à</source><translation>hasta</translation></message>
</context>
</TS>
