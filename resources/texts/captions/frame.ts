<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="es_ES" sourcelanguage="fr_FR">
<context>
<name>Tarvos</name>
<message><source>%s enregistré dans %s</source><translation>%s guardado en %s</translation></message>
<message><source>&amp;Ajouter &gt;</source><translation>&amp;Añadir &gt;</translation></message>
<message><source>&amp;Ajouter au dictionnaire</source><translation>&amp;Añadir al diccionario</translation></message>
<message><source>&amp;Descendre</source><translation>&amp;Bajar</translation></message>
<message><source>&amp;Fermer</source><translation>&amp;Cerrar</translation></message>
<message><source>&amp;Ignorer</source><translation>&amp;Omitir</translation></message>
<message><source>&amp;Monter</source><translation>&amp;Subir</translation></message>
<message><source>&amp;Personnaliser...</source><translation>&amp;Personalizar...</translation></message>
<message><source>&amp;Remplacer</source><translation>Ca&amp;mbiar</translation></message>
<message><source>&amp;Sommaire</source><translation>&amp;Contenido</translation></message>
<message><source>&lt; &amp;Retirer</source><translation>&lt; &amp;Quitar</translation></message>
<message><source>Absent du dictionnaire :</source><translation>No está en el diccionario:</translation></message>
<message><source>Aucun dictionnaire n'est installé pour cette langue.</source><translation>No hay ningún diccionario instalado para este idioma.</translation></message>
<message><source>Aucune application de cet ordinateur n'a pu ouvrir le fichier :
%1</source><translation>Ninguna aplicación de este equipo ha podido abrir el fichero:
%1</translation></message>
<message><source>Aucune donnée à afficher</source><translation>No hay datos que mostrar</translation></message>
<message><source>Autres commandes</source><translation>Más comandos</translation></message>
<message><source>Barre ou m&amp;enu :</source><translation>Barra o m&amp;enú:</translation></message>
<message><source>C&amp;ommandes :</source><translation>C&amp;omandos:</translation></message>
<message><source>Commence un &amp;groupe</source><translation>Empieza un &amp;grupo</translation></message>
<message><source>Fermez d'abord le dialogue ouvert, puis ouvrez la société.</source><translation>Cierre antes el diálogo abierto y vuelva a abrir la empresa.</translation></message>
<message><source>Ignorer to&amp;ujours</source><translation>Omitir &amp;siempre</translation></message>
<message><source>La vérification de l'orthographe est terminée.</source><translation>La revisión ortográfica ha terminado.</translation></message>
<message><source>Le logiciel de messagerie n'a pas pu être ouvert. Vérifiez qu'il y en a un d'installé.</source><translation>No se ha podido abrir el programa de correo. Compruebe que tiene uno instalado.</translation></message>
<message><source>Le navigateur n'a pas pu être ouvert. Vérifiez qu'il y en a un d'installé.</source><translation>No se ha podido abrir el navegador. Compruebe que tiene uno instalado.</translation></message>
<message><source>Orthographe</source><translation>Ortografía</translation></message>
<message><source>Page &amp;précédente</source><translation>&amp;Atrás</translation></message>
<message><source>Personnaliser les barres et les menus</source><translation>Personalizar barras y menús</translation></message>
<message><source>Pour n'en livrer qu'une partie : « Livrer la commande », dans la liste des documents de vente.</source><translation>Para entregar solo una parte, use «Entregar el pedido» en la lista de documentos de venta.</translation></message>
<message><source>Pour n'en recevoir qu'une partie : « Réceptionner », dans la liste des documents d'achat.</source><translation>Para recibir solo una parte, use «Recibir el pedido» en la lista de documentos de compra.</translation></message>
<message><source>Remplacer &amp;par :</source><translation>Cambiar &amp;por:</translation></message>
<message><source>Remplacer &amp;tout</source><translation>Cambiar &amp;todas</translation></message>
<message><source>Seules les fenêtres MDI peuvent être associées</source><translation>Solo se pueden asociar ventanas MDI</translation></message>
<message><source>Su&amp;ggestions :</source><translation>Su&amp;gerencias:</translation></message>
<message><source>« OK » continue malgré tout ; « Annuler » permet de corriger.</source><translation>Pulse «Aceptar» para continuar de todos modos, o «Cancelar» para corregirlo.</translation></message>
</context>
</TS>
