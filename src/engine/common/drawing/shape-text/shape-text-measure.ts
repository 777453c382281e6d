import type { CBlockContainer } from '../../../word/blocks/block-container'
import { recalculateColumn } from '../../../word/blocks/container-layout'
import { getMinMaxContentWidth } from '../../../word/blocks/content-widths'
import { isParagraph, paragraphEdges } from '../../../word/text/layout/paragraph-spacing'
import { TextWrap } from '../../base/constants/drawing-codes'
import type { CTextBodyProps } from '../format/text-body-properties'
import { isStacked } from './body-props'

// All lengths in this file are in mm.

/** Height of the layout area for text that can be of any length. */
const endless = 100_000
/** Width at which every line holds a single character. */
const oneLetter = 0.01
const mostColumns = 16

export interface TextSize {
  readonly width: number
  readonly height: number
}

export interface MeasuredText extends TextSize {
  /** Whether all text fits into the box. */
  readonly fits: boolean
}

/**
 * Lays out the text of a shape for a box. The text begins at (0, 0) and is positioned separately, so that a shape that
 * moves keeps its lines.
 */
export function measureShapeText(
  text: CBlockContainer,
  bodyPr: Readonly<CTextBodyProps>,
  { width, height }: TextSize,
): MeasuredText {
  const count = Math.min(Math.max(Math.trunc(bodyPr.numCol ?? 1), 1), mostColumns)
  if (count > 1 && !isStacked(bodyPr)) return measureColumns(text, bodyPr, { width, height }, count)
  const lineWidth = isStacked(bodyPr) ? oneLetter : widthOfLines(text, bodyPr, width)
  layOutColumn(text, 0, { x: 0, width: lineWidth, height: endless })
  text.columns.length = 1
  const measured = heightOf(text, bodyPr)
  const shown = isStacked(bodyPr) ? widestLine(text) : lineWidth
  return { width: shown, height: measured, fits: measured <= height + tolerance }
}

const tolerance = 0.001

function widthOfLines(text: CBlockContainer, { wrap, anchorCtr }: Readonly<CTextBodyProps>, width: number): number {
  const isWrapped = wrap !== TextWrap.none
  if (isWrapped && !anchorCtr) return width
  const { maximum } = getMinMaxContentWidth(text)
  return isWrapped ? Math.min(maximum, width) : maximum
}

function widestLine({ content }: CBlockContainer): number {
  let widest = 0
  for (const element of content) {
    if (!isParagraph(element)) continue
    for (const { ranges } of element.lines) for (const range of ranges) widest = Math.max(widest, range.width)
  }
  return widest
}

interface ColumnBox extends TextSize {
  readonly x: number
}

/** Lays out one column and returns whether the text ends in it. */
function layOutColumn(text: CBlockContainer, column: number, { x, width, height }: ColumnBox): boolean {
  const page = text.pageOfColumn(column)
  recalculateColumn(text, column, { x, y: 0, xLimit: x + width, yLimit: height, page, column })
  return text.columns[column]?.next === undefined
}

function measureColumns(
  text: CBlockContainer,
  { spcCol = 0, rtlCol }: Readonly<CTextBodyProps>,
  box: TextSize,
  count: number,
): MeasuredText {
  let shown = box.width
  const boxOf = (column: number, height: number): ColumnBox => {
    const width = Math.max((shown - spcCol * (count - 1)) / count, oneLetter)
    const position = rtlCol ? count - 1 - column : column
    return { x: position * (width + spcCol), width, height }
  }
  const layOut = (width: number): ColumnsResult => {
    shown = width
    let column = 0
    while (!layOutColumn(text, column, boxOf(column, box.height)) && column < count - 1) column++
    const fits = text.columns[column]?.next === undefined
    text.columns.length = column + 1
    return { fits, height: lowestEnd(text) }
  }
  const fits = fitWidthToColumns(layOut, box.width)
  // The rest of the text continues below the box of the last column.
  if (!fits) layOutColumn(text, count - 1, boxOf(count - 1, endless))
  return { width: shown, height: lowestEnd(text), fits }
}

function lowestEnd({ columns }: CBlockContainer): number {
  return Math.max(...columns.map(({ bounds }) => bounds.bottom))
}

/** Returns the height of a text. Without `spcFirstLastPara`, the space after the last paragraph doesn't count. */
function heightOf(text: CBlockContainer, { spcFirstLastPara }: Readonly<CTextBodyProps>): number {
  const last = text.content.at(-1)
  const after = !spcFirstLastPara && isParagraph(last) ? paragraphEdges(last).spaceAfter : 0
  return Math.max(lowestEnd(text) - after, 0)
}

/** Result of laying out a text in columns at some width. */
interface ColumnsResult {
  /** Whether all text fits into the columns. */
  readonly fits: boolean
  /** Height of the text, in mm. */
  readonly height: number
}

const mostWidenings = 5
const precision = 0.1
const margin = 0.01

/**
 * Lays out a text at the narrowest width at which it fits into its columns, starting at `minWidth`, in mm. Returns
 * whether it fits.
 */
export function fitWidthToColumns(layOut: (width: number) => ColumnsResult, minWidth: number): boolean {
  const { fits, height: step } = layOut(minWidth)
  if (fits || !(step > 0)) return fits
  // Each step is as long as the text is high. If even the last step from 0 ended below `minWidth`, all widths would be
  // known to be too small.
  const start = (mostWidenings + 1) * step <= minWidth ? minWidth : 0
  let high = start + step
  for (let widenings = 0; !layOut(high).fits && widenings < mostWidenings; widenings++) high += step
  let low = Math.min(minWidth, high)
  while (high - low > precision) {
    const middle = low + (high - low) / 2
    if (layOut(middle).fits) high = middle
    else low = middle
  }
  return layOut(high + margin).fits
}
