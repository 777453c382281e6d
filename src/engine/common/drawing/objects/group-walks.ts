import type { ParagraphItem } from '../../../word/text/item-contract'
import type { CRunProps } from '../../../word/text/props/run-props'
import type { GraphicObjectBase } from './graphic-object-base'
import type { CShapeGroup } from './shape/shape-group'

/** Selection inside a group while its members are edited. */
export class GroupSelection {
  selectedDrawings: GraphicObjectBase[] = []
  /** Drawing whose text contains the cursor. */
  activeText: GraphicObjectBase | undefined = undefined
  /** Chart whose parts are selected. */
  activeChart: GraphicObjectBase | undefined = undefined

  clear(): void {
    this.selectedDrawings = []
    this.activeText = undefined
    this.activeChart = undefined
  }
}

/** Commands for the text inside a drawing. */
export interface DrawingText {
  /** Returns the next search result. If `isCurrent` is true, the search continues after the selected result. */
  getSearchElement(forward: boolean, isCurrent: boolean): string | undefined
  /** Returns the next object in the text to which the user can jump. */
  getNextElement(forward: boolean, isCurrent: boolean): object | undefined
  visitInDirection(visitor: DirectedVisitor): void
  /** Inserts typed text. */
  addItem(item: ParagraphItem, recalculate: boolean): void
  /** Applies formatting to the selected text, or to all of it if `toAll` is true. */
  applyRunProps(props: Readonly<CRunProps>, toAll: boolean): void
  getSelectionState(): unknown
  drawSelectionOnPage(page: number): void
  /** Selects the text on the given page of the document. */
  selectOnPage(page: number): void
}

/** Search through a document in one direction, which ends when `isDone` is true. */
interface DirectedVisitor {
  readonly isForward: boolean
  readonly isDone: boolean
}

/**
 * Returns the first defined result of `ask` for the texts of a group. If `fromCurrent` is true, the search begins with
 * the text being edited.
 */
function firstAnswer<Answer>(
  group: CShapeGroup,
  forward: boolean,
  fromCurrent: boolean,
  ask: (text: DrawingText, isCurrent: boolean) => Answer | undefined,
): Answer | undefined {
  const drawings = group.allDrawings
  const { activeText } = group.selection
  const current = fromCurrent && activeText ? drawings.indexOf(activeText) : -1
  const step = forward ? 1 : -1
  let index = current >= 0 ? current : forward ? 0 : drawings.length - 1
  for (; index >= 0 && index < drawings.length; index += step) {
    const text = drawings[index]?.getText?.()
    const answer = text && ask(text, index === current)
    if (answer !== undefined) return answer
  }
  return undefined
}

export function getSearchElement(group: CShapeGroup, forward: boolean, fromCurrent: boolean): string | undefined {
  return firstAnswer(group, forward, fromCurrent, (text, isCurrent) => text.getSearchElement(forward, isCurrent))
}

export function getNextElement(group: CShapeGroup, forward: boolean, fromCurrent: boolean): object | undefined {
  return firstAnswer(group, forward, fromCurrent, (text, isCurrent) => text.getNextElement(forward, isCurrent))
}

/**
 * Visits the texts of a group in one direction, beginning with the selected drawing. If none is selected, all texts are
 * visited.
 */
export function visitInDirection(group: CShapeGroup, visitor: DirectedVisitor): void {
  const inOrder = visitor.isForward ? group.allDrawings : group.allDrawings.toReversed()
  const { selectedDrawings } = group.selection
  const start = selectedDrawings.length === 0 ? 0 : inOrder.findIndex(drawing => selectedDrawings.includes(drawing))
  if (start < 0) return
  for (const drawing of inOrder.slice(start)) {
    if (visitor.isDone) return
    drawing.getText?.()?.visitInDirection(visitor)
  }
}

/** Inserts typed text or applies formatting in the selection inside a group. */
export function addInputItem(
  group: CShapeGroup,
  input: { readonly item: ParagraphItem } | { readonly runProps: Readonly<CRunProps> },
  recalculate: boolean,
): void {
  const { selection } = group
  const target = selection.activeText ?? selection.activeChart
  const text = target?.getText?.()
  if (text) {
    if ('item' in input) text.addItem(input.item, recalculate)
    else text.applyRunProps(input.runProps, false)
    return
  }
  if ('runProps' in input) {
    for (const drawing of selection.selectedDrawings) drawing.getText?.()?.applyRunProps(input.runProps, true)
    return
  }
  const [selected, ...others] = selection.selectedDrawings
  if (!selected) return
  const selectedText = others.length === 0 ? selected.getText?.() : undefined
  if (selectedText) {
    selection.activeText = selected
    selectedText.addItem(input.item, recalculate)
    selectedText.selectOnPage(selected.selectionPage)
  } else if (group.parent) {
    group.parent.moveCursorBeside?.(group)
    selection.clear()
  }
}

interface SelectedDrawing {
  readonly drawing: GraphicObjectBase
  readonly page: number
  /** Selection in the text of the drawing, while that text is edited. */
  readonly text?: unknown
}

/** Returns the selection inside a group, as part of a saved selection. */
export function getSelectionState(group: CShapeGroup): readonly SelectedDrawing[] {
  const { activeText, activeChart, selectedDrawings } = group.selection
  const active = activeText ?? activeChart
  if (active) return [{ drawing: active, page: active.selectionPage, text: active.getText?.()?.getSelectionState() }]
  return selectedDrawings.map(drawing => ({ drawing, page: drawing.selectionPage }))
}

/** Draws the selection in the text or chart that is being edited. */
export function drawSelectionOnPage(group: CShapeGroup, page: number): void {
  const { activeText, activeChart } = group.selection
  ;(activeText ?? activeChart)?.getText?.()?.drawSelectionOnPage(page)
}
