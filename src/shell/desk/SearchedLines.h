// The lines that typed words find: entries of the start menu, below them what stands in their windows, such as a
// column, a field or an option, and the sentences of the help.
#pragma once

#include "shell/desk/SimilarLines.h"

#include <QAction>

#include <optional>

class QMenu;

// Who types ahead of the screen may believe that a sale is open. An option would open in its place and take the price,
// and so might a line that is only similar: these are offered, and neither Enter nor a digit opens them.
struct FoundLines {
    QList<QAction*> lines = {};
    QList<QAction*> options = {};
    QList<QAction*> similar = {};  // where no line has all the words: those that are most like them
};

QList<QAction*> entriesOf(const QMenu* menu);  // those that can be chosen

// Company and year. The first one is meant: "14" is Client 14 rather than a book of 1404.
FoundLines findBooks(const QMenu& books, const QString& typed);

class SearchedLines : public QObject {
public:
    SearchedLines(const QMenu& menu, QWidget* window);

    // Menus stand behind the entries. Where these are few, sentences of the help that have the text follow, and
    // options; where no menu has the word, windows with a column or field of that name stand before them.
    FoundLines find(const QString& typed);
    void forget();  // what windows and help hold is read again when it is next needed

private:
    void readAnswers();

    const QMenu& m_menu;
    QWidget* m_window;
    QList<QAction*> m_titles, m_sentences, m_options;  // in windows, in the help, in the settings
    QList<QAction*> m_all;
    std::optional<SimilarLines> m_similar;  // of m_all, made when nothing else was found
};
