import type { TableMarkup } from '../../word/tables/table-markup'
import type { ColumnsRuler } from '../page/view-port'
import type { RulerContext } from './ruler-kinds'

/** Values are those of the tabs in text. */
export const RulerTabKind = { Right: 0, Left: 1, Center: 2, Decimal: 4 } as const
export type RulerTabKind = (typeof RulerTabKind)[keyof typeof RulerTabKind]

export interface RulerTab {
  /** In mm from the left edge of the text. */
  readonly position: number
  readonly kind: RulerTabKind
  /** What fills its space, which rulers don't show. */
  readonly leader?: number
}

/** In mm from the edges of the text; the first line counts from the left indent. */
export interface RulerIndents {
  readonly left: number
  readonly right: number
  readonly firstLine: number
}

/** Where the text of a page begins and ends, in mm on the page. */
export interface TextEdges {
  readonly left: number
  readonly top: number
  readonly right: number
  readonly bottom: number
}

/** What rulers show: the page, its text, and what stands at the cursor. Dragging makes another one. */
export interface RulerState {
  /** Counted from 0. */
  readonly page: number
  /** In mm. */
  readonly width: number
  readonly height: number
  readonly edges: TextEdges
  /** The text stands in drawings: nothing can be dragged at its edges. */
  readonly isWithoutMargins?: boolean
  readonly context: RulerContext
  /** The box of the current paragraph's text: that of its column or cell. */
  readonly text: { readonly left: number; readonly right: number }
  /** Missing when there is no paragraph, or several with different ones. */
  readonly indents: RulerIndents | undefined
  readonly tabs: readonly RulerTab[]
}

/** Where the header or footer of a page begins and ends now, in mm on the page; what is missing stays. */
export interface HeaderFooterChange {
  readonly isHeader: boolean
  readonly top?: number
  readonly bottom?: number
}

/** What a ruler writes into the document when something is let go. Each call is one undo step, or refused. */
export interface RulerTarget {
  setEdges(edges: TextEdges, page: number): void
  setIndents(indents: RulerIndents): void
  setTabs(tabs: readonly RulerTab[]): void
  setTable(table: TableMarkup): void
  setColumns(columns: ColumnsRuler, page: number): void
  setHeaderFooter(edges: HeaderFooterChange, page: number): void
  /** The user wants to see the settings behind a mark. */
  openSettings(kind: 'tables' | 'margins'): void
}
