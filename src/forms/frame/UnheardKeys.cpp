/*
 * Collects the text of keys that nothing takes and hands it over once, when the entry ends.
 * endedBy() adds up the keys while typing goes on; a key without text empties the store. tell()
 * then words the message, if the place really refuses keys. They share m_lacksRoom, which the next
 * typed key clears, so noteLackOfRoom() has to follow endedBy() for the same key.
 */
#include "forms/frame/UnheardKeys.h"

#include "formbuilder/editors/ColumnEditor.h"
#include "session/Services.h"
#include "session/Texts.h"
#include "toolkit/fields/KeyboardLayout.h"
#include "toolkit/fields/Keys.h"
#include "toolkit/grids/ZyStringGrid.h"

#include <QKeyEvent>
#include <QLineEdit>
#include <QPlainTextEdit>

bool takesText(QWidget* focus, TZyStringGrid& grid) {
    if (const ColumnEditor* field = columnEditor(focus)) return !field->column().ReadOnly;
    if (grid.hasKeyboard()) return grid.protocol().canEdit();
    return qobject_cast<QLineEdit*>(focus) || qobject_cast<QPlainTextEdit*>(focus);
}

QString UnheardKeys::endedBy(const QKeyEvent& key, QWidget* focus) {
    if (typesText(key)) {
        if (!takesText(focus, m_grid)) m_keys += key.text();
        m_lacksRoom = false;
        return {};
    }
    // The store is emptied even if this key neither ends an entry nor may start a command; the
    // keys are then dropped, and old ones can't run into the next entry.
    const QString keys = std::exchange(m_keys, {}).trimmed();
    return !isBlank(keys) && (endsEntry(key) || mayStartCommand(key)) ? keys : QString();
}

void UnheardKeys::noteLackOfRoom(const QKeyEvent& key) {
    m_keys += key.text();
    m_lacksRoom = true;
}

bool UnheardKeys::tell(const QString& keys) {
    static constexpr Phrase takesNone{
        u"در ستون «%2» چیزی نوشته نمی‌شود: «%1» جایی ثبت نشد",
        u"Nothing can be typed into \"%2\": \"%1\" was not taken", u"لا يكتب شيء في عمود «%2»: لم يؤخذ «%1»"},
        noRoom{u"اینجا جای سطر دیگری نیست: «%1» جایی ثبت نشد",
               u"There is no room for another row: \"%1\" was not taken", u"لا مكان لسطر آخر: لم يؤخذ «%1»"};
    GridTable& rows = m_grid.table();
    const ColumnEditor* field = columnEditor(m_grid.window()->focusWidget());
    const TZyColumn* column = field ? &field->column() : rows.ColumnByCol(rows.currentCol());
    // Taken before the test below, so that the flag doesn't outlive a call that returns false.
    const bool lacksRoom = std::exchange(m_lacksRoom, false);
    const bool isThere = field || (m_grid.hasKeyboard() && !rows.Readonly);
    if (!isThere || !column || !(column->ReadOnly || lacksRoom)) return false;
    ShowInfoBox(lacksRoom ? noRoom.text().arg(keys) : takesNone.text().arg(keys, column->Title));
    return true;
}
