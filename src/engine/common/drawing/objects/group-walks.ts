import type { ParagraphItem } from '../../../word/text/item-contract'
import type { CRunProps } from '../../../word/text/props/run-props'
import type { GraphicObjectBase } from './graphic-object-base'
import type { CShapeGroup } from './shape-group'

/** What is selected inside of a group while it is entered. */
export class GroupSelection {
  selectedDrawings: GraphicObjectBase[] = []
  /** The drawing whose text has the cursor. */
  activeText: GraphicObjectBase | undefined = undefined
  /** The chart whose parts are selected. */
  activeChart: GraphicObjectBase | undefined = undefined

  clear(): void {
    this.selectedDrawings = []
    this.activeText = undefined
    this.activeChart = undefined
  }
}

/** The text in a drawing, as groups and documents walk through it. */
export interface DrawingText {
  /** The next search result, from the selected one on when the drawing is the current one. */
  getSearchElement(forward: boolean, isCurrent: boolean): string | undefined
  /** The next object in the text that one can step to. */
  getNextElement(forward: boolean, isCurrent: boolean): object | undefined
  visitInDirection(visitor: DirectedVisitor): void
  /** Typed text. */
  addItem(item: ParagraphItem, recalculate: boolean): void
  /** Formats what is selected, or all of the text. */
  applyRunProps(props: Readonly<CRunProps>, toAll: boolean): void
  getSelectionState(): unknown
  drawSelectionOnPage(page: number): void
  /** Shows the text as selected on that page of the document. */
  selectOnPage(page: number): void
}

/** Goes through a document in one direction until it has found what it looks for. */
interface DirectedVisitor {
  readonly isForward: boolean
  readonly isDone: boolean
}

/** The answer of the first text that has one, beginning with the current one where the walk goes on from there. */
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

/** Begins with what is selected, or else at the edge. */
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

/** What is typed while the group is entered, or the formatting that is asked for. */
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
  /** Of the text in it, while that is edited. */
  readonly text?: unknown
}

/** The group's part of a saved selection. */
export function getSelectionState(group: CShapeGroup): readonly SelectedDrawing[] {
  const { activeText, activeChart, selectedDrawings } = group.selection
  const active = activeText ?? activeChart
  if (active) return [{ drawing: active, page: active.selectionPage, text: active.getText?.()?.getSelectionState() }]
  return selectedDrawings.map(drawing => ({ drawing, page: drawing.selectionPage }))
}

/** Draws what is selected in the text or the chart that is edited. */
export function drawSelectionOnPage(group: CShapeGroup, page: number): void {
  const { activeText, activeChart } = group.selection
  ;(activeText ?? activeChart)?.getText?.()?.drawSelectionOnPage(page)
}
