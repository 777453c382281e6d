/** Options with which the cell editor is opened. */
import type { CellFont } from '../../format/cell-font'
import type { VerticalAlign } from '../../format/cell-alignment'
import type { CellPosition } from '../../model/sheet-selection'
import type { Worksheet } from '../../model/worksheet'
import type { CellTextFlags } from '../text/cell-text-layout'
import type { PixelArea } from '../text/drawing-context'
import type { StyledRun } from './editor-runs'

/** The way in which the user has opened the editor. */
export interface CellEditOptions {
  /** Text that replaces that of the cell. If undefined, the cell keeps its text. */
  readonly text?: string
  /** Position of the caret in the text, by default at the end. */
  readonly caret?: number
  /** Point at which the pointer has opened the editor, in pixels of the grid. The caret is placed there. */
  readonly press?: { readonly x: number; readonly y: number }
  /**
   * Whether a typed character has opened the editor. It replaces the contents of the cell, and arrow keys without
   * modifiers write the value.
   */
  readonly isTyping?: boolean
}

/**
 * Position of the cell, and the edges up to which the editor can grow, in pixels of the grid. Mirrored for
 * right-to-left sheets.
 */
export interface EditorGeometry extends Readonly<PixelArea> {
  /** Left edges of the visible cells to the left, beginning with the nearest one. */
  readonly lefts: readonly number[]
  /** Right edges of the visible cells to the right, beginning with the nearest one. */
  readonly rights: readonly number[]
  /** Lower edges of the visible cells below, beginning with the nearest one. */
  readonly bottoms: readonly number[]
  /** Part of the grid to which the editor is cropped. */
  readonly clip: Readonly<PixelArea>
}

export interface EditorOptions {
  /** Text of the cell, with its fonts. */
  readonly runs: readonly StyledRun[]
  /** Text of the cell before a save wrote the text typed so far into it. */
  readonly savedOver?: readonly StyledRun[]
  /** Font in which the cell shows text without fonts of its own. */
  readonly font: Readonly<CellFont>
  readonly flags: CellTextFlags
  readonly verticalAlign: VerticalAlign
  /** Background colour as 0xRRGGBB. */
  readonly background: number
  /** Default text colour as 0xRRGGBB. */
  readonly textColor: number
  /** The edited cell, or undefined while the header of a page is edited. The formula bar is only used for cells. */
  readonly cell: (CellPosition & { readonly sheet: Worksheet }) | undefined
  /** Receives the text instead of the cell. */
  readonly keep?: (runs: readonly StyledRun[]) => void
  /** Called when the editor has closed, whether the text was kept or not. */
  readonly closed?: () => void
  /** Whether "%" is added after the first typed digit. */
  readonly isPercentPending: boolean
  /** Returns the position of the cell, or undefined while the cell is out of view. */
  getGeometry(): EditorGeometry | undefined
  readonly edit: CellEditOptions
}
