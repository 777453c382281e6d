/*
 * Builds table styles from two or three colours. The colours become solid fills, a function in
 * `looks` turns these into text formatting, table borders and cell parts, and
 * `buildDefaultTableStyle` then writes the result to the style through the setters of
 * `styleFields`. The look functions never touch a style themselves. The formatting constants are
 * shared by the looks and by the styles built from them, so they are copied before anything is
 * merged into them.
 */
import { millimetresPerPoint } from '../../../common/base/constants/units'
import type { CDrawingColor } from '../../../common/drawing/format/colors'
import { solidFill, type CFillSpec } from '../../../common/drawing/format/fills'
import { CCellBorders, CTableCellProps } from '../props/cell-props'
import { CDocColor } from '../props/doc-color'
import { CParagraphSpacing, LineRule } from '../props/indent-spacing'
import { CParagraphBorders, CParagraphProps } from '../props/paragraph-props'
import { CRunFonts, fontNamed } from '../props/run-fonts'
import { CRunProps } from '../props/run-props'
import { BorderValue, CBorder, CShading, noBorder, ShdClear } from '../props/shading-border-measure'
import { CTableBorders, CTableProps } from '../props/table-props'
import { styleFields } from './style-changes'
import { CTableStylePart, CTableStyleParts } from './style-props'
import type { WordStyle } from './word-style'

const black = new CDocColor({ r: 0, g: 0, b: 0, Auto: false })
/**
 * Uses one value for all three channels, so the result is a shade of grey: 64 is dark, 242 almost
 * white.
 */
const colored = (channel: number) =>
  new CRunProps({ Color: new CDocColor({ r: channel, g: channel, b: channel, Auto: false }) })
const bold = new CRunProps({ Bold: true, BoldCS: true })
const arial = fontNamed('Arial')
const arial11 = new CRunProps({ RFonts: new CRunFonts({ Latin: arial, HAnsi: arial }), FontSize: 11 })
const grey = colored(64)
/**
 * `merge` changes the object it is called on. Without the copy, `grey` would turn bold too, and
 * with it the plain text of `filledHeaders`.
 */
const boldGrey = grey.copy().merge(bold)
const greyArial = grey.copy().merge(arial11)
/**
 * Needs no copy, because `colored` has just created this object and nothing else refers to it.
 */
const lightArial = colored(242).merge(arial11)

/**
 * Border sizes are in millimetres, so half a point is about 0.18.
 */
const thin = 0.5 * millimetresPerPoint
const noLine = new CBorder({ Value: BorderValue.None, Size: thin })

function line(Unifill: CFillSpec, Size = thin): CBorder {
  return new CBorder({ Value: BorderValue.Single, Size, Space: 0, Color: black, Unifill })
}

function part(TextPr: CRunProps | undefined, cell: Partial<CTableCellProps> = {}): CTableStylePart {
  return new CTableStylePart({ TextPr, TableCellPr: new CTableCellProps(cell) })
}

/**
 * Puts the same fill in both fields, so the shading has one colour whichever of them is read.
 */
function shaded(fill: CFillSpec): Partial<CTableCellProps> {
  return { Shd: new CShading({ Value: ShdClear, Unifill: fill, ThemeFill: fill }) }
}

function bordered(borders: Partial<CCellBorders>): Partial<CTableCellProps> {
  return { TableCellBorders: new CCellBorders(borders) }
}

interface TableLook {
  readonly TextPr?: CRunProps
  readonly borders?: Partial<CTableBorders>
  readonly parts: Partial<CTableStyleParts>
}

