/** Texts of cells in several fonts. */
import type { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import type { CDrawingTheme } from '../../../common/drawing/format/theme'
import { areCellColorsEqual } from '../../format/cell-colors'
import { type CellFont, CellUnderline, CellVertAlign } from '../../format/cell-font'
import { storedFont } from '../../format/format-records'
import { DefaultStyles } from '../../format/style-cache'
import { TextRun } from './cell-access'

/**
 * The font that a cell with these runs has: what all runs have in common, and the cell's present font where they differ. A
 * run without a font has that of the cell.
 */
export function commonFont(runs: readonly TextRun[], cellFont: Readonly<CellFont>): Readonly<CellFont> {
  const fonts = runs.map(({ font }) => font)
  const [first = cellFont] = fonts
  if (fonts.includes(undefined)) return cellFont
  const common = first.copy()
  for (const font of fonts) if (font && font !== first) common.intersect(font, cellFont)
  return common.share()
}

/**
 * The font of a run that has one of its own: only name and size can still come from the cell. What else it leaves out is plain, and
 * not as in the cell.
 */
export function wholeRunFont(font: Readonly<CellFont>): Readonly<CellFont> {
  return Object.assign(font.copy(), {
    bold: font.bold ?? false,
    italic: font.italic ?? false,
    underline: font.underline ?? CellUnderline.none,
    strike: font.strike ?? false,
    color: font.color ?? DefaultStyles.font.color,
    vertAlign: font.vertAlign ?? CellVertAlign.baseline,
  }).share()
}

/** Whether a plain text in this font looks like the runs. */
export function isPlainIn(font: Readonly<CellFont>, runs: readonly TextRun[]): boolean {
  const key = font.getKey()
  return runs.every(run => run.font === undefined || run.font === font || run.font.getKey() === key)
}

/** `length` characters of the text from `start` on. Runs that are empty then go. */
export function sliceRuns(runs: readonly TextRun[], start: number, length = Infinity): readonly TextRun[] {
  const slices: TextRun[] = []
  let position = 0
  for (const run of runs) {
    const text = run.text.slice(Math.max(0, start - position), Math.max(0, start + length - position))
    if (text !== '') slices.push(text === run.text ? run : new TextRun(text, run.font))
    position += run.text.length
  }
  return slices
}

export interface EditedText {
  readonly text: string
  readonly runs: readonly TextRun[] | undefined
  /** That of the cell's own format, if it has one. */
  readonly ownFont: Readonly<CellFont> | undefined
  /** The one in which the cell is drawn, with what its row, column, table and rules say. */
  readonly shownFont: Readonly<CellFont> | undefined
  /** Runs look as they are drawn; without this, each keeps what its font says. */
  readonly asShown?: boolean
}

export type StyledRun = TextRun & { readonly font: Readonly<CellFont> }

/** The runs that the cell editor works on: at least one, each with a whole font. */
export function runsForEditing({ text, runs, ownFont, shownFont, asShown }: EditedText): readonly StyledRun[] {
  const base = (shownFont ?? DefaultStyles.font).copy()
  base.skip = base.repeat = undefined
  base.share()

  function fontOf(font: Readonly<CellFont> | undefined): Readonly<CellFont> {
    if (font === undefined) return base
    if (!asShown || !shownFont) return font.over(base).share()
    if (!ownFont) return font.over(shownFont).share()
    if (font.isEqual(ownFont)) return base
    if (!areCellColorsEqual(font.color, ownFont.color)) return font
    const colored = font.copy()
    colored.color = shownFont.color
    return colored.share()
  }

  const edited = (runs ?? []).filter(run => run.text !== '').map(run => styledRun(run.text, fontOf(run.font)))
  return edited.length > 0 ? edited : [styledRun(text, base)]
}

export function styledRun(text: string, font: Readonly<CellFont>): StyledRun {
  return Object.assign(new TextRun(text, font), { font })
}

const RunKind = { WithFont: 1, Plain: 2 } as const

/** Reads runs as a stream holds them; `hasFonts` tells whether one of them brought a font. */
export function readTextRuns(
  stream: BinaryStreamReader,
  theme?: Readonly<CDrawingTheme>,
): { readonly runs: readonly TextRun[]; readonly hasFonts: boolean } {
  const runs: TextRun[] = []
  for (let count = stream.readUInt32(); count > 0 && stream.left > 0; count--) {
    const kind = stream.readByte()
    if (kind === RunKind.Plain) {
      runs.push(new TextRun(stream.readString()))
    } else if (kind === RunKind.WithFont) {
      const font = stream.readBool() ? storedFont.read(stream, stream.readUInt32()) : undefined
      if (theme) font?.checkSchemeFont(theme)
      let text = ''
      for (let pieces = stream.readUInt32(); pieces > 0 && stream.left > 0; pieces--) text += stream.readString()
      runs.push(new TextRun(text, font?.share()))
    }
  }
  return { runs, hasFonts: runs.some(({ font }) => font !== undefined) }
}
