import type { HistoryTarget } from '../../common/base/history/change'
import type { HistoryDocument } from '../../common/base/history/history'
import { objectRegistry } from '../../common/base/object-registry'
import { millimetresPerPoint } from '../../common/base/constants/units'
import { createDefaultTheme } from '../../common/drawing/format/default-theme'
import { Stale } from '../../common/drawing/objects/drawing-staleness'
import type { CDrawingTheme } from '../../common/drawing/format/theme'
import type { ViewPort } from '../../common/page/view-port'
import { pageOfA4, type ContainerDocument, type PageFrame } from '../../word/blocks/container-owner'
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
 * An opened PDF file as it is edited: its pages with what lies over their pictures. Its work stands in the modules beside this one, as
 * functions that take it first. Made inside `objectRegistry.whileLoading`.
 */
export class CPdfDocument implements HistoryTarget, HistoryDocument, ContainerDocument {
  readonly id = objectRegistry.newId()
  readonly editor: PdfEditor | undefined
  viewPort: ViewPort | undefined = undefined
  /** Undefined until one is open. */
  file: CPdfFile | undefined = undefined
  /** `pageList` changes them. */
  readonly pages: CPdfPage[] = []
  private hasOtherPages = false
  /** The number for the next object that the file has not. */
  startId = 1

  readonly action = new ActionState()
  readonly active = new ActiveObjects()
  readonly pageDrawings = new PdfDrawings(this)
  /** What texts say meanwhile is no change of them. */
  isMeasuring = false
  /** Grows with each change of what annotations say, and of which there are. */
  commentChanges = 0
  /** They look different since they were shown last, or stand on another page. */
  readonly changedObjects = new Set<PdfPageObject>()
  /** Where they were shown last. */
  private readonly shownBounds = new WeakMap<PdfPageObject, ShownBounds>()
  private ownSurroundings: TextSurroundings | undefined = undefined
  private ownColors: { readonly theme: CDrawingTheme } | undefined = undefined

  constructor(editor?: PdfEditor) {
    this.editor = editor
    objectRegistry.register(this)
  }

  /** Takes over the pages of an opened file, and what it has of fields and annotations. */
  open(file: CPdfFile, objects: RawObjects | undefined): void {
    this.file = file
    // It may have begun once, and lacked code.
    this.pages.length = 0
    this.pages.push(...objectRegistry.whileLoading(() => file.pages.map(entry => new CPdfPage(entry))))
    this.pages.forEach((page, index) => Object.assign(page, { document: this, index }))
    this.startId = file.module.getStartID()
    if (objects) for (const hooks of pageObjectHooks()) hooks.load(this, objects, 0)
    // Tables have no formatting as long as something is read.
    objectRegistry.whileNotReading(() => this.showChanges())
  }

  /** There are other pages, or in another order; also in undo and redo. */
  pagesMoved(): void {
    this.pages.forEach((page, index) => (page.index = index))
    if (this.file) this.file.pages = this.pages.map(({ entry }) => entry)
    this.hasOtherPages = true
    this.commentChanges++
  }

  /** They are not those of the file as it was opened. */
  get arePagesChanged(): boolean {
    const { module } = this.file ?? {}
    const count = module?.getPages().length ?? 0
    return count !== this.pages.length || this.pages.some(({ entry }, index) => entry.originIndex !== index)
  }

  /** Lays out what changes have marked, and says which parts of pages look different. */
  showChanges(): void {
    if (this.hasOtherPages) {
      this.hasOtherPages = false
      this.editor?.viewer.pagesMoved()
    }
    const changed = [...this.changedObjects]
    this.changedObjects.clear()
    const pages = new Set<CPdfPage>()
    for (const object of changed) {
      object.layOut?.()
      for (const page of [object.page, this.shownBounds.get(object)?.page]) if (page) pages.add(page)
    }
    for (const object of new Set([...changed, ...[...pages].flatMap(settleStack)])) this.showObject(object)
  }

  /** Where it was, and where it is now. */
  private showObject(object: PdfPageObject): void {
    const before = this.shownBounds.get(object)
    if (before) this.viewPort?.pageChanged(before.page.index, bandOf(before.page, before.bounds))
    const { page, bounds } = object
    if (page) {
      this.shownBounds.set(object, { page, bounds })
      this.viewPort?.pageChanged(page.index, bandOf(page, bounds))
    } else this.shownBounds.delete(object)
  }

  /** With fonts that have come late. Nobody has changed anything. */
  measureTexts(): void {
    this.isMeasuring = true
    for (const paragraph of this.getAllParagraphs()) paragraph.onContentChanged()
    for (const { drawing } of this.objectsOf('drawings')) {
      if (drawing?.kind === 'chart') drawing.invalidate(Stale.Content)
    }
    this.isMeasuring = false
  }

  objectsOf(layer: PageLayer): readonly PdfPageObject[] {
    return this.pages.flatMap(({ objects }) => objects[layer])
  }

  // What its texts ask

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

  // What the history asks. What is active is no part of its steps

  getSelectionState(): readonly unknown[] {
    return []
  }

  setSelectionState(): void {}

  /** Before an undo or redo: an active field would write its old text over what comes back. */
  removeSelection(): void {
    blurActiveObject(this)
  }

  getAllParagraphs(): readonly CParagraph[] {
    return pageLayers
      .flatMap(layer => this.objectsOf(layer))
      .flatMap(object => object.getParagraphs?.() ?? (object.text ? paragraphsOf(object.text) : []))
  }

  /** There are no lists. */
  getParagraphsByList(): readonly CParagraph[] {
    return []
  }
}

interface ShownBounds {
  readonly page: CPdfPage
  readonly bounds: PointRect
}
