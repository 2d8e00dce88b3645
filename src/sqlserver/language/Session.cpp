/*
 * Keeps parsed batches by catalog and skeleton, so that a text which differs only in its literals
 * need not be parsed again. programOf() fills the caller's literals even on a hit, because the
 * shared program does not carry them.
 */
#include "sqlserver/language/Session.h"

namespace sqlserver {
namespace {

constexpr int keptPrograms = 3000;

}  // namespace

Session::Session(Engine& server) : engine(server), triggerRows(server.handle()), variableFunctions(server.handle()) {}

std::shared_ptr<Program> Session::programOf(const QString& catalog, QStringView text, Literals& literals) {
    const std::u16string_view skeleton = skeletonOf(text, literals);
    Programs& programs = m_programs[catalog];
    const auto known = programs.find(skeleton);
    if (known != programs.end()) {
        for (const std::shared_ptr<Program>& program : known->second) {
            // A program fits only if all its pins hold for the new literals; one without pins fits
            // at once.
            if (std::ranges::all_of(program->pins, [&](const Pin& pin) { return pin.holds(literals); })) return program;
        }
    }
    auto program = std::make_shared<Program>(Parser(text).parse());
    if (++m_count > keptPrograms) {
        m_programs.clear();
        m_count = 1;
    }
    // Looked up again because clear() above may have left `programs` dangling.
    m_programs[catalog][std::u16string(skeleton)].push_back(program);
    return program;
}

}  // namespace sqlserver
