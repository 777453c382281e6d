import { ScriptFunction } from '../../common/scripting/script-context'
import { ScriptObject } from '../../common/scripting/script-object'
import { isRecord } from '../../common/scripting/script-values'
import { choiceOf } from '../../word/api/api-object'
import { ErrorValue, errorValue } from '../formula/error-value'
import type { FunctionDeclaration } from '../formula/formula-function'
import { toArray } from '../formula/function-arguments'
import { FunctionGroups, FunctionRegistry } from '../formula/function-registry'
import {
  bool,
  matrix,
  number,
  optional,
  scalarFunction,
  type ArgumentReader,
  text,
  value,
} from '../formula/functions/scalar-function'
import type { Operand } from '../formula/operand-types'
import { ReferenceParser } from '../formula/text/reference-parser'
import type { ValueOperand } from '../formula/value-operands'
import type { Workbook } from '../model/workbook'
import { descriptionOf, type FunctionDescription } from './function-descriptions'
import { currentSheetScript, reportApiError, withSheetScript } from './script-change'

/** Longest duration of one call, in milliseconds. Then the call is interrupted. */
const longestCall = 50
/** Number of interrupted calls after which a function is not called again. */
const mostInterruptions = 10

interface ValueType {
  readonly reader: ArgumentReader<unknown>
  convert(value: ValueOperand): ValueOperand
  /** Type of results, or undefined if any type is possible. */
  readonly result?: 'number' | 'string' | 'boolean'
}

const types: Readonly<Record<string, ValueType>> = {
  number: { reader: number, convert: each => each.toNumber(), result: 'number' },
  string: { reader: text, convert: each => each.toText(), result: 'string' },
  boolean: { reader: bool, convert: each => each.toBool(), result: 'boolean' },
  any: {
    reader: { ...value, read: (operand, place) => plain(value.read(operand, place)) },
    convert: each => each,
  },
}

const plain = (operand: ValueOperand): unknown => (operand instanceof ErrorValue ? operand : (operand.value ?? ''))

/**
 * Reads a type such as "number", "number[]" or "number[][]". For "number[][]" a function gets rows of numbers, and for
 * "number[]" all numbers in one list. Returns undefined for unknown types.
 */
function readType(typeName: string): (ValueType & { readonly depth: number }) | undefined {
  const [, name = '', brackets = ''] = /^([a-z]+)((?:\[\]){0,2})$/.exec(typeName) ?? []
  const type = choiceOf(types, name)
  return type && { ...type, depth: brackets.length / 2 }
}

function readerOf({ reader, convert, depth }: ValueType & { readonly depth: number }): ArgumentReader<unknown> {
  if (depth === 0) return optional(reader, null)
  const read = (operand: Operand): unknown => {
    const rows = toArray(operand, { convert, stopsAtError: true })
    if (rows instanceof ErrorValue) return rows
    const values = rows.map(row => row.map(plain))
    return depth === 1 ? values.flat() : values
  }
  return optional({ kind: matrix.kind, read }, null)
}

/** Script functions by their declarations. */
const scripts = new WeakMap<FunctionDeclaration, ScriptFunction>()

const customFunctions = (): readonly FunctionDeclaration[] => FunctionGroups.get('Custom') ?? []

/** Releases a function, and the script run that it belongs to, unless formulas can still call it. */
function releaseUnused(script: ScriptFunction | undefined): void {
  if (!customFunctions().some(declaration => scripts.get(declaration) === script)) script?.release()
}

/** Functions of scripts that formulas can call. */
export class ApiCustomFunctions extends ScriptObject {
  private readonly workbook: Workbook
  private readonly descriptions: FunctionDescription[]

  /**
   * `descriptions` are read from the script's comments, in the order in which the functions are added. `Add` removes
   * them from this list.
   */
  constructor(workbook: Workbook, descriptions: FunctionDescription[]) {
    super()
    this.workbook = workbook
    this.descriptions = descriptions
  }

  /**
   * Adds a function that formulas can call. If `options` describe the function, the next description from the script's
   * comments is skipped.
   */
  Add(script?: unknown, options?: unknown): null | undefined {
    // Functions can't be added while formulas are calculated.
    if (!currentSheetScript()) return null
    const next = this.descriptions.shift()
    const description = isRecord(options) ? descriptionOf(options) : next
    const declaration =
      description && script instanceof ScriptFunction ? declarationOf(this.workbook, description, script) : undefined
    if (declaration && script instanceof ScriptFunction) {
      script.keep()
      scripts.set(declaration, script)
      replaceFunction(this.workbook, declaration)
      return undefined
    }
    if (script instanceof ScriptFunction) releaseUnused(script)
    reportApiError('Invalid parameters type in JSDOC or options.')
    return null
  }
}

function replaceFunction({ customFunctions: registry }: Workbook, declaration: FunctionDeclaration): void {
  const before = findCustom(declaration.name)
  registry.add(declaration)
  currentSheetScript()?.onEnd.push(isKept => {
    if (!isKept && before) registry.add(before)
    else if (!isKept) registry.remove(declaration.name)
    for (const each of [before, declaration]) if (each) releaseUnused(scripts.get(each))
  })
}

function findCustom(name: string): FunctionDeclaration | undefined {
  return customFunctions().find(each => each.name === name)
}

/** Whether a new function can have this name. Formulas must not read it as something else. */
function isFree(workbook: Workbook, name: string): boolean {
  const { names } = workbook.dependencyGraph
  const known = FunctionRegistry.findLocal(name)
  const isNamed = names.all().some(each => each.name.toUpperCase() === name)
  return ReferenceParser.isNameText(name) && !isNamed && (!known || known === findCustom(name))
}

/**
 * Returns the declaration of a script function, or undefined if it has an unknown type or if its name can't be used.
 */
function declarationOf(
  workbook: Workbook,
  { name: writtenName, params, result }: FunctionDescription,
  script: ScriptFunction,
): FunctionDeclaration | undefined {
  const name = writtenName.toUpperCase()
  const resultType = readType(result ?? 'any')
  const readers = params.flatMap(param => readType(param) ?? []).map(readerOf)
  if (!resultType || readers.length < params.length || !isFree(workbook, name)) return undefined
  const givesSeveral = resultType.depth > 0 || resultType.result === undefined
  let interruptions = 0
  const call = (...values: readonly unknown[]): Operand => {
    if (interruptions === mostInterruptions) return errorValue('na')
    // The function runs while formulas are calculated, so it must not change anything.
    const answer = withSheetScript(undefined, () => script.call(values, longestCall))
    if (answer.error?.wasInterrupted) interruptions++
    if (answer.error) return errorValue(answer.error.wasInterrupted ? 'na' : 'value')
    const list: readonly unknown[] = Array.isArray(answer.value) ? answer.value : [answer.value]
    const array = workbook.customFunctions.arrayResult(list, resultType.result)
    return givesSeveral || array instanceof ErrorValue ? array : (array.getElement(0, 0) ?? errorValue('value'))
  }
  return scalarFunction(name, readers, call, givesSeveral ? { givesSeveral: 'always' } : {})
}
