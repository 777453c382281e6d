/** Reads how scripts describe the functions that they add to formulas. */
import { isRecord } from '../../common/scripting/script-values'

export interface FunctionDescription {
  readonly name: string
  /** Types of the parameters as they are written, such as "number[]". */
  readonly params: readonly string[]
  /** Type of the result, or undefined if it is not described. */
  readonly result: string | undefined
}

const functionBehind = /\s*(?:async\s+)?function\s*(?:\*\s*)?([\w$]+)/y

/** Returns the descriptions from all comments with the tag `@function`, in the order of the script. */
export function readDescriptions(code: string): FunctionDescription[] {
  const descriptions: FunctionDescription[] = []
  for (let start = code.indexOf('/**'); start >= 0; start = code.indexOf('/**', start)) {
    const end = code.indexOf('*/', start + 3)
    if (end < 0) break
    functionBehind.lastIndex = end + 2
    const description = readComment(code.slice(start, end), functionBehind.exec(code)?.[1])
    if (description) descriptions.push(description)
    start = end + 2
  }
  return descriptions
}

/**
 * Reads one comment. `functionName` is the name of the function that follows it, which is used if the tag has no name.
 */
function readComment(comment: string, functionName = ''): FunctionDescription | undefined {
  const tag = /@function\b[^\S\n]*([\w$.]*)/.exec(comment)
  if (!tag) return undefined
  return {
    name: tag[1] || functionName,
    params: Array.from(comment.matchAll(/@param\b[^\S\n]*(?:\{([^{}\n]*)\})?/g), ([, type = '']) => type),
    result: /@returns?\b[^\S\n]*\{([^{}\n]*)\}/.exec(comment)?.[1],
  }
}

const typeIn = (value: unknown): string => {
  const { type } = isRecord(value) ? value : {}
  return typeof type === 'string' ? type : ''
}

/** Returns the description in an object {name, params: [{type}], result: {type}}. */
export function descriptionOf(options: Readonly<Record<string, unknown>>): FunctionDescription {
  const { name, params, result } = options
  return {
    name: typeof name === 'string' ? name : '',
    params: Array.isArray(params) ? params.map(typeIn) : [],
    result: result === undefined || result === null ? undefined : typeIn(result),
  }
}
