<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="es_ES" sourcelanguage="fr_FR">
<context>
<name>Tarvos</name>
<message><source>Les comptes et les journaux se choisissent dans le fichier Cpta.dic de ce dossier.</source><translation>Si esa carpeta contiene el fichero Cpta.dic, podrá elegir las cuentas y los diarios en una lista.</translation></message>
</context>
</TS>
