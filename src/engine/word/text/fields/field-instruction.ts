import { FieldKind, findInstructionRow, formatSwitches } from './instruction-rows'

/** Text of a field instruction, with the position up to which it has been read. */
export interface InstructionReader {
  readonly text: string
  position: number
  /** Token that was read last. */
  token: string
  /** Whether the token began with a quote. It is never a switch then, whatever it contains. */
  isQuoted: boolean
}

export function instructionReader(text: string): InstructionReader {
  return { text, position: 0, token: '', isQuoted: false }
}

/**
 * Reads the next token, up to a space, a tab or the closing quote. Inside quotes, a backslash is written before a quote
 * or another backslash. Returns false at the end of the text.
 */
export function readToken(reader: InstructionReader): boolean {
  const { text } = reader
  let { position } = reader
  while (isBlank(text[position])) position++
  const start = position
  reader.isQuoted = text[start] === '"'
  reader.token = ''
  while (position < text.length && !isBlank(text[position])) {
    if (text[position] === '"' && text[position - 1] !== '\\') {
      position = readQuoted(reader, position + 1)
      break
    }
    reader.token += text[position++]
  }
  reader.position = position
  return position > start
}

/** Reads the rest of a quoted token and returns the position after the closing quote. */
function readQuoted(reader: InstructionReader, start: number): number {
  const { text } = reader
  let position = start
  for (; position < text.length && text[position] !== '"'; position++) {
    if (text[position] === '\\' && (text[position + 1] === '"' || text[position + 1] === '\\')) position++
    reader.token += text[position]
  }
  return Math.min(position + 1, text.length)
}

function isBlank(character: string | undefined): boolean {
  return character === ' ' || character === '\t'
}

/** Whether the token is a switch. The address of a server also begins with a backslash, but with two. */
export function isSwitch({ token, isQuoted }: InstructionReader): boolean {
  return !isQuoted && token.length > 1 && token.startsWith('\\') && token[1] !== '\\'
}

interface FieldSwitch {
  /** Letter or symbol, in lower case. */
  readonly name: string
  readonly args: readonly string[]
}

/** Instruction of a field: what it calculates, and how. It never changes. */
export class FieldInstruction {
  readonly kind: FieldKind
  /** Keyword as it is written in the text. */
  readonly keyword: string
  /** Arguments of the field itself: a bookmark, an address or an expression. */
  readonly args: readonly string[]
  readonly switches: readonly FieldSwitch[]
  /** Switches with their arguments, as they are written in the text. */
  readonly switchTexts: readonly string[]
  /** Everything after the keyword, as it is written in the text. */
  readonly rest: string

  constructor(
    keyword: string,
    args: readonly string[],
    switches: readonly FieldSwitch[],
    { switchTexts, rest }: { readonly switchTexts: readonly string[]; readonly rest: string },
  ) {
    this.kind = findInstructionRow(keyword)?.kind ?? FieldKind.Other
    this.keyword = keyword
    this.args = args
    this.switches = switches
    this.switchTexts = switchTexts
    this.rest = rest
  }

  has(name: string): boolean {
    return this.switches.some(other => other.name === name)
  }

  /** Returns all arguments of a switch, including empty ones, even if the switch occurs several times. */
  argumentsOf(name: string): readonly string[] {
    return this.switches.flatMap(other => (other.name === name ? other.args : []))
  }

  /** Returns the first argument of a switch that is not empty, or undefined if there is none. */
  argumentOf(name: string): string | undefined {
    return this.argumentsOf(name).find(text => text !== '')
  }

  /** Whether a new result keeps the formatting of the old one. */
  get keepsFormatting(): boolean {
    return this.argumentsOf('*').some(format => format.toUpperCase() === 'MERGEFORMAT')
  }
}

/** Parses an instruction. Every text is accepted, and unknown instructions get the kind `Other`. */
export function parseFieldInstruction(text: string): FieldInstruction {
  const reader = instructionReader(text)
  const expression = /^\s*=/.exec(text)
  if (expression) reader.position = expression[0].length
  else readToken(reader)
  const keyword = expression ? '=' : reader.token
  const row = findInstructionRow(keyword)
  const rest = text.slice(reader.position).trim()
  const args = row?.isExpression ? readExpression(reader) : []
  const switches: { name: string; args: string[]; start: number; end: number }[] = []
  for (let start = reader.position; readToken(reader); start = reader.position) {
    const { token } = reader
    const last = switches.at(-1)
    if (isSwitch(reader)) {
      // The argument of a switch can also follow it without a space.
      const switchArgs = token.length > 2 ? [token.slice(2)] : []
      switches.push({ name: token[1]?.toLowerCase() ?? '', args: switchArgs, start, end: reader.position })
    } else if (
      last &&
      last.args.length === 0 &&
      (formatSwitches + (row?.switchesWithArgument ?? '')).includes(last.name)
    ) {
      last.args.push(token)
      last.end = reader.position
    } else {
      args.push(token)
    }
  }
  const switchTexts = switches.map(({ start, end }) => text.slice(start, end).trim())
  return new FieldInstruction(keyword, args, switches, { switchTexts, rest })
}

/** Reads everything before the first switch. */
function readExpression(reader: InstructionReader): string[] {
  const start = reader.position
  let end = start
  const ahead = { ...reader }
  while (readToken(ahead) && !isSwitch(ahead)) end = ahead.position
  reader.position = end
  const expression = reader.text.slice(start, end).trim()
  const whole = instructionReader(expression)
  const isQuoted = readToken(whole) && whole.isQuoted && whole.position === expression.length
  return [isQuoted ? whole.token : expression]
}

/** Returns the argument, in quotes if it would be read as something else without them. */
export function quoteArgument(argument: string): string {
  return argument === '' || /[\s"\\]/.test(argument) ? inQuotes(argument) : argument
}

export function inQuotes(text: string): string {
  return `"${text.replace(/["\\]/g, '\\$&')}"`
}
