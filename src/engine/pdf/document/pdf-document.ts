import type { HistoryTarget } from '../../common/base/history/change'
import type { HistoryDocument } from '../../common/base/history/history'
import { objectRegistry } from '../../common/base/object-registry'
import { millimetresPerPoint } from '../../common/base/constants/units'
import {
  restoreSelectionSnapshot,
  type SelectionEntry,
  takeSelectionSnapshot,
} from '../../common/drawing/control/selection/selection-snapshot'
import { createDefaultTheme } from '../../common/drawing/format/default-theme'
import { Stale } from '../../common/drawing/objects/drawing-staleness'
import type { CDrawingTheme } from '../../common/drawing/format/theme'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { Shape } from '../../common/drawing/objects/shape/shape'
import { CShapeGroup } from '../../common/drawing/objects/shape/shape-group'
import type { ViewPort } from '../../common/page/view-port'
import { pageOfA4, type ContainerDocument, type PageFrame } from '../../word/blocks/container-owner'
import { forgetLayout } from '../../word/blocks/container-layout'
import { paragraphsOf } from '../../word/blocks/container-selection'
import type { CParagraph } from '../../word/text/paragraph/paragraph'
import { TextSurroundings } from '../../word/text/paragraph/text-surroundings'
import { CStyleCollection } from '../../word/text/styles/style-collection'
import { PdfDrawings } from '../drawings/pdf-drawings'
import type { PdfEditor } from '../editor/pdf-editor'
import type { CPdfFile } from '../file/pdf-file'
import type { PointRect } from '../module/rendering-module'
import type { RawObjects } from '../module/raw-objects'
import { ActiveObjects, blurActiveObject } from './active-object'
import { ActionState, doAction } from './history-actions'
import { type PageLayer, pageLayers, pageObjectHooks, type PdfPageObject } from './page-object'
import { settleStack } from './page-stack'
import { bandOf } from './page-transforms'
import { CPdfPage } from './pdf-page'

/**
 * An open PDF file in the editor: its pages and the objects on them. Most of its operations are functions in the
 * modules beside this one, which take the document as their first parameter. Must be created in
 * `objectRegistry.whileLoading`.
 */
export class CPdfDocument implements HistoryTarget, HistoryDocument, ContainerDocument {
  readonly id = objectRegistry.newId()
  readonly editor: PdfEditor | undefined
  viewPort: ViewPort | undefined = undefined
  /** The open file, or undefined until one is open. */
  file: CPdfFile | undefined = undefined
  /** Pages in their order. Use `pageList` to change them. */
  readonly pages: CPdfPage[] = []
  private havePagesMoved = false
  /** Pages in the order in which they were last shown. */
  private shownPages: readonly CPdfPage[] = []
  /** First object number that the opened file doesn't use. */
  startId = 1

  /** Page indexes in the opened file of the annotations and fields that several pages list, by object number. */
  sharedAnnotations: RawObjects['sharedAnnotations'] = new Map()

  readonly action = new ActionState()
  readonly active = new ActiveObjects()
  readonly pageDrawings = new PdfDrawings(this)
  /**
   * Whether texts are being laid out again because fonts were loaded. Changes that drawings report meanwhile don't
   * count.
   */
  isMeasuring = false
  /** Counter that grows whenever the comments in the document may have changed. */
  commentChanges = 0
  /** Objects whose appearance or page has changed since they were last shown. */
  readonly changedObjects = new Set<PdfPageObject>()
  /** Page and position where each object was last shown. */
  private readonly shownPlaces = new WeakMap<PdfPageObject, PlaceOfObject>()
  private ownSurroundings: TextSurroundings | undefined = undefined
  private ownColors: { readonly theme: CDrawingTheme } | undefined = undefined

  constructor(editor?: PdfEditor) {
    this.editor = editor
    objectRegistry.register(this)
  }

  /** Takes over the pages of an opened file with their form fields, annotations and drawings. */
  open(file: CPdfFile, objects: RawObjects | undefined): void {
    this.file = file
    // A first attempt may have stopped halfway because code had to be loaded.
    this.pages.length = 0
    this.pages.push(...objectRegistry.whileLoading(() => file.pages.map(entry => new CPdfPage(entry))))
    this.pages.forEach((page, index) => Object.assign(page, { document: this, index }))
    this.shownPages = [...this.pages]
    this.startId = file.module.getStartID()
    if (objects) this.sharedAnnotations = objects.sharedAnnotations
    if (objects) for (const hooks of pageObjectHooks()) hooks.load(this, objects, 0)
    // Tables are not formatted while anything is being read.
    objectRegistry.whileNotReading(() => this.showChanges())
  }

  /** Called when pages were added, removed or moved, also by undo and redo. */
  pagesMoved(): void {
    this.pages.forEach((page, index) => {
      if (page.index === index) return
      page.index = index
      // Drawings and their texts know the number of their page.
      for (const layer of pageLayers) for (const object of page.objects[layer]) this.changedObjects.add(object)
    })
    if (this.file) this.file.pages = this.pages.map(({ entry }) => entry)
    this.havePagesMoved = true
    this.commentChanges++
  }

  /** Whether the pages differ from those in the file, in number or order. */
  get arePagesChanged(): boolean {
    const { module } = this.file ?? {}
    const count = module?.getPages().length ?? 0
    return count !== this.pages.length || this.pages.some(({ entry }, index) => entry.originIndex !== index)
  }

