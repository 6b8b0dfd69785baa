<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="es_ES" sourcelanguage="fr_FR">
<context>
<name>Tarvos</name>
<message><source>Un autre utilisateur travaillait sur ces données. Veuillez réessayer.</source><translation>Otro usuario estaba trabajando con estos datos. Vuelva a intentarlo.</translation></message>
</context>
</TS>
