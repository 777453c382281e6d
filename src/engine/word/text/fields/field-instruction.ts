import { FieldKind, findInstructionRow, formatSwitches } from './instruction-rows'

/** Where the reading of an instruction has come to. */
export interface InstructionReader {
  readonly text: string
  position: number
  /** The token that was read last. */
  token: string
  /** It began with a quote, so that it is no switch, whatever stands in it. */
  isQuoted: boolean
}

export function instructionReader(text: string): InstructionReader {
  return { text, position: 0, token: '', isQuoted: false }
}

/**
 * Reads the next token: up to a blank, or up to the closing quote. Inside quotes, a backslash goes in front of a quote or of
 * another backslash. False at the end of the text.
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

/** Answers the position behind the closing quote. */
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

/** A server's address also begins with a backslash, but with two. */
export function isSwitch({ token, isQuoted }: InstructionReader): boolean {
  return !isQuoted && token.length > 1 && token.startsWith('\\') && token[1] !== '\\'
}

interface FieldSwitch {
  /** A letter or a sign, in lower case. */
  readonly name: string
  readonly given: readonly string[]
}

/** What a field computes, and how. It never changes. */
export class FieldInstruction {
  readonly kind: FieldKind
  /** As it is written. */
  readonly keyword: string
  /** What is given to the field itself: a bookmark, an address, an expression. */
  readonly args: readonly string[]
  readonly switches: readonly FieldSwitch[]
  /** The switches as they are written, with what is given to each. */
  readonly switchTexts: readonly string[]
  /** Everything behind the keyword, as it is written. */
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

  /** What is given to a switch, wherever it stands; nothing is left out. */
  allGiven(name: string): readonly string[] {
    return this.switches.flatMap(other => (other.name === name ? other.given : []))
  }

  given(name: string): string | undefined {
    return this.allGiven(name).find(text => text !== '')
  }

  /** The result keeps the formatting of the one before. */
  get keepsFormatting(): boolean {
    return this.allGiven('*').some(format => format.toUpperCase() === 'MERGEFORMAT')
  }
}

/** Every text is an instruction; one that nobody knows is of the kind `Other`. */
export function parseFieldInstruction(text: string): FieldInstruction {
  const reader = instructionReader(text)
  const expression = /^\s*=/.exec(text)
  if (expression) reader.position = expression[0].length
  else readToken(reader)
  const keyword = expression ? '=' : reader.token
  const row = findInstructionRow(keyword)
  const rest = text.slice(reader.position).trim()
  const args = row?.isExpression ? readExpression(reader) : []
  const switches: { name: string; given: string[]; start: number; end: number }[] = []
  for (let start = reader.position; readToken(reader); start = reader.position) {
    const { token } = reader
    const last = switches.at(-1)
    if (isSwitch(reader)) {
      // What follows without a blank is given to the switch too.
      const given = token.length > 2 ? [token.slice(2)] : []
      switches.push({ name: token[1]?.toLowerCase() ?? '', given, start, end: reader.position })
    } else if (last && last.given.length === 0 && (formatSwitches + (row?.given ?? '')).includes(last.name)) {
      last.given.push(token)
      last.end = reader.position
    } else {
      args.push(token)
    }
  }
  const switchTexts = switches.map(({ start, end }) => text.slice(start, end).trim())
  return new FieldInstruction(keyword, args, switches, { switchTexts, rest })
}

/** Everything in front of the first switch. */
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

/** In quotes where it would be read as something else without them. */
export function quoteArgument(argument: string): string {
  return argument === '' || /[\s"\\]/.test(argument) ? inQuotes(argument) : argument
}

export function inQuotes(text: string): string {
  return `"${text.replace(/["\\]/g, '\\$&')}"`
}
