#include "toolkit/values/RichNotes.h"

#include <QHash>
#include <QStringList>
#include <QTextDocument>

#include <vector>

namespace {

struct Look {
    bool bold = false, italic = false, underline = false, skipped = false;
    int halfPoints = 0, color = 0, fallbackLetters = 1;

    QString css(const QStringList& colors) const {
        QString style;
        if (bold) style += QLatin1String("font-weight:600;");
        if (italic) style += QLatin1String("font-style:italic;");
        if (underline) style += QLatin1String("text-decoration:underline;");
        if (halfPoints > 0) style += QStringLiteral("font-size:%1pt;").arg(halfPoints / 2.0);
        if (color > 0 && color < colors.size()) style += QStringLiteral("color:%1;").arg(colors[color]);
        return style;
    }
};

// Letters outside Unicode escapes are bytes of the Arabic Windows code page, from 0x80 on.
QChar arabicByte(uchar byte) {
    static const char16_t letters[129] =
        u"€پ‚ƒ„…†‡ˆ‰ٹ‹Œچژڈگ‘’“”•–—ک™ڑ›œ\u200c\u200dں "
        u"،¢£¤¥¦§¨©ھ«¬\u00ad®¯°±²³´µ¶·¸¹؛»¼½¾؟ہءآأؤإئابةتثجحخدذرزسشصض×طظعغـفقكà"
        u"لâمنهوçèéêëىيîïًٌٍَôُِ÷ّùْûü\u200e\u200fے";
    return byte < 0x80 ? QChar(byte) : QChar(letters[byte - 0x80]);
}

class RtfReader {
public:
    explicit RtfReader(const QString& text) : m_text(text) {}

    QString html() {
        m_looks.push_back({});
        while (m_at < m_text.size()) readNext();
        endParagraph();
        return m_html;
    }

private:
    void readNext() {
        const QChar letter = m_text[m_at++];
        if (letter == u'{') {
            m_looks.push_back(look());
        } else if (letter == u'}') {
            if (m_looks.size() > 1) m_looks.pop_back();
        } else if (letter == u'\\') {
            readControl();
        } else if (letter != u'\r' && letter != u'\n') {
            add(letter);
        }
    }

    void readControl() {
        if (m_at >= m_text.size()) return;
        const QChar first = m_text[m_at];
        if (!first.isLetter()) {
            ++m_at;
            if (first == u'\'') return readByte();
            if (first == u'*')
                look().skipped = true;
            else if (first == u'~')
                add(QChar(0xA0));
            else if (first == u'{' || first == u'}' || first == u'\\')
                add(first);
            return;
        }
        const qsizetype start = m_at;
        while (m_at < m_text.size() && m_text[m_at].isLetter()) ++m_at;
        const QString word = m_text.mid(start, m_at - start);
        const qsizetype digits = m_at;
        if (m_at < m_text.size() && m_text[m_at] == u'-') ++m_at;
        while (m_at < m_text.size() && m_text[m_at].isDigit()) ++m_at;
        const bool hasNumber = m_at > digits;
        const int number = m_text.mid(digits, m_at - digits).toInt();
        if (m_at < m_text.size() && m_text[m_at] == u' ') ++m_at;
        apply(word, hasNumber ? number : 1, hasNumber);
    }

    void readByte() {
        bool isByte = false;
        const int byte = m_text.mid(m_at, 2).toInt(&isByte, 16);
        m_at += 2;
        if (!isByte) return;  // cut off
        if (m_skipLetters > 0)
            --m_skipLetters;
        else
            add(arabicByte(uchar(byte)));
    }

