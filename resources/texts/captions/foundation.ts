<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="es_ES" sourcelanguage="fr_FR">
<context>
<name>Tarvos</name>
<message><source>Après un arrêt anormal, supprimez les verrous de l'utilisateur %s.</source><translation>Si allí el programa se cerró de forma inesperada, use «Eliminar los bloqueos de un usuario» en Herramientas › Mantenimiento e indique el código %s. El asistente cierra las ventanas abiertas: si tiene aquí algo sin guardar, úselo desde otro equipo.</translation></message>
<message><source>Ce dossier n'a pas été fermé normalement. Supprimer les verrous et les sessions qui restent ?</source><translation>La última vez el programa se cerró de forma inesperada y dejó en esta empresa datos bloqueados o usuarios conectados. Lo que ya estaba guardado se conserva; si estaba escribiendo algo, compruebe si llegó a guardarse.

Si estaba guardando una factura nueva y no aparece, su número puede haber quedado sin usar: antes de hacer otra, recupérelo con «Contadores» en Herramientas › Mantenimiento. Si estaba generando una remesa, vuelva a generarla: puede faltar su fichero.

Ahora nadie más tiene abierta la empresa. ¿Desea desbloquearla para seguir trabajando?</translation></message>
<message><source>Le dossier « %s » utilise cette base de données :%s

Mais une autre est à côté de son fichier :%s

Utiliser celle qui est à côté du fichier ?</source><translation>La empresa «%s» trabaja con esta base de datos:%s

Pero junto a su fichero hay otra:%s

¿Quiere trabajar con la que está junto al fichero? Si es una copia de la empresa, o la ha traído de otro sitio, responda Sí. No se le volverá a preguntar.</translation></message>
<message><source>modifiée le %s</source><translation>modificada el %s</translation></message>
<message><source>inaccessible pour le moment</source><translation>ahora no se puede acceder a ella</translation></message>
</context>
</TS>
