import type { TableMarkup } from '../../word/tables/table-markup'
import type { ColumnsRuler } from '../page/view-port'
import type { RulerContext } from './ruler-kinds'

/** Kind of a tab. The values are those of tabs in text. */
export const RulerTabKind = { Right: 0, Left: 1, Center: 2, Decimal: 4 } as const
export type RulerTabKind = (typeof RulerTabKind)[keyof typeof RulerTabKind]

export interface RulerTab {
  /** Distance from the edge of the text where lines begin, in mm. */
  readonly position: number
  readonly kind: RulerTabKind
  /** Characters that fill the space of the tab, as one of the values of `TabLeader`. Rulers don't show them. */
  readonly leader?: number
}

/**
 * Indents from the edges of the text, in mm. `left` is where lines begin, which is on the right in right-to-left text,
 * and `firstLine` is measured from there.
 */
export interface RulerIndents {
  readonly left: number
  readonly right: number
  readonly firstLine: number
}

/** New indents of paragraphs. Missing ones stay unchanged. */
export interface IndentChange extends Partial<RulerIndents> {
  /** Whether the first line of each paragraph stays where it is on the page, although `left` changes. */
  readonly keepsFirstLines?: boolean
}

/** Edges of the text on a page, in mm on the page. */
export interface TextEdges {
  readonly left: number
  readonly top: number
  readonly right: number
  readonly bottom: number
}

/** State that the rulers show: the page, its text and the object at the cursor. Dragging creates a new state. */
export interface RulerState {
  /** Index of the page, from 0. */
  readonly page: number
  /** Width of the page, in mm. */
  readonly width: number
  /** Height of the page, in mm. */
  readonly height: number
  readonly edges: TextEdges
  /** Whether the text is in a drawing, so that its edges can't be dragged. */
  readonly isWithoutMargins?: boolean
  readonly context: RulerContext
  /** Edges of the current paragraph's text, which are those of its column or cell, in mm on the page. */
  readonly text: { readonly left: number; readonly right: number; readonly isRightToLeft?: boolean }
  /** Indents of the paragraph, or of the first selected one. Undefined if there is none. */
  readonly indents: RulerIndents | undefined
  readonly tabs: readonly RulerTab[]
}

/** New edges of the header or footer of a page, in mm on the page. Missing values stay unchanged. */
export interface HeaderFooterChange {
  readonly isHeader: boolean
  readonly top?: number
  readonly bottom?: number
}

/** Changes the document when something on a ruler is released. Each call is one undo step, or is refused. */
export interface RulerTarget {
  setEdges(edges: TextEdges, page: number): void
  /** Changes the indents of all selected paragraphs. */
  setIndents(indents: IndentChange): void
  /** Replaces a tab in all selected paragraphs. A new tab has no `before`, and a removed one no `after`. */
  changeTab(before: RulerTab | undefined, after: RulerTab | undefined): void
  setTable(table: TableMarkup): void
  setColumns(columns: ColumnsRuler, page: number): void
  setHeaderFooter(edges: HeaderFooterChange, page: number): void
  /** Called when the user wants to see the settings for a mark. */
  openSettings(kind: 'tables' | 'margins'): void
}
