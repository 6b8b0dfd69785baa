<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="es_ES" sourcelanguage="fr_FR">
<context>
<name>Tarvos</name>
<message><source>Aucun fichier n'a été restauré.</source><translation>No se ha restaurado ningún fichero.</translation></message>
<message><source>Ce code sert aux opérations sans TVA. Les taux se modifient dans les codes suivants.</source><translation>Este código es el de las operaciones sin IVA. Los tipos se cambian en los códigos siguientes.</translation></message>
<message><source>Ce nombre n'est pas clair.</source><translation>No queda claro qué número es.</translation></message>
<message><source>Ce sont les derniers chiffres qui avancent : mettez la série ou l'année devant.</source><translation>Avanzan las cifras finales: ponga delante la serie o el año, por ejemplo FA27-0001.</translation></message>
<message><source>Décimales admises : %d.</source><translation>Decimales admitidos: %d.</translation></message>
<message><source>Donnez aussi un mot de passe à ADM : sans lui, n'importe qui peut entrer avec tous les droits.</source><translation>El usuario ADM tiene todos los permisos: mientras no tenga contraseña, cualquiera puede entrar con él.</translation></message>
<message><source>Dossier %s</source><translation>Empresa %s</translation></message>
<message><source>En remplaçant le dossier, vous perdez ce qui y a été saisi depuis la sauvegarde.</source><translation>Al sustituir la empresa se pierde todo lo introducido en ella después de hacer la copia.</translation></message>
<message><source>La date %s n'existe pas.</source><translation>«%s» no es una fecha válida.</translation></message>
<message><source>La valeur doit être comprise entre %s et %s.</source><translation>El valor debe estar entre %s y %s.</translation></message>
<message><source>Le pays %s ne figure pas dans la liste des pays.</source><translation>El código de país «%s» no figura en la lista de países.</translation></message>
<message><source>Les documents déjà enregistrés gardent le taux avec lequel ils ont été faits.</source><translation>Los documentos ya guardados conservan el tipo con el que se hicieron.</translation></message>
<message><source>Le séparateur décimal est « %s » ; les milliers n'en ont pas.</source><translation>El separador decimal es «%s»; los miles van sin separador.</translation></message>
<message><source>Les données n'ont pas été restaurées, puisque vous avez gardé la base actuelle.</source><translation>Los datos de la empresa no se han restaurado, porque ha elegido conservar los actuales.</translation></message>
<message><source>Les tâches sur tous les verrous ou tous les utilisateurs touchent aussi ceux qui travaillent en ce moment : demandez-leur d'abord d'enregistrer et de quitter.</source><translation>«Eliminar todos los bloqueos» y «Desconectar a todos los usuarios» afectan también a quienes estén trabajando ahora: pídales antes que guarden y salgan.</translation></message>
<message><source>Recalculés, les compteurs suivent le plus grand code de chaque table : vérifiez-les ensuite dans les options.</source><translation>Los contadores recalculados siguen al código más alto: revíselos después en Opciones › Numeración.</translation></message>
<message><source>Tapez un nombre entier, sans séparateur des milliers.</source><translation>Escriba un número entero, sin separador de miles.</translation></message>
<message><source>Taux de la TVA</source><translation>Tipo de IVA</translation></message>
<message><source>Taux du recargo</source><translation>Recargo de equivalencia</translation></message>
<message><source>lecture seule</source><translation>solo lectura</translation></message>
</context>
</TS>
