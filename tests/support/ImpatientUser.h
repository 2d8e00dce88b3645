// Waits for no list: presses Esc while a statement with some words runs, once.
#pragma once

#include <QString>

class ImpatientUser {
public:
    explicit ImpatientUser(const QString& words);
    ~ImpatientUser();
    ImpatientUser(const ImpatientUser&) = delete;
    ImpatientUser& operator=(const ImpatientUser&) = delete;

private:
    int m_patienceBefore;
    bool m_watches;
};
