#include "support/ModalAnswers.h"

#include "support/Widgets.h"

#include <QApplication>
#include <QDialog>

#include <gtest/gtest.h>

ModalAnswers::ModalAnswers() {
    QObject::connect(&m_timer, &QTimer::timeout, [this] { look(); });
    m_timer.setSingleShot(true);
    m_timer.start(5);
}

ModalAnswers::~ModalAnswers() {
    for (const Named& left : m_steps) ADD_FAILURE() << "no window asked for: " << left.name;
}

ModalAnswers& ModalAnswers::then(const char* name, Step step) {
    m_steps.push_back({name, std::move(step)});
    return *this;
}

void ModalAnswers::look() {
    m_timer.start(5);  // at once: a step that opens a window waits in it, and a repeating timer would wait with it
    QWidget* window = QApplication::activeModalWidget();
    if (!window || !window->isVisible() || m_answered.contains(window)) return;
    if (m_steps.empty()) {
        ADD_FAILURE() << "unexpected window: " << qPrintable(window->windowTitle());
        if (auto* dialog = qobject_cast<QDialog*>(window)) dialog->done(QDialog::Rejected);
        return;
    }
    const Named next = std::move(m_steps.front());
    m_steps.pop_front();
    m_answered.push_back(window);
    activate(window->focusWidget() ? window->focusWidget() : window);
    next.step(*window);  // may open a further window: the next step answers that one
    m_answered.pop_back();
}
