<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="es_ES" sourcelanguage="fr_FR">
<context>
<name>Tarvos</name>
<message><source>&amp;Ajouter &gt;</source><translation>&amp;Añadir &gt;</translation></message>
<message><source>&amp;Descendre</source><translation>&amp;Bajar</translation></message>
<message><source>&amp;Monter</source><translation>&amp;Subir</translation></message>
<message><source>&amp;Personnaliser...</source><translation>&amp;Personalizar...</translation></message>
<message><source>&lt; &amp;Retirer</source><translation>&lt; &amp;Quitar</translation></message>
<message><source>Barre ou m&amp;enu :</source><translation>Barra o m&amp;enú:</translation></message>
<message><source>C&amp;ommandes :</source><translation>C&amp;omandos:</translation></message>
<message><source>Commence un &amp;groupe</source><translation>Empieza un &amp;grupo</translation></message>
<message><source>Personnaliser les barres et les menus</source><translation>Personalizar barras y menús</translation></message>
<message><source>Seules les fenêtres MDI peuvent être associées</source><translation>Solo se pueden asociar ventanas MDI</translation></message>
</context>
</TS>
