/*
 * Carries out the document's commands while drawings are selected, and passes them on to the text
 * of a drawing while that text is being edited. Nearly every method starts by asking for `text`:
 * if it is defined, the work goes to the functions that serve any block container, otherwise the
 * method acts on the selected drawings, moves the cursor out beside them, or does nothing. The
 * selected drawings, the active group and the edited text belong to the manager and can change
 * within a call, so methods that change the selection read them again afterwards. Drawing of the
 * layers is also done from here, with the lists that the floating layout keeps for each page.
 */
import { outermostOf } from '../../common/drawing/control/commands/command-protocol'
import { getSelectionBounds as getDrawingBounds } from '../../common/drawing/control/selection/selection-bounds'
import {
  restoreSelectionSnapshot,
  takeSelectionSnapshot,
  type SelectionEntry,
} from '../../common/drawing/control/selection/selection-snapshot'
import { removeActivePoint } from '../../common/drawing/control/gestures/point-editing'
import { clearSelection, getSelectedDrawings, selectDrawing } from '../../common/drawing/control/selection/selection'
import { getChartText } from '../../common/drawing/control/text/text-commands'
import { ensureTextTarget } from '../../common/drawing/control/text/text-editing'
import { getEditedText, getTextTargetDrawing } from '../../common/drawing/control/text/text-target'
import { moveSelectionBy } from '../../common/drawing/control/gestures/committed-moves'
import { Shape } from '../../common/drawing/objects/shape/shape'
import type { LockCheck, LockCheckKind } from '../../common/base/co-editing/object-lock'
import type { RendererBase } from '../../common/graphics/renderer-base'
import type { CBlockContainer } from '../blocks/block-container'
import {
  getCurrentContainer,
  getCurrentParagraph,
  isCursorAtEnd,
  isCursorAtStart,
  moveCursorLeft,
  moveCursorRight,
  moveCursorToEnd,
  moveCursorToStart,
  refreshCursorPosition,
  setContentPosition,
} from '../blocks/container-cursor'
import { drawSelectionInColumn } from '../blocks/container-drawing'
import { isPointInSelection } from '../blocks/container-hit-tests'
import {
  applyingToAll,
  extendSelectionToEdge,
  getSelectionBounds,
  isSelectionEmpty,
  isSelectionUse,
  paragraphsOf,
  removeSelection,
  selectAll,
  visitTargets,
} from '../blocks/container-selection'
import { removeSelected, removeSelectedText } from '../blocks/enter-and-delete'
import { moveCursorDown, moveCursorToEndOfLine, moveCursorToStartOfLine, moveCursorUp } from '../blocks/line-cursor'
import { turnSelection } from '../blocks/pointer-selection'
import { checkLock, nextSearchResult } from '../blocks/text-queries'
import type { DocumentDrawings, DrawingLayer } from '../document/document-drawings'
import { currentText } from '../document/position-types'
import type {
  BlockElement,
  CursorMove,
  CursorPlace,
  DocPos,
  DocPosEdge,
  SearchStep,
  SelectionBounds,
  SelectionState,
  SelectionTarget,
} from '../text/block-element'
import type { Direction } from '../text/item-contract'
import { isParagraph } from '../text/layout/paragraph-spacing'
import type { TextMove } from '../text/cursor/cursor-moves'
import type { CParagraph } from '../text/paragraph/paragraph'
import { nextSearchResultId } from '../text/paragraph/paragraph-search'
import type { DeleteDirection, RemovalResult } from '../text/typing/typing'
import { inlineDrawingsInNotes } from './anchored-drawings'
import { getDrawingLayerAt } from './drawing-layer-hit'
import { holderOf } from './drawing-holders'
import { enterDrawings, enterShape, goBeside, leaveDrawings } from './drawing-selection'
import type { WordDrawingsManager } from './drawings-manager'
import { fitDrawingsToText } from './fit-to-text'
import { fitFormFont } from './form-font-size'
import { scrollContentToCursor } from './form-scroll'
import type { FloatingLayout } from './floating-layout'
import { removeEmptyPicture, removeSelectedDrawings } from './remove-drawings'

