// Writes ticked definitions into a package, and reads a package into this installation. Stored definitions count here,
// not the draft.
#pragma once

#include "designer/forms/DefinitionList.h"
#include "designer/forms/DesignerParts.h"

class PackagesPage : public QWidget {
public:
    PackagesPage();

    DefinitionList& list() { return *m_list; }
    void addButtons(const QList<QPushButton*>& buttons);

    void exportTicked();       // both ask for the file, and throw their reasons
    QStringList importFile();  // the names that came in

private:
    DefinitionList* m_list;
};
