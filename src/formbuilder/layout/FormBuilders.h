// Builders for the families of generated windows. A builder replaces the fields and columns of the last build on the
// same panels and grids. Its answer tells the frame the definition's problems, the picture column and what is shown.
#pragma once

#include "formbuilder/layout/FormLayout.h"

class QLabel;
class QWidget;

struct FormPanels {  // a window may lack any of these panels
    QWidget* masterTop = nullptr;
    QWidget* masterBottom = nullptr;
    QWidget* gridTop = nullptr;
    QWidget* gridBottom = nullptr;
    QWidget* grid = nullptr;  // shows the form's table; hidden while no field stands in it
    QWidget* plan = nullptr;  // a picture with fields on it
};

FormLayout BuildFormLayout(TFormInfo& form, const FormPanels& panels, const TEventEdit& handler);
FormLayout BuildDataEntryLayout(TFormInfo& form, const FormPanels& panels, const TEventEdit& handler);
FormLayout BuildTabFormLayout(TFormInfo& form, const FormPanels& panels, const TEventEdit& handler);
FormLayout BuildListGridColumns(TFormInfo& form, const TEventEdit& handler);
// The item grid and, when given, the group grid beside it.
void BuildRowHGridColumns(TFormInfo& form, GridTable& items, GridTable* groups, const TEventEdit& handler);
// Two grids whose marked columns are compared; the answer names them.
QString BuildVerifyGridColumns(GridTable& left, GridTable& right, const TFormInfo& form, const TEventEdit& handler);
