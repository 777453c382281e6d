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

/**
 * Kinds of objects that are painted over the picture of a page, the lowest first. Drawings and annotations share one
 * stack: see `stackOf`.
 */
export const pageLayers = ['drawings', 'annotations', 'fields'] as const
export type PageLayer = (typeof pageLayers)[number]

/** Purpose for which objects are drawn. */
export type DrawingMode = 'screen' | 'print' | 'thumbnail'

/** A press on a page, in points of the unrotated page. */
export interface PagePress extends Point {
  /** Number of presses in quick succession. */
  readonly presses: number
  readonly extend: boolean
  readonly isFinger: boolean
  /** Whether the finger has rested there, as in a long press. */
  readonly isResting?: boolean
}

/**
 * A form field, annotation or drawing on a page. Its positions are in points of the unrotated page, with y pointing
 * down.
 */
export interface PdfPageObject extends RecordedObject, HistoryTarget {
  readonly layer: PageLayer
  /** Page of the object, or undefined if it is on none. Set by `pageObjectLists`. */
  page: CPdfPage | undefined
  readonly bounds: PointRect
  /**
   * Position in the stack of annotations and drawings, where higher levels are on top (see `stackOf`). 0 or undefined
   * until the object is on a page.
   */
  level?: number | undefined
  /**
   * How much the object hides of the page's own picture: "little" for notes and text marks. Undefined if it isn't
   * painted over that picture.
   */
  readonly covers?: 'all' | 'little' | undefined
  /**
   * Whether a lower object hides the page's own picture here, so that this object must be painted over it too. Set by
   * `settleStack`.
   */
  isCovered?: boolean
  /** Object numbers of everything that the opened file stores for this object, including replies to a comment. */
  readonly fileNumbers?: readonly number[] | undefined
  readonly lock?: ObjectLock | undefined
  /** Outlines that are marked on the screen while the object is active. */
  readonly outlines?: readonly (readonly Point[])[] | undefined
  /** Text that the user edits while the object is active. */
  readonly text?: CBlockContainer | undefined
  /** Receives keyboard input while the object is active. */
  readonly input?: ContainerInput | undefined
  /** Handles a key press. Returns whether the key was used. Only needed by objects without a text. */
  keyDown?(press: KeyPress): boolean
  /** Selected text for the clipboard, without passwords. Undefined if the object has no text that can be edited. */
  readonly selectedText?: string | undefined
  /** Text that is visible in the object and that people can search for. A password is masked. */
  readonly shownText?: string | undefined
  /** Value of a field that contains text. Unlike `shownText`, it doesn't have the number format of the field. */
  readonly valueText?: string | undefined
  /** Replaces texts of the object that no page shows with what `hide` returns for them. Must be called in an action. */
  hideUnseen?(hide: (text: string) => string): void
  /** Returns the paragraphs of all texts in the object. */
  getParagraphs?(): readonly CParagraph[]
  /** Drawing with which the object is selected, moved, resized and edited. */
  readonly drawing?: GraphicObjectBase | undefined

  /** Dashes, and the fill of line endings, that replace those of the drawing. */
  readonly ownLine?: OwnLine | undefined

  /** Draws what lies below the annotations and drawings on a form field. Called before all other drawing. */
  drawBackground?(renderer: RendererBase, mode: DrawingMode): void
  /** Draws the object in mm of the unrotated page. */
  draw(renderer: RendererBase, mode: DrawingMode): void
  /** Draws an object with text like `draw`, but even if the page's own picture shows it. Missing for drawings. */
  drawWhole?(renderer: RendererBase): void
  /** Whether the active object can be dragged. */
  readonly isMovable?: boolean | undefined
  /** Whether the object marks text of the page. A long press then selects a word of it instead of the object. */
  readonly marksText?: boolean | undefined
  /** Whether a form field reacts to taps. Missing for other objects. */
  readonly answers?: boolean | undefined
  /** Whether the object is visible in this mode. If missing, it always is. */
  isShown?(mode: DrawingMode): boolean
  hitTest(point: Point): boolean
  /** Called when the mouse enters or leaves the object. */
  hover?(isOver: boolean): void
  press?(press: PagePress): void
  drag?(point: Point): void
  /** Called when the press ends. `isInside` tells whether the pointer is still over the object. */
  release?(point: Point, isInside: boolean): void
  /** Called when the object becomes active and receives what is typed. */
  activate?(): void
  /** Called instead of `activate` when the object was only left for an undo or redo. */
  resume?(): void
  /** Called when the object is no longer active. Changes that were made in it take effect now. */
  deactivate?(): void
  /** Deletes what a delete key removes: a part of the text, or the whole object. Must be called in an action. */
  remove(direction?: DeleteDirection, byWord?: boolean): void
  /** Selects the whole content. Returns false if there is nothing to select. */
  selectAll?(): boolean
  /** Called when the drawing of the object has changed, also by undo and redo. */
  onDrawingChanged?(): void
  /** Copies changes of the drawing to the object's own data. Called in the action that has changed the drawing. */
  applyDrawing?(): void
  /** Updates the layout after changes. */
  layOut?(): void
}

/** Maps each drawing to its object on the page. */
export const drawingHolders = new WeakMap<GraphicObjectBase, PdfPageObject>()

/** Changes of the objects of one layer, as they are saved. */
export interface ChangedObjects {
  /** One record for each object that is new or differs from the opened file. */
  readonly records: readonly Uint8Array<ArrayBuffer>[]
  /** Numbers of the objects that were removed from the file. */
  readonly removed: readonly number[]
  /** Levels of the objects in the shared stack, by object number. */
  readonly levels?: ReadonlyMap<number, number>
  /** Whether objects from the opened file have changed their order. */
  readonly isReordered?: boolean
}

/** Loads and saves one kind of page object. If none is registered, files can only be read. */
export interface PageObjectHooks {
  /**
   * Puts the objects of a file onto their pages, without undo. `firstPage` is the index in the document of the file's
   * first page.
   */
  load(document: CPdfDocument, objects: RawObjects, firstPage: number): void
  /** Returns the object at a point. If missing, it is the topmost object whose `hitTest` returns true. */
  objectAt?(page: CPdfPage, point: Point): PdfPageObject | undefined
  /** Returns the names of the fonts that the pages need. */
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

/** Returns the topmost object at a point of the page, or undefined if there is none. */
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