/** Distance that an arrow key moves a drawing, in mm. */
const keyStep = 1

/**
 * Handles commands while drawings are selected. If the cursor is in the text of a drawing, commands apply to that text.
 */
export class CDrawingsController implements DocumentDrawings {
  readonly manager: WordDrawingsManager
  /**
   * While true, visitTargets covers the whole edited text instead of what is selected in it. It
   * makes no difference without an edited text, because the paragraphs of selected drawings are
   * visited in full anyway.
   */
  applyToAll = false

  constructor(manager: WordDrawingsManager) {
    this.manager = manager
  }

  /**
   * Looked up on each access and not stored. A copy taken before the selection changes is out of
   * date afterwards, which is why makePlace and nextSearchResult ask again.
   */
  get text(): CBlockContainer | undefined {
    return getEditedText(this.manager)
  }

  /** Whether the selected drawing is inline. False if a member of a group is selected. */
  private get isInLine(): boolean {
    const { activeGroup, selectedDrawings } = this.manager
    // The comparison with true turns a missing holder into false, so step() then takes the same
    // way as for a floating drawing.
    return !activeGroup && holderOf(selectedDrawings[0])?.isInline === true
  }

  get floats(): FloatingLayout {
    return this.manager.layout
  }

  drawLayer(page: number, layer: DrawingLayer, renderer: RendererBase, ofHeaders = false): void {
    const lists = this.floats.pages[page]
    // Inline drawings are only brought to this page here: the header text draws them next.
    if (ofHeaders && layer === 'behind') {
      for (const placed of lists?.headerFooter.inline ?? []) this.floats.texts.bringToPage(placed, page)
    }
    // A page without lists gives an empty list, so nothing is drawn for it.
    const list = (ofHeaders ? lists?.headerFooter : lists)?.listOf(layer) ?? []
    for (const placed of list) {
      const { graphic } = placed.drawing
      if (!graphic) continue
      // One drawing of a header or footer appears on many pages. It has to be brought to this page
      // before it is recalculated and drawn, or it would still have its place on another page.
      if (ofHeaders) this.floats.texts.bringToPage(placed, page)
      graphic.recalculate()
      graphic.draw(renderer)
    }
  }

  layerAt(x: number, y: number, page: number): DrawingLayer | undefined {
    return getDrawingLayerAt(this.manager, { x, y, page })
  }

  // Typing

  getCurrentContainer(): CBlockContainer | undefined {
    const { text } = this
    return text && getCurrentContainer(text)
  }

  /**
   * Without an edited text, ensureTextTarget first tries to provide one in the selected drawing,
   * so `text` must be read after that call. Selected text then gives way to what is typed. If
   * there is still no text, the cursor goes beside the drawing and typing continues in the text
   * around it.
   */
  makePlace(): void {
    if (!this.text) ensureTextTarget(this.manager)
    const { text, manager } = this
    if (text) removeSelectedText(text)
    else goBeside(manager)
  }

  /**
   * In contrast to makePlace, this doesn't try to start editing in a selected shape: without a
   * cursor in its text, the place is beside the shape.
   */
  makePlaceAround(): void {
    const { text, manager } = this
    // Texts of diagrams and charts can't contain drawings.
    if (text && !getCurrentContainer(text).presentation) removeSelectedText(text)
    else goBeside(manager)
  }

  leave(): void {
    leaveDrawings(this.manager)
  }

  /**
   * Does nothing if the owner of the text isn't a shape. If the cursor is already in the text of
   * this shape, enterShape returns early and leaves the selection as it is.
   */
  moveCursorToText({ owner }: CBlockContainer): void {
    if (owner instanceof Shape) enterShape(this.manager, owner)
  }

  /**
   * Starts watching at the outermost drawing around each selected one. The returned function ends
   * all of these watches together; undefined means that there is nothing to end.
   */
  watchTexts(): (() => void) | undefined {
    const ends = this.manager.selectedDrawings.flatMap(drawing => outermostOf(drawing).watchMembers?.() ?? [])
    return ends.length > 0 ? () => ends.forEach(end => end()) : undefined
  }

