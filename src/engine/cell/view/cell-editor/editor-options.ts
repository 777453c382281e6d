/** What the cell editor is opened with. */
import type { CellFont } from '../../format/cell-font'
import type { VerticalAlign } from '../../format/cell-alignment'
import type { CellPosition } from '../../model/sheet-selection'
import type { Worksheet } from '../../model/worksheet'
import type { CellTextFlags } from '../text/cell-text-layout'
import type { PixelArea } from '../text/drawing-context'
import type { StyledRun } from './editor-runs'

/** How somebody asks for the editor. */
export interface CellEditOptions {
  /** Takes the place of the cell's text; without it that stays. */
  readonly text?: string
  /** Of the caret; at the end without it. */
  readonly caret?: number
  /** Where the pointer opened the editor, in pixels of the grid: the caret goes there. */
  readonly press?: { readonly x: number; readonly y: number }
  /** The first character opens the editor: what the cell holds is replaced, and plain arrow keys write the value. */
  readonly isTyping?: boolean
}

/** Where the cell is, and how far the editor may grow, in pixels of the grid. Mirrored for sheets from right to left. */
export interface EditorGeometry extends Readonly<PixelArea> {
  /** The edges of the cells beside and below, the nearest ones first, as far as they show. */
  readonly lefts: readonly number[]
  readonly rights: readonly number[]
  readonly bottoms: readonly number[]
  /** The part of the grid outside of which the editor is cut off. */
  readonly clip: Readonly<PixelArea>
}

export interface EditorOptions {
  /** What the cell holds. */
  readonly runs: readonly StyledRun[]
  /** What it held before a save came while the user typed, and put the text there as it was then. */
  readonly savedOver?: readonly StyledRun[]
  /** In which the whole text of a plain cell stands. */
  readonly font: Readonly<CellFont>
  readonly flags: CellTextFlags
  readonly verticalAlign: VerticalAlign
  /** 0xRRGGBB. */
  readonly background: number
  readonly textColor: number
  /** Undefined where no cell is edited, but the header of a page. Such an editor leaves the formula bar alone. */
  readonly cell: (CellPosition & { readonly sheet: Worksheet }) | undefined
  /** Takes the text, in place of the cell if there is one. */
  readonly keep?: (runs: readonly StyledRun[]) => void
  /** The editor has closed, whether the text was kept or not. */
  readonly closed?: () => void
  /** The first digit that is typed gets "%" behind it. */
  readonly isPercentPending: boolean
  /** Undefined while the cell is out of view. */
  getGeometry(): EditorGeometry | undefined
  readonly edit: CellEditOptions
}
