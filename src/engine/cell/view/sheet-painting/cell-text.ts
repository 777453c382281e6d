/** Lays out the text of a cell, with its number format, font and lines. */
import { HorizontalAlign, VerticalAlign } from '../../format/cell-alignment'
import type { CellFont } from '../../format/cell-font'
import type { CellFormat } from '../../format/cell-format'
import { maxDigits } from '../../format/numbers/decimal-digits'
import { type FormatRun, overflowRuns, type RunList } from '../../format/numbers/format-runs'
import { NumberFormatCache } from '../../format/numbers/number-format'
import { DefaultStyles } from '../../format/style-cache'
import type { CellRectangle } from '../../model/cell-rectangle'
import { type CellAccess, CellValueType, TextRun } from '../../model/cells/cell-access'
import { displayedRuns } from '../../model/cells/displayed-text'
import { codeOf, isTextFormat } from '../../model/cells/typed-value'
import { resolveBidi } from '../../../common/libfont/bidi-queue'
import { codePointsOf } from '../../../common/base/code-points'
import type { SheetGridView } from '../sheet/sheet-grid-view'
import { CellTextLayout, type CellTextFlags, type LineAlign, type TextMetrics } from '../text/cell-text-layout'
import { validFontSize } from '../text/shown-font'
import { CharacterMark, computeLines, fillRepeatChar } from '../text/text-lines'
import { widthOfIcon } from './format-marks'
import { textStart } from './sheet-layer'

export interface ShownText {
  readonly layout: CellTextLayout
  readonly metrics: TextMetrics
  /** The value of a number, date or time. Undefined for other values. */
  readonly number: number | undefined
  readonly align: LineAlign
  readonly verticalAlign: VerticalAlign
  /** Indent on the side to which the text is aligned, in pixels at zoom 1 and 96 pixels per inch. */
  readonly indent: number
  /** Rotation in degrees, clockwise. */
  readonly angle: number
  /** Whether the text can overflow into empty neighbours. */
  readonly mayOverflow: boolean
  /** Whether the text is centred across its cell and the empty cells after it that have the same alignment. */
  readonly isCentredAcross: boolean
  /** Font size in points. */
  readonly fontSize: number
}

/**
 * Lays out the text of a cell. Returns undefined if there is nothing to show. A number always has a layout, because it
 * can have an icon or data bar even if its format shows no digits.
 */
export function layOutCellText(
  view: SheetGridView,
  cell: CellAccess,
  format: Readonly<CellFormat>,
): ShownText | undefined {
  const { model } = view
  const isNumber = cell.valueType === CellValueType.Number
  const isHidden = isNumber && cell.number === 0 && model.view.showZeros === false
  const isReplaced = cell.valueType === CellValueType.Error && view.errorText !== undefined
  const runs = isReplaced ? [{ text: view.errorText ?? '' }] : isHidden ? [] : displayedRuns(cell, format)
  if (runs.length === 0 && !isNumber) return undefined

  const alignment = format.align ?? DefaultStyles.align
  const align = horizontalAlign(cell, format)
  const { textRotation = 0, vertical: verticalAlign = VerticalAlign.bottom } = alignment
  const angle = rotationAngle(textRotation)
  const isStacked = textRotation === stackedRotation
  const isUpright = angle === 0 && !isStacked
  const isText = cell.valueType === CellValueType.String
  const wraps = isText && isUpright && wrapsText(format)
  const merge = model.getMergedArea(cell.row, cell.column)
  const ownIndent = align === 'center' ? 0 : indentOf(view, format)
  const font = format.font ?? DefaultStyles.font
  // An icon is at the beginning of the cell, so it is in the way only of a number that begins there too.
  const isAtIcon = align === (view.isRightToLeft ? 'right' : 'left')
  const icon = isAtIcon ? widthOfIcon(model, cell, angle, validFontSize(font.size)) : 0
  const indent = ownIndent + textStart(view, cell.row, cell.column) + icon
  const room = textRoom(view, cell.column, merge) - indent

  const text = new SizedText(view, font, {
    wraps,
    isStacked,
    align: isStacked ? 'center' : align,
    direction: readingDirections[alignment.readingOrder ?? 0],
  })
  text.setRuns(isText && !isStacked && !wrapsText(format) ? inOneLine(runs) : runs)
  if (alignment.shrinkToFit && !wraps && isUpright) text.shrinkTo(room)
  if (isNumber && isUpright && text.width > room) showNarrowNumber(text, cell, format, room)

  const { layout } = text
  let metrics = layout.breakAt(room)
  if (layout.fonts.some(({ isRepeated }) => isRepeated)) {
    fillRepeatChar(layout, layout.pixelsOf(room))
    metrics = computeLines(layout)
  } else if (isUpright && text.width <= room) {
    metrics = layout.keepWithin(room, metrics)
  }
  return {
    layout,
    metrics,
    align,
    verticalAlign,
    indent,
    angle,
    number: isNumber ? cell.number : undefined,
    mayOverflow: isText && !wraps && merge === undefined && layout.lines.length === 1 && isUpright,
    isCentredAcross: alignment.horizontal === HorizontalAlign.centerAcross,
    fontSize: text.fontSize,
  }
}

