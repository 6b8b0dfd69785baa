<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="es_ES" sourcelanguage="fr_FR">
<context>
<name>Tarvos</name>
<message><source>La ressource %s est introuvable.</source><translation>No se encuentra el recurso %s.</translation></message>
<message><source>Les droits enregistrés sont illisibles : %s</source><translation>No se pueden leer los permisos guardados: %s</translation></message>
</context>
</TS>
