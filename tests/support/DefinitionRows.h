// All stored rows of a definition as texts, for comparing two installations: without the numbers that each gives
// itself, a menu's parent and link by its caption, and without the design version, which every import raises.
#pragma once

#include "catalog/DmLocal.h"
#include "catalog/OwnQueries.h"
#include "toolkit/values/Texts.h"

#include <QRegularExpression>

// Runs four statements in a fixed order, for the object, its rows, its documents and its menus,
// and turns each stored row into one text of "column=value|" pieces. Two installations agree when
// their lists are equal.
inline QStringList definitionRows(const QString& name) {
    static const QStringList ownNumbers{"ObjectID",   "ObjectRowID",   "ObjectDocId", "MenuCode",
                                        "ParentCode", "DesignVersion", "DesignDate"};
    const QString ofForm = sql("ObjectID In (Select ObjectID From Objects Where Name=%s)", name);
    const QString english = "(Select English From Captions Where TableName='%1' And RowKey=%2) English";
    QStringList lines;
    // Each statement that can give several rows sorts them, since the lists are compared position
    // by position. Documents are sorted by ObjectDocId although that number is left out of the
    // text.
    for (const QString& statement :
         {"Select *," + english.arg("Objects", "ObjectID") + " From Objects Where " + ofForm,
          "Select * From ObjectRows Where " + ofForm + " Order By ClassName,RowTops,OrderRow",
          "Select * From ObjectDoc Where " + ofForm + " Order By ObjectDocId",
          "Select *,(Select MenuCaption From MenuDesign P Where P.MenuCode=M.ParentCode) Parent," +
              english.arg("MenuDesign", "MenuCode") + " From MenuDesign M Where " + ofForm +
              " Order By MenuType,MenuOrder,MenuCaption,Parent"}) {
        TZyQuery rows = mainQuery();
        for (rows.ExecSQL(statement); !rows.atEnd(); rows.next()) {
            QString line;
            for (int field = 0; field < rows.fieldCount(); ++field) {
                const QString column = rows.fieldName(field);
                // A null column leaves no piece at all, while an empty text leaves "Name=|", so
                // the two still differ in a comparison.
                if (!ownNumbers.contains(column) && !rows.isNull(column))
                    line += column + u'=' + rows.text(field) + u'|';
            }
            // A caption of digits in brackets is the MenuCode of another entry, which differs
            // between installations. So "MenuCaption=[57]" becomes "Link=Sales" when entry 57 has
            // the caption Sales.
            const QRegularExpressionMatch link = QRegularExpression(R"(MenuCaption=\[(\d+)\])").match(line);
            if (link.hasMatch()) {
                const QString target = sql("Select MenuCaption From MenuDesign Where MenuCode=%n", link.captured(1));
                line.replace(link.captured(), "Link=" + mainQuery().ExecSQLScaler(target, "MenuCaption"));
            }
            lines += line;
        }
    }
    return lines;
}
