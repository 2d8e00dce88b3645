// Opens a stored report like any definition, from a menu or a script. The report has no window but its preview.
#pragma once

#include "forms/FormWindow.h"

class ReportForm : public FormWindow {
public:
    // The first option is a condition for the report's rows, the second "print" to print without a preview.
    QString showForm(int objectId, const QString& condition, const QString& state) override;
};
