import { RgbColor } from '../cell-colors'
import { CellFont } from '../cell-font'
import { type FormatToken, TokenKind } from './format-tokens'

/** A piece of what a format shows. Without a font it looks like the rest of the cell. */
export interface FormatRun {
  readonly text: string
  /** Its mark `skip` reserves the width of the text and draws nothing, `repeat` fills the cell with the text. */
  readonly format?: Readonly<CellFont>
}

/** Formats hand out the same list again and again: nobody changes it. */
export type RunList = readonly FormatRun[]

export type RunMark = 'skip' | 'repeat'

const runFonts = new Map<string, Readonly<CellFont>>()

/** Runs that look alike hold the same font. `color`: 0xRRGGBB, -1 for that of the cell. */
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

/** Collects the text of one section; what looks alike and stands side by side becomes one run. */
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

  /** What shows the same whatever the value is; tokens that only set something show nothing. */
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

/** The cell is filled with "#": the format has nothing that could show the number. */
export const overflowRuns: RunList = [{ text: '#', format: new CellFont({ repeat: true }).share() }]

/** The runs as one text: a blank for every character that is skipped, nothing for what fills a cell. */
export function textOfRuns(runs: RunList): string {
  let text = ''
  for (const run of runs) {
    if (run.format?.repeat) continue
    text += run.format?.skip ? ' '.repeat(run.text.length) : run.text
  }
  return text
}
