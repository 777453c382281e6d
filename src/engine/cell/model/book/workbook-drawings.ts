/** What concerns the charts, pictures and pivot tables of several sheets at once. */
import { coEditing } from '../../../common/base/co-editing/co-editing-manager'
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { themeFields, type CThemeColorScheme } from '../../../common/drawing/format/theme'
import { ZylCH } from '../history/change-kinds'
import type { Workbook } from '../workbook'
import type { Worksheet } from '../worksheet'
import { workbookSeams } from './workbook-seams'

/** A drawing as its workbook knows it. */
export interface SheetDrawing {
  readonly id: string
  /** Of the sheet on which it stands. */
  readonly sheetId?: string
  /** Brings what the drawing shows of the sheets up to date. */
  refresh(): void
}

/** Brings the drawing, or all that show something of the sheets, up to date, as one action. */
export function refreshDrawingsOfKind(workbook: Workbook, drawing: SheetDrawing | 'all'): void {
  const drawings = drawing === 'all' ? workbookSeams.getRefreshedDrawings(workbook) : [drawing]
  withLocks(drawings, () => {
    workbook.history.runAction(ActionDescription.Unnamed, () => {
      for (const each of drawings) each.refresh()
    })
  })
}

/** Cells and drawings show other colours from now on. */
export function changeThemeColors({ history, theme }: Workbook, colors: CThemeColorScheme): void {
  history.runAction(ActionDescription.Unnamed, () => {
    themeFields.clrScheme.set(theme, colors)
    history.addChange(ZylCH.Workbook.ThemeColorsChanged, undefined, undefined, undefined)
  })
}

export function refreshThemeColors(workbook: Workbook): void {
  for (const drawing of workbookSeams.getDrawings(workbook)) drawing.refresh()
  workbook.eventBus.trigger('drawWS')
}

function withLocks(drawings: readonly SheetDrawing[], change: () => void): void {
  if (drawings.length === 0) return
  coEditing.requestLocks(new Set(drawings.map(({ id }) => id)), granted => {
    if (granted) change()
  })
}

/** Where an image goes that the user has chosen. */
interface ImageTarget {
  /** Of a shape inside a SmartArt drawing. */
  readonly drawingId?: string
  take?(images: readonly string[]): void
}

export function insertImageIntoSmartArtShape(images: readonly string[], target: ImageTarget): void {
  const { drawingId } = target
  const [image] = images
  const shape = drawingId !== undefined && images.length === 1 ? workbookSeams.findSmartArtShape(drawingId) : undefined
  if (shape && image !== undefined) withLocks([shape], () => shape.insertImage(image))
  else target.take?.(images)
}

/** A shape inside a SmartArt drawing, under the drawing's id. */
export interface SmartArtShape extends SheetDrawing {
  /** Puts the image into the shape, as one action, and selects it. */
  insertImage(image: string): void
}

/** A pivot table or a slicer, as far as it matters for a file. */
export interface PivotCacheUser {
  readonly sheet: Worksheet
  readonly kind: 'pivotTable' | 'slicer'
  readonly cache: PivotCache | undefined
}

interface PivotCache {
  readonly id: string
}

/**
 * Gives every pivot cache the next number, from 0, in the order of the sheets. With a filter only the pivot tables count that
 * it lets pass, and no slicers. Answers how many caches have a number now.
 */
export function numberPivotCachesForSave(
  workbook: Workbook,
  numbers: Map<string, number>,
  filter?: (user: PivotCacheUser) => boolean,
): number {
  const users = workbookSeams.getPivotCacheUsers(workbook)
  const tables = users.filter(user => user.kind === 'pivotTable' && (filter?.(user) ?? true))
  const slicers = filter ? [] : users.filter(({ kind }) => kind === 'slicer')
  for (const { cache } of [...tables, ...slicers]) {
    if (cache && !numbers.has(cache.id)) numbers.set(cache.id, numbers.size)
  }
  return numbers.size
}
