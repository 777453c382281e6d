/** Where copied cells go, and what they need there. */
import { devicePixelsToLayout } from '../../../common/base/platform'
import type { ButtonPlace } from '../../../common/clipboard/paste-options-manager'
import type { PasteSpecialState } from '../../../common/clipboard/paste-special-state'
import type { PastedSheet } from '../../../common/clipboard/sheet-payload'
import { functionSeams } from '../../formula/functions/function-seams'
import { CellRectangle, lastSheetColumn, lastSheetRow } from '../../model/cell-rectangle'
import type { Workbook } from '../../model/workbook'
import { workbookSeams } from '../../model/workbook-seams'
import type { Worksheet } from '../../model/worksheet'
import { rangeArea } from '../sheet/cell-geometry'
import type { SheetGridView } from '../sheet/sheet-grid-view'
import { type CopiedPlace, readCopiedPlace, workbookIdOf } from './copied-workbook'

export interface CopiedSize {
  readonly width: number
  readonly height: number
}

/**
 * One selected range that the copied cells fill several times is filled with them; any other gets them once, from its first cell on.
 * Of several ranges each has to suit; undefined when one does not.
 */
export function pasteTargetRanges(
  selected: readonly CellRectangle[],
  { width, height }: CopiedSize,
): readonly CellRectangle[] | undefined {
  const fits = (range: CellRectangle): boolean =>
    range.isOneCell() ||
    (range.width % width === 0 && (range.height % height === 0 || height === 1)) ||
    (range.height % height === 0 && width === 1)
  if (selected.length > 1 && !selected.every(fits)) return undefined
  return selected.map(range => {
    const { c1, r1 } = range
    const isFilled = range.width % width === 0 && range.height % height === 0
    return isFilled ? range : new CellRectangle(c1, r1, c1 + width - 1, r1 + height - 1)
  })
}

export function isOnSheet({ c2, r2 }: CellRectangle): boolean {
  return c2 <= lastSheetColumn && r2 <= lastSheetRow
}

/** The target in blocks of the copied size. */
export function* blocksOf({ c1, r1, c2, r2 }: CellRectangle, { width, height }: CopiedSize): Generator<CellRectangle> {
  for (let row = r1; row <= r2; row += height) {
    for (let column = c1; column <= c2; column += width) {
      yield new CellRectangle(column, row, Math.min(column + width - 1, c2), Math.min(row + height - 1, r2))
    }
  }
}

/** Beside the last cell of the range that can be seen, in layout pixels; undefined while none can. */
export function pasteOptionsButtonRect(view: SheetGridView, range: CellRectangle): ButtonPlace | undefined {
  const parts = view.panes().flatMap(pane => {
    const shown = pane.range.intersection(range)
    return shown ? { pane, r2: shown.r2, c2: shown.c2 } : []
  })
  const [last] = parts.toSorted((one, other) => other.r2 - one.r2 || other.c2 - one.c2)
  if (!last) return undefined
  const { pane, r2, c2 } = last
  const { left, right, bottom } = rangeArea(view, new CellRectangle(c2, r2), pane)
  const end = view.toCanvasX(left, right - left) + right - left
  return { x: devicePixelsToLayout(end), y: devicePixelsToLayout(Math.min(bottom, pane.clip.bottom)) }
}

export const LinkSourceType = {
  SameSheet: 0,
  OtherSheet: 1,
  /** A workbook that this one has a link to. */
  KnownBook: -1,
  NewBook: -2,
} as const
export type LinkSourceType = (typeof LinkSourceType)[keyof typeof LinkSourceType]

/** Where links to copied cells lead. */
export interface LinkSource {
  readonly type: LinkSourceType
  readonly place: CopiedPlace
  /** Of the target's own workbook. */
  readonly sheet?: Worksheet
}

/**
 * Undefined when nothing can be linked to the copied cells: their sheet is gone, nobody knows what their document is called, or it
 * is called like this one, to which a link would lead back.
 */
export function classifyLinkSource({ workbook, id }: Worksheet, { coreProps }: Workbook): LinkSource | undefined {
  const { SameSheet, OtherSheet, KnownBook, NewBook } = LinkSourceType
  const place = readCopiedPlace(coreProps.props)
  if (place?.workbookId === workbookIdOf(workbook)) {
    const sheet = workbook.sheetsById.get(place.sheetId)
    return sheet && { type: sheet.id === id ? SameSheet : OtherSheet, place, sheet }
  }
  if (!place?.source.title || place.source.title === functionSeams.getDocumentTitle(workbook)) return undefined
  const known = workbookSeams.findLink(workbook, place.source)
  return { type: known === 'new' ? NewBook : KnownBook, place }
}

/** Whether the paste brings something that belongs to the workbook as a whole: tables, which have names there, or a link to another workbook. */
export function pasteAddsWorkbookObjects(
  target: Worksheet,
  { sheet, range }: PastedSheet,
  { kind, tables }: PasteSpecialState,
): boolean {
  if (kind === 'link') return classifyLinkSource(target, sheet.workbook)?.type === LinkSourceType.NewBook
  const { r1, c1 } = target.selection.activeRange
  const [down, right] = [r1 - range.r1, c1 - range.c1]
  return (
    tables &&
    sheet.tables.some(({ ref }) => {
      if (!ref || !range.contains(ref)) return false
      const moved = new CellRectangle(ref.c1 + right, ref.r1 + down, ref.c2 + right, ref.r2 + down)
      return !target.autoFilters.owners.some(owner => owner.ref.intersects(moved))
    })
  )
}
