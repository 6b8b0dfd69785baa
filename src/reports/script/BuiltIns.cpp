#include "reports/script/BuiltIns.h"

#include "platform/Error.h"
#include "platform/Translation.h"
#include "platform/values/Format.h"

#include <QJSEngine>
#include <QRegularExpression>

namespace {

/// The guards run after scripts that may have changed any prototype, so they use only what is captured here.
/// They never end in a tail call, which the engine wouldn't count as depth.
constexpr auto Restriction = R"js((function (global, tooLarge) {
    'use strict';
    const MostItems = 1e5, MostCharacters = 1e6, MostSteps = 2e9;

    const {RegExp, RangeError, String, Symbol, TypeError} = global;
    const {apply, ownKeys, getPrototypeOf, getOwnPropertyDescriptor, defineProperty, deleteProperty} = Reflect;
    const isArray = Array.isArray;
    const sourceOf = getOwnPropertyDescriptor(RegExp.prototype, 'source').get;
    const indexOf = String.prototype.indexOf;

    // What is checked before a built-in runs. Each check gives the `this` to run it on, and settles the arguments
    // that it has measured, since an object could answer otherwise the second time.

    function limit(size, most) {
        if (size > most)
            throw new RangeError(tooLarge);
    }
    function limitTogether(values) {
        let characters = 0, items = 0;
        for (let i = 0; i < values.length; ++i) {
            characters += typeof values[i] === 'string' ? values[i].length : 0;
            items += isArray(values[i]) ? values[i].length : 0;
        }
        limit(characters, MostCharacters);
        limit(items, MostItems);
    }
    function anything(self) {
        return self;
    }
    function list(self) {
        if (!isArray(self))
            throw new TypeError('not an array');
        limit(self.length, MostItems);
        return self;
    }
    function text(self) {
        const settled = String(self);
        limit(settled.length, MostCharacters);
        return settled;
    }
    /// The most that a pattern can take on a text: every repetition and every choice multiplies the ways to try.
    function stepsOf(pattern, length) {
        const source = apply(sourceOf, pattern, []);
        let steps = source.length * (length + 1), inClass = false;
        for (let i = 0; i < source.length; ++i) {
            const sign = source[i];
            const repeats = sign === '*' || sign === '+' || sign === '{';
            if (sign === '\\')
                steps *= source[++i] >= '1' && source[i] <= '9' ? length + 1 : 1;
            else if (inClass || sign === '[')
                inClass = sign !== ']';
            else if (repeats)
                steps *= source[i - 1] === ')' ? 2 ** length : length + 1;
            else if (sign === '?' || sign === '|')
                steps *= 2;
        }
        return steps;
    }
    function searching(self, args) {
        const subject = text(self);
        if (args[0] instanceof RegExp) {
            // A copy, since the engine would call an `exec` that the script has given it.
            args[0] = new RegExp(apply(sourceOf, args[0], []), args[0].flags);
            limit(stepsOf(args[0], subject.length), MostSteps);
        } else if (args[0] !== undefined) {
            args[0] = text(args[0]);
            limit(subject.length * args[0].length, MostSteps);
        }
        return subject;
    }
    function matching(self, args) {
        if (!(args[0] instanceof RegExp))
            args[0] = new RegExp(text(args[0]));
        return searching(self, args);
    }
    function matchedBy(pattern, args) {
        args[0] = text(args[0]);
        limit(stepsOf(pattern, args[0].length), MostSteps);
        return pattern;
    }
    function replacing(self, args) {
        const subject = searching(self, args);
        if (typeof args[1] !== 'function') {
            args[1] = text(args[1]);
            const quotes = apply(indexOf, args[1], ['$']) >= 0;
            const matches = typeof args[0] === 'string' ? 1 : subject.length;
            limit(matches * args[1].length * (quotes ? subject.length : 1), 100 * MostCharacters);
        }
        return subject;
    }
    function appending(self, args) {
        for (let i = 0; i < args.length; ++i)
            args[i] = text(args[i]);
        limitTogether(args);
        return text(self);
    }
    function applying(self, args) {
        list(args[1] || []);
        return self;
    }
    function enumerating(self, args) {
        limit(args[0].length, MostItems);
        return self;
    }
    function padding(self, args) {
        limit(args[0] = +args[0], MostCharacters);
        return text(self);
    }
    function repeating(self, args) {
        const subject = text(self);
        limit((args[0] = +args[0]) * (subject.length || 1), MostCharacters);
        return subject;
    }

    // These two are written anew: the engine's own can't be stopped, nor their work be foreseen.

