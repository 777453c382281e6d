/*
 * Connects the shared drawing tools, which know nothing of paragraphs, with the text document.
 * Reading goes from the page lists of the layout, or from all holders in the document, to the
 * graphics inside them. Changes are handed to the Word-specific functions for inserting, moving
 * and removing, and runStep puts an action of the document around them. Updates of the selection,
 * the interface and the scroll position are mostly requested from the document rather than done
 * here.
 */
import { coEditing } from '../../common/base/co-editing/co-editing-manager'
import { history } from '../../common/base/history/history'
import type { zyl_CImgProperty } from '../../common/drawing/control/commands/interface-records'
import type { DrawingOwner, DrawingView, LockAnswer, Placement } from '../../common/drawing/control/owner'
import type { PointerAnswer, PressPlace } from '../../common/drawing/control/gestures/pointer-state'
import type { ColorContext } from '../../common/drawing/format/colors'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import type { EventRegistry } from '../../common/editor/event-registry'
import { ActionFlag, finishAction, request, startAction } from '../document/actions'
import type { Document } from '../document/document'
import { DocPosType } from '../text/block-element'
import { currentText } from '../document/position-types'
import { runWithoutTrackedRevisions } from '../text/props/track-changes-state'
import { allDrawings, graphicOf, holderOf, withDrawingsInside } from './drawing-holders'
import { enterDrawings, leaveDrawings } from './drawing-selection'
import type { WordDrawingsManager } from './drawings-manager'
import { placeInDocument } from './drag-in-text'
import { inlineDrawingsInNotes } from './anchored-drawings'
import { anchorNewDrawing } from './insert-drawing'
import { heightOf } from './page-drawing-lists'
import { removeDrawings } from './remove-drawings'
import { applyTextPlacement } from './text-placement'
import { pressPolygon } from './wrap-polygon-states'

/** Gives the shared drawing tools access to the drawings of a text document. */
export class WordDrawingOwner implements DrawingOwner {
  readonly isWordDocument = true
  readonly document: Document
  /** Manager of this owner, which sets this field itself. */
  manager!: WordDrawingsManager
  view: DrawingView | undefined = undefined

  constructor(document: Document) {
    this.document = document
  }

  /**
   * Returns the drawings of a page from back to front, or all drawings of the document if `page` is undefined. While a
   * header or footer is being edited, only its drawings are returned for a page.
   */
  getDrawings(page?: number): readonly GraphicObjectBase[] {
    const { document, manager } = this
    if (page === undefined) {
      const all = allDrawings(document)
      // Sorts a copy. Drawings of equal height keep their document order, because the sort is
      // stable, and holders without a graphic are dropped.
      return [...all].sort((a, b) => heightOf(a) - heightOf(b)).flatMap(drawing => graphicOf(drawing) ?? [])
    }
    // There may be no lists for this page, in which case the result is empty.
    const lists = manager.layout.pages[page]
    if (document.cursor.type !== DocPosType.HdrFtr) {
      const { behindText = [], inline = [], inFront = [] } = lists ?? {}
      const inLines = [...inline.map(({ drawing }) => drawing), ...inlineDrawingsInNotes(document, page)]
      // The order of the parts is the stacking order: behind the text, in the lines of body and
      // notes, then in front. Drawings nested in the text of others follow from
      // withDrawingsInside.
      const all = [...behindText.map(({ drawing }) => drawing), ...inLines, ...inFront.map(({ drawing }) => drawing)]
      return all.flatMap(drawing => graphicOf(drawing) ?? []).flatMap(withDrawingsInside)
    }
    return (lists?.headerFooter.all ?? []).flatMap(placed => {
      // Pages share the drawings of a header, so they are brought to the requested page before
      // they are returned. Otherwise they could still be set to the page that was handled last.
      manager.layout.texts.bringToPage(placed, page)
      const graphic = graphicOf(placed.drawing)
      return graphic ? withDrawingsInside(graphic) : []
    })
  }

  get size(): { readonly width: number; readonly height: number } {
    const { xLimit: width, yLimit: height } = this.document.getPageFrame(0)
    return { width, height }
  }

  get colorContext(): ColorContext {
    const { theme, colorMap } = this.document
    return { theme, mapping: colorMap }
  }

  /**
   * A document without an editor counts as editable, because only an explicit `false` from
   * `permits` forbids it.
   */
  get canEdit(): boolean {
    const { editor, isFillingForms } = this.document
    // Users who fill in forms may only enter text.
    return !isFillingForms && editor?.permits('edit') !== false
  }

  get isRestricted(): boolean {
    return !this.canEdit
  }

  get events(): Pick<EventRegistry, 'raise'> | undefined {
    return this.document.editor
  }

  pressEdited(place: PressPlace): PointerAnswer {
    return pressPolygon(this.manager, place)
  }

  /**
   * A drawing is locked through the paragraph that holds it, and drawings without a paragraph are
   * skipped. The answer is known at once, so `then` is called before this method returns the same
   * result.
   */
  requestLock(drawings: readonly GraphicObjectBase[], then: LockAnswer): boolean {
    const isLocked = coEditing.isLocked(check => {
      for (const drawing of drawings) {
        const { paragraph } = holderOf(drawing) ?? {}
        if (paragraph) check.add(paragraph.lock, paragraph.id)
      }
    })
    then(!isLocked, true)
    return !isLocked
  }

  /**
   * Runs `step` as one action of the document. If it throws, its undo point is dropped and the
   * error is passed on, but the action is finished in either case, because a started action must
   * not stay open.
   */
  runStep(description: number, step: () => void): void {
    const { document } = this
    // Leaves out scrolling, so the view doesn't jump to the cursor while drawings are changed.
    // Tools that need it call scrollToCursor.
    startAction(document, description, undefined, ActionFlag.All & ~ActionFlag.ScrollToCursor)
    try {
      step()
    } catch (error) {
      history.removeLastPoint()
      throw error
    } finally {
      finishAction(document)
    }
  }

  insertDrawing(drawing: GraphicObjectBase, page: number): void {
    anchorNewDrawing(this.manager, drawing, page)
  }

  /** Removes erased ink. Changes aren't tracked, because the ink would stay visible. */
  removeDrawing(drawing: GraphicObjectBase): number {
    runWithoutTrackedRevisions(() => removeDrawings(this.manager, [drawing]))
    return 0
  }

  placed(drawings: readonly GraphicObjectBase[], placement: Placement): void {
    placeInDocument(this.manager, drawings, placement)
  }

  applyTextPlacement(drawings: readonly GraphicObjectBase[], props: zyl_CImgProperty): void {
    applyTextPlacement(this.manager, drawings, props)
  }

  /** Does nothing, because the layout is updated at the end of each undo step. */
  recalculate(): void {}

  /**
   * Brings the cursor of the document in line with the selected drawings. With a selection, the
   * cursor enters the drawings. Without one, it leaves them, but only if it is still there, so a
   * cursor in the text isn't disturbed.
   */
  selectionChanged(): void {
    const { manager, document } = this
    if (manager.selectedDrawings.length > 0) enterDrawings(manager)
    else if (currentText(document).cursor.type === DocPosType.DrawingObjects) leaveDrawings(manager)
    manager.redrawOverlay()
    request(document, ActionFlag.UpdateSelection | ActionFlag.UpdateInterface)
  }

  scrollToCursor(): void {
    request(this.document, ActionFlag.ScrollToCursor)
  }
}
