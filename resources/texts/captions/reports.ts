<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="es_ES" sourcelanguage="fr_FR">
<context>
<name>Tarvos</name>
<message><source>Détail</source><translation>Detalle</translation></message>
<message><source>En-tête de groupe</source><translation>Cabecera de grupo</translation></message>
<message><source>En-tête de page</source><translation>Cabecera de página</translation></message>
<message><source>Erreur dans le modèle « %s ».
%s</source><translation>Error en el modelo «%s».
%s</translation></message>
<message><source>Fond de page</source><translation>Fondo de página</translation></message>
<message><source>Il est endommagé ou vient d'un autre programme. Choisissez-en un autre.</source><translation>Está dañado o es de otro programa. Elija otro.</translation></message>
<message><source>Impossible d'écrire les pages dans « %s ». %s</source><translation>No se pueden escribir las páginas en «%s». %s</translation></message>
<message><source>Page %s</source><translation>Página %s</translation></message>
<message><source>Page %s sur %s</source><translation>Página %s de %s</translation></message>
<message><source>Pied de groupe</source><translation>Pie de grupo</translation></message>
<message><source>Pied de page</source><translation>Pie de página</translation></message>
<message><source>Représentant début</source><translation>Desde representante</translation></message>
<message><source>Représentant fin</source><translation>Hasta representante</translation></message>
<message><source>Résumé</source><translation>Resumen</translation></message>
<message><source>Titre de l'état</source><translation>Título del informe</translation></message>
<message><source>Total</source><translation>Total</translation></message>
<message><source>Une page enregistrée est endommagée.</source><translation>Una página guardada está dañada.</translation></message>
<message><source>aucune source de données n'est indiquée.</source><translation>no se ha indicado ningún origen de datos.</translation></message>
<message><source>ce n'est pas un modèle d'impression.</source><translation>no es un modelo de impresión.</translation></message>
<message><source>la bande ne tient pas sur la page.</source><translation>la banda no cabe en la página.</translation></message>
<message><source>la position ou la taille n'est pas valide.</source><translation>la posición o el tamaño no son válidos.</translation></message>
<message><source>la source de données dépend d'elle-même.</source><translation>el origen de datos depende de sí mismo.</translation></message>
<message><source>la source de données n'a aucun champ.</source><translation>el origen de datos no tiene ningún campo.</translation></message>
<message><source>la source de données n'a aucune table.</source><translation>el origen de datos no tiene ninguna tabla.</translation></message>
<message><source>la source de données n'est liée à sa source principale par aucun champ.</source><translation>ningún campo enlaza el origen de datos con su origen principal.</translation></message>
<message><source>la source de données « %s » n'existe pas.</source><translation>el origen de datos «%s» no existe.</translation></message>
<message><source>la table « %s » n'est pas liée aux autres.</source><translation>la tabla «%s» no está enlazada con las demás.</translation></message>
<message><source>la table « %s » n'existe pas.</source><translation>la tabla «%s» no existe.</translation></message>
<message><source>le champ « %s » est confidentiel et ne peut pas être lu par un modèle.</source><translation>el campo «%s» es confidencial y un modelo no puede leerlo.</translation></message>
<message><source>le champ « %s » n'existe pas.</source><translation>el campo «%s» no existe.</translation></message>
<message><source>le contenu est trop long pour être imprimé d'un bloc.</source><translation>el contenido es demasiado largo para imprimirlo en un solo bloque.</translation></message>
<message><source>le groupe « %s » n'existe pas.</source><translation>el grupo «%s» no existe.</translation></message>
<message><source>le modèle est vide.</source><translation>el modelo está vacío.</translation></message>
<message><source>le papier et les marges ne laissent pas de place pour imprimer.</source><translation>el papel y los márgenes no dejan sitio para imprimir.</translation></message>
<message><source>le résultat d'un calcul n'est pas un nombre.</source><translation>el resultado de un cálculo no es un número.</translation></message>
<message><source>le script ne se termine pas et a été interrompu.</source><translation>el script no termina y se ha interrumpido.</translation></message>
<message><source>le sous-état se contient lui-même ou reprend les données de l'état qui le contient.</source><translation>el subinforme se contiene a sí mismo o repite los datos del informe que lo contiene.</translation></message>
<message><source>le tableau croisé a trop de cellules.</source><translation>la tabla cruzada tiene demasiadas celdas.</translation></message>
<message><source>les données sont parcourues sans fin et rien ne s'imprime.</source><translation>los datos se recorren sin fin y no se imprime nada.</translation></message>
<message><source>les parenthèses ou les « ou » des critères sont mal placés.</source><translation>los paréntesis o los «o» de los criterios están mal colocados.</translation></message>
<message><source>ligne %d : %s</source><translation>línea %d: %s</translation></message>
<message><source>« %s » n'a pas de champ « %s ».</source><translation>«%s» no tiene ningún campo «%s».</translation></message>
<message><source>« %s » n'est pas permis à cet endroit d'un champ calculé.</source><translation>no se admite «%s» en ese lugar de un campo calculado.</translation></message>
<message><source>Lecture des données à imprimer</source><translation>Leyendo los datos del informe</translation></message>
<message><source>le texte, la liste ou la recherche est trop grand pour un script.</source><translation>el texto, la lista o la búsqueda es demasiado grande para un script.</translation></message>
<message><source>le script prend trop de mémoire et a été interrompu.</source><translation>el script ocupa demasiada memoria y se ha interrumpido.</translation></message>
<message><source>« %s » n'est pas permis dans un script</source><translation>no se admite «%s» en un script</translation></message>
</context>
</TS>
