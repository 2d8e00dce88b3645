/*
 * Holds three small modal tools: a dictionary, a date converter and the camera settings. The first
 * two are dialog classes that do their work in button handlers while the window runs; the third
 * builds its dialog on the spot and writes only after it is confirmed. The dictionary keeps its
 * last result set in memory and walks through it by row number, and the converter fills both of
 * its pairs from one button.
 */
#include "dialogs/tools/DeskTools.h"

#include "catalog/DmLocal.h"
#include "catalog/OwnQueries.h"
#include "dialogs/DialogFrame.h"
#include "dialogs/pictures/ImageSources.h"
#include "session/Services.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/TextRules.h"
#include "toolkit/values/Texts.h"

#include <QComboBox>
#include <QFormLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QPushButton>

namespace {

class TFrmDic : public DialogFrame {
public:
    TFrmDic() : DialogFrame(QStringLiteral("translate")) {
        setHeading(Phrase{u"فرهنگ لغت", u"Dictionary", u"القاموس"});
        CmbWord->setLayoutDirection(Qt::LeftToRight);
        CmbWord->setPlaceholderText(Phrase{u"واژه انگلیسی", u"English word", u"كلمة إنجليزية"});
        MemWord->setReadOnly(true);
        MemWord->setFocusPolicy(Qt::ClickFocus);
        body().addWidget(CmbWord);
        body().addWidget(MemWord);
        addButton(Phrase{u"ترجمه", u"Translate", u"ترجمة"}, QStringLiteral("Enter"), [this] { translate(); });
        addButton(Phrase{u"قبلی", u"Previous", u"السابق"}, QStringLiteral("Up"), [this] { showRow(m_row - 1); });
        addButton(Phrase{u"بعدی", u"Next", u"التالي"}, QStringLiteral("Down"), [this] { showRow(m_row + 1); });
        addClose();
        // Loads the whole word list, so Down can leaf through it before anything was searched. As
        // m_row is then -1, the first Down shows row 0.
        find({});
    }

    QLineEdit* const CmbWord = new QLineEdit(this);

private:
    // Up and Down move through the rows from whichever child lets the key pass; other keys keep
    // their usual meaning.
    void keyPressEvent(QKeyEvent* event) override {
        if (event->key() != Qt::Key_Up && event->key() != Qt::Key_Down) return DialogFrame::keyPressEvent(event);
        showRow(m_row + (event->key() == Qt::Key_Up ? -1 : 1));
    }

    // Replaces the rows even when nothing matches, and sets m_row to -1, so an old position is
    // never used on a new result.
    bool find(const QString& condition) {
        m_words =
            DmLocal().connection().select(sql("Select English,Persian From Words %c Order By English", condition));
        m_row = -1;
        return m_words.rowCount() > 0;
    }

    void translate() {
        const QString word = CmbWord->text().trimmed();
        // "[" has to be replaced first, or the brackets added for "%" and "_" would themselves be
        // replaced. "50%" becomes "50[%]" and so matches a real percent sign.
        const QString pattern = QString(word).replace(u'[', "[[]").replace(u'%', "[%]").replace(u'_', "[_]");
        // Stands until showRow overwrites it, so it remains only when all three searches fail.
        MemWord->setPlainText(Phrase{u"موردي پيدا نشد", u"Nothing was found", u"لم يتم العثور على شيء"});
        // Goes from narrow to wide and stops at the first search with rows: "art" itself, then
        // words that begin with it, such as "article", then words that contain it, such as "cart".
        // Previous and Next then move within those rows only. With an empty box the second pattern
        // is a bare "%", which matches the whole list.
        if (find(sql("Where English=%u", word)) || find(sql("Where English Like %u", pattern + u'%')) ||
            find(sql("Where English Like %u", u'%' + pattern + u'%')))
            showRow(0);
    }

    void showRow(int row) {
        // Steps past either end are ignored, so the walk stops there and doesn't wrap round.
        if (row < 0 || row >= m_words.rowCount()) return;
        m_row = row;
        CmbWord->setText(m_words.text(row, 0));
        // Selected, so that the next word typed replaces this one.
        CmbWord->selectAll();
        MemWord->setPlainText(m_words.text(row, 1));
    }

    QPlainTextEdit* const MemWord = new QPlainTextEdit(this);
    sqlserver::ResultSet m_words;
    int m_row = -1;
};

class TFrmConvertDate : public DialogFrame {
public:
    TFrmConvertDate() : DialogFrame(QStringLiteral("calendar3")) {
        setHeading(Phrase{u"تبديل تاريخ", u"Convert a date", u"تحويل التاريخ"});
        addPair(Phrase{u"تبديل تاريخ شمسي به ميلادي", u"Solar to Gregorian", u"من الشمسي إلى الميلادي"}, Far1, Eng1);
        addPair(Phrase{u"تبديل تاريخ ميلادي به شمسي", u"Gregorian to solar", u"من الميلادي إلى الشمسي"}, Eng2, Far2);
        addButton(Phrase{u"تبديل", u"Convert", u"تحويل"}, QStringLiteral("Enter"), [this] { convert(); });
        addButton(Phrase{u"تاريخ امروز", u"Today", u"تاريخ اليوم"}, QStringLiteral("F5"), [this] { showToday(); });
        addClose();
        layout()->setSizeConstraint(QLayout::SetFixedSize);
        showToday();
    }

