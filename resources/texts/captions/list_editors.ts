<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="es_ES" sourcelanguage="fr_FR">
<context>
<name>Tarvos</name>
<message><source>Afficher la boîte de regroupement</source><translation>Mostrar la barra de agrupación</translation></message>
<message><source>Afficher la description</source><translation>Mostrar la descripción</translation></message>
<message><source>Afficher le contenu des sous-catégories</source><translation>Mostrar también el contenido de las subcategorías</translation></message>
<message><source>Afficher les calculs dans les groupes</source><translation>Mostrar los cálculos en los grupos</translation></message>
<message><source>Afficher les calculs en pied</source><translation>Mostrar los cálculos al pie de la lista</translation></message>
<message><source>Afficher les catégories</source><translation>Mostrar las categorías</translation></message>
<message><source>Afficher les filtres systèmes</source><translation>Mostrar los filtros del sistema</translation></message>
<message><source>&amp;Ajouter</source><translation>&amp;Añadir</translation></message>
<message><source>Ajouter une catégorie</source><translation>Añadir una categoría</translation></message>
<message><source>A&amp;ppliquer</source><translation>A&amp;plicar</translation></message>
<message><source>As&amp;cendant</source><translation>As&amp;cendente</translation></message>
<message><source>Calcul</source><translation>Cálculo</translation></message>
<message><source>Catégories</source><translation>Categorías</translation></message>
<message><source>Champs sélectionnés :</source><translation>Campos elegidos:</translation></message>
<message><source>Changer le champs</source><translation>Cambiar el campo</translation></message>
<message><source>Classe de type TAppObjDBClass obligatoire</source><translation>Solo los registros de una tabla pueden tener categorías.</translation></message>
<message><source>Classement en cours...</source><translation>Cambiando de categoría…</translation></message>
<message><source>Colonnes</source><translation>Columnas</translation></message>
<message><source>Conditions :</source><translation>Condiciones:</translation></message>
<message><source>Descen&amp;dant</source><translation>Descen&amp;dente</translation></message>
<message><source>&amp;Dupliquer</source><translation>&amp;Duplicar</translation></message>
<message><source>Détail de la condition</source><translation>Detalle de la condición</translation></message>
<message><source>ET</source><translation>y</translation></message>
<message><source>Fixée</source><translation>Fija</translation></message>
<message><source>Gras</source><translation>Negrita</translation></message>
<message><source>Groupe</source><translation>Grupo</translation></message>
<message><source>Général</source><translation>General</translation></message>
<message><source>Hauteur d'une ligne</source><translation>Alto de una línea</translation></message>
<message><source>Italique</source><translation>Cursiva</translation></message>
<message><source>La requête est refusée : elle lirait le champ confidentiel %s.</source><translation>La consulta se rechaza: leería el campo confidencial %s.</translation></message>
<message><source>La requête est refusée : ses jointures s'écrivent avec ON, sans NATURAL ni USING.</source><translation>La consulta se rechaza: sus combinaciones deben escribirse con ON, sin NATURAL ni USING.</translation></message>
<message><source>Largeur</source><translation>Ancho</translation></message>
<message><source>Largeur de la liste</source><translation>Ancho del árbol</translation></message>
<message><source>Le champs</source><translation>Campo</translation></message>
<message><source>Liste des champs :</source><translation>Campos disponibles:</translation></message>
<message><source>&amp;Modifier</source><translation>&amp;Modificar</translation></message>
<message><source>Modifier une catégorie</source><translation>Modificar la categoría</translation></message>
<message><source>Nombre de lignes de l'aperçu</source><translation>Líneas de la vista previa</translation></message>
<message><source>Ordre de tri :</source><translation>Sentido</translation></message>
<message><source>Paramétrage des colonnes</source><translation>Juego de columnas</translation></message>
<message><source>Paramétrage des filtres</source><translation>Filtro</translation></message>
<message><source>Paramétrage des tris</source><translation>Ordenación</translation></message>
<message><source>&amp;Renommer</source><translation>Cambiar &amp;nombre</translation></message>
<message><source>Standard</source><translation>Estándar</translation></message>
<message><source>&amp;Supprimer</source><translation>&amp;Eliminar</translation></message>
<message><source>Supprimer une catégorie</source><translation>Eliminar la categoría</translation></message>
<message><source>&amp;Tout supprimer</source><translation>Eliminar &amp;todo</translation></message>
<message><source>Tri</source><translation>Ordenación</translation></message>
<message><source>Tris</source><translation>Ordenaciones</translation></message>
</context>
</TS>
