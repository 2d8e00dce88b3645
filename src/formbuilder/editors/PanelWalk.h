// Work on all fields of a panel: show, load, save, find, focus.
#pragma once

#include "formbuilder/editors/ColumnEditor.h"

#include <functional>

class QTabWidget;

// Every field editor below the panel, in the order in which they were made. The function answers false to stop.
bool forEachEditor(QWidget* panel, const std::function<bool(ColumnEditor&)>& visit);

QWidget* FindControlByName(QWidget* parent, const QString& name);  // blanks around it and letter case don't count

// Goes to the first field that is marked for the focus; with mode "1" to the second. False: no such field.
bool FocusMarkedEditor(QWidget* panel, const QString& mode);
bool FocusGridMarkedEditor(QWidget* panel, const QString& mode);

void UpdatePanelEditors(QWidget* panel);  // shows the values of the columns
void LoadPanelFromGrid(QWidget* panel, const GridTable& grid);
void SavePanelToAllRows(QWidget* panel, GridTable& grid);
void SavePanelToCurrentRow(QWidget* panel, GridTable& grid);

void MirrorPageControl(QTabWidget* pages);
void DestroyChildControls(QWidget* parent);  // safe from inside an event of one of them
