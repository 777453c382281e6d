import type { ObjectLock } from '../../common/base/co-editing/object-lock'
import type { HistoryTarget } from '../../common/base/history/change'
import type { RecordedObject } from '../../common/base/object-registry'
import { onResetEngine } from '../../common/base/reset-engine'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import type { Point } from '../../common/graphics/matrix-2d'
import type { RendererBase } from '../../common/graphics/renderer-base'
import type { OwnLine } from '../../common/graphics/shape-painter'
import type { CBlockContainer } from '../../word/blocks/block-container'
import type { ContainerInput } from '../../word/blocks/container-input'
import type { KeyPress } from '../../word/blocks/text-keys'
import type { CParagraph } from '../../word/text/paragraph/paragraph'
import type { DeleteDirection } from '../../word/text/typing/typing'
import type { PointRect } from '../module/rendering-module'
import type { RawObjects } from '../module/raw-objects'
import type { CPdfDocument } from './pdf-document'
import type { CPdfPage } from './pdf-page'

/** What lies over the picture of a page, from the lowest to the uppermost. */
export const pageLayers = ['drawings', 'annotations', 'fields'] as const
export type PageLayer = (typeof pageLayers)[number]

/** For what objects draw themselves. */
export type DrawingMode = 'screen' | 'print' | 'thumbnail'

/** A press, in points of the unturned page. */
export interface PagePress extends Point {
  /** How many presses came one after the other. */
  readonly presses: number
  readonly extend: boolean
  readonly isFinger: boolean
  /** The finger has rested there. */
  readonly isResting?: boolean
}

/** A form field, an annotation or a drawing. Points are those of the unturned page, y downwards. */
export interface PdfPageObject extends RecordedObject, HistoryTarget {
  readonly layer: PageLayer
  /** Undefined while it stands on none. The lists of pages set it. */
  page: CPdfPage | undefined
  readonly bounds: PointRect
  /** Only of annotations and drawings: see `stackOf`. Missing, or 0, until the object stands on a page. */
  level?: number | undefined
  /** It is painted over the picture of its page: what that shows there is hardly seen any more. Notes and marks hide little of it. */
  readonly covers?: 'all' | 'little' | undefined
  /** Something below it covers the picture of the page, so that this can't show it. `settleStack` finds out. */
  isCovered?: boolean
  /** The numbers of what the opened file has of it, answers included. */
  readonly fileNumbers?: readonly number[] | undefined
  readonly lock?: ObjectLock | undefined
  /** Marked on the screen while the object is active. */
  readonly outlines?: readonly (readonly Point[])[] | undefined
  /** The text that is written into while the object is active. */
  readonly text?: CBlockContainer | undefined
  /** What the keyboard writes into while the object is active. */
  readonly input?: ContainerInput | undefined
  /** True when it has taken the key. For objects without a text. */
  keyDown?(press: KeyPress): boolean
  /** What is selected in its text, for the clipboard: nothing of a password. Missing: it has no text that is written into. */
  readonly selectedText?: string | undefined
  /** Those of all its texts. */
  getParagraphs?(): readonly CParagraph[]
  /** By which it is selected, moved, sized and written into. */
  readonly drawing?: GraphicObjectBase | undefined

  /** Of its drawing. */
  readonly ownLine?: OwnLine | undefined

  /** In mm of the unturned page. */
  draw(renderer: RendererBase, mode: DrawingMode): void
  /** While it is active, it follows the finger that holds it. */
  readonly isMovable?: boolean | undefined
  /** Missing: always. */
  isShown?(mode: DrawingMode): boolean
  hitTest(point: Point): boolean
  /** The mouse comes, or goes. */
  hover?(isOver: boolean): void
  press?(press: PagePress): void
  drag?(point: Point): void
  /** `isInside`: the pointer is still over the object. */
  release?(point: Point, isInside: boolean): void
  /** It gets what is typed. */
  activate?(): void
  /** What was changed in it counts from now on. */
  deactivate?(): void
  /** Takes what the keyboard deletes: of its text, or all of it. Part of a step. */
  remove(direction?: DeleteDirection, byWord?: boolean): void
  /** False when there is nothing to select. */
  selectAll?(): boolean
  /** Also in undo and redo. */
  onDrawingChanged?(): void
  /** A step has changed its drawing. Part of that step. */
  takeDrawing?(): void
  /** Brings up to date what changes have marked. */
  layOut?(): void
}

/** The object on the page that a drawing belongs to. */
export const drawingHolders = new WeakMap<GraphicObjectBase, PdfPageObject>()

/** What saving writes of the objects of one layer: a record for each that is another one than in the opened file. */
export interface ChangedObjects {
  readonly records: readonly Uint8Array<ArrayBuffer>[]
  /** The numbers of those that have left the file. */
  readonly removed: readonly number[]
  /** Of those that lie above each other in one stack: their levels, by their numbers. */
  readonly levels?: ReadonlyMap<number, number>
  /** Some lie above others now that lay above them. */
  readonly isReordered?: boolean
}

/** Brings one kind of objects into documents. Without any, files are only read. */
export interface PageObjectHooks {
  /** Puts the objects of an opened file onto their pages, beginning with `firstPage`. Nothing is recorded. */
  load(document: CPdfDocument, objects: RawObjects, firstPage: number): void
  /** Missing: the uppermost one whose `hitTest` says so. */
  objectAt?(page: CPdfPage, point: Point): PdfPageObject | undefined
  /** The names of the fonts that the pages need. */
  fontsOf?(pages: readonly CPdfPage[]): Iterable<string>
  writeChanges(document: CPdfDocument): ChangedObjects | Promise<ChangedObjects>
}

const hooksOfLayers = new Map<PageLayer, PageObjectHooks>()
onResetEngine(() => hooksOfLayers.clear())

export function registerPageObjects(layer: PageLayer, hooks: PageObjectHooks): void {
  hooksOfLayers.set(layer, hooks)
}

export function pageObjectHooks(): readonly PageObjectHooks[] {
  return pageLayers.flatMap(layer => hooksOfLayers.get(layer) ?? [])
}

export function isPageObject(object: object): object is PdfPageObject {
  return 'layer' in object && 'bounds' in object && 'hitTest' in object
}

/** The uppermost object at a point of the page. */
export function objectAt(page: CPdfPage, point: Point): PdfPageObject | undefined {
  for (const layer of pageLayers.toReversed()) {
    const hooks = hooksOfLayers.get(layer)
    const found = hooks?.objectAt
      ? hooks.objectAt(page, point)
      : page.objects[layer].findLast(object => object.hitTest(point))
    if (found) return found
  }
  return undefined
}
