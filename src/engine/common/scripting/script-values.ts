import { deepestNesting } from './inside-script'
import { ScriptObject } from './script-object'

/**
 * Ids of the objects and functions that are exchanged with a script. Values are passed as JSON: texts, booleans, null
 * and finite numbers as they are, and everything else as a list that begins with a kind.
 * - `n`: another number
 * - `d`: a date
 * - `l`: a list
 * - `r`: a record
 * - `o`: an object of the engine
 * - `c`: a function of the engine
 * - `f`: a function of the script
 * - `u`: undefined
 */
export interface ValueExchange {
  /** Returns the numbers by which the script knows an object and its class. */
  idOf(object: object): readonly [id: number, classId: number]
  objectOf(id: number): unknown
  functionOf(id: number): unknown
  /** Returns the id of a function of the script, or undefined for anything else. */
  functionIdOf(value: unknown): number | undefined
}

export function encodeValue(exchange: ValueExchange, value: unknown, depth = 0): unknown {
  if (value === null || typeof value === 'string' || typeof value === 'boolean') return value
  if (typeof value === 'number') return Number.isFinite(value) ? value : ['n', String(value)]
  if (value instanceof ScriptObject) return ['o', ...exchange.idOf(value)]
  const functionId = exchange.functionIdOf(value)
  if (functionId !== undefined) return ['f', functionId]
  if (typeof value !== 'object' || depth > deepestNesting) return ['u']
  if (value instanceof Date) return ['d', value.getTime()]
  if (Array.isArray(value)) return ['l', value.map(item => encodeValue(exchange, item, depth + 1))]
  if (!isRecord(value)) return ['u']
  return ['r', Object.entries(value).map(([key, item]) => [key, encodeValue(exchange, item, depth + 1)])]
}

/** Converts a value that was received from a script. Its form is validated, because scripts can send anything. */
export function decodeValue(exchange: ValueExchange, value: unknown, depth = 0): unknown {
  if (!Array.isArray(value)) return typeof value === 'object' && value !== null ? undefined : value
  const [kind, content]: unknown[] = value
  if (kind === 'n') return Number(content)
  if (kind === 'd') return new Date(typeof content === 'number' ? content : NaN)
  if (kind === 'o') return exchange.objectOf(Number(content))
  if (kind === 'f') return exchange.functionOf(Number(content))
  if (!Array.isArray(content) || depth > deepestNesting) return undefined
  const items: unknown[] = content
  if (kind === 'l') return items.map(item => decodeValue(exchange, item, depth + 1))
  if (kind !== 'r') return undefined
  const entries = items.filter(item => Array.isArray(item))
  return Object.fromEntries(entries.map(([key, item]) => [String(key), decodeValue(exchange, item, depth + 1)]))
}

export function isRecord(value: unknown): value is Readonly<Record<string, unknown>> {
  if (typeof value !== 'object' || value === null) return false
  const prototype: unknown = Object.getPrototypeOf(value)
  return prototype === Object.prototype || prototype === null
}
