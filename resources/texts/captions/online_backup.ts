<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="es_ES" sourcelanguage="fr_FR">
<context>
<name>Tarvos</name>
<message><source>Abandon de la sauvegarde.</source><translation>Copia cancelada.</translation></message>
<message><source>Chargement des paramètres de la sauvegarde.</source><translation>Cargando los parámetros de la copia.</translation></message>
<message><source>Enregistrement de la sauvegarde</source><translation>Registro de la copia</translation></message>
<message><source>Envoi d'une requête d'initialisation</source><translation>Conexión con el servicio de copias</translation></message>
<message><source>Envoi du fichier à sauvegarder</source><translation>Envío de la copia</translation></message>
<message><source>Finalisation de la sauvegarde.</source><translation>Finalizando la copia.</translation></message>
<message><source>Impossible d'accéder à internet !</source><translation>No se puede acceder a Internet.</translation></message>
<message><source>Impossible de continuer le transfert FTP !</source><translation>No se puede continuar la transferencia FTP.</translation></message>
<message><source>Impossible de lire la réponse du serveur HTTP !</source><translation>No se puede leer la respuesta del servidor HTTP.</translation></message>
<message><source>Mot de passe partenaire</source><translation>Contraseña del colaborador</translation></message>
<message><source>Numéro de compte</source><translation>Número de cuenta</translation></message>
<message><source>Pas d'action</source><translation>Sin actividad</translation></message>
<message><source>Première clé</source><translation>Primera clave</translation></message>
<message><source>Seconde clé</source><translation>Segunda clave</translation></message>
<message><source>Sur &amp;Internet</source><translation>En &amp;línea</translation></message>
<message><source>Temps restant : </source><translation>Tiempo restante: </translation></message>
<message><source>Titre</source><translation>Título</translation></message>
<message><source>Une erreur inattendue est survenue !</source><translation>Se ha producido un error inesperado.</translation></message>
<message><source>Veuillez vérifier votre connexion.</source><translation>Compruebe su conexión.</translation></message>
<message><source>Vitesse de transfert : %1 KB/s</source><translation>Velocidad: %1 KB/s</translation></message>
</context>
</TS>
