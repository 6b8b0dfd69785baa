#include "reports/script/ScriptHost.h"

#include "platform/Translation.h"
#include "platform/values/Format.h"
#include "reports/Report.h"
#include "reports/model/ReportComponent.h"
#include "reports/script/BuiltIns.h"
#include "reports/script/Watchdog.h"

#include <QJSEngine>
#include <QMetaProperty>
#include <QRegularExpression>

namespace {

constexpr auto HandlerFile = "handler";
constexpr qint64 RoomForHandler = 200'000'000;

/// Makes the stand-ins that scripts see. The bridge stays inside this closure. An object becomes a text
/// before it crosses, so that a failure in that is the script's.
constexpr auto Prelude = R"((function (bridge, Proxy, String, Date) {
    'use strict';
    const plain = value =>
        typeof value !== 'object' || value === null || value instanceof Date || value['#'] >= 0 ? value : String(value);
    const object = (id, path) => new Proxy({}, {
        get: (_, name) => typeof name !== 'string' ? undefined
                        : name === '#' ? id
                        : bridge.isCompound(id, name) && path === '' ? object(id, name)
                        : bridge.read(id, path, name),
        set: (_, name, value) => { bridge.write(id, path, String(name), plain(value)); return true; }
    });
    return {
        object: id => object(id, ''),
        pipeline: id => new Proxy({}, {
            get: (_, name) => typeof name === 'string' ? bridge.field(id, name) : undefined
        }),
        callable: id => (...given) => bridge.invoke(id, given.map(plain)),
        attempt: function (handler, self) {
            try {
                return [plain(handler.call(self))];
            } catch (error) {
                return [undefined, String(error), String(error && error.stack)];
            }
        }
    };
}))";

/// The scripts' only door to the program. Objects, pipelines and functions pass through it as numbers.
class ScriptBridge : public QObject {
    Q_OBJECT

public:
    ScriptBridge(QJSEngine &engine, const ScriptSurroundings &surroundings,
                 const QList<ReportPipeline *> &pipelines)
        : pipelines(pipelines), functions(reportFunctions()), engine_(engine), surroundings_(surroundings)
    {
        objects << &surroundings.report;
        for (ReportObject *object : surroundings.report.findChildren<ReportObject *>())
            if (!qobject_cast<ReportDataView *>(object))
                objects << object;
    }

    QList<ReportObject *> objects;
    const QList<ReportPipeline *> pipelines;
    const QList<TVelFunction> functions;

    Q_INVOKABLE bool isCompound(int id, const QString &name) const
    {
        return propertyOf(*objects[id]->metaObject(), name).metaType().flags().testFlag(QMetaType::IsGadget);
    }

    Q_INVOKABLE QJSValue read(int id, const QString &compound, const QString &name)
    {
        return answer([&] {
            const QMetaProperty outer =
                knownProperty(*objects[id]->metaObject(), compound.isEmpty() ? name : compound);
            const QVariant value = outer.read(objects[id]);
            if (compound.isEmpty())
                return plainValue(outer, value);
            const QMetaProperty inner = knownProperty(*value.metaType().metaObject(), name);
            return plainValue(inner, inner.readOnGadget(value.constData()));
        });
    }

    Q_INVOKABLE void write(int id, const QString &compound, const QString &name, const QJSValue &given)
    {
        answer([&] {
            const QMetaProperty outer =
                knownProperty(*objects[id]->metaObject(), compound.isEmpty() ? name : compound);
            QVariant value = outer.read(objects[id]);
            if (compound.isEmpty()) {
                value = propertyValue(outer, fromScript(given));
            } else {
                const QMetaProperty inner = knownProperty(*value.metaType().metaObject(), name);
                inner.writeOnGadget(value.data(), propertyValue(inner, fromScript(given)));
            }
            outer.write(objects[id], value);
            return QVariant();
        });
    }

    Q_INVOKABLE QJSValue field(int id, const QString &name)
    {
        return answer([&] {
            const BoundField field = pipelines[id]->field(name);
            const QVariant value = field.value();
            return isNothing(value) && field.info().Type == varString ? QString() : value;
        });
    }

