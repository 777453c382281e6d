import { Matrix2D } from '../../common/graphics/matrix-2d'
import { isOperator, type Token, tokensOf } from './content-tokens'

/** A part of a content that can't be written anew by the module. */
export interface FragilePart {
  readonly start: number
  readonly end: number
  /** The operators before it that say how it is painted. Not all readers hand that on to forms. */
  readonly state: string
  /** From its space to the one in which the content begins. */
  readonly matrix: Matrix2D
  /** What it has set for all that follows. */
  readonly after: string
}

/** From this rendering mode on, letters are a clip for what comes after them. */
export const firstClippingMode = 4

/**
 * Where letters are a clip, all from saving the state to restoring it; of what is painted with a pattern, the path or the text alone.
 * In the order of the content; none lies in another.
 */
export function findFragileParts(content: string): readonly FragilePart[] {
  const search = new PartSearch()
  let operands: Token[] = []
  for (const token of tokensOf(content)) {
    operands.push(token)
    if (!isOperator.test(token.text)) continue
    operands.pop()
    search.read(token, operands)
    operands = []
  }
  return search.finish(content.length)
}

const setOf = (operators: string): ReadonlySet<string> => new Set(operators.split(' '))

/** Opacity and the like isn't among them: it belongs to the whole form. */
const stateOperators = setOf('w J j M d i ri CS cs SC SCN sc scn G g RG rg K k Tc Tw Tz TL Tf Tr Ts')
const fillColors = setOf('cs sc scn g rg k')
const strokeColors = setOf('CS SC SCN G RG K')
const fills = setOf('f F f* B B* b b*')
const strokes = setOf('S s B B* b b*')

/** What holds between saving the state and restoring it. */
class Level {
  readonly start: number
  /** The last operator of each kind, in the order in which they came. */
  readonly operators: Map<string, string>
  readonly matrix: Matrix2D
  textMode: number
  fillsWithPattern: boolean
  strokesWithPattern: boolean
  isClippedByText = false

  constructor(start: number, around?: Level) {
    this.start = start
    this.operators = new Map(around?.operators ?? [['Tr', '0 Tr']])
    this.matrix = around?.matrix.copy() ?? new Matrix2D()
    this.textMode = around?.textMode ?? 0
    this.fillsWithPattern = around?.fillsWithPattern ?? false
    this.strokesWithPattern = around?.strokesWithPattern ?? false
  }

  get state(): string {
    return [...this.operators.values()].join('\n')
  }
}

class PartSearch {
  private readonly found: FragilePart[] = []
  private readonly levels = [new Level(0)]
  private path: { readonly start: number; isClip: boolean } | undefined = undefined
  private text: { readonly start: number; readonly state: string; hasPattern: boolean } | undefined = undefined
  /** What the text has set that `stateOperators` leave out. */
  private textSettings: string[] = []

  read({ text: operator, start, end }: Token, operands: readonly Token[]): void {
    const level = this.levels.at(-1)!
    const last = operands.at(-1)?.text ?? ''
    const statement = (): string => [...operands.map(({ text }) => text), operator].join(' ')
    switch (operator) {
      case 'q':
        this.levels.push(new Level(start, level))
        break
      case 'Q':
        if (this.levels.length > 1) this.closeLevel(end)
        break
      case 'cm':
        level.matrix.multiply(new Matrix2D(...operands.map(({ text }) => Number(text))), 'prepend')
        break
      case 'm':
      case 're':
        this.path ??= { start: operands[0]?.start ?? start, isClip: false }
        break
      case 'W':
      case 'W*':
        if (this.path) this.path.isClip = true
        break
      case 'n':
        this.path = undefined
        break
      case 'BT': {
        // Letters that are a clip for nothing: so they are known as a part that can't be changed.
        const mode = (level.textMode % firstClippingMode) + firstClippingMode
        this.text = { start, state: `${level.state}\n${mode} Tr`, hasPattern: false }
        this.textSettings = []
        break
      }
      case 'ET':
        this.closeText(level, end)
        break
      case 'gs':
        this.textSettings.push(statement())
        break
      case 'Tr':
        level.textMode = Number(last)
        break
      case 'Tj':
      case 'TJ':
      case "'":
      case '"':
        if (level.textMode >= firstClippingMode) level.isClippedByText = true
        if (this.text && (level.fillsWithPattern || level.strokesWithPattern)) this.text.hasPattern = true
        break
      default:
        if (fills.has(operator) || strokes.has(operator)) this.closePath(level, operator, end)
    }
    const isPattern = last.startsWith('/') && operator.toLowerCase() === 'scn'
    if (fillColors.has(operator)) level.fillsWithPattern = isPattern
    if (strokeColors.has(operator)) level.strokesWithPattern = isPattern
    if (stateOperators.has(operator)) {
      // The last one counts, and comes after those that it builds on.
      level.operators.delete(operator)
      level.operators.set(operator, statement())
    }
  }

  /** Not all contents restore what they have saved. */
  finish(end: number): readonly FragilePart[] {
    while (this.levels.length > 0) this.closeLevel(end)
    return this.found
  }

  private closeLevel(end: number): void {
    const { start, isClippedByText } = this.levels.pop()!
    if (!isClippedByText) return
    while ((this.found.at(-1)?.start ?? -1) >= start) this.found.pop()
    this.add(this.levels.at(-1) ?? new Level(0), start, end)
  }

  private closeText(level: Level, end: number): void {
    const { text, textSettings } = this
    this.text = undefined
    if (!text?.hasPattern) return
    this.add(level, text.start, end, text.state, [...textSettings, level.state].join('\n'))
  }

  private closePath(level: Level, operator: string, end: number): void {
    const { path } = this
    this.path = undefined
    const hasPattern =
      (level.fillsWithPattern && fills.has(operator)) || (level.strokesWithPattern && strokes.has(operator))
    // A path that is a clip as well has to stay for what follows.
    if (path && !path.isClip && hasPattern) this.add(level, path.start, end)
  }

  private add(level: Level, start: number, end: number, state = level.state, after = ''): void {
    this.found.push({ start, end, state, matrix: level.matrix.copy(), after })
  }
}
