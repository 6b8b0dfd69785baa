<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="es_ES" sourcelanguage="fr_FR">
<context>
<name>Tarvos</name>
<message><source>%s (%s), dans un autre programme</source><translation>%s (%s), en otro programa</translation></message>
<message><source>%s (%s), sur l'ordinateur %s</source><translation>%s (%s), en el equipo %s</translation></message>
<message><source>Après un arrêt anormal, supprimez les verrous de l'utilisateur %s.</source><translation>Si allí el programa se cerró de forma inesperada, use «Eliminar los bloqueos de un usuario» en Herramientas › Mantenimiento e indique el código %s. El asistente cierra las ventanas abiertas: si tiene aquí algo sin guardar, úselo desde otro equipo.</translation></message>
<message><source>Ce dossier n'a pas été fermé normalement. Supprimer les verrous et les sessions qui restent ?</source><translation>La última vez el programa se cerró de forma inesperada y dejó en esta empresa datos bloqueados o usuarios conectados. Lo que ya estaba guardado se conserva; si estaba escribiendo algo, compruebe si llegó a guardarse.

Si estaba guardando una factura nueva y no aparece, su número puede haber quedado sin usar: antes de hacer otra, recupérelo con «Contadores» en Herramientas › Mantenimiento. Si estaba generando una remesa, vuelva a generarla: puede faltar su fichero.

Ahora nadie más tiene abierta la empresa. ¿Desea desbloquearla para seguir trabajando?</translation></message>
<message><source>D'autres programmes ont ce dossier ouvert.</source><translation>Otros programas tienen abierta esta empresa.</translation></message>
<message><source>D'autres utilisateurs sont dans ce dossier :</source><translation>Hay otros usuarios en esta empresa:</translation></message>
<message><source>Fermez-les et recommencez. Un programme qui attend à sa fenêtre de connexion compte aussi, et un second de ce même utilisateur. S'il ne répond plus, arrêtez-le ou redémarrez son ordinateur.</source><translation>Ciérrelos y vuelva a intentarlo. También cuenta un programa que espera en su ventana de acceso, o un segundo programa de este mismo usuario. Si alguno no responde, ciérrelo a la fuerza o reinicie su equipo.</translation></message>
<message><source>Une session restée ouverte après un arrêt anormal se ferme avec « Déconnecter un utilisateur », dans Outils › Maintenance.</source><translation>Una sesión que quedó abierta tras un fallo se cierra con «Desconectar a un usuario», en Herramientas › Mantenimiento.</translation></message>
<message><source>Le dossier « %s » utilise cette base de données :%s

Mais une autre est à côté de son fichier :%s

Utiliser celle qui est à côté du fichier ?</source><translation>La empresa «%s» trabaja con esta base de datos:%s

Pero junto a su fichero hay otra:%s

¿Quiere trabajar con la que está junto al fichero? Si es una copia de la empresa, o la ha traído de otro sitio, responda Sí. No se le volverá a preguntar.</translation></message>
<message><source>modifiée le %s</source><translation>modificada el %s</translation></message>
<message><source>inaccessible pour le moment</source><translation>ahora no se puede acceder a ella</translation></message>
</context>
</TS>