  fitText(): void {
    const edited = getTextTargetDrawing(this.manager)
    // The font of a form is fitted first, so that fitting the drawings to their text starts from
    // the final font size.
    if (edited instanceof Shape) fitFormFont(edited)
    if (this.manager.selectedDrawings.length > 0) fitDrawingsToText(this.manager)
  }

  followNotes(): void {
    const { document, selectedDrawings } = this.manager
    for (const drawing of selectedDrawings) {
      const { paragraph, outerContainer } = holderOf(drawing) ?? {}
      if (!outerContainer?.isInNote()) continue
      // A paragraph that continues on another page has a part on each of them, so the inline
      // drawings of all these pages are placed again.
      for (const { page } of paragraph?.parts ?? []) inlineDrawingsInNotes(document, page)
    }
  }

  removeSelected(direction: DeleteDirection): RemovalResult {
    const { text, manager } = this
    // Without an edited text, the order of the attempts matters: an empty picture first, then the
    // active point of point editing, and the drawings themselves if neither was there. Otherwise,
    // deleting one point would remove the whole shape.
    if (text) removeSelected(text, direction)
    else if (!removeEmptyPicture(manager) && !removeActivePoint(manager)) removeSelectedDrawings(manager)
    return 'changed'
  }

  visitTargets(visit: (paragraph: CParagraph) => void): void {
    const { text, manager, applyToAll } = this
    if (text) {
      if (applyToAll) applyingToAll(text, target => visitTargets(target, visit))
      else visitTargets(text, visit)
      return
    }
    // Drawings that are selected as a whole have no text selection, so all their paragraphs are
    // visited from start to end. Drawings without getParagraphs are skipped.
    for (const drawing of getSelectedDrawings(manager)) {
      for (const paragraph of drawing.getParagraphs?.() ?? []) applyingToAll(paragraph, visit)
    }
  }

  getChartText(): CBlockContainer | undefined {
    return getChartText(this.manager)
  }

  formatOtherTexts(change: (text: CBlockContainer) => void): void {
    for (const drawing of getSelectedDrawings(this.manager)) drawing.innerSelection?.formatText(change)
  }

  // Cursor

  getCurrentParagraph(): BlockElement | undefined {
    const { text } = this
    // While a drawing is selected without a cursor in it, the paragraph that holds it counts as
    // the current one, so paragraph settings apply to the text around the drawing.
    const paragraph = text ? getCurrentParagraph(text) : this.getHoldingParagraph()
    return isParagraph(paragraph) ? paragraph : undefined
  }

  isEditingText(): boolean {
    return this.text !== undefined
  }

  /**
   * The first selected drawing decides, even if others are in different paragraphs.
   */
  getHoldingParagraph(): CParagraph | undefined {
    return holderOf(this.manager.selectedDrawings[0])?.paragraph
  }

  refreshCursorPosition(): CursorPlace | undefined {
    const { text, manager } = this
    const place = text && refreshCursorPosition(text, { keepsX: true })
    const shape = getTextTargetDrawing(manager)
    // The place of the cursor must be known before the content can be scrolled to it. The page is
    // reported as changed if scrolling took place, because more than the cursor then looks
    // different.
    if (place && shape instanceof Shape && scrollContentToCursor(shape, place)) {
      manager.document.viewPort?.pageChanged(place.page)
    }
    return place
  }

  /**
   * False without an edited text, as is isCursorAtEnd. A selected drawing therefore counts as
   * neither the start nor the end of a text.
   */
  isCursorAtStart(): boolean {
    const { text } = this
    return text !== undefined && isCursorAtStart(text)
  }

  isCursorAtEnd(): boolean {
    const { text } = this
    return text !== undefined && isCursorAtEnd(text)
  }

  moveCursorToStart(move?: CursorMove): void {
    const { text } = this
    if (text) moveCursorToStart(text, move)
  }

