// The confirmed filter above a list: a caption and a small tag for each filled field. Takes no room without any.
//
//     tags->setWords(form.filter.words);
//     connect(tags, &FilterTags::chosen, …);  // frmFilterView().startAt(fieldName), then the list's filter again
#pragma once

#include "pickers/filter/FilterModel.h"

#include <QWidget>

QString filterSentence(const QList<FilterWords>& words);  // as one line, for the head of a printed page

class FilterTags : public QWidget {
    Q_OBJECT

public:
    explicit FilterTags(QWidget* parent = nullptr);

    void setWords(const QList<FilterWords>& words);
    const QList<FilterWords>& words() const { return m_words; }
    QString sentence() const { return filterSentence(m_words); }

    QSize sizeHint() const override;
    QRect tagPlace(int index) const { return places()[index].tag; }

Q_SIGNALS:
    void chosen(const QString& fieldName);  // by a click; or Tab, the arrows and Enter

protected:
    void paintEvent(QPaintEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    struct Place {
        QRect caption, tag;
    };
    QList<Place> places() const;

    QList<FilterWords> m_words;
    int m_current = 0;
};
