#include "forms/FormRegistry.h"

void FormRegistry::add(const QString& className, FormFactory factory) {
    Q_ASSERT_X(!knows(className), "FormRegistry", qPrintable(className));
    m_classes.insert(className, {std::move(factory), nullptr});
}

FormWindow* FormRegistry::current(const QString& className) const {
    const auto found = m_classes.constFind(className);
    return found == m_classes.constEnd() ? nullptr : found->window.data();
}

FormWindow* FormRegistry::instance(const QString& className) {
    FormWindow* window = current(className);
    return window ? window : another(className);
}

FormWindow* FormRegistry::another(const QString& className) {
    const auto found = m_classes.find(className);
    if (found == m_classes.end()) return nullptr;
    found->window = found->make();
    return found->window;
}
