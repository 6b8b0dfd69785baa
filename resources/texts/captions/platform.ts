<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="es_ES" sourcelanguage="fr_FR">
<context>
<name>Tarvos</name>
<message><source>Division par zéro.</source><translation>División por cero.</translation></message>
<message><source>Erreur inconnue.</source><translation>Error desconocido.</translation></message>
<message><source>Erreur interne (%s). L'opération n'a pas été effectuée.</source><translation>Error interno (%s). La operación no se ha realizado.</translation></message>
<message><source>Feuille %d</source><translation>Hoja %d</translation></message>
<message><source>Impossible d'écrire le fichier « %s » : %s</source><translation>No se puede escribir el fichero «%s»: %s</translation></message>
<message><source>Impossible de lire le fichier « %s » : %s</source><translation>No se puede leer el fichero «%s»: %s</translation></message>
<message><source>La valeur de « %s » doit tenir sur une ligne.</source><translation>El valor de «%s» debe ocupar una sola línea.</translation></message>
<message><source>La valeur « %s » n'est pas valide ici.</source><translation>El valor «%s» no es válido aquí.</translation></message>
<message><source>Le format « %s » ne convient pas à ses valeurs.</source><translation>El formato «%s» no corresponde a sus valores.</translation></message>
<message><source>Le montant est trop grand.</source><translation>El importe es demasiado grande.</translation></message>
<message><source>Ligne %d : %s</source><translation>Línea %d: %s</translation></message>
<message><source>Une feuille de calcul ne peut pas avoir plus de %d colonnes.</source><translation>Una hoja de cálculo no puede tener más de %d columnas.</translation></message>
<message><source>la classe « %s » n'existe pas.</source><translation>la clase «%s» no existe.</translation></message>
<message><source>la propriété « %s » n'existe pas.</source><translation>la propiedad «%s» no existe.</translation></message>
<message><source>la valeur de la propriété « %s » n'est pas valide.</source><translation>el valor de la propiedad «%s» no es válido.</translation></message>
<message><source>le texte est endommagé ou incomplet.</source><translation>el texto está dañado o incompleto.</translation></message>
<message><source>un objet « %s » ne peut pas se trouver ici.</source><translation>un objeto «%s» no puede estar aquí.</translation></message>
</context>
</TS>
