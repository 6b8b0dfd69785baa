<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="es_ES" sourcelanguage="fr_FR">
<context>
<name>Tarvos</name>
<message><source>&amp;Non</source><translation>&amp;No</translation></message>
<message><source>&amp;Oui</source><translation>&amp;Sí</translation></message>
<message><source>&amp;Réessayer</source><translation>&amp;Reintentar</translation></message>
<message><source>Accepter</source><translation>Aceptar</translation></message>
<message><source>Ajouter</source><translation>Añadir</translation></message>
<message><source>Avertissement</source><translation>Aviso</translation></message>
<message><source>Copie mise de côté : ne pas l'&amp;ouvrir au démarrage</source><translation>Es una copia aparte: no &amp;abrirla al iniciar</translation></message>
<message><source>Dupliquer</source><translation>Duplicar</translation></message>
<message><source>Enregistrer</source><translation>Guardar</translation></message>
<message><source>Enregistrer sous...</source><translation>Guardar como...</translation></message>
<message><source>Les réglages enregistrés de cette fenêtre sont illisibles ; elle s'ouvre avec les réglages habituels.
%s</source><translation>No se han podido leer los ajustes guardados de esta ventana; se abre con los habituales.
%s</translation></message>
<message><source>Modifier</source><translation>Modificar</translation></message>
<message><source>Non pour to&amp;ut</source><translation>N&amp;o a todo</translation></message>
<message><source>Oui pour &amp;tout</source><translation>Sí a &amp;todo</translation></message>
<message><source>Propriétés</source><translation>Propiedades</translation></message>
<message><source>Rafraîchir</source><translation>Actualizar</translation></message>
<message><source>Rechercher suivant</source><translation>Buscar siguiente</translation></message>
<message><source>Rechercher...</source><translation>Buscar...</translation></message>
<message><source>Suppression en cours...</source><translation>Eliminando…</translation></message>
<message><source>Supprimer</source><translation>Eliminar</translation></message>
<message><source>Sélectionner</source><translation>Seleccionar</translation></message>
<message><source>Trier par «%s»</source><translation>Ordenar por «%s»</translation></message>
<message><source>Valider</source><translation>Aceptar</translation></message>
<message><source>« %s » n'a pas été accepté dans %s ; il y reste %s.</source><translation>«%s» no se ha aceptado en %s; queda %s.</translation></message>
<message><source>%s (ligne %d)</source><translation>%s (línea %d)</translation></message>
<message><source>un vide</source><translation>vacío</translation></message>
<message><source>Enregistrer ainsi ?</source><translation>¿Quiere guardar así?</translation></message>
<message><source>Continuer ainsi ?</source><translation>¿Quiere continuar así?</translation></message>
<message><source>%s n'a pas été vidé ; il y reste %s.</source><translation>%s no se ha vaciado; queda %s.</translation></message>
</context>
</TS>