  moveCursorToEnd(move?: CursorMove & { readonly selectFromEnd?: boolean }): void {
    const { text } = this
    if (text) moveCursorToEnd(text, move)
  }

  moveCursorLeft(move?: TextMove): boolean {
    return this.step(text => moveCursorLeft(text, move), -1, 0)
  }

  moveCursorRight(move?: TextMove): boolean {
    return this.step(text => moveCursorRight(text, move), 1, 0)
  }

  moveCursorUp(move?: CursorMove): boolean {
    return this.step(text => moveCursorUp(text, move), 0, -1)
  }

  moveCursorDown(move?: CursorMove): boolean {
    return this.step(text => moveCursorDown(text, move), 0, 1)
  }

  /**
   * Moves the cursor in the text of a drawing, which it can't leave. Without a cursor there, a floating drawing is
   * moved, and from an inline one the cursor continues in the text around it.
   */
  private step(moveInText: (text: CBlockContainer) => unknown, dx: number, dy: number): true {
    const { text, manager } = this
    if (text) moveInText(text)
    else if (!this.isInLine) moveSelectionBy(manager, dx * keyStep, dy * keyStep)
    else {
      // Left passes (-1, 0) and Up passes (0, -1), so both sums are -1 and lead backwards; Right
      // and Down give 1.
      const isBack = dx + dy < 0
      goBeside(manager)
      // goBeside puts the cursor after an inline drawing, which is already the goal of Right and
      // Down. For Left and Up, one more step crosses the drawing to the position before it. The
      // current text is read after goBeside, which may have changed it.
      if (isBack) moveCursorLeft(currentText(manager.document))
    }
    // Also returned if the cursor was at the edge of the text and couldn't move, so that the move
    // doesn't continue outside the drawing.
    return true
  }

  moveCursorToStartOfLine(move?: CursorMove): void {
    const { text } = this
    if (text) moveCursorToStartOfLine(text, move)
  }

  moveCursorToEndOfLine(move?: CursorMove): void {
    const { text } = this
    if (text) moveCursorToEndOfLine(text, move)
  }

  // The cursor can't move from the surrounding text into a drawing.
  moveCursorIntoFirstLine(): void {}
  moveCursorIntoLastLine(): void {}
  moveCursorToPoint(): void {}

  setContentPosition(path: DocPos, level: number, edge?: DocPosEdge): void {
    const { text } = this
    if (text) setContentPosition(text, path, level, edge)
  }

  // Selection

  isSelectionUse(): boolean {
    const { text, manager } = this
    return text ? isSelectionUse(text) : manager.selectedDrawings.length > 0
  }

  isSelectionEmpty(): boolean {
    const { text, manager } = this
    return text ? isSelectionEmpty(text) : manager.selectedDrawings.length === 0
  }

  /**
   * Also false if the whole edited text is selected.
   */
  isSelectedAll(): boolean {
    return false
  }

  selectAll(direction: Direction): void {
    const { text } = this
    if (text) selectAll(text, direction)
  }

  turnSelection(): void {
    const { text } = this
    if (text) turnSelection(text)
  }

  /**
   * Without an edited text, this deselects the drawings and puts the cursor beside them; it
   * deletes nothing, unlike removeSelected.
   */
  removeSelection(): void {
    const { text } = this
    if (text) removeSelection(text)
    else this.leave()
  }

  extendSelectionToEdge(end: 'selectionStart' | 'selectionEnd', edge: DocPosEdge): void {
    const { text } = this
    if (text) extendSelectionToEdge(text, end, edge)
  }

  isPointInSelection(x: number, y: number): boolean {
    const { text } = this
    return text !== undefined && isPointInSelection(text, x, y, 0)
  }

  getSelectionBounds(): SelectionBounds | undefined {
    const { text, manager } = this
    if (text) return getSelectionBounds(text)
    const bounds = getDrawingBounds(manager)
    if (!bounds) return undefined
    const { left, top, right, bottom } = bounds.union
    const { page } = bounds
    // The frame around the drawings is expressed as two upright edges without width. A frame from
    // (10, 20) to (50, 80) gives a start at x = 10 and an end at x = 50, both with y = 20 and
    // height 60.
    return {
      start: { x: left, y: top, width: 0, height: bottom - top, page },
      end: { x: right, y: top, width: 0, height: bottom - top, page },
      direction: 1,
    }
  }