const lineBreak = /\r\n|[\n\r\u2028\u2029]/g

/** Replaces line breaks by spaces, because only cells that wrap can show several lines. */
export function inOneLine(runs: RunList): RunList {
  if (runs.every(({ text }) => text.search(lineBreak) < 0)) return runs
  return runs.map(run => ({ ...run, text: run.text.replace(lineBreak, ' ') }))
}

// Format properties

const spacesPerIndent = 3

/** Returns the indent of a format in pixels at zoom 1 and 96 pixels per inch. */
export function indentOf({ spaceWidth }: SheetGridView, { align }: Readonly<CellFormat>): number {
  return ((align ?? DefaultStyles.align).indent ?? 0) * spacesPerIndent * spaceWidth
}

/** Rotation in files for letters that are placed one below the other. */
export const stackedRotation = 255
const readingDirections = [undefined, 'ltr', 'rtl'] as const

export function horizontalAlign(cell: CellAccess, format: Readonly<CellFormat>): LineAlign {
  switch (format.align?.horizontal) {
    case HorizontalAlign.left:
      return 'left'
    case HorizontalAlign.right:
      return 'right'
    case HorizontalAlign.center:
    case HorizontalAlign.storedCenter:
    case HorizontalAlign.centerAcross:
      return 'center'
    case HorizontalAlign.justify:
      return 'justify'
    default:
      return generalAlign(cell, format)
  }
}

/** Returns the alignment of a cell whose format has none. It depends on the cell's value. */
function generalAlign({ valueType, text, runs }: CellAccess, format: Readonly<CellFormat>): LineAlign {
  if (valueType === CellValueType.Bool || valueType === CellValueType.Error) return 'center'
  if (valueType === CellValueType.Number) return isTextFormat(format) ? 'left' : 'right'
  const shown = text ?? runs?.map(run => run.text).join('') ?? ''
  return resolveBidi(codePointsOf(shown)).direction === 'rtl' ? 'right' : 'left'
}

export function wrapsText({ align }: Readonly<CellFormat>): boolean {
  const { wrapText, horizontal, vertical } = align ?? DefaultStyles.align
  const isJustified =
    horizontal === HorizontalAlign.justify ||
    vertical === VerticalAlign.justify ||
    vertical === VerticalAlign.distributed
  return (wrapText ?? false) || isJustified
}

/**
 * Converts a rotation from files to clockwise degrees. In files, 1 to 90 are anticlockwise, and 91 to 180 are 1 to 90
 * degrees clockwise.
 */
export function rotationAngle(rotation: number): number {
  if (rotation > 90 && rotation <= 180) return rotation - 90
  return rotation > 0 && rotation <= 90 ? -rotation : 0
}

