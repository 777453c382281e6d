import { applyIndents, applyTab, readTextRuler, shiftedTable } from '../../common/page/text-ruler'
import type { ColumnsRuler } from '../../common/page/view-port'
import {
  RULER_OBJECT_TYPE_COLUMNS,
  RULER_OBJECT_TYPE_PARAGRAPH,
  RULER_OBJECT_TYPE_TABLE,
  type RulerContext,
} from '../../common/rulers/ruler-kinds'
import type {
  HeaderFooterChange,
  IndentChange,
  RulerState,
  RulerTab,
  RulerTarget,
  TextEdges,
} from '../../common/rulers/ruler-target'
import { runAction } from '../document/actions'
import { currentSection } from '../document/commands/current-section'
import { DocumentAction } from '../document/document-dfh'
import type { Document } from '../document/document'
import { changeTextWidths } from '../document/fields/contents-width'
import type { LockedParts } from '../document/lock-checks'
import { currentText } from '../document/position-types'
import { getDocumentSelectionBounds } from '../document/selected-texts'
import type { WordEditor } from '../editor/word-editor'
import { sectionFields, setPageMargins } from '../sections/section-changes'
import type { CSectionProps } from '../sections/section-props'
import { CPageMargins, CSectionColumn, CSectionColumns } from '../sections/section-settings'
import type { TableMarkup } from '../tables/table-markup'
import { applyMarkup } from '../tables/table-sizes'
import { ownCells } from '../tables/table-structure'
import type { WordDrawingDocument } from './word-drawing-document'

declare module '../../common/editor/event-registry' {
  interface EngineEvents {
    /** Called when the user wants to see the settings for a mark of the vertical ruler. */
    zyl_onRulerDblClick: [kind: 'tables' | 'margins']
  }
}

/** A gutter up to this width, in mm, counts as none. */
const leastGutter = 0.001

/** Returns the page with the caret or, if there is none, with the end of the selection that moves with the cursor. */
function currentPage({ caret, editor, visiblePages }: WordDrawingDocument): number {
  if (caret) return caret.rect.page
  const { start, end, direction } = getDocumentSelectionBounds(editor.document) ?? {}
  return (direction === -1 ? start : end)?.page ?? visiblePages.first
}

/** Returns what the rulers show for the position of the cursor. */
export function readRulerState(view: WordDrawingDocument): RulerState | undefined {
  const { document } = view.editor
  const page = currentPage(view)
  const record = document.pages[page]
  if (!record) return undefined
  const { width, height } = record
  const section = currentSection(document)
  const { x, y, xLimit, yLimit } = section.getContentFrame(page)
  const shown = readTextRuler(currentText(document), { x, xLimit })
  return {
    page,
    width,
    height,
    edges: { left: x, top: y, right: xLimit, bottom: yLimit },
    context: contextOf(view, section, page, shown.text.left),
    ...shown,
  }
}

/**
 * Returns the object at the cursor for the rulers. In body text with several columns, the rulers show the columns
 * instead of the paragraph.
 */
function contextOf(view: WordDrawingDocument, section: CSectionProps, page: number, left: number): RulerContext {
  const { ruler, editor } = view
  if (ruler.kind === RULER_OBJECT_TYPE_TABLE) return { ...ruler, table: shiftedTable(ruler.table, 1) }
  const columns = section.getColumns(page)
  const isInColumns = columns.length > 1 && currentText(editor.document) === editor.document
  if (ruler.kind !== RULER_OBJECT_TYPE_PARAGRAPH || !isInColumns) return ruler
  return {
    kind: RULER_OBJECT_TYPE_COLUMNS,
    columns: {
      columns: columns.map(({ x, xLimit }) => ({ left: x, right: xLimit })),
      current: Math.max(
        columns.findLastIndex(({ x }) => x <= left + leastGutter),
        0,
      ),
      isEqualWidth: section.settings.cols?.equalWidth !== false,
    },
  }
}

/**
 * Returns the margins that give the text on a page these edges. Mirrored margins change sides, and a gutter is not part
 * of them.
 */
