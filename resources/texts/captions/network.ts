<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="es_ES" sourcelanguage="fr_FR">
<context>
<name>Tarvos</name>
<message><source>L'adresse du serveur n'est pas valide.</source><translation>La dirección del servidor no es válida.</translation></message>
<message><source>La connexion a été coupée.</source><translation>Se ha cortado la conexión.</translation></message>
<message><source>La connexion n'a pas pu être établie.</source><translation>No se ha podido establecer la conexión.</translation></message>
<message><source>La réponse du serveur est trop longue.</source><translation>La respuesta del servidor es demasiado larga.</translation></message>
<message><source>Le dialogue avec le serveur a échoué (%1).</source><translation>Ha fallado la comunicación con el servidor (%1).</translation></message>
<message><source>Le fichier à envoyer n'a pas pu être lu.</source><translation>No se ha podido leer el fichero que hay que enviar.</translation></message>
<message><source>Le nom du proxy est inconnu.</source><translation>No se encuentra ningún proxy con ese nombre.</translation></message>
<message><source>Le nom du serveur est inconnu.</source><translation>No se encuentra ningún servidor con ese nombre.</translation></message>
<message><source>Le serveur a répondu : %1 %2</source><translation>El servidor ha respondido: %1 %2</translation></message>
<message><source>Le serveur n'a pas répondu à temps.</source><translation>El servidor no ha respondido a tiempo.</translation></message>
<message><source>Un paramètre de la connexion contient un saut de ligne.</source><translation>Un dato de la conexión contiene un salto de línea.</translation></message>
</context>
</TS>