  drawSelectionOnPage(page: number, target: SelectionTarget): void {
    const { text, manager } = this
    // The page of the drawing is compared, and all columns of its text are then drawn on that
    // page. Without an edited text, there is no text selection to draw.
    if (!text || getTextTargetDrawing(manager)?.page !== page) return
    for (const column of text.columns.keys()) drawSelectionInColumn(text, column, target)
  }

  getSelectionState(): SelectionState {
    return takeSelectionSnapshot(this.manager)
  }

  /**
   * The cast relies on the state coming from getSelectionState, which takes a snapshot in the same
   * form. By default, restoring begins at the last entry.
   */
  setSelectionState(state: SelectionState, index = state.length - 1): void {
    restoreSelectionSnapshot(this.manager, state as readonly SelectionEntry[], index)
  }

  selectById(id: string, page: number): boolean {
    const { manager } = this
    const found = manager.owner.getDrawings().find(drawing => drawing.id === id)
    if (!found) return false
    // The selection is cleared after the search has succeeded, so an unknown id leaves it
    // unchanged. enterDrawings comes last, because it finds the text to make current from the
    // first selected drawing.
    clearSelection(manager)
    selectDrawing(manager, found, page)
    enterDrawings(manager)
    return true
  }

  checkLock(check: LockCheck, kind: LockCheckKind): void {
    const { text, manager } = this
    if (text) return checkLock(text, check, kind)
    // Selected drawings are checked through the paragraphs that hold them, as they are part of the
    // content of these paragraphs.
    for (const drawing of manager.selectedDrawings) {
      const { paragraph } = holderOf(drawing) ?? {}
      if (isParagraph(paragraph)) paragraph.checkLock(check, kind)
    }
  }

  /** Returns the id of the next search result in the other members of the group, in the search direction. */
  private nextInGroup(text: CBlockContainer, forward: boolean): string | undefined {
    const paragraphs = this.manager.activeGroup?.getParagraphs() ?? []
    const paragraphsInText = new Set(paragraphsOf(text))
    // If the group has the paragraphs A to E and the text has C and D, a forward search visits E,
    // and a backward one visits B and then A. If none of them is found, both indexes are -1:
    // forwards, the slice starts at 0 and takes all; backwards, Math.max makes it empty, where
    // slice(0, -1) would take all but the last.
    const others = forward
      ? paragraphs.slice(paragraphs.findLastIndex(paragraph => paragraphsInText.has(paragraph)) + 1)
      : paragraphs
          .slice(
            0,
            Math.max(
              paragraphs.findIndex(paragraph => paragraphsInText.has(paragraph)),
              0,
            ),
          )
          .toReversed()
    for (const paragraph of others) {
      // The cursor is in another member of the group, so these paragraphs are searched from their
      // edge.
      const found = nextSearchResultId(paragraph, { forward, fromCursor: false })
      if (found !== undefined) return found
    }
    return undefined
  }

  /**
   * Returns the id of the next search result in the selected drawing or the shapes around it. Drawings without another
   * result are deselected, so that the caller can continue in the text around them.
   */
  nextSearchResult(step: SearchStep): string | undefined {
    const { manager } = this
    while (manager.selectedDrawings.length > 0) {
      // The text and the group are read anew in each round, because goBeside changes both.
      const found = this.text && (nextSearchResult(this.text, step) ?? this.nextInGroup(this.text, step.forward))
      if (found !== undefined) return found
      // Continues after the drawing in a forward search and before it in a backward one, so that
      // the same drawing isn't searched again. If that place is in the text of a surrounding
      // shape, the next round searches there; the loop ends once no drawing is selected.
      goBeside(manager, undefined, step.forward)
    }
    return undefined
  }
}