/** Returns the width for text in a cell or merged area, in pixels at zoom 1 and 96 pixels per inch. */
export function textRoom(view: SheetGridView, column: number, merge?: CellRectangle): number {
  const { columnRecords, defaultColumnWidthPx, bookView } = view
  let width = 0
  for (let index = merge?.c1 ?? column; index <= (merge?.c2 ?? column); index++) {
    width += index < columnRecords.count ? columnRecords.unzoomedWidth(index) : defaultColumnWidthPx
  }
  return Math.max(0, width - 2 * bookView.cellPadding - gridLineWidth)
}

const gridLineWidth = 1

// Fitting text into a cell

/** A text whose fonts can be made smaller together. */
class SizedText {
  readonly layout: CellTextLayout
  private readonly flags: CellTextFlags
  private font: Readonly<CellFont>
  private runs: RunList = []

  constructor(view: SheetGridView, font: Readonly<CellFont>, flags: CellTextFlags) {
    this.layout = new CellTextLayout(view.cellCanvas, () => view.model.workbook.theme)
    this.flags = flags
    this.font = font
  }

  /** Font size in points. */
  get fontSize(): number {
    return validFontSize(this.font.size)
  }

  /**
   * Width of the text in one line, in pixels at zoom 1 and 96 pixels per inch. Characters that are repeated to fill the
   * cell don't count.
   */
  get width(): number {
    const { layoutWidths, marks } = this.layout
    return layoutWidths.reduce((sum, width, index) => (marks[index]! & CharacterMark.Repeat ? sum : sum + width), 0)
  }

  setRuns(runs: RunList): void {
    this.runs = runs
    const fragments = runs.map(
      ({ text, format }) => new TextRun(text, format ? fontOver(format, this.font) : this.font),
    )
    this.layout.setTextFragments(fragments, this.flags)
  }

  shrinkTo(room: number): void {
    for (let { width } = this; width > room && this.fontSize > smallestShrunkSize; width = this.width) {
      const scale = Math.min(room / width, 1 - 1 / (2 * this.fontSize))
      const resized = (font: Readonly<CellFont>): Readonly<CellFont> => {
        const smaller = font.copy()
        smaller.size = Math.max(smallestShrunkSize, Math.floor(validFontSize(font.size) * scale * 2) / 2)
        return smaller.share()
      }
      this.font = resized(this.font)
      this.setRuns(
        this.runs.map(
          ({ text, format }) => (format?.size ? { text, format: resized(format) } : { text, format }) as FormatRun,
        ),
      )
    }
  }
}

const smallestShrunkSize = 1

/**
 * Shortens a number that doesn't fit. In "General" format it loses decimals and then gets an exponent. Numbers in other
 * formats, and those that still don't fit, are replaced by "#".
 */
function showNarrowNumber(text: SizedText, cell: CellAccess, format: Readonly<CellFormat>, room: number): void {
  if (NumberFormatCache.get(codeOf(format)).isGeneral()) {
    const digitWidth = text.width / Math.max(1, text.layout.codePoints.length)
    for (let digits = Math.min(maxDigits - 1, Math.ceil(room / digitWidth)); digits > 0; digits--) {
      text.setRuns(displayedRuns(cell, format, { digits }))
      if (text.width <= room) return
    }
  }
  text.setRuns(overflowRuns)
}

const merged = new WeakMap<Readonly<CellFont>, WeakMap<Readonly<CellFont>, Readonly<CellFont>>>()

/**
 * Returns the font of a text run, based on that of its cell. The result is cached, because there are few such pairs.
 */
export function fontOver(run: Readonly<CellFont>, cell: Readonly<CellFont>): Readonly<CellFont> {
  let byRun = merged.get(cell)
  if (!byRun) merged.set(cell, (byRun = new WeakMap()))
  let font = byRun.get(run)
  if (!font) byRun.set(run, (font = run.over(cell).share()))
  return font
}
