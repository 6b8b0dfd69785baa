<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="es_ES" sourcelanguage="fr_FR">
<context>
<name>Tarvos</name>
<message><source>La fiche %s a été modifiée ou supprimée par un autre utilisateur. Annulez vos modifications pour la relire.</source><translation>Otro usuario ha modificado o eliminado la ficha %s. Cancele sus cambios para volver a leerla.</translation></message>
<message><source>La fiche %s, ou l'une de ses lignes, a été supprimée entre-temps. Rien n'a été enregistré.</source><translation>La ficha %s, o alguna de sus líneas, se ha eliminado mientras tanto. No se ha guardado nada.</translation></message>
<message><source>La version du dossier (« %1 ») est illisible. Restaurez une sauvegarde.</source><translation>No se puede leer la versión de la empresa («%1»). Restaure una copia de seguridad.</translation></message>
<message><source>Le code d'une fiche enregistrée ne peut pas être remplacé par %s.</source><translation>El código de una ficha ya guardada no se puede cambiar por %s.</translation></message>
<message><source>Ligne %d : « %s » n'est pas une date valide.</source><translation>Línea %d: «%s» no es una fecha válida.</translation></message>
</context>
</TS>
