#pragma once

// The breaking of paragraphs into lines. Measuring, splitting and drawing share it, so they always agree.

#include "reports/page/ReportPage.h"

int paragraphsHeight(const DrawRichText &paragraphs, int width);

struct SplitParagraphs {
    RichText head;
    int headHeight = 0; ///< 0 when not even one line fits
    RichText rest;      ///< without paragraphs when all fits
};

/// The whole lines that fit into `height`, and the others.
SplitParagraphs splitParagraphs(const DrawRichText &paragraphs, int width, int height);

/// The painter works in dots.
void drawParagraphs(QPainter &painter, const DrawRichText &paragraphs, const PaperArea &area);
