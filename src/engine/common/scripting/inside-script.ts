/** Largest length of a list for which list methods can be called. Their loops can't be interrupted. */
const longestList = 16_000_000
/** Largest product of the length of a text or list and that of the text looked for in it, for the same reason. */
const longestSearch = 1e9
/** Largest depth of nested arguments. Deeper ones become undefined. */
export const deepestNesting = 100

/**
 * Code that runs in the interpreter before any script, and returns the functions that the engine calls. Its parameter
 * `lead` is the only function through which scripts reach the engine. Arguments and results of `lead` are JSON in the
 * format of `script-values`.
 */
export const insideScript = /* js */ `(lead => {
  'use strict'
  const { parse, stringify } = JSON
  const { isArray, prototype: list } = Array
  const { apply } = Reflect
  const { keys, create, defineProperty, getOwnPropertyDescriptor, getOwnPropertyNames, getPrototypeOf } = Object
  const timeOf = Date.prototype.getTime
  const { isView } = ArrayBuffer
  const textOf = String
  const { prototype: texts } = String
  const { match: isPattern } = Symbol
  const objects = [], classes = [], functions = []
  const objectIds = new WeakMap(), functionIds = new WeakMap()
  const { get: getId, set: setId } = WeakMap.prototype

  const functionId = value => {
    let id = apply(getId, functionIds, [value])
    if (id === undefined) apply(setId, functionIds, [value, (id = functions.length)]), (functions[id] = value)
    return id
  }
  const encode = (value, depth) => {
    if (value === null || typeof value === 'string' || typeof value === 'boolean') return value
    if (typeof value === 'number') return value - value === 0 ? value : ['n', '' + value]
    if (typeof value === 'function') return ['f', functionId(value)]
    if (typeof value !== 'object') return ['u']
    const id = apply(getId, objectIds, [value])
    if (id !== undefined) return ['o', id]
    if (depth === ${deepestNesting}) throw tooDeep
    if (value instanceof Date) return ['d', apply(timeOf, value, [])]
    const items = []
    if (isArray(value)) {
      for (let i = 0; i < value.length; i++) items[i] = encode(value[i], depth + 1)
      return ['l', items]
    }
    for (const key of keys(value)) items[items.length] = [key, encode(value[key], depth + 1)]
    return ['r', items]
  }
  const tooDeep = {}
  const encodeWhole = value => {
    try {
      return encode(value, 0)
    } catch (error) {
      if (error === tooDeep) return ['u']
      throw error
    }
  }
  const decode = value => {
    if (value === null || typeof value !== 'object') return value
    const [kind, content] = value
    if (kind === 'n') return +content
    if (kind === 'd') return new Date(content === null ? NaN : content)
    if (kind === 'f') return functions[content]
    if (kind === 'o') return (objects[content] ??= createObject(content, value[2]))
    if (kind === 'c') return (...values) => call(content, 'call', values)
    if (kind === 'l') for (let i = 0; i < content.length; i++) content[i] = decode(content[i])
    if (kind === 'l') return content
    if (kind !== 'r') return undefined
    const record = {}
    for (const [key, item] of content)
      defineProperty(record, key, { value: decode(item), writable: true, enumerable: true, configurable: true })
    return record
  }
  const ask = question => {
    const answer = parse(lead(stringify(question)))
    if (answer === false) throw new Error('The call has failed')
    if (typeof answer === 'string') throw new Error(answer)
    return decode(answer[0])
  }
  const call = (id, name, values) => {
    const encoded = []
    for (let i = 0; i < values.length; i++) encoded[i] = encodeWhole(values[i])
    return ask([id, name, encoded])
  }
  const idOf = value => apply(getId, objectIds, [value])
  const createObject = (id, kind) => {
    const object = create((classes[kind] ??= createClass(id)))
    apply(setId, objectIds, [object, id])
    return object
  }
  const createClass = id => {
    const prototype = {}
    const { methods, accessors } = ask([id])
    for (const name of methods)
      defineProperty(prototype, name, {
        value: { [name](...values) { return call(idOf(this), name, values) } }[name],
        writable: true,
        configurable: true,
      })
    for (const name of accessors)
      defineProperty(prototype, name, {
        get() { return ask([idOf(this), name]) },
        set(value) { call(idOf(this), name + '=', [value]) },
        enumerable: true,
        configurable: true,
      })
    return prototype
  }

  const guard = (target, name, original) => {
    const guarded = {
      [name](...values) {
        if (typeof this !== 'string') checkLength(this)
        if (isSearch(name) && typeof values[0] === 'string') checkSearch(this.length, values[0].length)
        if (isSort(name) && values[0] === undefined) values[0] = compareTexts
        if (name === 'concat') for (let i = 0; i < values.length; i++) if (isArray(values[i])) checkLength(values[i])
        return apply(original, this, values)
      },
    }[name]
    defineProperty(target, name, { value: guarded, writable: true, configurable: true })
  }
  const isSearch = name => name === 'indexOf' || name === 'lastIndexOf' || name === 'includes'
  const isSort = name => name === 'sort' || name === 'toSorted'
  const checkSearch = (length, wanted) => {
    if ((length - wanted) * wanted > ${longestSearch}) throw new RangeError('The text is too long')
  }
  // Sorting can only be interrupted while it calls a function.
  const compareTexts = (a, b) => {
    const [one, other] = [textOf(a), textOf(b)]
    return one < other ? -1 : one > other ? 1 : 0
  }
  const checkLength = value => {
    if (isView(value)) return
    let holder = value
    while (holder !== null && (typeof holder === 'object' || typeof holder === 'function')) {
      const length = getOwnPropertyDescriptor(holder, 'length')
      if (length) {
        if (typeof length.value === 'number' && length.value <= ${longestList}) return
        throw new RangeError('The list is too long')
      }
      holder = getPrototypeOf(holder)
    }
  }
  for (const name of getOwnPropertyNames(list))
    if (typeof list[name] === 'function' && name !== 'constructor') guard(list, name, list[name])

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
        checkSearch(text.length, found.length)
        return apply(original, text, [found, ...others])
      },
    }[name]
    defineProperty(texts, name, { value: guarded, writable: true, configurable: true })
  }
  guardSearch('indexOf')
  guardSearch('lastIndexOf')
  guardSearch('includes', isPattern)
  guardSearch('split', Symbol.split)
  guardSearch('replace', Symbol.replace)
  guardSearch('replaceAll', Symbol.replace)

  const iterators = getPrototypeOf([][Symbol.iterator]())
  const { next } = iterators
  defineProperty(iterators, 'next', { value() { return apply(next, this, []) }, writable: true, configurable: true })

  return {
    define(text) {
      for (const [name, value] of parse(text))
        defineProperty(globalThis, name, { value: decode(value), writable: true, configurable: true })
    },
    callFunction(text) {
      const [id, values] = parse(text)
      return stringify(encodeWhole(functions[id](...decode(values))))
    },
    forget(id) { delete functions[id] },
    show: value => stringify(encodeWhole(value)),
    describe(error) {
      const isError = error !== null && typeof error === 'object'
      return stringify([isError ? '' + error.name : '', '' + (isError ? error.message : error), isError ? '' + error.stack : ''])
    },
  }
})`
