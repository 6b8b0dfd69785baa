<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="es_ES" sourcelanguage="fr_FR">
<context>
<name>Tarvos</name>
<message><source>A&amp;jouter</source><translation>Aña&amp;dir</translation></message>
<message><source>&amp;Espace</source><translation>&amp;Espacio</translation></message>
<message><source>&amp;Largeur fixe</source><translation>A&amp;ncho fijo</translation></message>
<message><source>&amp;Point-virgule</source><translation>&amp;Punto y coma</translation></message>
<message><source>&amp;Première ligne à importer</source><translation>&amp;Primera línea que se importa</translation></message>
<message><source>&amp;Recommencer</source><translation>Empeza&amp;r de nuevo</translation></message>
<message><source>&amp;Redétecter</source><translation>Detecta&amp;r de nuevo</translation></message>
<message><source>&amp;Sauvegarder mon dossier maintenant !</source><translation>&amp;Hacer ahora una copia de mi empresa</translation></message>
<message><source>&amp;Virgule</source><translation>C&amp;oma</translation></message>
<message><source>A&amp;utre</source><translation>O&amp;tro</translation></message>
<message><source>Assistant d'exportation</source><translation>Asistente de exportación</translation></message>
<message><source>Assistant d'importation</source><translation>Asistente de importación</translation></message>
<message><source>Bienvenue dans l'assistant d'exportation</source><translation>Le damos la bienvenida al asistente de exportación</translation></message>
<message><source>Bienvenue dans l'assistant d'importation</source><translation>Le damos la bienvenida al asistente de importación</translation></message>
<message><source>Cha&amp;mp</source><translation>Ca&amp;mpo</translation></message>
<message><source>Cliquez sur Terminer pour commencer l'exportation.</source><translation>Pulse «Finalizar» para empezar la exportación.</translation></message>
<message><source>Cliquez sur Terminer pour commencer l'importation.</source><translation>Pulse «Finalizar» para empezar la importación.</translation></message>
<message><source>Cliquez à la fin de chaque champ pour y poser une marque. Faites-la glisser pour la déplacer ; le bouton droit la retire. Au clavier : flèches et barre d'espace.</source><translation>Haga clic al final de cada campo para poner una marca. Arrástrela para moverla; el botón derecho la quita. Con el teclado, use las flechas y la barra espaciadora.</translation></message>
<message><source>Contenu</source><translation>Contenido</translation></message>
<message><source>Dé&amp;limiteur de texte</source><translation>De&amp;limitador de texto</translation></message>
<message><source>Déli&amp;mité</source><translation>Deli&amp;mitado</translation></message>
<message><source>Exporter en première ligne la liste des champs</source><translation>Poner los nombres de los campos en la pr&amp;imera línea</translation></message>
<message><source>F&amp;ormat sauvé</source><translation>F&amp;ormato guardado</translation></message>
<message><source>Fichier à &amp;créer</source><translation>F&amp;ichero que se crea</translation></message>
<message><source>Fichier à &amp;importer</source><translation>F&amp;ichero que se importa</translation></message>
<message><source>Fin de lig&amp;ne</source><translation>Fi&amp;n de línea</translation></message>
<message><source>Il charge dans une table les lignes d'un fichier texte, délimité ou de largeur fixe. Une fiche dont le code existe déjà est mise à jour.</source><translation>Carga en una tabla las líneas de un fichero de texto, delimitado o de ancho fijo. Si el código de una ficha ya existe, la ficha se actualiza.</translation></message>
<message><source>Il écrit les fiches d'une table dans un fichier texte, qu'un tableur ou un autre logiciel pourra lire.</source><translation>Escribe las fichas de una tabla en un fichero de texto, que podrá abrir con una hoja de cálculo o con otro programa.</translation></message>
<message><source>Lignes d'&amp;exemple</source><translation>Líneas de &amp;ejemplo</translation></message>
<message><source>Ligne</source><translation>Línea</translation></message>
<message><source>R&amp;etirer</source><translation>&amp;Quitar</translation></message>
<message><source>S'il existe déjà, il sera remplacé.</source><translation>Si ya existe, se sustituirá.</translation></message>
<message><source>Sauvez le format sous le nom :</source><translation>&amp;Guardar el formato con este nombre:</translation></message>
<message><source>Si vous avez déjà sauvé un format pour cette table, choisissez-le pour reprendre ses réglages.</source><translation>Si ya guardó un formato para esta tabla, elíjalo para recuperar sus ajustes.</translation></message>
<message><source>Séparateur de champs</source><translation>Separador de campos</translation></message>
<message><source>T&amp;out Ajouter</source><translation>Añadir t&amp;odos</translation></message>
<message><source>Ta&amp;bulation</source><translation>Ta&amp;bulador</translation></message>
<message><source>Texte &amp;DOS</source><translation>Texto &amp;DOS</translation></message>
<message><source>Une importation ne peut pas être annulée : seule une sauvegarde permet de revenir en arrière.</source><translation>Una importación no se puede deshacer: solo una copia de seguridad permite volver atrás.</translation></message>
</context>
</TS>
