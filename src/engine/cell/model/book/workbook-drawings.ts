/** Operations of the workbook on charts, pictures and pivot tables of several sheets. */
import { coEditing } from '../../../common/base/co-editing/co-editing-manager'
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import type { Workbook } from '../workbook'
import type { Worksheet } from '../worksheet'
import { workbookSeams } from './workbook-seams'

/** The part of a drawing that the workbook needs. */
export interface SheetDrawing {
  readonly id: string
  /** Id of the sheet that contains the drawing. */
  readonly sheetId?: string
  /** Updates everything that the drawing shows of the sheets. */
  refresh(): void
}

/** Updates one drawing, or all that depend on the contents of sheets, in a single action. */
export function refreshDrawingsOfKind(workbook: Workbook, drawing: SheetDrawing | 'all'): void {
  const drawings = drawing === 'all' ? workbookSeams.getRefreshedDrawings(workbook) : [drawing]
  withLocks(drawings, () => {
    workbook.history.runAction(ActionDescription.Unnamed, () => {
      for (const each of drawings) each.refresh()
    })
  })
}

function withLocks(drawings: readonly SheetDrawing[], change: () => void): void {
  if (drawings.length === 0) return
  coEditing.requestLocks(new Set(drawings.map(({ id }) => id)), granted => {
    if (granted) change()
  })
}

/** Destination of an image that the user has chosen. */
interface ImageTarget {
  /** Id of a shape inside a SmartArt drawing. */
  readonly drawingId?: string
  receive?(images: readonly string[]): void
}

export function insertImageIntoSmartArtShape(images: readonly string[], target: ImageTarget): void {
  const { drawingId } = target
  const [image] = images
  const shape = drawingId !== undefined && images.length === 1 ? workbookSeams.findSmartArtShape(drawingId) : undefined
  if (shape && image !== undefined) withLocks([shape], () => shape.insertImage(image))
  else target.receive?.(images)
}

/** A shape inside a SmartArt drawing. Its `id` is that of the whole drawing. */
export interface SmartArtShape extends SheetDrawing {
  /** Fills the shape with the image in a single action, and selects it. */
  insertImage(image: string): void
}

/** A pivot table or slicer, with the information needed to save its cache. */
export interface PivotCacheUser {
  readonly sheet: Worksheet
  readonly kind: 'pivotTable' | 'slicer'
  readonly cache: PivotCache | undefined
}

interface PivotCache {
  readonly id: string
}

/**
 * Gives each pivot cache a number, from 0, in the order in which the pivot tables and then the slicers of the workbook
 * use them. With a filter, only the pivot tables that it accepts are taken into account, and no slicers. Returns the
 * number of caches in `numbers`.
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
