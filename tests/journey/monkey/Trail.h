// What the monkey has done so far. Its end is also printed when the process dies, by a crash, a hang or a sanitizer.
#pragma once

#include <QStringList>

class Trail {
public:
    Trail(const QString& heading, bool aloud);  // aloud: every line at once
    ~Trail();
    Trail(const Trail&) = delete;
    Trail& operator=(const Trail&) = delete;

    void add(const QString& line);
    QString end() const;  // the heading and the last lines

private:
    QString m_heading;
    bool m_aloud;
    QStringList m_lines;
};