  /**
   * Places where the user has changed objects since they were last shown. If pages were added, removed or moved, it is
   * the first page that is now in another's place.
   */
  get changedPlaces(): readonly PlaceOfObject[] {
    const { pages, shownPages } = this
    if (this.havePagesMoved) {
      const page = pages.find((shown, index) => shown !== shownPages[index]) ?? pages.at(-1)
      return page ? [{ page, bounds: { left: 0, top: 0, right: page.width, bottom: page.height } }] : []
    }
    const changed = [...this.changedObjects]
    // Fields that can't be filled in mostly follow from others, such as a sum.
    const chosen = changed.filter(({ answers }) => answers !== false)
    return (chosen.length > 0 ? chosen : changed).flatMap(object => {
      const { page, bounds } = object
      return page ? { page, bounds } : (this.shownPlaces.get(object) ?? [])
    })
  }

  /** Lays out the changed objects and repaints the parts of pages that look different. */
  showChanges(): void {
    if (this.havePagesMoved) {
      this.havePagesMoved = false
      this.shownPages = [...this.pages]
      this.editor?.viewer.pagesMoved()
    }
    const changed = [...this.changedObjects]
    this.changedObjects.clear()
    const pages = new Set<CPdfPage>()
    for (const object of changed) {
      object.layOut?.()
      for (const page of [object.page, this.shownPlaces.get(object)?.page]) if (page) pages.add(page)
    }
    for (const object of new Set([...changed, ...[...pages].flatMap(settleStack)])) this.showObject(object)
    // The frame of the active object moves with it.
    if (this.active.current && changed.includes(this.active.current)) this.editor?.page?.overlayChanged()
  }

  /** Repaints the places where the object was and where it is now. */
  private showObject(object: PdfPageObject): void {
    const before = this.shownPlaces.get(object)
    if (before) this.viewPort?.pageChanged(before.page.index, bandOf(before.page, before.bounds))
    const { page, bounds } = object
    if (page) {
      this.shownPlaces.set(object, { page, bounds })
      this.viewPort?.pageChanged(page.index, bandOf(page, bounds))
    } else this.shownPlaces.delete(object)
  }

  /** Lays out all texts again after fonts were loaded late. This doesn't count as a change. */
  measureTexts(): void {
    this.isMeasuring = true
    for (const paragraph of this.getAllParagraphs()) paragraph.onContentChanged()
    for (const { drawing } of this.objectsOf('drawings')) {
      if (drawing?.kind === 'chart') drawing.invalidate(Stale.Content)
      if (drawing instanceof CShapeGroup) drawing.allDrawings.forEach(measurePrompt)
    }
    this.isMeasuring = false
  }

  objectsOf(layer: PageLayer): readonly PdfPageObject[] {
    return this.pages.flatMap(({ objects }) => objects[layer])
  }

  // Members that texts use

  get surroundings(): TextSurroundings {
    const { theme } = this.colorContext
    return (this.ownSurroundings ??= objectRegistry.withoutRegistration(
      () => new TextSurroundings({ styles: new CStyleCollection(), theme }),
    ))
  }

  get colorContext(): { readonly theme: CDrawingTheme } {
    return (this.ownColors ??= objectRegistry.withoutRegistration(() => ({ theme: createDefaultTheme() })))
  }

  get isRestricted(): boolean {
    return this.editor?.permits('edit') === false
  }

  getPageFrame(page: number): PageFrame {
    const { width, height } = this.pages[page] ?? {}
    if (width === undefined || height === undefined) return pageOfA4
    return { x: 0, y: 0, xLimit: width * millimetresPerPoint, yLimit: height * millimetresPerPoint }
  }

  getContentFrame(page: number): PageFrame {
    return this.getPageFrame(page)
  }

  runAction(description: number, step: () => void): boolean {
    return doAction(this, description, () => {
      step()
      return true
    })
  }

  // Members that the history uses

  /** Returns the selected drawings, with the cursor in their text. Other active objects aren't restored. */
  getSelectionState(): readonly SelectionEntry[] {
    return takeSelectionSnapshot(this.pageDrawings.controller)
  }

  setSelectionState(state: unknown): void {
    if (!Array.isArray(state)) return
    restoreSelectionSnapshot(this.pageDrawings.controller, state)
    this.pageDrawings.selectionChanged()
  }

  /**
   * Called before an undo or redo. Otherwise an active field would later write its old text over the restored one.
   * Drawings stay active, because `setSelectionState` selects others.
   */
  removeSelection(): void {
    if (!this.active.current?.drawing) blurActiveObject(this)
  }

  getAllParagraphs(): readonly CParagraph[] {
    return pageLayers
      .flatMap(layer => this.objectsOf(layer))
      .flatMap(object => object.getParagraphs?.() ?? (object.text ? paragraphsOf(object.text) : []))
  }

  /** Returns an empty list, because there are no lists in PDF files. */
  getParagraphsByList(): readonly CParagraph[] {
    return []
  }
}

/** Page and position of an object, in points of the unrotated page. */
export interface PlaceOfObject {
  readonly page: CPdfPage
  readonly bounds: PointRect
}

/** Lays out the prompt of an empty shape in a diagram again. It isn't among the texts of the document. */
function measurePrompt(shape: GraphicObjectBase): void {
  const prompt = shape instanceof Shape ? shape.textBody?.prompt : undefined
  if (!prompt) return
  forgetLayout(prompt)
  shape.invalidate(Stale.Content)
}
