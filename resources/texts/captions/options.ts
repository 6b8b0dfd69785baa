<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="es_ES" sourcelanguage="fr_FR">
<context>
<name>Tarvos</name>
<message><source>&amp;Identifiant de connexion</source><translation>&amp;Identificador</translation></message>
<message><source>&amp;Réinitialiser</source><translation>&amp;Restablecer</translation></message>
<message><source>Abréviation</source><translation>Símbolo</translation></message>
<message><source>Afficher l'onglet Comptes sur la fiche banque et la fiche article</source><translation>Mostrar la pestaña Cuentas en las fichas de bancos y de artículos</translation></message>
<message><source>Afficher le tableau de bord à l'ouverture d'un dossier</source><translation>Mostrar el cuadro de mando al abrir una empresa</translation></message>
<message><source>Alertes</source><translation>Avisos</translation></message>
<message><source>Appliquer</source><translation>Aplicar</translation></message>
<message><source>Article</source><translation>Artículo</translation></message>
<message><source>Article UE</source><translation>Artículo, UE</translation></message>
<message><source>Article exonéré</source><translation>Artículo exento</translation></message>
<message><source>Article hors UE</source><translation>Artículo, fuera de la UE</translation></message>
<message><source>Avertir</source><translation>Avisar</translation></message>
<message><source>Code que recevra la prochaine fiche :</source><translation>Código que recibirá la próxima ficha:</translation></message>
<message><source>Compléter les comptes à droite par des zéros</source><translation>Completar las cuentas con ceros a la derecha</translation></message>
<message><source>Comptabiliser la Remise</source><translation>Contabilizar el descuento</translation></message>
<message><source>Comptes de tiers</source><translation>Cuentas de terceros</translation></message>
<message><source>Contre-valeur</source><translation>Contravalor</translation></message>
<message><source>Devise du dossier</source><translation>Moneda de la empresa</translation></message>
<message><source>Dimanche</source><translation>Domingo</translation></message>
<message><source>Débloquer les documents et les règlements transférés en comptabilité</source><translation>Desbloquear los documentos, cobros y pagos ya traspasados</translation></message>
<message><source>Décimales</source><translation>Decimales</translation></message>
<message><source>Escompte</source><translation>Pronto pago</translation></message>
<message><source>Frais de port</source><translation>Portes</translation></message>
<message><source>Garder le HT fixe</source><translation>Mantener el precio sin IVA</translation></message>
<message><source>Garder le TTC fixe</source><translation>Mantener el precio con IVA</translation></message>
<message><source>Global</source><translation>Global</translation></message>
<message><source>IRPF (Ventes)</source><translation>IRPF (ventas)</translation></message>
<message><source>Identification nécessaire</source><translation>Requiere identificación</translation></message>
<message><source>Jeudi</source><translation>Jueves</translation></message>
<message><source>L'utilisateur %s ne peut pas être supprimé : il est connecté ou c'est l'administrateur.</source><translation>El usuario %s no se puede eliminar: está conectado o es el administrador.</translation></message>
<message><source>L'état %1 est celui que prend un devis lorsqu'il est transféré.</source><translation>Un presupuesto pasa al estado %1 cuando se transforma en otro documento.</translation></message>
<message><source>La langue choisie sera utilisée au prochain démarrage.</source><translation>El idioma elegido se utilizará la próxima vez que abra el programa.</translation></message>
<message><source>La ressource %s est introuvable.</source><translation>No se encuentra el recurso %s.</translation></message>
<message><source>Langue du logiciel</source><translation>Idioma del programa</translation></message>
<message><source>Langues des documents</source><translation>Idiomas de los documentos</translation></message>
<message><source>Le détail</source><translation>En detalle</translation></message>
<message><source>Le global</source><translation>De forma global</translation></message>
<message><source>Le groupe %s ne peut pas être supprimé tant qu'il a des utilisateurs.</source><translation>El grupo %s no se puede eliminar mientras tenga usuarios.</translation></message>
<message><source>Les droits enregistrés sont illisibles : %s</source><translation>No se pueden leer los permisos guardados: %s</translation></message>
<message><source>Les prix de l'article %s n'ont pas pu être recalculés ; rien n'a été modifié.</source><translation>No se han podido recalcular los precios del artículo %s; no se ha cambiado nada.</translation></message>
<message><source>Longueur des comptes</source><translation>Longitud de las cuentas</translation></message>
<message><source>Lorsqu'un taux de TVA change</source><translation>Cuando cambia un tipo de IVA</translation></message>
<message><source>Lundi</source><translation>Lunes</translation></message>
<message><source>Mardi</source><translation>Martes</translation></message>
<message><source>Mercredi</source><translation>Miércoles</translation></message>
<message><source>Mode passif</source><translation>Modo pasivo</translation></message>
<message><source>Mois du graphique des ventes</source><translation>Meses del gráfico de ventas</translation></message>
<message><source>Ne pas afficher les articles en sommeil</source><translation>No mostrar los artículos inactivos</translation></message>
<message><source>Numéro que recevra le prochain document de chaque type :</source><translation>Número que recibirá el próximo documento de cada tipo:</translation></message>
<message><source>Options</source><translation>Opciones</translation></message>
<message><source>Port du serveur</source><translation>Puerto</translation></message>
<message><source>Port sur achats</source><translation>Portes de compras</translation></message>
<message><source>Port sur ventes</source><translation>Portes de ventas</translation></message>
<message><source>Proposer une sauvegarde à la fermeture de la société les jours suivants :</source><translation>Proponer una copia de seguridad al cerrar la empresa estos días:</translation></message>
<message><source>Recargo collecté</source><translation>Recargo repercutido</translation></message>
<message><source>Remise accordée</source><translation>Descuento</translation></message>
<message><source>Récupérer les commandes du site web</source><translation>Descargar los pedidos de la tienda web</translation></message>
<message><source>Répertoires personnalisés</source><translation>Carpetas personalizadas</translation></message>
<message><source>Répertoires standards</source><translation>Carpetas estándar</translation></message>
<message><source>S'il y a des factures périodiques à générer</source><translation>Si hay facturas periódicas por generar</translation></message>
<message><source>Saisie des numéros des documents</source><translation>Permitir escribir el número de los documentos</translation></message>
<message><source>Samedi</source><translation>Sábado</translation></message>
<message><source>Si le client dépasse son encours autorisé</source><translation>Si el cliente supera su riesgo máximo</translation></message>
<message><source>Si le stock passe sous le minimum</source><translation>Si las existencias bajan del mínimo</translation></message>
<message><source>Si un article est en rupture de stock</source><translation>Si un artículo se queda sin existencias</translation></message>
<message><source>Si un article saisi n'existe pas</source><translation>Si se escribe un artículo que no existe</translation></message>
<message><source>TVA collectée</source><translation>IVA repercutido</translation></message>
<message><source>TVA collectée avec recargo</source><translation>IVA repercutido con recargo</translation></message>
<message><source>TVA déductible</source><translation>IVA soportado</translation></message>
<message><source>Taux par défaut</source><translation>Tipo predeterminado</translation></message>
<message><source>Tiers</source><translation>Tercero</translation></message>
<message><source>Transférer les factures de vente</source><translation>Traspasar las facturas de venta</translation></message>
<message><source>Type de proxy</source><translation>Tipo de proxy</translation></message>
<message><source>Utilisateur</source><translation>Usuario</translation></message>
<message><source>Utiliser la TVA de l'article</source><translation>Utilizar el IVA del artículo</translation></message>
<message><source>Utiliser le compteur</source><translation>Utilizar el contador</translation></message>
<message><source>Utiliser un proxy FTP</source><translation>Utilizar un proxy FTP</translation></message>
<message><source>Utiliser un proxy HTTP</source><translation>Utilizar un proxy HTTP</translation></message>
<message><source>Vendredi</source><translation>Viernes</translation></message>
<message><source>Vente d'articles</source><translation>Venta de artículos</translation></message>
<message><source>e-Mail de confirmation</source><translation>Correo de confirmación</translation></message>
<message><source>e-mail de confirmation</source><translation>Correo de confirmación</translation></message>
<message><source>{0} type de document, {1} numéro, {2} acompte, {3} type de tiers, {4} civilité, {5} nom, {6} règlement, {7} code de la banque</source><translation>{0} tipo de documento, {1} número, {2} anticipo, {3} tipo de tercero, {4} tratamiento, {5} nombre, {6} cobro o pago, {7} código del banco</translation></message>
</context>
</TS>
