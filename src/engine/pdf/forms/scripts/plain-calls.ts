/**
 * A function call with fixed arguments. Most scripts of forms consist only of such calls, and run without an
 * interpreter.
 */
interface PlainCall {
  readonly name: string
  readonly args: readonly unknown[]
}

const token =
  /\s*(?:\/\/[^\n\r]*|\/\*[^]*?\*\/|("(?:[^"\\\n\r]|\\.)*"|'(?:[^'\\\n\r]|\\.)*')|([+-]?(?:\d+\.?\d*|\.\d+)(?:[eE][+-]?\d+)?)|([A-Za-z_$][\w$]*)|([()[\],;]))/y

/** Largest depth of nested lists. Scripts with deeper ones are left to the interpreter. */
const deepestList = 100
/** Largest length of a script. Longer ones are left to the interpreter, too. */
const longestScript = 100_000

type Token =
  | { readonly kind: 'value'; readonly value: unknown }
  | { readonly kind: 'name' | 'sign'; readonly text: string }

const words: ReadonlyMap<string, unknown> = new Map<string, unknown>([
  ['true', true],
  ['false', false],
  ['null', null],
  ['undefined', undefined],
])

function readTokens(script: string): readonly Token[] | undefined {
  const tokens: Token[] = []
  const end = script.trimEnd().length
  token.lastIndex = 0
  while (token.lastIndex < end) {
    const found = token.exec(script)
    if (!found) return undefined
    const [, text, number, name, sign] = found
    if (text !== undefined) {
      const value = unquote(text)
      if (value === undefined) return undefined
      tokens.push({ kind: 'value', value })
    } else if (number !== undefined) tokens.push({ kind: 'value', value: Number(number) })
    else if (name !== undefined && words.has(name)) tokens.push({ kind: 'value', value: words.get(name) })
    else if (name !== undefined) tokens.push({ kind: 'name', text: name })
    else if (sign !== undefined) tokens.push({ kind: 'sign', text: sign })
  }
  return tokens
}

const escapes: Readonly<Record<string, string>> = { n: '\n', r: '\r', t: '\t' }

/** Returns the text inside quotes, or undefined if only an interpreter can read it. */
function unquote(text: string): string | undefined {
  if (/\\[xu0-9bfv]/.test(text.replaceAll('\\\\', ''))) return undefined
  return text.slice(1, -1).replaceAll(/\\([^])/g, (_whole, sign: string) => escapes[sign] ?? sign)
}

/**
 * Returns the calls in a script, or undefined if the script is too long or contains anything except calls of known
 * functions with fixed arguments.
 */
export function readPlainCalls(script: string, isKnown: (name: string) => boolean): readonly PlainCall[] | undefined {
  const tokens = script.length > longestScript ? undefined : readTokens(script)
  if (!tokens) return undefined
  let at = 0
  const isSign = (sign: string): boolean => {
    const next = tokens[at]
    const isIt = next?.kind === 'sign' && next.text === sign
    if (isIt) at++
    return isIt
  }
  /** Returns the values before `end`, or undefined if they aren't all fixed or are nested too deeply. */
  const readList = (end: string, depth = 0): unknown[] | undefined => {
    if (depth > deepestList) return undefined
    const values: unknown[] = []
    if (isSign(end)) return values
    do {
      const next = tokens[at++]
      if (next?.kind === 'value') values.push(next.value)
      else {
        const list =
          next?.kind === 'name'
            ? readNewArray(next.text, depth)
            : next?.text === '['
              ? readList(']', depth + 1)
              : undefined
        if (!list) return undefined
        values.push(list)
      }
    } while (isSign(','))
    return isSign(end) ? values : undefined
  }
  const readNewArray = (word: string, depth: number): unknown[] | undefined => {
    const next = word === 'new' ? tokens[at++] : undefined
    if (next?.kind !== 'name' || next.text !== 'Array' || !isSign('(')) return undefined
    const values = readList(')', depth + 1)
    // A single number is the length of the array.
    return values?.length === 1 && typeof values[0] === 'number' ? undefined : values
  }
  const calls: PlainCall[] = []
  while (at < tokens.length) {
    if (isSign(';')) continue
    const name = tokens[at++]
    if (name?.kind !== 'name' || !isKnown(name.text) || !isSign('(')) return undefined
    const args = readList(')')
    if (!args) return undefined
    calls.push({ name: name.text, args })
  }
  return calls
}
