<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="es_ES" sourcelanguage="fr_FR">
<!-- Where the Spanish that comes with Qt is wrong, or not what the help says. -->
<context>
<name>Tarvos</name>
<message><source>Ctrl</source><translation>Ctrl</translation></message>
<message><source>Del</source><translation>Supr</translation></message>
<message><source>Directories</source><translation>Carpetas</translation></message>
<message><source>Directory:</source><translation>Carpeta:</translation></message>
<message><source>Esc</source><translation>Esc</translation></message>
<message><source>Find Directory</source><translation>Elegir una carpeta</translation></message>
<message><source>Go to the parent directory</source><translation>Ir a la carpeta superior</translation></message>
<message><source>Ins</source><translation>Insert</translation></message>
<message><source>Look in:</source><translation>Buscar en:</translation></message>
<message><source>Return</source><translation>Intro</translation></message>
<message><source>Shift</source><translation>Mayús</translation></message>
</context>
</TS>
