<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="es_ES" sourcelanguage="fr_FR">
<!-- Where the Spanish that comes with Qt is wrong, or not what the help says. -->
<context>
<name>Tarvos</name>
<message><source>%1
Directory not found.
Please verify the correct directory name was given.</source><translation>%1
No se encuentra la carpeta. Compruebe su nombre.</translation></message>
<message><source>%1
File not found.
Please verify the correct file name was given.</source><translation>%1
No se encuentra el fichero. Compruebe su nombre.</translation></message>
<message><source>%1 already exists.
Do you want to overwrite it?</source><translation>El fichero %1 ya existe.
¿Desea sustituirlo?</translation></message>
<message><source>%1 already exists.
Do you want to replace it?</source><translation>El fichero %1 ya existe.
¿Desea sustituirlo?</translation></message>
<message><source>%1 is a directory.
Please choose a different file name.</source><translation>%1 es una carpeta.
Elija otro nombre para el fichero.</translation></message>
<message><source>Collate</source><translation>Intercalar copias</translation></message>
<message><source>Ctrl</source><translation>Ctrl</translation></message>
<message><source>Current Page</source><translation>Página actual</translation></message>
<message><source>Cursor at %1, %2
Press ESC to cancel</source><translation>Posición: %1, %2
Pulse Esc para cancelar</translation></message>
<message><source>Del</source><translation>Supr</translation></message>
<message><source>Directories</source><translation>Carpetas</translation></message>
<message><source>Directory:</source><translation>Carpeta:</translation></message>
<message><source>Esc</source><translation>Esc</translation></message>
<message><source>Find Directory</source><translation>Elegir una carpeta</translation></message>
<message><source>Go to the parent directory</source><translation>Ir a la carpeta superior</translation></message>
<message><source>Ins</source><translation>Insert</translation></message>
<message><source>Look in:</source><translation>Buscar en:</translation></message>
<message><source>Options 'Pages Per Sheet' and 'Page Set' cannot be used together.
Please turn one of those options off.</source><translation>«Páginas por hoja» y «Páginas» no se pueden usar a la vez.
Desactive una de las dos.</translation></message>
<message><source>Page Set:</source><translation>Páginas:</translation></message>
<message><source>Print to File (PDF)</source><translation>Imprimir en un fichero (PDF)</translation></message>
<message><source>Return</source><translation>Intro</translation></message>
<message><source>Reverse</source><translation>Orden inverso</translation></message>
<message><source>Right to Left, Top to Bottom</source><translation>Derecha a izquierda, arriba a abajo</translation></message>
<message><source>Select Color</source><translation>Elegir un color</translation></message>
<message><source>Shift</source><translation>Mayús</translation></message>
</context>
</TS>
