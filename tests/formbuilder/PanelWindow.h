// A generated window without its frame: panels and grid of a definition of the starter company, as a test needs them.
#pragma once

#include "formbuilder/layout/FormBuilders.h"
#include "formbuilder/layout/FormLoading.h"
#include "support/OpenCompany.h"
#include "toolkit/grids/ZyStringGrid.h"
#include "toolkit/look/StoredColors.h"
#include "toolkit/look/Theme.h"

#include <QVBoxLayout>

// Loads a form by its id and builds its panels around a real grid. A test can fill answers and
// call build() again; the build in the constructor still runs with answers empty.
class PanelWindow : public QWidget {
public:
    explicit PanelWindow(int objectId, QSize size = {1366, 620}) : grid(new TZyStringGrid(this)) {
        installLook();
        form.ObjectId = objectId;
        form.Grid = &grid->table();
        // Needs ObjectId and Grid set beforehand, and supplies the Alignment read next.
        LoadFormInfo(form);
        setLayoutDirection(form.Alignment == QLatin1String("LeftToRight") ? Qt::LeftToRight : Qt::RightToLeft);
        resize(size);
        auto* column = new QVBoxLayout(this);
        column->setContentsMargins(0, 0, 0, 0);
        column->setSpacing(0);
        // Writes each new widget through the pointer into panels, so they are in place before
        // build(). The grid, added between the two loops with stretch 1, takes the spare height.
        for (QWidget** panel : {&panels.masterTop, &panels.gridTop}) column->addWidget(*panel = new QWidget(this));
        column->addWidget(grid, 1);
        for (QWidget** panel : {&panels.gridBottom, &panels.masterBottom})
            column->addWidget(*panel = new QWidget(this));
        panels.grid = grid;
        const FormStyleColors style = GetFormStyleColors(2);
        grid->table().AColor = style[2];
        grid->table().BColor = style[3];
        grid->table().HighColor = style[4];
        build();
    }

    void build() {
        events.clear();
        // Stands in for the scripts: it notes the event, then returns the answer stored under the
        // column's DisplayName. Without one the column keeps its own value, from ValueRow for a
        // row above 0 and from Value otherwise.
        layout = BuildFormLayout(form, panels, [this](TZyColumn& column, int, int row) {
            events << column.ActionName + QLatin1Char(' ') + column.DisplayName;
            const auto answer = answers.constFind(column.DisplayName);
            return answer != answers.constEnd() ? *answer : row > 0 ? column.ValueRow(row) : column.Value();
        });
    }

    TFormInfo form;
    FormPanels panels;
    TZyStringGrid* grid;
    FormLayout layout;
    QStringList events;               // "OnExitColumn Price"
    QHash<QString, QString> answers;  // of the scripts, by column
};
