// Ticked definitions into a package, and a package into this installation. It works on what is stored, not on the
// draft.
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
