<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="es_ES" sourcelanguage="fr_FR">
<context>
<name>Tarvos</name>
<message><source>&amp;Aide sur %s...</source><translation>&amp;Ayuda de %s...</translation></message>
<message><source>&amp;Cascade</source><translation>Casca&amp;da</translation></message>
<message><source>&amp;Copier</source><translation>&amp;Copiar</translation></message>
<message><source>&amp;Défaire</source><translation>&amp;Deshacer</translation></message>
<message><source>&amp;Groupes d'utilisateurs</source><translation>&amp;Grupos de usuarios</translation></message>
<message><source>&amp;Imprimer...</source><translation>&amp;Imprimir...</translation></message>
<message><source>&amp;Informations système</source><translation>&amp;Información del sistema</translation></message>
<message><source>&amp;Nouveau</source><translation>&amp;Nueva empresa...</translation></message>
<message><source>&amp;Ouvrir</source><translation>&amp;Abrir empresa...</translation></message>
<message><source>&amp;Quitter</source><translation>&amp;Salir</translation></message>
<message><source>&amp;Refaire</source><translation>&amp;Rehacer</translation></message>
<message><source>&amp;Réorganiser les icônes</source><translation>&amp;Organizar iconos</translation></message>
<message><source>&amp;Suivante</source><translation>&amp;Siguiente</translation></message>
<message><source>&amp;Texte des boutons</source><translation>&amp;Texto de los botones</translation></message>
<message><source>&amp;Tout sélectionner</source><translation>&amp;Seleccionar todo</translation></message>
<message><source>A &amp;propos de %s...</source><translation>A&amp;cerca de %s...</translation></message>
<message><source>Achats</source><translation>Compras</translation></message>
<message><source>Administrer vos sauvegardes en ligne</source><translation>Administrar sus copias en línea</translation></message>
<message><source>Administrer votre site</source><translation>Administrar su tienda</translation></message>
<message><source>Afficher les astuces au prochain démarrage</source><translation>Mostrar consejos al iniciar</translation></message>
<message><source>Aide</source><translation>Ayuda</translation></message>
<message><source>Aide sur l'aide</source><translation>Uso de la ayuda</translation></message>
<message><source>Archivage...</source><translation>Archivar...</translation></message>
<message><source>Articles</source><translation>Artículos</translation></message>
<message><source>Astuce du jour</source><translation>Consejo del día</translation></message>
<message><source>Aucune classe de fenêtre MDI enregistrée</source><translation>No hay ninguna clase de ventana principal registrada</translation></message>
<message><source>Auteurs :</source><translation>Autores:</translation></message>
<message><source>Avoirs</source><translation>Abonos</translation></message>
<message><source>Avoirs d'acompte</source><translation>Abonos de anticipo</translation></message>
<message><source>Banques</source><translation>Bancos</translation></message>
<message><source>Barre d'&amp;état</source><translation>Barra de &amp;estado</translation></message>
<message><source>Barre des &amp;fenêtres</source><translation>Barra de &amp;ventanas</translation></message>
<message><source>Base</source><translation>Base</translation></message>
<message><source>Base de connaissances</source><translation>Base de conocimientos</translation></message>
<message><source>Besoins</source><translation>Necesidades</translation></message>
<message><source>Bons d'entrée</source><translation>Entradas</translation></message>
<message><source>Bons de livraison</source><translation>Albaranes</translation></message>
<message><source>Bons de retour</source><translation>Devoluciones</translation></message>
<message><source>Bons de réception</source><translation>Albaranes de recepción</translation></message>
<message><source>Bons de sortie</source><translation>Salidas</translation></message>
<message><source>Boîte de regroupement</source><translation>Panel de agrupación</translation></message>
<message><source>C&amp;oller</source><translation>&amp;Pegar</translation></message>
<message><source>Calculatrice</source><translation>Calculadora</translation></message>
<message><source>Cette présentation vous permet de vous familiariser rapidement avec %s.</source><translation>Esta presentación le permite familiarizarse enseguida con %s.</translation></message>
<message><source>Cette présentation vous permet une prise en main rapide.</source><translation>Una breve guía para empezar a trabajar enseguida.</translation></message>
<message><source>Champs personnalisés</source><translation>Campos personalizados</translation></message>
<message><source>Civilités</source><translation>Tratamientos</translation></message>
<message><source>Client</source><translation>Cliente</translation></message>
<message><source>Clients</source><translation>Clientes</translation></message>
<message><source>Clients/Prospects</source><translation>Clientes y potenciales</translation></message>
<message><source>Code de l'utilisateur</source><translation>Código de usuario</translation></message>
<message><source>Codes Postaux</source><translation>Códigos postales</translation></message>
<message><source>Codes postaux</source><translation>Códigos postales</translation></message>
<message><source>Commandes</source><translation>Pedidos</translation></message>
<message><source>Consulter votre site</source><translation>Visitar su tienda</translation></message>
<message><source>Contacts tiers</source><translation>Contactos</translation></message>
<message><source>Convertir une base de données</source><translation>Convertir una base de datos</translation></message>
<message><source>Convertit une base de données d'un autre logiciel en une base de données exploitable par %s.</source><translation>Convierte la base de datos de otro programa para usarla con %s.</translation></message>
<message><source>Cou&amp;per</source><translation>Cor&amp;tar</translation></message>
<message><source>Courriers</source><translation>Cartas</translation></message>
<message><source>Crée une nouvelle base de données %s à l'aide d'un assistant.</source><translation>Crea una base de datos de %s con un asistente.</translation></message>
<message><source>Créer un site</source><translation>Crear una tienda web</translation></message>
<message><source>Demande de prix</source><translation>Solicitudes de presupuesto</translation></message>
<message><source>Devis</source><translation>Presupuestos</translation></message>
<message><source>Documents</source><translation>Documentos</translation></message>
<message><source>Documents d'achat</source><translation>Documentos de compra</translation></message>
<message><source>Documents de stock</source><translation>Documentos de almacén</translation></message>
<message><source>Documents de vente</source><translation>Documentos de venta</translation></message>
<message><source>Dupliquer...</source><translation>Duplicar otra empresa en esta...</translation></message>
<message><source>Départements</source><translation>Provincias</translation></message>
<message><source>E-Mail :</source><translation>Correo:</translation></message>
<message><source>Echéancier</source><translation>Vencimientos</translation></message>
<message><source>Ecran d'accueil</source><translation>Pantalla de bienvenida</translation></message>
<message><source>Encours</source><translation>Saldos pendientes</translation></message>
<message><source>Envoi des données (Articles, Clients...)</source><translation>Enviar datos (artículos, clientes...)</translation></message>
<message><source>Epuration dossier</source><translation>Depurar la empresa</translation></message>
<message><source>Etiquettes</source><translation>Etiquetas</translation></message>
<message><source>Export</source><translation>Exportar</translation></message>
<message><source>Factures</source><translation>Facturas</translation></message>
<message><source>Factures Périodiques</source><translation>Facturas periódicas</translation></message>
<message><source>Factures d'acompte</source><translation>Facturas de anticipo</translation></message>
<message><source>Factures périodiques</source><translation>Facturas periódicas</translation></message>
<message><source>Factures rectificatives</source><translation>Facturas rectificativas</translation></message>
<message><source>Familles client/prospect</source><translation>Familias de clientes</translation></message>
<message><source>Familles clients/prospects</source><translation>Familias de clientes</translation></message>
<message><source>Familles d'articles</source><translation>Familias de artículos</translation></message>
<message><source>Familles fournisseur</source><translation>Familias de proveedores</translation></message>
<message><source>Feuille d'inventaire</source><translation>Hoja de inventario</translation></message>
<message><source>Fournisseur</source><translation>Proveedor</translation></message>
<message><source>Fournisseurs</source><translation>Proveedores</translation></message>
<message><source>Historique</source><translation>Historial</translation></message>
<message><source>Historique client</source><translation>Historial de clientes</translation></message>
<message><source>Historique fournisseur</source><translation>Historial de proveedores</translation></message>
<message><source>Identification</source><translation>Identificación</translation></message>
<message><source>Import</source><translation>Importar</translation></message>
<message><source>Impossible d'ouvrir « %1 ».</source><translation>No se puede abrir «%1».</translation></message>
<message><source>Journal des évènements</source><translation>Registro de eventos</translation></message>
<message><source>L'inscription du logiciel n'a pas pu être supprimée.</source><translation>No se ha podido eliminar el registro de la instalación.</translation></message>
<message><source>La page n'a pas pu être ouverte dans le navigateur.</source><translation>No se ha podido abrir la página en el navegador.</translation></message>
<message><source>Le logiciel est déjà lancé, mais il ne répond pas.</source><translation>El programa ya está en marcha, pero no responde.</translation></message>
<message><source>Le saviez-vous ?</source><translation>¿Sabía que…?</translation></message>
<message><source>Lisez-moi</source><translation>Léame</translation></message>
<message><source>Liste</source><translation>Lista</translation></message>
<message><source>Localisations</source><translation>Ubicaciones</translation></message>
<message><source>Mailing clients/prospects</source><translation>Mailing a clientes y potenciales</translation></message>
<message><source>Maintenance</source><translation>Mantenimiento</translation></message>
<message><source>Mises à jour</source><translation>Actualizaciones</translation></message>
<message><source>Mode deboguage</source><translation>Modo de depuración</translation></message>
<message><source>Modes de Règlement</source><translation>Formas de pago</translation></message>
<message><source>Modes de règlement</source><translation>Formas de pago</translation></message>
<message><source>Mosaïque &amp;horizontale</source><translation>Mosaico &amp;horizontal</translation></message>
<message><source>Mosaïque &amp;verticale</source><translation>Mosaico &amp;vertical</translation></message>
<message><source>Mot de passe</source><translation>Contraseña</translation></message>
<message><source>Mouvements de stock</source><translation>Movimientos de stock</translation></message>
<message><source>Ne plus afficher</source><translation>No volver a mostrar</translation></message>
<message><source>Norme CSB19</source><translation>Remesas de recibos</translation></message>
<message><source>Nouveau devis</source><translation>Nuevo presupuesto</translation></message>
<message><source>Nouveau paiement</source><translation>Nuevo pago</translation></message>
<message><source>Nouveau règlement</source><translation>Nuevo cobro</translation></message>
<message><source>Nouvel avoir</source><translation>Nuevo abono</translation></message>
<message><source>Nouvelle base de données</source><translation>Nueva base de datos</translation></message>
<message><source>Nouvelle facture</source><translation>Nueva factura</translation></message>
<message><source>Options de mise à jour automatique ...</source><translation>Opciones de actualización automática...</translation></message>
<message><source>Options...</source><translation>Opciones...</translation></message>
<message><source>Ouvre la société de démonstration "24 duzure"</source><translation>Practique sin riesgo con la empresa «24 duzure».</translation></message>
<message><source>Ouvre le dossier de travail de votre société</source><translation>Abra los datos de su empresa, o créela paso a paso.</translation></message>
<message><source>Ouvre une base de données %s existante.</source><translation>Abre una base de datos de %s ya existente.</translation></message>
<message><source>Ouvrir (*.INI)</source><translation>Abrir (*.INI)</translation></message>
<message><source>Ouvrir la société de démonstration</source><translation>Abrir la empresa de demostración</translation></message>
<message><source>Ouvrir le journal des événements (*.LOG)</source><translation>Abrir el registro de sucesos (*.LOG)</translation></message>
<message><source>Ouvrir les astuces du jour (*.TIP)</source><translation>Abrir los consejos del día (*.TIP)</translation></message>
<message><source>Ouvrir ma société</source><translation>Abrir mi empresa</translation></message>
<message><source>Ouvrir une base de données</source><translation>Abrir una base de datos</translation></message>
<message><source>Page d'accueil Vel</source><translation>Página principal de Vel</translation></message>
<message><source>Paiements</source><translation>Pagos</translation></message>
<message><source>Les pays</source><translation>Países</translation></message>
<message><source>Planning des livraisons</source><translation>Entregas pendientes</translation></message>
<message><source>Planning des réceptions</source><translation>Recepciones pendientes</translation></message>
<message><source>Pour vous exercer, restaurez une sauvegarde dans un autre répertoire.</source><translation>Para practicar, restaure una copia de seguridad en otra carpeta.</translation></message>
<message><source>Prospects</source><translation>Clientes potenciales</translation></message>
<message><source>Rechercher les mises à jour</source><translation>Buscar actualizaciones</translation></message>
<message><source>Relance devis</source><translation>Seguimiento de presupuestos</translation></message>
<message><source>Relances</source><translation>Reclamaciones</translation></message>
<message><source>Relevés</source><translation>Extractos</translation></message>
<message><source>Report Builder</source><translation>Diseñador de informes</translation></message>
<message><source>Représentant</source><translation>Representante</translation></message>
<message><source>Représentants</source><translation>Representantes</translation></message>
<message><source>Restauration...</source><translation>Restaurar una copia...</translation></message>
<message><source>Règlements</source><translation>Cobros</translation></message>
<message><source>Réapprovisionnement automatique</source><translation>Reposición automática</translation></message>
<message><source>Réinitialisation</source><translation>Restablecer</translation></message>
<message><source>Sauvegarde...</source><translation>Copia de seguridad...</translation></message>
<message><source>Site web :</source><translation>Página web:</translation></message>
<message><source>Statistiques</source><translation>Estadísticas</translation></message>
<message><source>Support technique</source><translation>Soporte técnico</translation></message>
<message><source>Supprimer *.INI</source><translation>Eliminar *.INI</translation></message>
<message><source>Supprimer...</source><translation>Eliminar empresa...</translation></message>
<message><source>Tableau de bord</source><translation>Cuadro de mando</translation></message>
<message><source>Tarifs</source><translation>Tarifas</translation></message>
<message><source>Tout fermer</source><translation>Cerrar todas</translation></message>
<message><source>Tout réduire</source><translation>Minimizar todas</translation></message>
<message><source>Transfert en comptabilité</source><translation>Traspaso a contabilidad</translation></message>
<message><source>Téléchargement</source><translation>Descargas</translation></message>
<message><source>Télécharger les commandes...</source><translation>Descargar los pedidos...</translation></message>
<message><source>Unités</source><translation>Unidades</translation></message>
<message><source>Ut&amp;ilisateurs</source><translation>&amp;Usuarios</translation></message>
<message><source>Ventes</source><translation>Ventas</translation></message>
<message><source>« %s » n'est pas une copie à part : il ouvre les mêmes données que « %s », et ce que vous faites ici s'y retrouve.</source><translation>«%s» no es una copia aparte: abre los mismos datos que «%s», y lo que haga aquí queda también allí.</translation></message>
</context>
</TS>
