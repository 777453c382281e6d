import type { ColorContext } from '../../common/drawing/format/colors'
import { LineAlignment, type RendererBase } from '../../common/graphics/renderer-base'
import { drawGrapheme } from '../../common/libfont/graphemes'
import { millimetresPerPoint } from '../../common/base/constants/units'
import type { ContainerColumn } from '../blocks/container-column'
import type { PageFrame } from '../blocks/container-owner'
import type { BlockElement } from '../text/block-element'
import { borderColor } from '../text/drawing/text-colors'
import { shapeShownText, textStyleOf } from '../text/layout/text-measuring'
import { isParagraph } from '../text/layout/paragraph-spacing'
import { compiledMarkProps } from '../text/paragraph/compiled-props'
import type { CParagraph } from '../text/paragraph/paragraph'
import type { CSectionProps } from './section-props'
import { BorderPages, CLineNumbering, NumberRestart } from './section-settings'

/** Draws the borders around a page. `isFirst` says whether it is the first page of the section. */
export function drawPageBorders(
  section: CSectionProps,
  text: PageFrame,
  isFirst: boolean,
  renderer: RendererBase,
  context: ColorContext,
): void {
  const { pgBorders } = section.settings
  const { pages = BorderPages.All, isFromPage = false } = pgBorders
  if (pages === (isFirst ? BorderPages.NotFirst : BorderPages.First)) return
  const { width, height } = section.pageSize
  const { left, top, right, bottom } = pgBorders
  const space = (border: typeof left): number => border?.Space ?? 0
  const [x1, x2, y1, y2] = isFromPage
    ? [space(left), width - space(right), space(top), height - space(bottom)]
    : [text.x - space(left), text.xLimit + space(right), text.y - space(top), text.yLimit + space(bottom)]
  const begin = (border: typeof left): number => {
    if (!border?.hasLine) return 0
    const { R, G, B } = borderColor(border, context)
    renderer.setPenColor(R, G, B, 255)
    return border.Size ?? 0
  }
  // A border measured from the edge of the page is drawn on the inner side of its position, one measured from the text
  // on the outer side.
  const [before, behind] = isFromPage
    ? [LineAlignment.After, LineAlignment.Before]
    : [LineAlignment.Before, LineAlignment.After]
  const thickness = { left: begin(left), top: begin(top), right: begin(right), bottom: begin(bottom) }
  const reach = isFromPage ? 0 : 1
  const [fromX, toX] = [x1 - thickness.left * reach, x2 + thickness.right * reach]
  if (begin(top) > 0) renderer.drawHorizontalLine(before, y1, fromX, toX, thickness.top)
  if (begin(bottom) > 0) renderer.drawHorizontalLine(behind, y2, fromX, toX, thickness.bottom)
  if (begin(left) > 0) renderer.drawVerticalLine(before, x1, y1, y2, thickness.left)
  if (begin(right) > 0) renderer.drawVerticalLine(behind, x2, y1, y2, thickness.right)
}

const separatorThickness = millimetresPerPoint / 2

/** Draws the lines between adjacent columns of text, down to the end of the longest column. */
export function drawColumnLines(
  { settings }: CSectionProps,
  columns: readonly ContainerColumn[],
  renderer: RendererBase,
): void {
  if (!settings.cols.sep) return
  const bottom = Math.max(...columns.map(({ bounds }) => bounds.bottom))
  renderer.setPenColor(0, 0, 0, 255)
  for (const [i, { x, y }] of columns.entries()) {
    const before = columns[i - 1]
    if (before) {
      renderer.drawVerticalLine(LineAlignment.Center, (before.xLimit + x) / 2, y, bottom, separatorThickness)
    }
  }
}

/** Default distances in mm from the text to its line numbers: with one column, and with several. */
const numberDistances = [6.35, 3.2] as const

const defaultNumbering = new CLineNumbering().setDefaults().share()

/** Draws the numbers next to the lines of a column. Lines in tables have none. */
export function drawLineNumbers(
  section: CSectionProps,
  column: ContainerColumn,
  elements: readonly BlockElement[],
  renderer: RendererBase,
): void {
  const { lnNumType } = section.settings
  if (!lnNumType) return
  const { countBy = 1, start = 1, distance, restart } = defaultNumbering.copy().merge(lnNumType)
  const right = column.x - (distance ?? numberDistances[section.getColumns(column.page).length > 1 ? 1 : 0])
  for (const paragraph of elements) {
    if (!isParagraph(paragraph) || paragraph.lineNumberStart === undefined) continue
    const style = textStyleOf(compiledMarkProps(paragraph))
    for (const part of paragraph.parts) {
      if (part.page !== column.page || part.column !== column.column) continue
      const first = firstNumberOf(paragraph, part.page, restart === NumberRestart.EachPage ? start : undefined)
      for (let i = part.firstLine; i <= part.lastLine; i++) {
        const number = first + i
        if (number % Math.max(countBy, 1) !== 0) continue
        const clusters = shapeShownText(style, String(number))
        let x = right - clusters.reduce((sum, { width }) => sum + width, 0)
        renderer.setBrushColor(0, 0, 0, 255)
        for (const { grapheme, width, size } of clusters) {
          drawGrapheme(grapheme, renderer, x, part.y + paragraph.lines[i]!.baseline, size)
          x += width
        }
      }
    }
  }
}

/**
 * Returns the difference between the number of a line on a page and its index in the paragraph. `start` is the number
 * with which each page begins, or undefined if the numbers continue there.
 */
function firstNumberOf({ parts, lineNumberStart = 0 }: CParagraph, page: number, start: number | undefined): number {
  const first = parts.find(part => part.page === page)
  return start === undefined || !first || first === parts[0] ? lineNumberStart + 1 : start - first.firstLine
}
