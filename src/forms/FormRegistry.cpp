/*
 * Makes windows from factories kept by class name: another() gives a fresh one that the caller's
 * scope frees, instance() keeps one and hands it out again.
 */
#include "forms/FormRegistry.h"

#include <stdexcept>

namespace {

[[noreturn]] void fail(const char* fault, const QString& className) {
    throw std::logic_error(fault + className.toStdString());
}

}  // namespace

void FormRegistry::add(const QString& className, FormFactory factory) {
    if (knows(className)) fail("Two window classes are named ", className);
    m_classes.insert(className, {std::move(factory), nullptr});
}

OpenedWindow<FormWindow> FormRegistry::another(const QString& className) const {
    if (!knows(className)) fail("No window class is named ", className);
    return OpenedWindow<FormWindow>(m_classes[className].make());
}

FormWindow* FormRegistry::instance(const QString& className) {
    if (!knows(className)) fail("No window class is named ", className);
    Entry& kept = m_classes[className];
    // The QPointer turns null when the kept window is destroyed, and the next call then makes
    // another.
    if (!kept.window) kept.window = kept.make();
    return kept.window;
}
