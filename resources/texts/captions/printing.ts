<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="es_ES" sourcelanguage="fr_FR">
<context>
<name>Tarvos</name>
<message><source>%d fichiers existent déjà, dont « %s ». Voulez-vous les remplacer ?</source><translation>Ya existen %d ficheros, entre ellos «%s». ¿Desea sustituirlos?</translation></message>
<message><source>%s (aperçu incomplet)</source><translation>%s (vista previa incompleta)</translation></message>
<message><source>Annuler</source><translation>Cancelar</translation></message>
<message><source>Ce format ne contient que %d lignes. Choisissez un autre format.</source><translation>Este formato solo admite %d filas. Elija otro formato.</translation></message>
<message><source>Dernier</source><translation>Último</translation></message>
<message><source>Enregistrer sous</source><translation>Guardar como</translation></message>
<message><source>Envoyer par Mail</source><translation>Enviar por correo</translation></message>
<message><source>Envoyer par email</source><translation>Enviar por correo electrónico</translation></message>
<message><source>Exporter</source><translation>Exportar (PDF y otros)</translation></message>
<message><source>Fermer</source><translation>Cerrar</translation></message>
<message><source>Il n'y a aucun modèle d'impression dans le dossier « %s ».</source><translation>No hay ningún modelo de impresión en la carpeta «%s».</translation></message>
<message><source>Imprimer</source><translation>Imprimir</translation></message>
<message><source>L'imprimante n'a pas accepté le document.</source><translation>La impresora no ha aceptado el documento.</translation></message>
<message><source>Largeur de page</source><translation>Ancho de página</translation></message>
<message><source>Le document n'a aucune des pages demandées.</source><translation>El documento no tiene ninguna de las páginas indicadas.</translation></message>
<message><source>Le fichier « %s » existe déjà. Voulez-vous le remplacer ?</source><translation>El fichero «%s» ya existe. ¿Desea sustituirlo?</translation></message>
<message><source>Le programme xdg-email n'est pas installé.</source><translation>El programa xdg-email (paquete xdg-utils) no está instalado. Mientras tanto, exporte el documento a PDF y adjúntelo a su mensaje.</translation></message>
<message><source>Modifier le modèle</source><translation>Modificar el modelo</translation></message>
<message><source>Modèle</source><translation>Modelo</translation></message>
<message><source>Page</source><translation>Página</translation></message>
<message><source>Page entière</source><translation>Página entera</translation></message>
<message><source>Premier</source><translation>Primero</translation></message>
<message><source>Propriété</source><translation>Criterios</translation></message>
<message><source>Précédent</source><translation>Anterior</translation></message>
<message><source>Suivant</source><translation>Siguiente</translation></message>
<message><source>Vérifiez qu'un logiciel de messagerie est installé et choisi par défaut.</source><translation>Compruebe que hay un programa de correo instalado y elegido como predeterminado. Si usa el correo desde el navegador, exporte el documento a PDF y adjúntelo allí.</translation></message>
<message><source>Zoom 100%</source><translation>Tamaño real</translation></message>
<message><source>Zoom arrière</source><translation>Reducir</translation></message>
<message><source>Zoom avant</source><translation>Ampliar</translation></message>
<message><source>« %s » n'est pas une archive d'impression complète.</source><translation>«%s» no es un fichero de impresión completo.</translation></message>
<message><source>Le modèle « %s » ne peut pas se limiter à ce qui est sélectionné. Choisissez-en un autre, ou décochez « %s ».</source><translation>El modelo «%s» no puede limitarse a lo seleccionado. Elija otro o desmarque «%s».</translation></message>
<message><source>%s (modèle d'origine)</source><translation>%s (modelo original)</translation></message>
</context>
</TS>
