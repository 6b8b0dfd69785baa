#pragma once

#include <QObject>
#include <QSet>

#include <array>
#include <memory>

class Hunspell;

/// Where a word lies in a text.
struct WordSpan {
    int start = 0;
    int length = 0;
};

/// The spell checker of one language. Without a dictionary it finds every word correct.
///
/// Its base name B is that of a Hunspell dictionary, in the data folder or installed on the machine; "Dico"
/// stands for Spanish. The user's own words are the lines of B.adu in the data folder, and the corrections
/// that he chose those of B.adl. Nothing is read before the first word is checked.
class Speller : public QObject {
    Q_OBJECT
public:
    Speller();
    ~Speller() override;

    const QString &baseName() const { return baseName_; }
    void configure(const QString &baseName, const QString &dataFolder);
    bool hasDictionary();

    bool isCorrect(const QString &word);
    /// Codes, numbers and addresses are no words.
    QList<WordSpan> mistakesIn(const QString &text);
    /// The correction chosen last time comes first.
    QStringList suggestions(const QString &word);

    /// Until the program ends.
    void ignore(const QString &word);
    /// Both are for good, and throw when the file can't be written.
    void addWord(const QString &word);
    void learn(const QString &word, const QString &correction);

signals:
    /// Words that were wrong may be right now, or the reverse.
    void changed();

private:
    void load();
    QString userFile(const char *extension) const;
    std::string encoded(const QString &word) const;

    QString baseName_;
    QString dataFolder_;
    bool loaded_ = false;
    bool utf8_ = true;
    std::unique_ptr<Hunspell> dictionary_;
    QSet<QString> accepted_;
};

/// The checkers live until the program ends.
Speller &GetMainSpeller();
/// The main checker, then one for each further document language of the open company.
std::array<Speller *, 4> GetSpellers();
/// An empty name changes nothing.
void ConfigureSpeller(Speller &speller, const QString &baseName);
/// After the company's languages have changed. A language without a dictionary name loses its checker.
void ReloadLanguageSpellers();

/// The base names that have a dictionary, sorted.
QStringList availableDictionaries();
/// What to call the dictionary of that file or base name: "Español (México)" for es_MX.
QString describeDictionary(const QString &fileName);
