// Stands where there is nothing to show yet: one sentence, and below it the key that helps.
#pragma once

#include <QWidget>

void drawEmptyNote(QPainter& painter, const QRect& area, const QString& sentence, const QString& help);

class EmptyNote : public QWidget {
public:
    EmptyNote(const QString& sentence, const QString& help) : m_sentence(sentence), m_help(help) {}

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    QString m_sentence, m_help;
};
