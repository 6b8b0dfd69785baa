#pragma once

// The language in which the program speaks. Screens need nothing from here: `tr` translates their captions as
// they are built, into the dictionary's current language.

#include "foundation/ProcessWide.h"

/// Knows the languages and translates the numbered texts. Locales are Windows' numbers: 1034 is Spanish.
class IIntrnlDictionary {
public:
    /// Stand for a locale or a language's index.
    static constexpr int DefaultLanguage = -1;
    static constexpr int NativeLanguage = -2;

    virtual ~IIntrnlDictionary() = default;

    /// -1 and 0 when the dictionary has no file.
    virtual int GetLanguageIndex() const = 0;
    virtual int GetLanguageCount() const = 0;
    virtual void SetLanguageIndex(int index) = 0;
    /// Empty, or -1, when there is no such language.
    virtual QString GetLanguageName(int index) const = 0;
    virtual int IndexOfLocale(int locale) const = 0;
    virtual int LocaleOfLanguage(int index) const = 0;

    int GetCurrentLocale() const { return LocaleOfLanguage(GetLanguageIndex()); }
    /// A locale that the dictionary doesn't have gives its default language.
    void SetCurrentLocale(int locale)
    {
        SetLanguageIndex(locale == NativeLanguage ? locale : IndexOfLocale(locale));
    }

    /// The language of the next start.
    virtual int GetSavedLocale() const = 0;
    virtual void SetSavedLocale(int locale) = 0;

    /// `text` itself when there is no translation. Any thread may call it.
    virtual QString Translate(const QString &text, int number) const = 0;
};

/// The dictionary of the language library: the captions as they are written ("Native") and in Spanish.
/// The saved locale is read from `LocaleFile` at creation and written there at the end.
class TEDictionary final : public IIntrnlDictionary {
public:
    TEDictionary();
    ~TEDictionary() override;

    int GetLanguageIndex() const override;
    int GetLanguageCount() const override;
    void SetLanguageIndex(int index) override;
    QString GetLanguageName(int index) const override;
    int IndexOfLocale(int locale) const override;
    int LocaleOfLanguage(int index) const override;
    int GetSavedLocale() const override { return savedLocale_; }
    void SetSavedLocale(int locale) override { savedLocale_ = locale; }
    /// A translation file can reword a numbered text with an entry whose source is the number.
    QString Translate(const QString &text, int number) const override;

    // The rest of the interface, which nothing in the program calls.

    const QString &LocaleFile() const { return localeFile_; }

private:
    void LoadLocale();
    void SaveLocale() const;

    QString localeFile_;
    int savedLocale_ = DefaultLanguage;
};

/// The start-up calls it before it builds a screen, which puts the saved language in force.
IIntrnlDictionary &GetTranslationDictionary();

// The rest of the interface, which nothing in the program calls.

std::unique_ptr<IIntrnlDictionary> CreateTranslationDictionary();
template <class T>
void SetDictionaryClass()
{
    ProcessWide<IIntrnlDictionary>::setClass<T>();
}
