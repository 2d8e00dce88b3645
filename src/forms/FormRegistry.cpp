#include "forms/FormRegistry.h"

void FormRegistry::add(const QString& className, FormFactory factory) {
    Q_ASSERT_X(!knows(className), "FormRegistry", qPrintable(className));
    m_classes.insert(className, {std::move(factory), nullptr});
}

OpenedWindow<FormWindow> FormRegistry::another(const QString& className) const {
    const auto found = m_classes.constFind(className);
    return OpenedWindow<FormWindow>(found == m_classes.constEnd() ? nullptr : found->make());
}

FormWindow* FormRegistry::instance(const QString& className) {
    const auto found = m_classes.find(className);
    if (found == m_classes.end()) return nullptr;
    if (!found->window) found->window = found->make();
    return found->window;
}
