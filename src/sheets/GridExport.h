// Writes a grid as a spreadsheet file: the small old kind (PlainSheet.h), or a workbook. Scripts name the paths.
// A file has all columns of the definition, hidden ones too, unless a routine says otherwise. It lacks hidden rows and
// the empty row that waits for typing.
#pragma once

#include <QString>

class GridTable;
class TFormInfo;

// A file that can't be written is an error of storage, with its reason. False: the user chose no column.
bool ExportGridToXls(const GridTable& grid, const QString& fileName);
bool ExportGridToXlsMarked(const GridTable& grid, const QString& fileName);  // columns filled in the current row
bool ExportGridFieldsToXls(const GridTable& grid, const QString& fileName, const QString& fieldList);
bool ExportGridToXlsChosen(TFormInfo& form, GridTable& grid, const QString& fileName);

// Workbooks of what the grid shows; a name that ends in .xls gets the ending .xlsx.
bool ExportGridToExcelApp(const GridTable& grid, const QString& sheetName, const QString& fileName);
// Long lists go on in "NAME (2).xlsx", wide ones on further sheets. keepOpen shows the files.
bool ExportGridToExcelBooks(const GridTable& grid, const QString& sheetName, const QString& fileName, bool keepOpen);

// The columns on show, without that of the ticks, as a new file of the export folder; answers its path.
enum class ExportFormat { Workbook, Document, Page, Text };
QString exportShownColumns(const GridTable& grid, ExportFormat format, const QString& title);

void GetNewExcelFileName(QString& fileName);  // the first free ExcelNNNN.xls of the export folder

QString exportFolder();
