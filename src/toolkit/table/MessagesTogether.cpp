/*
 * Takes the place of the message service, gathers one-button messages as text, and passes them to
 * the earlier service in one warning.
 */
#include "toolkit/table/MessagesTogether.h"

int MessagesTogether::show(const QString& title, const QString& notes, BoxIcon icon, BoxButtons buttons,
                           int defaultButton) {
    if (buttons != BoxButtons::One || QGuiApplication::modalWindow() != m_modal)
        return m_boxes->show(title, notes, icon, buttons, defaultButton);
    m_texts << title + u'\n' + notes;
    return AnswerYes;
}

// The same line may stand below many others, such as how to add what wasn't found.
void MessagesTogether::tell() {
    constexpr int most = 10;
    // Put back before the box opens, or a message raised meanwhile would be gathered too late for
    // it.
    services().messages = m_boxes;
    QStringList lines = m_texts.join(u'\n').split(u'\n', Qt::SkipEmptyParts);
    lines.removeDuplicates();
    // The number counts messages, not lines: four messages of three different lines each show ten
    // lines, then "… (4)".
    if (lines.size() > most) lines = lines.mid(0, most) << QStringLiteral("… (%1)").arg(m_texts.size());
    if (!lines.isEmpty()) m_boxes->show({}, lines.join(u'\n'), BoxIcon::Warning, BoxButtons::One, 0);
}
