<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="es_ES" sourcelanguage="fr_FR">
<context>
<name>Tarvos</name>
<message><source>(lignes rejetées : %1)</source><translation>(líneas descartadas: %1)</translation></message>
<message><source>Adresse</source><translation>Dirección</translation></message>
<message><source>Afficher les contre-valeurs</source><translation>Mostrar los contravalores en pesetas</translation></message>
<message><source>Assistant nouveau dossier</source><translation>Asistente de nueva empresa</translation></message>
<message><source>Avant la première facture, vérifiez les taux de TVA dans Outils &gt; Options &gt; TVA : ceux d'une nouvelle société ont peut-être changé.</source><translation>Antes de la primera factura, compruebe los tipos de IVA en Herramientas › Opciones › IVA: los de una empresa nueva pueden no ser los vigentes.</translation></message>
<message><source>BIC</source><translation>BIC</translation></message>
<message><source>Banque principale</source><translation>Banco principal</translation></message>
<message><source>Base de données</source><translation>Base de datos</translation></message>
<message><source>Capital social</source><translation>Capital social</translation></message>
<message><source>Cet assistant vous aide à créer le dossier d'une société.</source><translation>Este asistente le ayuda a crear una empresa.</translation></message>
<message><source>Cliquez sur Suivant pour continuer.</source><translation>Pulse «Siguiente» para continuar.</translation></message>
<message><source>Code postal</source><translation>Código postal</translation></message>
<message><source>Comptes</source><translation>Cuentas</translation></message>
<message><source>Coordonnées Bancaires</source><translation>Datos bancarios</translation></message>
<message><source>Créer un raccourci sur le bureau</source><translation>Crear un acceso directo en el escritorio</translation></message>
<message><source>Créer une nouvelle société</source><translation>Crear una empresa nueva</translation></message>
<message><source>DC</source><translation>DC</translation></message>
<message><source>E-mail</source><translation>Correo electrónico</translation></message>
<message><source>Entidad</source><translation>Entidad</translation></message>
<message><source>Fax</source><translation>Fax</translation></message>
<message><source>IBAN</source><translation>IBAN</translation></message>
<message><source>Impossible de créer le dossier</source><translation>No se ha podido crear la empresa.</translation></message>
<message><source>Indiquez le répertoire du dossier.</source><translation>Indique la carpeta de la empresa.</translation></message>
<message><source>Le dossier n'a pas été créé</source><translation>La empresa no se ha creado</translation></message>
<message><source>Mobile</source><translation>Móvil</translation></message>
<message><source>Nom de la banque</source><translation>Nombre del banco</translation></message>
<message><source>Nom de la société</source><translation>Nombre de la empresa</translation></message>
<message><source>N° Cuenta</source><translation>N.º de cuenta</translation></message>
<message><source>N° intracommunautaire</source><translation>NIF-IVA</translation></message>
<message><source>Pays</source><translation>País</translation></message>
<message><source>Pour travailler à plusieurs, choisissez un répertoire partagé.</source><translation>Si van a trabajar varias personas desde distintos equipos, elija una carpeta compartida.</translation></message>
<message><source>Registre du commerce</source><translation>Registro mercantil</translation></message>
<message><source>Retenue IRPF</source><translation>Retención de IRPF</translation></message>
<message><source>Répertoire du dossier</source><translation>Carpeta de la empresa</translation></message>
<message><source>Seul son nom est indispensable : tout le reste peut être complété plus tard dans les options.</source><translation>Solo es imprescindible el nombre: todo lo demás puede completarlo más adelante en las opciones.</translation></message>
<message><source>Site web</source><translation>Página web</translation></message>
<message><source>Sucursal</source><translation>Sucursal</translation></message>
<message><source>Sufijo</source><translation>Sufijo</translation></message>
<message><source>Tout est prêt. Cliquez sur Terminer pour créer le dossier.</source><translation>Todo está preparado. Pulse «Finalizar» para crear la empresa.</translation></message>
<message><source>Téléphone</source><translation>Teléfono</translation></message>
<message><source>Utiliser une base de données existante</source><translation>Usar una base de datos existente</translation></message>
<message><source>Ville</source><translation>Población</translation></message>
<message><source>Vérifier les taux de TVA</source><translation>Revisar los tipos de IVA</translation></message>
</context>
</TS>
