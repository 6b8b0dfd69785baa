<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="es_ES" sourcelanguage="fr_FR">
<context>
<name>Tarvos</name>
<message><source>L'acompte %s a été modifié, supprimé ou affecté à une autre pièce entre-temps. Retirez-le de celle-ci.</source><translation>Entretanto, el anticipo %s se ha modificado, se ha eliminado o se ha vinculado a otro documento. Quítelo de este.</translation></message>
<message><source>La pièce %s a des échéances dans une remise.</source><translation>El documento %s tiene vencimientos incluidos en una remesa.</translation></message>
<message><source>Le prospect %s n'a pas pu devenir client.</source><translation>No se ha podido convertir en cliente al cliente potencial %s.</translation></message>
</context>
</TS>
