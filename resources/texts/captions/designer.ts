<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="es_ES" sourcelanguage="fr_FR">
<context>
<name>Tarvos</name>
<message><source>%d objets sélectionnés</source><translation>%d objetos seleccionados</translation></message>
<message><source>%s en hauteur</source><translation>%s vertical</translation></message>
<message><source>%s en largeur</source><translation>%s apaisado</translation></message>
<message><source>&amp;Bandes</source><translation>&amp;Bandas</translation></message>
<message><source>&amp;Disposer</source><translation>&amp;Organizar</translation></message>
<message><source>&amp;Modèle</source><translation>&amp;Modelo</translation></message>
<message><source>&amp;Retouche</source><translation>&amp;Edición</translation></message>
<message><source>(celle de l'état)</source><translation>(el del informe)</translation></message>
<message><source>(celui de la bande)</source><translation>(el de la banda)</translation></message>
<message><source>(image)</source><translation>(imagen)</translation></message>
<message><source>(rien)</source><translation>(ninguno)</translation></message>
<message><source>(toutes les lignes ensemble)</source><translation>(todas las filas juntas)</translation></message>
<message><source>1/3</source><translation>1/3</translation></message>
<message><source>2 parmi 5 entrelacé</source><translation>2 de 5 entrelazado</translation></message>
<message><source>Affiche</source><translation>Muestra</translation></message>
<message><source>Aide du dessinateur</source><translation>Ayuda</translation></message>
<message><source>Ajouter des champs</source><translation>Añadir campos</translation></message>
<message><source>Ajouter un champ</source><translation>Añadir un campo</translation></message>
<message><source>Ajouter un composant</source><translation>Añadir un componente</translation></message>
<message><source>Ajouter un groupe</source><translation>Añadir un grupo</translation></message>
<message><source>Ajouter une bande</source><translation>Añadir una banda</translation></message>
<message><source>Ajouter une source de données</source><translation>Añadir un origen de datos</translation></message>
<message><source>Alignement</source><translation>Alineación</translation></message>
<message><source>Aligner</source><translation>Alinear</translation></message>
<message><source>Aligner les bas</source><translation>Alinear abajo</translation></message>
<message><source>Aligner les bords droits</source><translation>Alinear a la derecha</translation></message>
<message><source>Aligner les bords gauches</source><translation>Alinear a la izquierda</translation></message>
<message><source>Aligner les centres</source><translation>Centrar en horizontal</translation></message>
<message><source>Aligner les hauts</source><translation>Alinear arriba</translation></message>
<message><source>Aligner les milieux</source><translation>Centrar en vertical</translation></message>
<message><source>Aller à l'erreur</source><translation>Ir al error</translation></message>
<message><source>Angle en degrés</source><translation>Ángulo en grados</translation></message>
<message><source>Année d'une date</source><translation>Año de una fecha</translation></message>
<message><source>Après avoir imprimé</source><translation>Después de imprimir</translation></message>
<message><source>Arrondir</source><translation>Redondear</translation></message>
<message><source>Au calcul</source><translation>Al calcular</translation></message>
<message><source>Au centre</source><translation>En el centro</translation></message>
<message><source>Au début</source><translation>Al empezar</translation></message>
<message><source>Autres propriétés</source><translation>Otras</translation></message>
<message><source>Avant d'imprimer</source><translation>Antes de imprimir</translation></message>
<message><source>Avec totaux</source><translation>Con totales</translation></message>
<message><source>Avec une source principale, celle-ci ne donne que les lignes qui vont avec la sienne, comme les lignes d'une facture.</source><translation>Con un origen principal, este solo da las filas que corresponden a cada una de las suyas, como las líneas de una factura.</translation></message>
<message><source>Bandes du sous-état</source><translation>Bandas del subinforme</translation></message>
<message><source>Barré</source><translation>Tachado</translation></message>
<message><source>Cadre de tableau</source><translation>Marco de tabla</translation></message>
<message><source>Calcul effectué</source><translation>Cálculo</translation></message>
<message><source>Caractères</source><translation>Letra</translation></message>
<message><source>Case à cocher</source><translation>Casilla</translation></message>
<message><source>Centrer l'image</source><translation>Centrar</translation></message>
<message><source>Cet objet n'a pas de code.</source><translation>Este objeto no admite código.</translation></message>
<message><source>Champ</source><translation>Campo</translation></message>
<message><source>Champ calculé</source><translation>Campo calculado</translation></message>
<message><source>Champ d'image</source><translation>Campo de imagen</translation></message>
<message><source>Champ de %s</source><translation>Campo de %s</translation></message>
<message><source>Champ de texte long</source><translation>Campo de texto largo</translation></message>
<message><source>Champ de tri</source><translation>Campo que ordena</translation></message>
<message><source>Champ des colonnes</source><translation>Campo de las columnas</translation></message>
<message><source>Champ des libellés</source><translation>Campo de los rótulos</translation></message>
<message><source>Champ des rangées</source><translation>Campo de las filas</translation></message>
<message><source>Champ des valeurs</source><translation>Campo de los valores</translation></message>
<message><source>Champ en code à barres</source><translation>Campo en barras</translation></message>
<message><source>Champ mis en forme</source><translation>Campo con formato</translation></message>
<message><source>Champ à cocher</source><translation>Campo de casilla</translation></message>
<message><source>Champs</source><translation>Campos</translation></message>
<message><source>Changer la hauteur de la bande</source><translation>Cambiar el alto de la banda</translation></message>
<message><source>Changer la taille</source><translation>Cambiar el tamaño</translation></message>
<message><source>Changer le nom</source><translation>Cambiar el nombre</translation></message>
<message><source>Chercher…</source><translation>Buscar…</translation></message>
<message><source>Choisissez d'abord la source principale.</source><translation>Elija primero el origen principal.</translation></message>
<message><source>Choisissez un champ.</source><translation>Elija un campo.</translation></message>
<message><source>Choisissez une table.</source><translation>Elija una tabla.</translation></message>
<message><source>Cliquez sur chacun des champs qu'il vous faut.</source><translation>Haga clic en cada uno de los campos que necesite.</translation></message>
<message><source>Cochée</source><translation>Marcada</translation></message>
<message><source>Code QR</source><translation>Código QR</translation></message>
<message><source>Code du modèle</source><translation>Código</translation></message>
<message><source>Code à barres</source><translation>Código de barras</translation></message>
<message><source>Coller</source><translation>Pegar</translation></message>
<message><source>Colonnes d'étiquettes</source><translation>Columnas de etiquetas</translation></message>
<message><source>Colonnes du cadre</source><translation>Columnas</translation></message>
<message><source>Commence une page</source><translation>Empieza página</translation></message>
<message><source>Composants</source><translation>Componentes</translation></message>
<message><source>Composants avancés</source><translation>Avanzados</translation></message>
<message><source>Composants de base</source><translation>Básicos</translation></message>
<message><source>Composants de données</source><translation>Con datos</translation></message>
<message><source>Comptage</source><translation>Recuento</translation></message>
<message><source>Condition</source><translation>Condición</translation></message>
<message><source>Contenu du code</source><translation>Contenido</translation></message>
<message><source>Continu</source><translation>Continuo</translation></message>
<message><source>Copier</source><translation>Copiar</translation></message>
<message><source>Couleur</source><translation>Color</translation></message>
<message><source>Couleur du fond</source><translation>Color del fondo</translation></message>
<message><source>Couleur du texte</source><translation>Color del texto</translation></message>
<message><source>Couleur du trait</source><translation>Color del trazo</translation></message>
<message><source>Couper</source><translation>Cortar</translation></message>
<message><source>Critère de sélection</source><translation>Criterio</translation></message>
<message><source>Critères</source><translation>Criterios</translation></message>
<message><source>Côté tracé</source><translation>Lado trazado</translation></message>
<message><source>Dans une liste, séparez les valeurs par des virgules. Dans « ressemble à », % remplace n'importe quel texte.</source><translation>En una lista, separe los valores con comas. En «se parece a», % vale por cualquier texto.</translation></message>
<message><source>Date du jour</source><translation>Fecha de hoy</translation></message>
<message><source>Date et heure</source><translation>Fecha y hora</translation></message>
<message><source>Date ou page</source><translation>Fecha o página</translation></message>
<message><source>De quelle table viennent les lignes ?</source><translation>¿De qué tabla salen las filas?</translation></message>
<message><source>Depuis la gauche</source><translation>Izquierda</translation></message>
<message><source>Depuis le haut</source><translation>Arriba</translation></message>
<message><source>Descendre</source><translation>Bajar</translation></message>
<message><source>Dessin</source><translation>Diseño</translation></message>
<message><source>Disposer</source><translation>Organizar</translation></message>
<message><source>Du plus grand au plus petit</source><translation>De mayor a menor</translation></message>
<message><source>Du plus petit au plus grand</source><translation>De menor a mayor</translation></message>
<message><source>Défaire</source><translation>Deshacer</translation></message>
<message><source>Déplacer</source><translation>Mover</translation></message>
<message><source>Elles restent</source><translation>Se conservan</translation></message>
<message><source>Elles sont écartées</source><translation>Se descartan</translation></message>
<message><source>Ellipse</source><translation>Elipse</translation></message>
<message><source>En barres</source><translation>Barras</translation></message>
<message><source>En bas</source><translation>Abajo</translation></message>
<message><source>En courbe</source><translation>Línea</translation></message>
<message><source>En fin de page</source><translation>Al acabar la página</translation></message>
<message><source>En haut</source><translation>Arriba</translation></message>
<message><source>En majuscules</source><translation>En mayúsculas</translation></message>
<message><source>En minuscules</source><translation>En minúsculas</translation></message>
<message><source>En secteurs</source><translation>Sectores</translation></message>
<message><source>Est égal à</source><translation>Es igual a</translation></message>
<message><source>Famille de police</source><translation>Tipo de letra</translation></message>
<message><source>Fermer la parenthèse</source><translation>Cerrar paréntesis</translation></message>
<message><source>Fichier de l'image</source><translation>Fichero de la imagen</translation></message>
<message><source>Figure</source><translation>Figura</translation></message>
<message><source>Fonctions</source><translation>Funciones</translation></message>
<message><source>Fond des libellés</source><translation>Fondo de los rótulos</translation></message>
<message><source>Fond transparent</source><translation>Fondo transparente</translation></message>
<message><source>Format d'affichage</source><translation>Formato</translation></message>
<message><source>Format des valeurs</source><translation>Formato de los valores</translation></message>
<message><source>Formule</source><translation>Fórmula</translation></message>
<message><source>Garder ce tri, quel que soit celui de l'écran d'impression</source><translation>Mantener este orden aunque la pantalla de impresión pida otro</translation></message>
<message><source>Garder les proportions</source><translation>Mantener proporciones</translation></message>
<message><source>Grandit avec la bande</source><translation>Crece con la banda</translation></message>
<message><source>Grandit avec le texte</source><translation>Crece con el texto</translation></message>
<message><source>Graphique de champs</source><translation>Gráfico de campos</translation></message>
<message><source>Graphique de la base</source><translation>Gráfico de la base</translation></message>
<message><source>Gras</source><translation>Negrita</translation></message>
<message><source>Groupe</source><translation>Grupo</translation></message>
<message><source>Groupe totalisé</source><translation>Grupo que totaliza</translation></message>
<message><source>Grouper : les lignes égales dans tous ces champs n'en font qu'une</source><translation>Agrupar: las filas iguales en todos estos campos cuentan como una sola</translation></message>
<message><source>Grouper par</source><translation>Agrupar por</translation></message>
<message><source>Général</source><translation>General</translation></message>
<message><source>Hauteur du papier</source><translation>Alto del papel</translation></message>
<message><source>Hauteur occupée</source><translation>Alto</translation></message>
<message><source>Heure</source><translation>Hora</translation></message>
<message><source>Italique</source><translation>Cursiva</translation></message>
<message><source>JavaScript. « this » est l'objet sélectionné ; un double clic à droite insère un champ ou une fonction.</source><translation>JavaScript. «this» es el objeto seleccionado; un doble clic a la derecha inserta un campo o una función.</translation></message>
<message><source>Jour d'une date</source><translation>Día de una fecha</translation></message>
<message><source>Jours entre deux dates</source><translation>Días entre dos fechas</translation></message>
<message><source>Jusqu'à</source><translation>Hasta</translation></message>
<message><source>Justifié</source><translation>Justificado</translation></message>
<message><source>La première table donne les lignes ; les autres y ajoutent leurs champs.</source><translation>La primera tabla da las filas; las demás les añaden sus campos.</translation></message>
<message><source>La première table donne ses lignes à la source de données et ne peut pas être retirée.</source><translation>La primera tabla da sus filas al origen de datos y no se puede quitar.</translation></message>
<message><source>La première table n'est liée à aucune autre.</source><translation>La primera tabla no se enlaza con ninguna otra.</translation></message>
<message><source>La sélection</source><translation>La selección</translation></message>
<message><source>La table « %s » est liée à celle-ci. Retirez-la d'abord.</source><translation>La tabla «%s» está enlazada con esta. Quítela primero.</translation></message>
<message><source>Largeur des colonnes</source><translation>Ancho de las columnas</translation></message>
<message><source>Largeur des libellés</source><translation>Ancho de los rótulos</translation></message>
<message><source>Largeur du papier</source><translation>Ancho del papel</translation></message>
<message><source>Largeur occupée</source><translation>Ancho</translation></message>
<message><source>Le champ « %s » n'est dans aucune table de cette source de données.</source><translation>El campo «%s» no está en ninguna tabla de este origen de datos.</translation></message>
<message><source>Le code du modèle n'a pas d'erreur de syntaxe.</source><translation>El código del modelo no tiene errores de sintaxis.</translation></message>
<message><source>Le fichier « %s » n'est pas une image.</source><translation>El fichero «%s» no es una imagen.</translation></message>
<message><source>Le modèle a changé. Voulez-vous l'enregistrer ?</source><translation>El modelo tiene cambios sin guardar. ¿Desea guardarlos?</translation></message>
<message><source>Le nom « %s » est déjà pris. Choisissez-en un autre.</source><translation>El nombre «%s» ya está en uso. Elija otro.</translation></message>
<message><source>Le presse-papiers ne contient pas de composants d'un modèle.</source><translation>El portapapeles no contiene componentes de un modelo.</translation></message>
<message><source>Les champs que le modèle peut imprimer.</source><translation>Los campos que el modelo puede imprimir.</translation></message>
<message><source>Les lignes qui ont la même valeur dans ce champ s'impriment ensemble, entre un en-tête et un pied.</source><translation>Las filas con el mismo valor en este campo se imprimen juntas, entre una cabecera y un pie.</translation></message>
<message><source>Les lignes sont triées par le premier champ, puis par les suivants. Ceux des groupes viennent en premier.</source><translation>Las filas se ordenan por el primer campo y después por los siguientes. Los de los grupos deben ir primero.</translation></message>
<message><source>Libellés fixes</source><translation>Rótulos fijos</translation></message>
<message><source>Lien</source><translation>Enlace</translation></message>
<message><source>Lien proposé</source><translation>Enlace propuesto</translation></message>
<message><source>Ligne %d : erreur de syntaxe (%s)</source><translation>Línea %d: error de sintaxis (%s)</translation></message>
<message><source>Lignes sans correspondance</source><translation>Filas sin pareja</translation></message>
<message><source>Légende du graphique</source><translation>Leyenda</translation></message>
<message><source>Maj+Entrée commence un paragraphe.</source><translation>Mayús+Intro empieza un párrafo.</translation></message>
<message><source>Marge droite</source><translation>Margen derecho</translation></message>
<message><source>Marge du bas</source><translation>Margen inferior</translation></message>
<message><source>Marge du haut</source><translation>Margen superior</translation></message>
<message><source>Marge gauche</source><translation>Margen izquierdo</translation></message>
<message><source>Maximum</source><translation>Máximo</translation></message>
<message><source>Mettre au premier plan</source><translation>Traer al frente</translation></message>
<message><source>Mettre à l'arrière-plan</source><translation>Enviar al fondo</translation></message>
<message><source>Minimum</source><translation>Mínimo</translation></message>
<message><source>Modifier le code</source><translation>Modificar el código</translation></message>
<message><source>Modifier « %s »</source><translation>Modificar «%s»</translation></message>
<message><source>Modèle sans nom</source><translation>Modelo sin nombre</translation></message>
<message><source>Mois d'une date</source><translation>Mes de una fecha</translation></message>
<message><source>Monter</source><translation>Subir</translation></message>
<message><source>Moyenne</source><translation>Media</translation></message>
<message><source>Nom du modèle</source><translation>Nombre del modelo</translation></message>
<message><source>Nombre de colonnes</source><translation>Número de columnas</translation></message>
<message><source>Nombre de pages</source><translation>Total de páginas</translation></message>
<message><source>Nombre de rangées</source><translation>Número de filas</translation></message>
<message><source>Nombre décimal</source><translation>Número con decimales</translation></message>
<message><source>Nombre entier</source><translation>Número entero</translation></message>
<message><source>Nouveau modèle</source><translation>Nuevo</translation></message>
<message><source>Numéro de page</source><translation>Número de página</translation></message>
<message><source>Ordre des lignes</source><translation>Orden</translation></message>
<message><source>Oui ou non</source><translation>Sí o no</translation></message>
<message><source>Ouvrir ses bandes</source><translation>Abrir sus bandas</translation></message>
<message><source>Ouvrir un modèle…</source><translation>Abrir…</translation></message>
<message><source>Ouvrir une parenthèse</source><translation>Abrir paréntesis</translation></message>
<message><source>Page 1</source><translation>Página 1</translation></message>
<message><source>Page 1 sur 3</source><translation>Página 1 de 3</translation></message>
<message><source>Papier</source><translation>Papel</translation></message>
<message><source>Papier et marges</source><translation>Papel y márgenes</translation></message>
<message><source>Partie d'un texte</source><translation>Parte de un texto</translation></message>
<message><source>Pas des colonnes</source><translation>Paso entre columnas</translation></message>
<message><source>Pied jamais seul</source><translation>El pie nunca va solo</translation></message>
<message><source>Plus de %s</source><translation>Más de %s</translation></message>
<message><source>Pointillé</source><translation>Puntos</translation></message>
<message><source>Position et taille</source><translation>Posición y tamaño</translation></message>
<message><source>Quadrillage</source><translation>Cuadrícula</translation></message>
<message><source>Rangées</source><translation>Filas</translation></message>
<message><source>Rectangle</source><translation>Rectángulo</translation></message>
<message><source>Rectangle arrondi</source><translation>Rectángulo redondeado</translation></message>
<message><source>Refaire</source><translation>Rehacer</translation></message>
<message><source>Repart à la page 1</source><translation>Vuelve a la página 1</translation></message>
<message><source>Retirer</source><translation>Quitar</translation></message>
<message><source>Répète l'en-tête</source><translation>Repite la cabecera</translation></message>
<message><source>Résultat obtenu</source><translation>Resultado</translation></message>
<message><source>Réunir des textes</source><translation>Unir textos</translation></message>
<message><source>S'imprime</source><translation>Se imprime</translation></message>
<message><source>Sans lui, il faudra corriger ces endroits pour pouvoir imprimer. Le retirer quand même ?</source><translation>Si lo quita, tendrá que revisar esos sitios antes de imprimir. ¿Quitarlo de todos modos?</translation></message>
<message><source>Sans place si vide</source><translation>Vacío no ocupa sitio</translation></message>
<message><source>Sans signe</source><translation>Sin signo</translation></message>
<message><source>Sans trait</source><translation>Sin trazo</translation></message>
<message><source>Selon une condition</source><translation>Según una condición</translation></message>
<message><source>Seules s'impriment les lignes qui remplissent tous les critères, sauf s'il y a « ou bien » entre deux.</source><translation>Solo se imprimen las filas que cumplen todos los criterios, salvo que entre dos de ellos ponga «o bien».</translation></message>
<message><source>Si c'est un code d'une liste fermée, imprimer son libellé</source><translation>Si es una clave de una lista cerrada, imprimir su significado</translation></message>
<message><source>Si vide, autre valeur</source><translation>Si está vacío, otro valor</translation></message>
<message><source>Somme</source><translation>Suma</translation></message>
<message><source>Somme d'argent</source><translation>Importe</translation></message>
<message><source>Son champ</source><translation>Su campo</translation></message>
<message><source>Souligné</source><translation>Subrayado</translation></message>
<message><source>Source de données</source><translation>Origen de datos</translation></message>
<message><source>Source principale</source><translation>Origen principal</translation></message>
<message><source>Sources de données</source><translation>Orígenes de datos</translation></message>
<message><source>Sous-état</source><translation>Subinforme</translation></message>
<message><source>Style du trait</source><translation>Trazo</translation></message>
<message><source>Suit ce qui le précède</source><translation>Baja con lo de encima</translation></message>
<message><source>Sur mesure</source><translation>A medida</translation></message>
<message><source>Série %d</source><translation>Serie %d</translation></message>
<message><source>Séries</source><translation>Series</translation></message>
<message><source>Table liée</source><translation>Tabla enlazada</translation></message>
<message><source>Tableau croisé</source><translation>Tabla cruzada</translation></message>
<message><source>Tables</source><translation>Tablas</translation></message>
<message><source>Taille automatique</source><translation>Tamaño automático</translation></message>
<message><source>Taille en points</source><translation>Tamaño en puntos</translation></message>
<message><source>Texte</source><translation>Texto</translation></message>
<message><source>Texte long</source><translation>Texto largo</translation></message>
<message><source>Texte mis en forme</source><translation>Texto con formato</translation></message>
<message><source>Texte sous les barres</source><translation>Texto bajo las barras</translation></message>
<message><source>Tirets</source><translation>Rayas</translation></message>
<message><source>Tirets et points</source><translation>Rayas y puntos</translation></message>
<message><source>Titre affiché</source><translation>Título</translation></message>
<message><source>Tourner de (degrés) :</source><translation>Girar (grados):</translation></message>
<message><source>Tout sélectionner</source><translation>Seleccionar todo</translation></message>
<message><source>Tout vérifier</source><translation>Comprobar todo</translation></message>
<message><source>Trait</source><translation>Línea</translation></message>
<message><source>Trait du bas</source><translation>Línea inferior</translation></message>
<message><source>Trait du haut</source><translation>Línea superior</translation></message>
<message><source>Trait et fond</source><translation>Trazo y fondo</translation></message>
<message><source>Traits entre les rangées</source><translation>Líneas entre filas</translation></message>
<message><source>Type de code</source><translation>Tipo de código</translation></message>
<message><source>Type de graphique</source><translation>Tipo de gráfico</translation></message>
<message><source>Un champ calculé a besoin d'un nom et d'une formule.</source><translation>Un campo calculado necesita un nombre y una fórmula.</translation></message>
<message><source>Un double clic insère un champ ou une fonction. Une somme ou un comptage groupe les lignes par les autres champs.</source><translation>Un doble clic inserta un campo o una función. Una suma o un recuento agrupa las filas por los demás campos.</translation></message>
<message><source>Un nom commence par une lettre et ne contient que des lettres sans accent, des chiffres et « _ ».</source><translation>Un nombre empieza por una letra y solo lleva letras sin acento, cifras y «_».</translation></message>
<message><source>Une valeur par ligne.</source><translation>Un valor en cada línea.</translation></message>
<message><source>Valeur</source><translation>Valor</translation></message>
<message><source>Valeurs fixes</source><translation>Valores fijos</translation></message>
<message><source>Variable</source><translation>Variable</translation></message>
<message><source>Vide si zéro</source><translation>En blanco si es cero</translation></message>
<message><source>Vient de</source><translation>Sale de</translation></message>
<message><source>Vous avez déjà un modèle « %s ». Voulez-vous le remplacer ? Sinon, vous pourrez choisir un autre nom.</source><translation>Ya tiene un modelo «%s». ¿Desea sustituirlo? Si responde que no, podrá elegir otro nombre.</translation></message>
<message><source>Zone groupée</source><translation>Región</translation></message>
<message><source>a une valeur</source><translation>no está vacío</translation></message>
<message><source>est plus grand que</source><translation>es mayor que</translation></message>
<message><source>est plus petit que</source><translation>es menor que</translation></message>
<message><source>et %d autres endroits</source><translation>… y %d más</translation></message>
<message><source>et aussi</source><translation>y</translation></message>
<message><source>figure dans la liste</source><translation>está en la lista</translation></message>
<message><source>le code de « %s »</source><translation>el código de «%s»</translation></message>
<message><source>le lien à la source principale</source><translation>el enlace con el origen principal</translation></message>
<message><source>les critères ou le tri</source><translation>los criterios o el orden</translation></message>
<message><source>n'a pas de valeur</source><translation>está vacío</translation></message>
<message><source>ne figure pas dans la liste</source><translation>no está en la lista</translation></message>
<message><source>ne ressemble pas à</source><translation>no se parece a</translation></message>
<message><source>ne se trouve pas entre</source><translation>no está entre</translation></message>
<message><source>ne vaut pas</source><translation>es distinto de</translation></message>
<message><source>ou bien</source><translation>o bien</translation></message>
<message><source>ressemble à</source><translation>se parece a</translation></message>
<message><source>se trouve entre</source><translation>está entre</translation></message>
<message><source>trop d'objets sont placés les uns dans les autres.</source><translation>hay demasiados objetos unos dentro de otros.</translation></message>
<message><source>vaut</source><translation>es igual a</translation></message>
<message><source>vaut au moins</source><translation>es mayor o igual que</translation></message>
<message><source>vaut au plus</source><translation>es menor o igual que</translation></message>
<message><source>« %s » est utilisé dans :</source><translation>«%s» se usa en:</translation></message>
<message><source>« %s » n'est pas une valeur possible de « %s ».</source><translation>«%s» no es un valor válido para «%s».</translation></message>
<message><source>« Ou bien »</source><translation>«O bien»</translation></message>
<message><source>À droite</source><translation>A la derecha</translation></message>
<message><source>À gauche</source><translation>A la izquierda</translation></message>
<message><source>À l'impression</source><translation>Al imprimir</translation></message>
<message><source>Écarter les lignes sans correspondance dans cette table</source><translation>Descartar las filas que no tengan pareja en esta tabla</translation></message>
<message><source>Épaisseur en points</source><translation>Grosor en puntos</translation></message>
<message><source>État imprimé</source><translation>Informe</translation></message>
<message><source>Étiquette</source><translation>Etiqueta</translation></message>
<message><source>Étiquette inclinée</source><translation>Etiqueta girada</translation></message>
</context>
</TS>