    Q_INVOKABLE QJSValue invoke(int id, const QJSValue &arguments)
    {
        constexpr int MostArguments = 8;
        return answer([&] {
            FunctionCall call{surroundings_, {}};
            for (int i = 0; i < std::min(arguments.property("length").toInt(), MostArguments); ++i)
                call.arguments << fromScript(arguments.property(quint32(i)));
            return functions[id].Execute(call);
        });
    }

    /// A script's date is on the local clock, the program's on the wall.
    QVariant fromScript(const QJSValue &value) const
    {
        if (value.isDate()) {
            const QDateTime local = value.toDateTime().toLocalTime();
            return toValue(wallTime(local.date(), local.time()));
        }
        if (value.isObject()) {
            const QJSValue id = value.property("#");
            return id.isNumber() ? QVariant::fromValue<QObject *>(objects.value(id.toInt()))
                                 : value.toString();
        }
        if (value.isNumber() && !std::isfinite(value.toNumber()))
            throw Error(tr("le résultat d'un calcul n'est pas un nombre."));
        if (value.isNumber())
            return value.toNumber();
        return value.isNull() ? nullValue() : value.toVariant();
    }

private:
    static QMetaProperty propertyOf(const QMetaObject &meta, const QString &name)
    {
        return meta.property(meta.indexOfProperty(name.toUtf8()));
    }

    /// The settings that decide the course of a run are not the scripts' to touch.
    static QMetaProperty knownProperty(const QMetaObject &meta, const QString &name)
    {
        const QMetaProperty property = propertyOf(meta, name);
        const bool steersTheRun = name.startsWith("On") || name == "objectName" || name == "Kind";
        if (!property.isValid() || steersTheRun)
            throw Error(Format(tr("la propriété « %s » n'existe pas."), name));
        return property;
    }

    static QVariant plainValue(const QMetaProperty &property, const QVariant &value)
    {
        if (property.isEnumType())
            return property.enumerator().valueToKey(value.toInt());
        return property.typeId() == QMetaType::QColor ? value.value<QColor>().name() : value;
    }

    static QVariant propertyValue(const QMetaProperty &property, const QVariant &value)
    {
        bool suits = varType(value) != varUnknown;
        QVariant result = value;
        if (property.isEnumType()) {
            result = property.enumerator().keyToValue(valueAs<QString>(value).toUtf8(), &suits);
        } else {
            switch (property.typeId()) {
            case QMetaType::Bool: return valueAs<bool>(value);
            case QMetaType::Int: return valueAs<int>(value);
            case QMetaType::Double: return valueAs<double>(value);
            case QMetaType::QString: return valueText(value, spanishRegional());
            case QMetaType::QColor:
                result = QColor(valueAs<QString>(value));
                suits = result.value<QColor>().isValid();
                break;
            case QMetaType::QVariant: break;
            default: suits = false;
            }
        }
        if (!suits)
            throw Error(Format(tr("la valeur de la propriété « %s » n'est pas valide."), property.name()));
        return result;
    }

    QJSValue toScript(const QVariant &value) const
    {
        switch (varType(value)) {
        case varNull: return QJSValue::NullValue;
        case varBoolean: return valueAs<bool>(value);
        case varString: return valueAs<QString>(value);
        case varDate: {
            const auto wall = valueAs<QDateTime>(value);
            return engine_.toScriptValue(QDateTime(wall.date(), wall.time()));
        }
        default: return isNumber(value) ? QJSValue(valueAs<double>(value)) : QJSValue();
        }
    }

    /// No C++ exception may pass through the script engine.
    QJSValue answer(const std::function<QVariant()> &work)
    {
        try {
            return toScript(work());
        } catch (...) {
            engine_.throwError(currentErrorText());
            return {};
        }
    }

    QJSEngine &engine_;
    ScriptSurroundings surroundings_;
};

} // namespace

