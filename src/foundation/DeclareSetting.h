#pragma once

// One line declares a setting of a `QObject` that is stored as object text: the property `Name`, its
// accessors `Name()` and `SetName()`, its initial value, and the value that is left out of the file.
// A setter that gets a new value calls the class's `changed()`.

#include <QObject>

/// Only an empty text or list is left out; a number or a flag is always written.
#define SETTING(Type, Name, Initial)                                                                         \
    Q_PROPERTY(Type Name READ Name WRITE Set##Name)                                                          \
private:                                                                                                     \
    Type Name##_ = Initial;                                                                                  \
                                                                                                             \
public:                                                                                                      \
    Type Name() const                                                                                        \
    {                                                                                                        \
        return Name##_;                                                                                      \
    }                                                                                                        \
    void Set##Name(const Type &value)                                                                        \
    {                                                                                                        \
        if (std::exchange(Name##_, value) != value)                                                          \
            changed();                                                                                       \
    }

/// Left out while it has its initial value, which the file would show as `Written`.
#define DEFAULT_SETTING(Type, Name, Initial, Written)                                                        \
    Q_CLASSINFO("default:" #Name, Written)                                                                   \
    SETTING(Type, Name, Initial)

#define SETTING_ON(Name) DEFAULT_SETTING(bool, Name, true, "True")
#define SETTING_OFF(Name) DEFAULT_SETTING(bool, Name, false, "False")
#define NUMBER_SETTING(Name, Initial) DEFAULT_SETTING(int, Name, Initial, #Initial)
#define TEXT_SETTING(Name) SETTING(QString, Name, QString())
