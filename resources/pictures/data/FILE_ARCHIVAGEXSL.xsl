<?xml version="1.0" encoding="UTF-8"?>
<xsl:stylesheet version="1.0" xmlns:xsl="http://www.w3.org/1999/XSL/Transform">
  <xsl:output method="html" encoding="UTF-8"/>

  <xsl:template match="/schema">
    <html lang="es">
      <head>
        <title><xsl:value-of select="application/@name"/></title>
        <link rel="stylesheet" href="{application/@stylesDirectory}/{application/@dicoFileName}.css"/>
      </head>
      <body>
        <h1><xsl:value-of select="concat(application/@name, ' ', application/@version)"/></h1>
        <table>
          <tr><th>Tabla</th><th>Descripción</th><th>Fichero</th></tr>
          <xsl:for-each select="tables/table">
            <tr>
              <td><a href="#{@name}"><xsl:value-of select="@name"/></a></td>
              <td><xsl:value-of select="@description"/></td>
              <td><a href="{@fileName}"><xsl:value-of select="@fileName"/></a></td>
            </tr>
          </xsl:for-each>
        </table>
        <xsl:apply-templates select="tables/table"/>
      </body>
    </html>
  </xsl:template>

  <xsl:template match="table">
    <h2 id="{@name}"><xsl:value-of select="concat(@name, ': ', @description)"/></h2>
    <table>
      <tr><th>Campo</th><th>Descripción</th><th>Valores</th><th>Significado</th></tr>
      <xsl:for-each select="columns/column">
        <tr>
          <td><xsl:value-of select="@name"/></td>
          <td><xsl:value-of select="@description"/></td>
          <td><xsl:value-of select="@values"/></td>
          <td><xsl:value-of select="@displayValues"/></td>
        </tr>
      </xsl:for-each>
    </table>
  </xsl:template>
</xsl:stylesheet>
