import type { PageFrame } from '../blocks/container-owner'
import { CPageMargins, CPageSize, CSectionColumn, CSectionColumns, type CSectionSettings } from './section-settings'
import type { SectionsDocument } from './sections-document'

/** Left and right edge of a column, in mm on the page. */
export interface ColumnFrame {
  readonly x: number
  readonly xLimit: number
}

/** Smallest width and height of a page, in mm. */
const leastPage = 10
/** Largest width and height of a page, in mm. */
const greatestPage = 2000
/** Smallest width of a column, and smallest width and height of the text on a page, in mm. */
const least = 10
const mostColumns = 45
const tolerance = 0.001

const defaultSize = new CPageSize().setDefaults().share()
const defaultMargins = new CPageMargins().setDefaults().share()
const defaultColumns = new CSectionColumns().setDefaults().share()

/** Returns the page size of a section in mm. A size that no page can have is replaced with A4. */
export function pageSizeOf({ pgSz }: Readonly<CSectionSettings>): { readonly width: number; readonly height: number } {
  const { w: width = 210, h: height = 297 } = defaultSize.copy().merge(pgSz)
  const isSize = [width, height].every(length => leastPage <= length && length <= greatestPage)
  return isSize ? { width, height } : { width: 210, height: 297 }
}

/** Returns the box of the text on a page, in mm. Margins that leave no room are reduced. */
export function frameOf(
  settings: Readonly<CSectionSettings>,
  page: number,
  document: Pick<SectionsDocument, 'mirrorMargins' | 'gutterAtTop'> | undefined,
): PageFrame {
  const { width, height } = pageSizeOf(settings)
  const { left = 0, top = 0, right = 0, bottom = 0, gutter = 0 } = defaultMargins.copy().merge(settings.pgMar)
  const isMirrored = document?.mirrorMargins === true && page % 2 === 1
  let [x, xLimit] = isMirrored ? [right, width - left] : [left, width - right]
  let y = Math.abs(top)
  if (gutter > tolerance) {
    if (document?.gutterAtTop) y += gutter
    else if (isMirrored === (settings.rtlGutter === true)) x += gutter
    else xLimit -= gutter
  }
  const yLimit = height - Math.abs(bottom)
  x = Math.max(0, Math.min(x, width - least))
  y = Math.min(y, height - least)
  return { x, y, xLimit: Math.max(xLimit, x + least), yLimit: Math.max(yLimit, y + least) }
}

/**
 * Returns columns from the user interface, adjusted to the width of the text. Columns of unequal width fill it exactly:
 * what doesn't fit is cut off, and the last column gets the remaining width.
 */
export function fitColumns(requestedColumns: Readonly<CSectionColumns>, available: number): CSectionColumns {
  const fitted = requestedColumns.copy()
  if (requestedColumns.equalWidth !== false) return fitted
  const columns: CSectionColumn[] = []
  let usedWidth = 0
  const stated = requestedColumns.cols ?? []
  for (const [i, { w = 0, space = 0 }] of stated.entries()) {
    const rest = available - usedWidth
    if (rest <= 0) break
    columns.push(new CSectionColumn({ w: Math.min(w, rest), space }))
    usedWidth += Math.min(w, rest)
    if (w > rest) break
    if (i < stated.length - 1) usedWidth += space
  }
  const last = columns.at(-1)
  if (last) {
    // If a space was counted for a column that has no room, the last column gets this space too.
    const before = columns.slice(0, -1).reduce((sum, { w = 0, space = 0 }) => sum + w + space, 0)
    if (available - before - (last.w ?? 0) > tolerance) last.w = available - before
  }
  fitted.cols = columns
  fitted.num = stated.length
  return fitted
}

/**
 * Returns the columns in the text area of a page. Columns without room are left out. Columns of equal width fill the
 * whole area.
 */
export function columnsOf({ cols }: Readonly<CSectionSettings>, { x, xLimit }: PageFrame): readonly ColumnFrame[] {
  const { equalWidth, num = 1, space = 0, cols: stated = [] } = defaultColumns.copy().merge(cols)
  const width = xLimit - x
  if (!equalWidth && stated.length > 0) {
    const columns: ColumnFrame[] = []
    let left = x
    for (const { w = 0, space: behind = 0 } of stated.slice(0, mostColumns)) {
      if (left + least > xLimit) break
      const right = Math.min(left + Math.max(w, least), xLimit)
      columns.push({ x: left, xLimit: right })
      left = right + Math.max(behind, 0)
    }
    return columns.length > 0 ? columns : [{ x, xLimit }]
  }
  const between = Math.max(space, 0)
  const fitting = Math.floor((width + between) / (least + between))
  const count = Math.max(1, Math.min(num, mostColumns, fitting))
  const each = (width - between * (count - 1)) / count
  return Array.from({ length: count }, (_, i) => {
    const left = x + i * (each + between)
    return { x: left, xLimit: i === count - 1 ? xLimit : left + each }
  })
}