    void apply(const QString& word, int number, bool hasNumber) {
        static const QStringList hidden{
            QStringLiteral("fonttbl"), QStringLiteral("stylesheet"), QStringLiteral("info"),  QStringLiteral("pict"),
            QStringLiteral("object"),  QStringLiteral("header"),     QStringLiteral("footer")};
        if (hidden.contains(word))
            look().skipped = true;
        else if (word == u"colortbl")
            readColors();
        else if (word == u"par" || word == u"line")
            endParagraph();
        else if (word == u"tab")
            add(u'\t');
        else if (word == u"u")
            addUnicode(number);
        else if (word == u"uc")
            look().fallbackLetters = number;
        else if (word == u"b")
            look().bold = number != 0;
        else if (word == u"i")
            look().italic = number != 0;
        else if (word == u"ul")
            look().underline = number != 0;
        else if (word == u"ulnone")
            look().underline = false;
        else if (word == u"fs" && hasNumber)
            look().halfPoints = number;
        else if (word == u"cf")
            look().color = hasNumber ? number : 0;
        else if (word == u"plain")
            look() = Look{.skipped = look().skipped, .fallbackLetters = look().fallbackLetters};
        else if (word == u"pard")
            m_align.clear();
        else if (word == u"qr")
            m_align = QStringLiteral("right");
        else if (word == u"qc")
            m_align = QStringLiteral("center");
        else if (word == u"ql")
            m_align = QStringLiteral("left");
        else if (word == u"qj")
            m_align = QStringLiteral("justify");
    }

    // "\red255\green0\blue0;" for each colour; the first may be empty.
    void readColors() {
        const qsizetype end = m_text.indexOf(u'}', m_at);
        for (const QString& entry : m_text.mid(m_at, end - m_at).split(u';')) {
            int part[3] = {};
            const char* names[] = {"\\red", "\\green", "\\blue"};
            for (int i = 0; i < 3; ++i) {
                const qsizetype at = entry.indexOf(QLatin1String(names[i]));
                qsizetype stop = at < 0 ? 0 : at + qsizetype(strlen(names[i]));
                const qsizetype begin = stop;
                while (stop < entry.size() && entry[stop].isDigit()) ++stop;
                part[i] = entry.mid(begin, stop - begin).toInt();
            }
            m_colors << QStringLiteral("rgb(%1,%2,%3)").arg(part[0]).arg(part[1]).arg(part[2]);
        }
        m_at = end < 0 ? m_text.size() : end;
    }

    void addUnicode(int code) {
        add(QChar(char16_t(code < 0 ? code + 65536 : code)));
        m_skipLetters = look().fallbackLetters;
    }

    void add(QChar letter) {
        if (m_skipLetters > 0 && letter.unicode() < 0x80) {
            --m_skipLetters;
            return;
        }
        m_skipLetters = 0;
        if (look().skipped) return;
        const QString css = look().css(m_colors);
        if (css != m_css) {
            closeSpan();
            m_css = css;
        }
        m_run += letter;
    }

    void closeSpan() {
        if (m_run.isEmpty()) return;
        m_paragraph += m_css.isEmpty()
                           ? m_run.toHtmlEscaped()
                           : QStringLiteral("<span style=\"%1\">%2</span>").arg(m_css, m_run.toHtmlEscaped());
        m_run.clear();
    }

    void endParagraph() {
        if (look().skipped) return;
        closeSpan();
        const QString align = m_align.isEmpty() ? QString() : QStringLiteral(" align=\"%1\"").arg(m_align);
        if (!m_paragraph.isEmpty() || !m_html.isEmpty()) {
            m_html += QStringLiteral("<p dir=\"auto\"%1>%2</p>")
                          .arg(align, m_paragraph.isEmpty() ? QStringLiteral("<br>") : m_paragraph);
        }
        m_paragraph.clear();
    }

    Look& look() { return m_looks.back(); }

    const QString& m_text;
    qsizetype m_at = 0;
    int m_skipLetters = 0;
    std::vector<Look> m_looks;
    QStringList m_colors;
    QString m_html, m_paragraph, m_run, m_css, m_align;
};

}  // namespace

QString notesToHtml(const QString& notes) {
    if (notes.startsWith(QLatin1String("{\\rtf"))) return RtfReader(notes).html();
    if (Qt::mightBeRichText(notes)) return notes;
    QString html = notes.toHtmlEscaped();
    html.remove(u'\r').replace(u'\n', QLatin1String("<br>"));
    return notes.trimmed().isEmpty() ? QString() : QStringLiteral("<p dir=\"auto\">%1</p>").arg(html);
}
