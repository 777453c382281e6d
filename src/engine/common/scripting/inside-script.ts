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
  const { isArray } = Array
  const { apply } = Reflect
  const { keys, create, defineProperty } = Object
  const timeOf = Date.prototype.getTime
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
