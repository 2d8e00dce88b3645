/*
 * Compares each field's present content with the one noted by watch() or stored(), and asks the
 * user only if one differs. The fields aren't owned and must outlive this object.
 */
#include "dialogs/keyboard/TypedTexts.h"

#include "session/MessageNumbers.h"
#include "session/Services.h"

#include <QMetaProperty>
#include <QWidget>

#include <algorithm>

namespace {

// The user property is the one that Qt marks as a widget's content, such as the text of a
// QLineEdit.
QVariant contentOf(const QWidget& field) {
    return field.metaObject()->userProperty().read(&field);
}

}  // namespace

void TypedTexts::watch(const QList<QWidget*>& fields) {
    for (const QWidget* field : fields) m_fields.append({field, contentOf(*field)});
}

void TypedTexts::stored() {
    for (Field& field : m_fields) field.text = contentOf(*field.widget);
}

bool TypedTexts::mayBeLost() const {
    const bool isNew = std::ranges::any_of(m_fields, [](const Field& f) { return contentOf(*f.widget) != f.text; });
    return !isNew || confirm(messageText(messages::leaveUnsaved), messageText(messages::attention), BoxIcon::Warning);
}
