/** Number of steps after which the interpreter checks the time. */
export const stepsAtOnce = 100
/** Largest length of a list for which list methods can be called. */
const longestList = 16_000_000
/** Largest product of the length of a text or list and that of the text looked for in it. */
const longestSearch = 1e9
/** Smallest length for which the time is checked before each call. */
const longLength = 10_000
/** Number of marks such as accents that a letter can have in `normalize`, which sorts them slowly. */
const mostMarks = 250

/**
 * Code that runs in the interpreter before any script. It replaces built-in functions whose loops can't be interrupted:
 * the new ones refuse what would take too long.
 */
export const insideLimits = /* js */ `(() => {
  'use strict'
  const { parse, stringify } = JSON
  const { isArray, prototype: lists } = Array
  const { apply } = Reflect
  const { defineProperty, getOwnPropertyDescriptor, getOwnPropertyNames, getPrototypeOf } = Object
  const textOf = String
  const { prototype: texts } = String
  const { match: isPattern, isConcatSpreadable: isSpread } = Symbol
  const { exec } = RegExp.prototype
  const { get: viewLength } = getOwnPropertyDescriptor(getPrototypeOf(Uint8Array.prototype), 'length')
  const define = (target, name, value) => defineProperty(target, name, { value, writable: true, configurable: true })

  // The interpreter checks the time during this loop. By itself, it would do so only every hundred long calls.
  const checkTime = length => {
    if (length > ${longLength}) for (let i = 0; i < ${stepsAtOnce}; i++);
  }
  const checkSearch = (length, wanted) => {
    if (length * wanted > ${longestSearch}) throw new RangeError('The text is too long')
  }
  // Returns the length of a list. It must be a plain number, because anything else could change when it is read again.
  const checkLength = value => {
    let holder = value
    while (holder !== null && (typeof holder === 'object' || typeof holder === 'function')) {
      const found = getOwnPropertyDescriptor(holder, 'length')
      if (found) {
        const length = found.get === viewLength ? 0 : found.value
        if (typeof length === 'number' && length <= ${longestList}) return length
        throw new RangeError('The list is too long')
      }
      holder = getPrototypeOf(holder)
    }
    return 0
  }

  const isSearch = name => name === 'indexOf' || name === 'lastIndexOf' || name === 'includes'
  const isSort = name => name === 'sort' || name === 'toSorted'
  // Sorting can only be interrupted while it calls a function.
  const compareTexts = (a, b) => {
    const [one, other] = [textOf(a), textOf(b)]
    return one < other ? -1 : one > other ? 1 : 0
  }
  const guardList = (name, original) => {
    const guarded = {
      [name](...values) {
        let length = typeof this === 'string' ? this.length : checkLength(this)
        if (isSearch(name) && typeof values[0] === 'string') checkSearch(length, values[0].length)
        if (isSort(name) && values[0] === undefined) values[0] = compareTexts
        if (name === 'concat')
          for (let i = 0; i < values.length; i++) {
            const value = values[i]
            if (isArray(value) || (typeof value === 'object' && value !== null && isSpread in value))
              length += checkLength(value)
            if (length > ${longestList}) throw new RangeError('The list is too long')
          }
        checkTime(length)
        return apply(original, this, values)
      },
    }[name]
    define(lists, name, guarded)
  }
  const { flat } = lists
  const hasList = items => {
    for (let i = 0; i < items.length; i++) if (isArray(items[i])) return true
    return false
  }
  // Works level by level, because lists that share their items can contain endlessly many of them.
  const flatten = {
    flat(depth = 1) {
      let levels = +depth
      let items = apply(flat, this, [levels >= 1 ? 1 : 0])
      while (--levels >= 1 && hasList(items)) items = apply(flat, items, [1])
      return items
    },
  }.flat
  for (const name of getOwnPropertyNames(lists))
    if (typeof lists[name] === 'function' && name !== 'constructor')
      guardList(name, name === 'flat' ? flatten : lists[name])

  // Whatever is looked for becomes a text only once, because each time it could be another one. Patterns are passed on,
  // with the method that was found.
  const guardSearch = (name, method) => {
    const original = texts[name]
    const guarded = {
      [name](wanted, ...others) {
        if (this === undefined || this === null) return apply(original, this, [])
        const own = wanted !== null && typeof wanted === 'object' && method ? wanted[method] : undefined
        if (own !== undefined && own !== null) {
          const pattern = { [isPattern]: wanted[isPattern], flags: wanted.flags }
          pattern[method] = method === isPattern ? own : (...values) => apply(own, wanted, values)
          return apply(original, this, [pattern, ...others])
        }
        if (name === 'split' && wanted === undefined) return apply(original, this, [wanted, ...others])
        const [text, found] = [textOf(this), textOf(wanted)]
        checkSearch(text.length - found.length, found.length)
        checkTime(text.length)
        return apply(original, text, [found, ...others])
      },
    }[name]
    define(texts, name, guarded)
  }
  guardSearch('indexOf')
  guardSearch('lastIndexOf')
  guardSearch('includes', isPattern)
  guardSearch('split', Symbol.split)
  guardSearch('replace', Symbol.replace)
  guardSearch('replaceAll', Symbol.replace)

  const tooManyMarks = /[\\p{M}\\uff9e\\uff9f]{${mostMarks}}/u
  for (const name of ['normalize', 'toUpperCase', 'toLowerCase', 'toLocaleUpperCase', 'toLocaleLowerCase']) {
    const original = texts[name]
    const guarded = {
      [name](...values) {
        if (this === undefined || this === null) return apply(original, this, [])
        const text = textOf(this)
        checkTime(text.length)
        if (name === 'normalize' && text.length >= ${mostMarks} && apply(exec, tooManyMarks, [text]) !== null)
          throw new RangeError('A letter has too many marks')
        return apply(original, text, values)
      },
    }[name]
    define(texts, name, guarded)
  }

  const { parse: parseText, stringify: textFor } = {
    parse(source, revive) {
      const text = textOf(source)
      checkTime(text.length)
      return parse(text, revive)
    },
    // Writing values can only be interrupted while it calls a function.
    stringify(value, replace, space) {
      if (typeof replace === 'function') return stringify(value, replace, space)
      if (!isArray(replace)) return stringify(value, (key, item) => item, space)
      checkLength(replace)
      const text = stringify(value, (key, item) => item)
      return text === undefined ? undefined : stringify(parse(text), replace, space)
    },
  }
  define(JSON, 'parse', parseText)
  define(JSON, 'stringify', textFor)

  const iterators = getPrototypeOf([][Symbol.iterator]())
  const { next } = iterators
  define(iterators, 'next', { next() { return apply(next, this, []) } }.next)
})()`
