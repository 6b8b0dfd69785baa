<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="es_ES" sourcelanguage="fr_FR">
<context>
<name>Tarvos</name>
<message><source>La fiche %s a été modifiée ou supprimée par un autre utilisateur. Annulez vos modifications pour la relire.</source><translation>Otro usuario ha modificado o eliminado la ficha %s. Cancele sus cambios para volver a leerla.</translation></message>
<message><source>Un autre utilisateur a modifié ou supprimé « %s » depuis que vous l'avez ouvert. Rien n'a été enregistré, et votre saisie reste affichée. Notez ce que vous voulez garder, annulez vos modifications et refaites-les sur les données à jour.</source><translation>Otro usuario ha modificado o eliminado «%s» desde que usted abrió la ficha. No se ha guardado nada, y lo que ha escrito sigue a la vista. Anote lo que quiera conservar, cancele sus cambios y vuelva a hacerlos sobre los datos actuales.</translation></message>
<message><source>La version du dossier (« %1 ») est illisible. Restaurez une sauvegarde.</source><translation>No se puede leer la versión de la empresa («%1»). Restaure una copia de seguridad.</translation></message>
<message><source>Le code d'une fiche enregistrée ne peut pas être remplacé par %s.</source><translation>El código de una ficha ya guardada no se puede cambiar por %s.</translation></message>
<message><source>Ligne %d : « %s » n'est pas une date valide.</source><translation>Línea %d: «%s» no es una fecha válida.</translation></message>
</context>
</TS>
