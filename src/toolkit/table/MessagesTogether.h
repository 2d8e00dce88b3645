// What is told while many rows are entered at once, in a single box behind them. Questions come at once, and so does
// what a window says that is opened meanwhile.
#pragma once

#include "session/Services.h"

#include <QGuiApplication>

class MessagesTogether : private MessageBoxes {
public:
    MessagesTogether() { services().messages = this; }
    ~MessagesTogether() override { services().messages = m_boxes; }
    MessagesTogether(const MessagesTogether&) = delete;
    MessagesTogether& operator=(const MessagesTogether&) = delete;

    void tell();  // from here on each message comes by itself again

private:
    int show(const QString& title, const QString& notes, BoxIcon icon, BoxButtons buttons, int defaultButton) override;

    MessageBoxes* const m_boxes = services().messages;
    const QWindow* const m_modal = QGuiApplication::modalWindow();
    QStringList m_texts;
};