function marginsFor(
  { settings, pageSize }: CSectionProps,
  { mirrorMargins, gutterAtTop }: Document,
  edges: TextEdges,
  page: number,
): CPageMargins {
  const before = new CPageMargins().setDefaults().merge(settings.pgMar)
  const { gutter = 0, top = 0, bottom = 0 } = before
  const outside = pageSize.width - edges.right
  let [left, right] = mirrorMargins && page % 2 === 1 ? [outside, edges.left] : [edges.left, outside]
  let above = edges.top
  if (gutter > leastGutter) {
    if (gutterAtTop) above = Math.max(above - gutter, 0)
    else if (settings.rtlGutter) right = Math.max(right - gutter, 0)
    else left = Math.max(left - gutter, 0)
  }
  // Negative margins are exact, even if a header extends further.
  const signed = (length: number, old: number): number => (old < 0 ? -length : length)
  return before.merge(
    new CPageMargins({
      left,
      right,
      top: signed(above, top),
      bottom: signed(pageSize.height - edges.bottom, bottom),
    }),
  )
}

/** Applies changes on the rulers to the document. */
export class WordRulerTarget implements RulerTarget {
  private readonly editor: WordEditor

  constructor(editor: WordEditor) {
    this.editor = editor
  }

  private change(description: number, step: (document: Document) => void, parts?: LockedParts): void {
    const { document } = this.editor
    runAction(document, description, () => step(document), parts)
  }

  /** Changes the section with the cursor. */
  private changeSection(step: (section: CSectionProps, document: Document) => void): void {
    const { document } = this.editor
    const change = (): void => step(currentSection(document), document)
    runAction(document, DocumentAction.Sections, () => changeTextWidths(document, change), { sections: true })
  }

  setEdges(edges: TextEdges, page: number): void {
    this.changeSection((section, document) => {
      const { left, top, right, bottom } = marginsFor(section, document, edges, page)
      setPageMargins(section, { left, top, right, bottom })
    })
  }

  setIndents(indents: IndentChange): void {
    this.change(DocumentAction.FormatParagraphs, document => applyIndents(currentText(document), indents))
  }

  changeTab(before: RulerTab | undefined, after: RulerTab | undefined): void {
    this.change(DocumentAction.FormatParagraphs, document => applyTab(currentText(document), before, after))
  }

  setTable(table: TableMarkup): void {
    this.changeTable(shiftedTable(table, -1))
  }

  /** Changes the table in one undo step. `table` is in the coordinates of the text that contains it. */
  changeTable(table: TableMarkup): void {
    this.change(DocumentAction.ChangeTable, () => applyMarkup(table), { cells: ownCells(table.table) })
  }

  setColumns({ columns, isEqualWidth }: ColumnsRuler, page: number): void {
    const [first, second] = columns
    const last = columns.at(-1)
    if (!first || !last) return
    this.changeSection((section, document) => {
      const { y, yLimit } = section.getContentFrame(page)
      const edges = { left: first.left, right: last.right, top: y, bottom: yLimit }
      sectionFields.pgMar.set(section, marginsFor(section, document, edges, page))
      const cols = new CSectionColumns().merge(section.settings.cols)
      cols.equalWidth = isEqualWidth === true
      if (isEqualWidth) {
        cols.space = second ? second.left - first.right : 0
        cols.num = columns.length
      } else {
        cols.cols = columns.map(({ left, right }, i) => {
          return new CSectionColumn({ w: right - left, space: (columns[i + 1]?.left ?? right) - right })
        })
      }
      sectionFields.cols.set(section, cols)
    })
  }

  /**
   * Sets the distances of a header or footer from the edge of the page. The lower end of a header is the top margin of
   * the text.
   */
  setHeaderFooter({ isHeader, top, bottom }: HeaderFooterChange, page: number): void {
    this.changeSection((section, document) => {
      const { y, yLimit, x, xLimit } = section.getContentFrame(page)
      const edges = { left: x, right: xLimit, top: isHeader && bottom !== undefined ? bottom : y, bottom: yLimit }
      const margins = marginsFor(section, document, edges, page)
      if (isHeader && top !== undefined) margins.header = top
      if (!isHeader && bottom !== undefined) margins.footer = Math.max(section.pageSize.height - bottom, 0)
      sectionFields.pgMar.set(section, margins)
    })
  }

  openSettings(kind: 'tables' | 'margins'): void {
    this.editor.raise('zyl_onRulerDblClick', kind)
  }
}
