// Grids as real windows have them: a sales invoice being typed and an account ledger.
#pragma once

#include "toolkit/grids/ZyStringGrid.h"

struct SampleColumn {
    const char* field;
    const char* title;
    int width;
    TVelmoraEditorType type;
    TAlignment alignment;
    const char* group = "";
    TSummaryKind footer = fkNone;
};

void addColumns(GridTable& table, const std::vector<SampleColumn>& columns);
void fillInvoice(TZyStringGrid& grid);
void fillLedger(TZyStringGrid& grid);
