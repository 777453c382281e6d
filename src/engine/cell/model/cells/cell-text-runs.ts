/** Functions for cell texts with several fonts. */
import type { BinaryStreamReader } from '../../../common/base/binary-stream-reader'
import type { CDrawingTheme } from '../../../common/drawing/format/theme'
import { areCellColorsEqual } from '../../format/cell-colors'
import { type CellFont, CellUnderline, CellVertAlign } from '../../format/cell-font'
import { storedFont } from '../../format/format-records'
import { DefaultStyles } from '../../format/style-cache'
import { TextRun } from './cell-access'

/**
 * Returns the font for a cell with these runs. It has the properties that all runs have in common, and those of
 * `cellFont` where the runs differ. A run without a font counts as one in the cell's font.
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
 * Returns the font of a run with its missing properties filled in. They get their default values instead of those of
 * the cell. Only the name and the size can still come from the cell.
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

/** Whether the runs look the same as a plain text in this font. */
export function isPlainIn(font: Readonly<CellFont>, runs: readonly TextRun[]): boolean {
  const key = font.getKey()
  return runs.every(run => run.font === undefined || run.font === font || run.font.getKey() === key)
}

/** Returns `length` characters of the text, beginning at `start`, without empty runs. */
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
  /** Font of the cell's own format, or undefined if it has none. */
  readonly ownFont: Readonly<CellFont> | undefined
  /** Font in which the cell is displayed, including formats of its row, column and table and conditional formatting. */
  readonly shownFont: Readonly<CellFont> | undefined
  /** Whether the runs get the fonts in which they are displayed. Otherwise each keeps its own font. */
  readonly asShown?: boolean
}

export type StyledRun = TextRun & { readonly font: Readonly<CellFont> }

/** Returns the runs for the cell editor: at least one, each with a complete font. */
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

/** Reads runs from a stream. `hasFonts` tells whether any of them has a font. */
export function readTextRuns(
  stream: BinaryStreamReader,
  theme?: Readonly<CDrawingTheme>,
): { readonly runs: readonly TextRun[]; readonly hasFonts: boolean } {
  const runs: TextRun[] = []
  for (let count = stream.readUInt32(); count > 0 && stream.bytesLeft > 0; count--) {
    const kind = stream.readByte()
    if (kind === RunKind.Plain) {
      runs.push(new TextRun(stream.readString()))
    } else if (kind === RunKind.WithFont) {
      const font = stream.readBool() ? storedFont.read(stream, stream.readUInt32()) : undefined
      if (theme) font?.checkSchemeFont(theme)
      let text = ''
      for (let pieces = stream.readUInt32(); pieces > 0 && stream.bytesLeft > 0; pieces--) text += stream.readString()
      runs.push(new TextRun(text, font?.share()))
    }
  }
  return { runs, hasFonts: runs.some(({ font }) => font !== undefined) }
}
