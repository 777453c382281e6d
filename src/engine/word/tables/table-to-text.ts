import { addElements, removeElements, detachElements } from '../blocks/container-content'
import { moveCursorToElement } from '../blocks/container-cursor'
import { enterControls } from '../blocks/element-controls'
import type { CBlockContentControl } from '../controls/block-control'
import type { BlockElement } from '../text/block-element'
import { DrawingRelationH, DrawingRelationV } from '../text/floating/drawing-position'
import { isParagraph } from '../text/layout/paragraph-spacing'
import { endRunOf } from '../text/paragraph/paragraph-content'
import { containerOf } from '../text/paragraph/paragraph-commands'
import { paragraphFields } from '../text/paragraph/paragraph-changes'
import { appendParagraph } from '../text/paragraph/split-join'
import { insertItems } from '../text/containers/item-rows'
import { textElements } from '../text/run/run-content'
import { CTextRun } from '../text/run/text-run'
import { runWithoutTrackedRevisions } from '../text/props/track-changes-state'
import { CFramePr, FrameAnchor } from '../text/props/frame-props'
import { splitTable } from './rows-and-columns'
import { targetsWholeCells, targetCells } from './selected-cells'
import type { Table } from './table'
import { removeTableRow } from './table-content'
import { markTextLikeRows } from './table-revisions'
import type { CDocTableRow } from './table-row'

export interface TableToTextSettings {
  /** Text between the cells of a row. If undefined, each cell begins a new paragraph. */
  readonly separator?: string | undefined
  /** Whether tables inside the cells are converted, too. */
  readonly withInnerTables?: boolean
}

/**
 * Replaces a table, or its selected rows, with the text of the cells. Rows before and after them remain tables. `frame`
 * is the position for the text of a floating table. Must be called inside an undo step. The change is never tracked,
 * because rejecting it would join the texts of neighbouring cells.
 */
export function convertTableToText(table: Table, settings: TableToTextSettings, frame?: Readonly<CFramePr>): void {
  runWithoutTrackedRevisions(() => replaceWithText(table, settings, frame))
}

function replaceWithText(table: Table, settings: TableToTextSettings, frame: Readonly<CFramePr> | undefined): void {
  const container = containerOf(table.parent)
  if (!container) return
  const cells = targetsWholeCells(table) ? targetCells(table, { withMerged: true }) : undefined
  const selected = cells?.flatMap(({ row }) => row ?? []) ?? table.rows
  const first = Math.min(...selected.map(({ index }) => index))
  const last = Math.max(...selected.map(({ index }) => index))
  const text = table.rows.slice(first, last + 1).flatMap(row => textOfRow(row, settings))
  const behind = splitTable(table, last + 1)
  if (frame) for (const element of text) if (isParagraph(element)) paragraphFields.FramePr.set(element, frame)
  for (let row = table.rows.length - 1; row >= first; row--) removeTableRow(table, row)
  const { controls, index } = table
  putInControls(behind ? [...text, behind] : text, controls)
  addElements(container, index + 1, behind ? [...text, behind] : text)
  if (table.rows.length === 0) removeElements(container, index)
  const [start] = text
  if (start) moveCursorToElement(container, start, 'start')
}

/** Puts elements into the controls that surround their table. Controls inside the table stay around their elements. */
function putInControls(elements: readonly BlockElement[], outer: readonly CBlockContentControl[]): void {
  for (const element of elements) enterControls(element, [...outer, ...element.controls])
}

/** Returns a text frame with the position of a floating table. */
export function frameFor({ positionH, positionV }: Table): Readonly<CFramePr> {
  const { page: acrossPage, margin: acrossMargin } = DrawingRelationH
  const { page: downPage, margin: downMargin } = DrawingRelationV
  const anchorOf = (relation: number | undefined, page: number, margin: number) =>
    relation === page ? FrameAnchor.Page : relation === margin ? FrameAnchor.Margin : FrameAnchor.Text
  return new CFramePr({
    HAnchor: anchorOf(positionH.RelativeFrom, acrossPage, acrossMargin),
    VAnchor: anchorOf(positionV.RelativeFrom, downPage, downMargin),
    X: positionH.Value ?? 0,
    Y: positionV.Value ?? 0,
  }).share()
}

function textOfRow({ cells, reviewInfo }: CDocTableRow, settings: TableToTextSettings): readonly BlockElement[] {
  const { separator, withInnerTables = false } = settings
  const elements: BlockElement[] = []
  for (const [index, cell] of cells.entries()) {
    markTextLikeRows(cell)
    const { content } = cell
    const cellElements = detachElements(content, 0, content.content.length).flatMap(element => {
      if (isParagraph(element) || !withInnerTables || !('rows' in element)) return element
      const inner = element as BlockElement & Table
      const text = inner.rows.flatMap(row => textOfRow(row, settings))
      putInControls(text, inner.controls)
      return text
    })
    const [before, next] = [elements.at(-1), cellElements[0]]
    if (separator !== undefined && index > 0 && isParagraph(before) && isParagraph(next)) {
      const run = new CTextRun(before)
      run.pr = endRunOf(before)?.pr ?? run.pr
      run.fill(textElements(separator))
      run.reviewInfo = reviewInfo
      insertItems(before, before.content.length - 1, [run])
      appendParagraph(before, next)
      cellElements.shift()
    }
    elements.push(...cellElements)
  }
  return elements
}
