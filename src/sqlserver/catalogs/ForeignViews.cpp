#include "sqlserver/catalogs/ForeignViews.h"

#include "sqlserver/Error.h"
#include "sqlserver/language/Lexer.h"

namespace sqlserver {
namespace {

constexpr int mostOpened = 1000, mostInAll = 20'000;  // the program's own: 65 and 600

}  // namespace

void ForeignViews::make(Connection& books) {
    // Views are tried again as long as one more succeeds. A column may have the name of another view: that view is then
    // made too early, and fails if it needs this one.
    for (qsizetype before = -1; before < m_made;) {
        before = m_made;
        for (View& view : m_views) view.isTried = view.isMade;
        for (const QString& name : m_views.keys()) openedWith(books, name, 0);
    }
}

int ForeignViews::openedWith(Connection& books, const QString& name, int depth) {
    const auto view = m_views.find(name);
    if (view == m_views.end()) return 0;
    if (view->isTried) return view->opened;
    if (depth > mostOpened) return mostOpened;
    view->isTried = true;
    try {
        Literals literals;
        int opened = 1;
        for (const Token& token : tokensOf(view->text, literals))
            if (token.kind == TokenKind::Name || token.kind == TokenKind::Quoted)
                opened = std::min(opened + openedWith(books, token.name().toLower(), depth + 1), mostOpened + 1);
        view->opened = opened;
        if (opened > mostOpened || m_openedInAll + opened > mostInAll) return opened;
        m_openedInAll += opened;
        books.run(view->text);
        view->isMade = true;
        ++m_made;
    } catch (const Error&) {
        view->opened = 0;  // a failed view counts for nothing: views that name it may mean a column
    }
    return view->opened;
}

}  // namespace sqlserver