class ScriptHost::Engine {
public:
    Engine(const ScriptSurroundings &surroundings, const QList<ReportPipeline *> &pipelines)
        : bridge_(js_, surroundings, pipelines),
          watchdog_(surroundings.environment.scriptTimeLimit, RoomForHandler,
                    [this] { js_.setInterrupted(true); })
    {
        QJSEngine::setObjectOwnership(&bridge_, QJSEngine::CppOwnership);
        QJSValue global = js_.globalObject();
        const QJSValue makers = js_.evaluate(Prelude, "prelude")
                                    .call({js_.newQObject(&bridge_), global.property("Proxy"),
                                           global.property("String"), global.property("Date")});
        attempt_ = makers.property("attempt");
        CHECK_INVARIANT(attempt_.isCallable());
        restrictBuiltIns(js_);

        for (int id = 0; id < bridge_.objects.size(); ++id) {
            const QJSValue standIn = standIns_[bridge_.objects[id]] = makers.property("object").call({id});
            if (const QString name = id == 0 ? "Report" : bridge_.objects[id]->objectName(); !name.isEmpty())
                global.setProperty(name, standIn);
        }
        for (int id = 0; id < pipelines.size(); ++id)
            global.setProperty(pipelines[id]->UserName, makers.property("pipeline").call({id}));
        for (int id = 0; id < bridge_.functions.size(); ++id)
            global.setProperty(bridge_.functions[id].Name, makers.property("callable").call({id}));
    }

    QVariant run(ReportObject &object, const char *event, const QString &source)
    {
        // Compiling a handler and reading its result can run script code too.
        watchdog_.start();
        QVariant result;
        std::optional<QString> failure;
        try {
            result = call(object, source);
        } catch (const Error &error) {
            failure = error.message();
        }
        switch (watchdog_.end()) {
        case Watchdog::TooLong: failure = tr("le script ne se termine pas et a été interrompu."); break;
        case Watchdog::TooLarge: failure = tr("le script prend trop de mémoire et a été interrompu."); break;
        case Watchdog::Sound: break;
        }
        if (failure)
            throw ModelError(object, QString(event) + ": " + *failure);
        return result;
    }

private:
    QVariant call(const ReportObject &object, const QString &source)
    {
        QJSValue &handler = handlers_[source];
        if (handler.isUndefined()) {
            if (const std::optional<RefusedCode> refused = findStrictCode(source))
                throwAtLine(refused->line, refused->reason);
            handler = js_.evaluate("(function () {" + source + "\n})", HandlerFile);
        }
        if (!handler.isCallable())
            throwAtLine(handler.property("lineNumber").toInt(), handler.toString());

        const QJSValue outcome = attempt_.call({handler, standIns_.value(&object)});
        if (!outcome.isArray())
            throw Error(outcome.toString());
        if (const QJSValue error = outcome.property(1); !error.isUndefined()) {
            static const QRegularExpression frame(HandlerFile + QString(":(\\d+)"));
            throwAtLine(frame.match(outcome.property(2).toString()).captured(1).toInt(), error.toString());
        }
        return bridge_.fromScript(outcome.property(0));
    }

    [[noreturn]] static void throwAtLine(int line, QString message)
    {
        if (message.startsWith("Error: "))
            message = message.section(' ', 1);
        throw Error(line > 0 ? Format(tr("ligne %d : %s"), line, message) : message);
    }

    QJSEngine js_;
    ScriptBridge bridge_;
    QJSValue attempt_;
    QHash<const ReportObject *, QJSValue> standIns_;
    QHash<QString, QJSValue> handlers_;
    Watchdog watchdog_;
};

ScriptHost::ScriptHost(const ScriptSurroundings &surroundings, const QList<ReportPipeline *> &pipelines)
    : surroundings_(surroundings), pipelines_(pipelines)
{
}

ScriptHost::~ScriptHost() = default;

QVariant ScriptHost::run(ReportObject &object, const char *event, const QString &source)
{
    if (!engine_)
        engine_ = std::make_unique<Engine>(surroundings_, pipelines_);
    return engine_->run(object, event, source);
}

#include "ScriptHost.moc"