    QLineEdit* const Far1 = dateBox("Far1");

private:
    QLineEdit* dateBox(const char* name) {
        auto* box = new QLineEdit(this);
        box->setObjectName(name);
        // The mask takes digits of other scripts as well, which is why convert turns them into
        // Latin ones before it uses the text.
        box->setInputMask(QStringLiteral("9999/99/99"));
        box->setLayoutDirection(Qt::LeftToRight);
        box->setAlignment(Qt::AlignCenter);
        return box;
    }

    void addPair(const QString& caption, QLineEdit* from, QLineEdit* to) {
        // The target is only written by convert; it can still be clicked, to select and copy the
        // date.
        to->setReadOnly(true);
        to->setFocusPolicy(Qt::ClickFocus);
        auto* pair = new QHBoxLayout;
        pair->addWidget(from);
        pair->addWidget(to);
        body().addWidget(fieldLabel(caption));
        body().addLayout(pair);
    }

    // A day that doesn't exist comes back as it went in.
    void convert(QLineEdit& from, QLineEdit& to, QString (*conversion)(const QString&)) {
        // displayText keeps the blanks of the mask, where text would drop them and shift the
        // digits: "1403/ 5/01" becomes "1403/05/01".
        const QString given = SpacesToZeros(latinDigits(from.displayText())), converted = conversion(given);
        to.setText(converted == given ? QString() : converted);
        if (converted == given)
            refuse(Phrase{u"تاریخ %1 وجود ندارد", u"There is no date %1", u"التاريخ %1 غير موجود"}.text().arg(given));
        from.setCursorPosition(0);
    }

    void convert() {
        // Cleared once for both pairs, so that a message from the first conversion isn't wiped
        // before the second. A date that fails in one pair doesn't stop the other.
        refuse({});
        convert(*Far1, *Eng1, ShamsiTextToMiladiText);
        convert(*Eng2, *Far2, MiladiTextToShamsiText);
    }

    // Sets the two source boxes to the same day, the solar one derived from the Gregorian one, and
    // lets convert fill the two targets.
    void showToday() {
        Eng2->setText(QDate::currentDate().toString(QStringLiteral("yyyy/MM/dd")));
        Far1->setText(MiladiTextToShamsiText(Eng2->text()));
        convert();
    }

    QLineEdit *const Eng1 = dateBox("Eng1"), *const Eng2 = dateBox("Eng2"), *const Far2 = dateBox("Far2");
};

QComboBox* addChoice(QFormLayout& fields, const QString& label, const QStringList& items, const QString& stored) {
    auto* choice = new QComboBox;
    choice->addItems(items);
    if (!stored.isEmpty() && !items.contains(stored)) choice->addItem(stored);  // a camera that is unplugged now
    // Picks the item with that text. An empty stored value matches none, so the first item, if
    // there is one, stays chosen.
    choice->setCurrentText(stored);
    fields.addRow(fieldLabel(label), choice);
    return choice;
}

}  // namespace

void showDictionary() {
    TFrmDic window;
    window.run(window.CmbWord);
}

void showDateConverter() {
    TFrmConvertDate window;
    window.run(window.Far1);
}

void showCameraSettings() {
    TZyQuery stored = mainQuery();
    // Remembers whether a row was found, as that decides below between changing it and adding the
    // first one.
    const bool exists = stored.ExecSQL(QStringLiteral("Select * From Webcam")) > 0;
    DialogFrame dialog(QStringLiteral("camera"), Phrase{u"تنظيمات جهت وب کم", u"Camera settings", u"إعدادات الكاميرا"},
                       Phrase{u"ذخيره تنظيمات", u"Save", u"حفظ الإعدادات"});
    auto* fields = new QFormLayout;
    dialog.body().addLayout(fields);
    QComboBox* source =
        addChoice(*fields, Phrase{u"دوربین", u"Camera", u"الكاميرا"}, cameras(), stored.text(u"Source"));
    const QStringList formats =
        QStringLiteral("pfDevice pf1bit pf4bit pf8bit pf15bit pf16bit pf24bit pf32bit pfCustom").split(u' ');
    // Seen only while nothing is chosen, that is, with no camera found and none stored.
    source->setPlaceholderText(Phrase{u"دوربینی پیدا نشد", u"No camera was found", u"لم يتم العثور على كاميرا"});
    QComboBox* pixel =
        addChoice(*fields, Phrase{u"قالب تصویر", u"Picture format", u"صيغة الصورة"}, formats, stored.text(u"Pixel"));
    // A cancel ends here, before the query is put into edit or append mode.
    if (!dialog.run(source)) return;
    exists ? stored.edit() : stored.append();
    stored.setField(u"Source", source->currentText());
    stored.setField(u"Pixel", pixel->currentText());
    stored.post();
    ShowInfoBox(Phrase{u"تنظیمات ذخیره گردید", u"The settings were saved", u"تم حفظ الإعدادات"});
}
