/*
 * Appends the first free piece one level below the configured group to the group's code: "12" and
 * "005" make "12005".
 */
#include "actions/engines/codes/FreeServiceCode.h"

#include "actions/engines/codes/CodedTable.h"
#include "catalog/Options.h"

QString freeServiceCode() {
    const QString group = optionText(u"ServiceGroup");
    if (group.isEmpty()) return {};
    const CodedTable goods(QStringLiteral("Material"), QStringLiteral("Material"));
    const QString piece = goods.nextChild(group, goods.levelOf(group) + 1).piece;
    return piece.isEmpty() ? QString() : group + piece;
}
