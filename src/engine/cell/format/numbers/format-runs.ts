import { RgbColor } from '../cell-colors'
import { CellFont } from '../cell-font'
import { type FormatToken, TokenKind } from './format-tokens'

/** Part of a formatted text. */
export interface FormatRun {
  readonly text: string
  /**
   * Font of the run. Missing if it is that of the cell. With `skip`, the run is empty space as wide as the text. With
   * `repeat`, the text is repeated until the cell is full.
   */
  readonly format?: Readonly<CellFont>
}

/** Runs of a formatted text. Must not be changed, because formats return the same list again. */
export type RunList = readonly FormatRun[]

export type RunMark = 'skip' | 'repeat'

const runFonts = new Map<string, Readonly<CellFont>>()

/** Returns the font of a run. Equal runs share one font. `color` is 0xRRGGBB, or -1 for the colour of the cell. */
function runFont(color: number, mark: RunMark | undefined): Readonly<CellFont> | undefined {
  if (color < 0 && mark === undefined) return undefined
  const key = `${color}${mark}`
  let font = runFonts.get(key)
  if (!font) {
    font = new CellFont({
      ...(color >= 0 && { color: new RgbColor({ rgb: color }).share() }),
      ...(mark && { [mark]: true }),
    }).share()
    runFonts.set(key, font)
  }
  return font
}

/** Collects the text of one section. Adjacent texts with the same format become one run. */
export class RunWriter {
  private readonly runs: FormatRun[] = []
  private text = ''
  private mark: RunMark | undefined
  private readonly color: number

  constructor(color: number) {
    this.color = color
  }

  add(text: string, mark?: RunMark): void {
    if (text === '') return
    if (mark !== this.mark) {
      this.endRun()
      this.mark = mark
    }
    this.text += text
  }

  /** Adds a token that is the same for every value. Tokens that only set something add no text. */
  addFixed(token: FormatToken, isWithoutWidth: boolean): void {
    if (token.kind === TokenKind.Literal) this.add(token.value)
    else if (token.kind === TokenKind.Skip) this.add(token.value, 'skip')
    else if (token.kind === TokenKind.Percent) this.add('%')
    else if (token.kind === TokenKind.Bracket) this.add(token.currency ?? '')
    else if (token.kind === TokenKind.Repeat && !isWithoutWidth) this.add(token.value, 'repeat')
  }

  finish(): RunList {
    this.endRun()
    return this.runs
  }

  private endRun(): void {
    if (this.text === '') return
    const format = runFont(this.color, this.mark)
    this.runs.push(format ? { text: this.text, format } : { text: this.text })
    this.text = ''
  }
}

/**
 * Runs that fill the cell with "#". They are shown if the format has no section for the number, or if the number is not
 * a date that the format can show.
 */
export const overflowRuns: RunList = [{ text: '#', format: new CellFont({ repeat: true }).share() }]

/** Returns the runs as one text. It has a space for each skipped character, and leaves out repeated text. */
export function textOfRuns(runs: RunList): string {
  let text = ''
  for (const run of runs) {
    if (run.format?.repeat) continue
    text += run.format?.skip ? ' '.repeat(run.text.length) : run.text
  }
  return text
}