    function join(separator) {
        const between = separator === undefined ? ',' : String(separator);
        let joined = '';
        for (let i = 0; i < this.length; ++i) {
            joined += (i > 0 ? between : '') + (this[i] === undefined || this[i] === null ? '' : String(this[i]));
            limit(joined.length, MostCharacters);
        }
        return joined;
    }
    function sort(compare) {
        const comesAfter = compare ? (a, b) => compare(a, b) > 0 : (a, b) => String(a) > String(b);
        const mergeSort = (first, end) => {
            if (end - first < 2)
                return;
            const middle = (first + end) >> 1, merged = [];
            mergeSort(first, middle);
            mergeSort(middle, end);
            for (let left = first, right = middle; left < middle || right < end;) {
                const takeRight = left === middle || (right < end && comesAfter(this[left], this[right]));
                merged[merged.length] = this[takeRight ? right++ : left++];
            }
            for (let i = first; i < end; ++i)
                this[i] = merged[i - first];
        };
        mergeSort(0, this.length);
        return this;
    }
    Object.assign(Array.prototype, {join, sort, toString() { return apply(join, this, []) + ''; }});

    // What remains. The rest goes at the very end, since it is still used here.

    const unwanted = [];
    function guard(owner, name, check) {
        const builtIn = owner[name];
        defineProperty(owner, name, {value: function (...args) {
            limitTogether(args);
            const result = apply(builtIn, check(this, args), args);
            return result;
        }});
    }
    /// Leaves `owner` the members named in `plain`, and those of `guarded` behind their checks.
    function keep(owner, plain, guarded = []) {
        const kept = new Set(plain.split(/\s+/));
        for (const [check, names] of guarded) {
            for (const name of names.split(/\s+/)) {
                guard(owner, name, check);
                kept.add(name);
            }
        }
        unwanted.push(...ownKeys(owner).filter(name => typeof name === 'string' && !kept.has(name))
                                       .map(name => [owner, name]));
    }
    const generator = getPrototypeOf(function* () {});

    keep(global, `undefined NaN Infinity isNaN isFinite parseInt parseFloat Math Number Boolean String Date Array
                  Object Error RangeError TypeError`);
    keep(Object, 'prototype', [[enumerating, 'keys values']]);
    keep(Object.prototype, 'constructor toString valueOf', [[anything, 'hasOwnProperty']]);
    keep(Function.prototype, '', [[anything, 'call'], [applying, 'apply']]);
    keep(generator, '');
    keep(generator.prototype, '');
    keep(Error.prototype, 'constructor name message', [[anything, 'toString']]);
    keep(Array, 'prototype isArray');
    keep(Array.prototype, 'constructor length', [[list, `concat every fill filter find findIndex forEach includes
        indexOf join lastIndexOf map pop push reduce reverse shift slice some sort splice toString unshift`]]);
    keep(String, 'prototype fromCharCode');
    keep(String.prototype, 'constructor length toString valueOf', [
        [text, 'charAt charCodeAt localeCompare normalize slice substr substring toLowerCase toUpperCase trim'],
        [searching, 'endsWith includes indexOf lastIndexOf split startsWith'],
        [matching, 'match search'], [replacing, 'replace'],
        [appending, 'concat'], [padding, 'padEnd padStart'], [repeating, 'repeat']]);
    keep(RegExp.prototype, 'source flags global ignoreCase multiline sticky unicode', [[matchedBy, 'exec test']]);
    unwanted.push([Date.prototype, 'toJSON']);
    // Spreading calls these in a loop of the engine's.
    guard(getPrototypeOf(''[Symbol.iterator]()), 'next', anything);
    guard(getPrototypeOf([][Symbol.iterator]()), 'next', anything);

    for (const [owner, name] of unwanted)
        deleteProperty(owner, name);
    return true;
}))js";

} // namespace

void restrictBuiltIns(QJSEngine &engine)
{
    const QJSValue done =
        engine.evaluate(Restriction, "built-ins")
            .call({engine.globalObject(),
                   tr("le texte, la liste ou la recherche est trop grand pour un script.")});
    CHECK_INVARIANT(done.isBool());
}

std::optional<RefusedCode> findStrictCode(const QString &source)
{
    static const QRegularExpression strict(R"(use strict|\bclass\b(?!\s*=))");
    const QRegularExpressionMatch match = strict.match(source);
    if (!match.hasMatch())
        return {};
    return RefusedCode{int(source.first(match.capturedStart()).count('\n')) + 1,
                       Format(tr("« %s » n'est pas permis dans un script"), match.captured())};
}