/** Built-in appearances of tables. Each uses the given fills in its own way. */
const looks = {
  /** Headers in the first fill, bands in the second. */
  filledHeaders(header, band) {
    // One part object serves the first and last rows and columns alike, so changing it through one
    // of them would change all four.
    const ofHeader = part(lightArial, shaded(header))
    const even = part(greyArial, shaded(band))
    return {
      TextPr: grey,
      parts: {
        firstRow: ofHeader,
        lastRow: ofHeader,
        firstColumn: ofHeader,
        lastColumn: ofHeader,
        bandedRow: part(greyArial),
        bandedColumn: part(greyArial),
        bandedRowEven: even,
        bandedColumnEven: even,
      },
    }
  },

  /** Grid lines in the second fill, and a thick line in the first fill below the header. */
  grid(header, grid) {
    // The same thin line is used around the table, between its cells and around the cells of
    // banded rows. Only the line below the header differs, being three times as thick.
    const ofGrid = line(grid)
    const sides = { Top: ofGrid, Left: ofGrid, Bottom: ofGrid, Right: ofGrid }
    return {
      borders: { ...sides, InsideH: ofGrid, InsideV: ofGrid },
      parts: {
        firstRow: part(boldGrey, bordered({ Bottom: line(header, 1.5 * millimetresPerPoint) })),
        lastRow: part(boldGrey),
        firstColumn: part(boldGrey),
        lastColumn: part(boldGrey),
        bandedRow: part(greyArial, bordered(sides)),
      },
    }
  },

  /** Lines in the first fill below the first row and above the last row, and bands in the second fill. */
  bands(header, band) {
    // Spread first in the rows below, so that the one side named after it replaces `noLine`. In
    // the opposite order the coloured line would be lost.
    const none = { Top: noLine, Left: noLine, Bottom: noLine, Right: noLine }
    return {
      parts: {
        firstRow: part(boldGrey, bordered({ ...none, Bottom: line(header) })),
        lastRow: part(boldGrey, bordered({ ...none, Top: line(header) })),
        firstColumn: part(boldGrey),
        lastColumn: part(boldGrey),
        bandedRow: part(undefined, shaded(band)),
        bandedColumn: part(undefined, shaded(band)),
      },
    }
  },

  /** Like `bands`, with lines above and below the table, and with text in the third fill. */
  coloredText(header, band, text) {
    const inColor = new CRunProps({ Unifill: text })
    const ofHeader = bold.copy().merge(inColor)
    // Keeps the dark grey `Color` and size 11 of `greyArial` and adds the third fill as `Unifill`.
    // The copy keeps that fill out of the other looks.
    const ofBand = greyArial.copy().merge(inColor)
    return {
      borders: { Top: line(header), Bottom: line(header) },
      parts: {
        firstRow: part(ofHeader, bordered({ Bottom: line(header) })),
        lastRow: part(ofHeader, bordered({ Top: line(header) })),
        firstColumn: part(ofHeader),
        lastColumn: part(ofHeader),
        bandedRow: part(ofBand, shaded(band)),
        bandedRowEven: part(ofBand),
        bandedColumn: part(undefined, shaded(band)),
      },
    }
  },
} satisfies Record<string, (first: CFillSpec, second: CFillSpec, third: CFillSpec) => TableLook>

/**
 * Shared by all table styles built here: no space after paragraphs, single line spacing and no
 * paragraph borders.
 */
const paragraph = new CParagraphProps({
  Spacing: new CParagraphSpacing({ After: 0, Line: 1, LineRule: LineRule.Auto }),
  Brd: new CParagraphBorders({ Top: noBorder, Left: noBorder, Bottom: noBorder, Right: noBorder, Between: noBorder }),
})

/** Gives a table style one of the built-in appearances. Only `coloredText` needs the third colour. */
export function buildDefaultTableStyle(
  style: WordStyle,
  look: keyof typeof looks,
  [first, second, third = first]: readonly [CDrawingColor, CDrawingColor, CDrawingColor?],
): void {
  // Without a third colour the first one is used again: for red and green, the look function
  // receives red, green and red.
  const { TextPr, borders, parts }: TableLook = looks[look](solidFill(first), solidFill(second), solidFill(third))
  styleFields.UiPriority.set(style, 99)
  styleFields.ParaPr.set(style, paragraph)
  // `grid`, `bands` and `coloredText` give no text formatting for the whole table. For them the
  // style keeps what it had, for example the grey of an earlier `filledHeaders`.
  if (TextPr) styleFields.TextPr.set(style, TextPr)
  // A band is one row or one column, so banding alternates with every row and column.
  const table = { TableStyleRowBandSize: 1, TableStyleColBandSize: 1, TableInd: 0 }
  styleFields.TablePr.set(style, new CTableProps({ ...table, TableBorders: new CTableBorders(borders) }))
  // Replaces all parts at once, so parts of an earlier look that this one doesn't define are gone.
  styleFields.Parts.set(style, new CTableStyleParts(parts))
}
