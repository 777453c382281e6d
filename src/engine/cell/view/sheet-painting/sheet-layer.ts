/** Layers over the cells of a sheet, such as drawings or trace arrows, and the panes in which they are drawn. */
import type { CellRectangle } from '../../model/cell-rectangle'
import type { CellPosition } from '../../model/sheet-selection'
import type { SheetGridView } from '../sheet/sheet-grid-view'
import type { DrawingContext, PixelArea } from '../text/drawing-context'

/**
 * A part of the view that scrolls separately. There is one, or up to four if rows and columns are frozen. In a
 * right-to-left sheet, all horizontal positions are measured from the right edge of the canvas;
 * `SheetGridView.toCanvasX` converts them.
 */
export interface SheetPane {
  /** Visible cells of the pane. The last column and row can be cut off. */
  readonly range: CellRectangle
  /** Amount to subtract from `columnLeft` of a cell in the pane for its position on the canvas. */
  readonly offsetX: number
  /** Amount to subtract from `rowTop` of a cell in the pane for its position on the canvas. */
  readonly offsetY: number
  /** Area outside of which nothing is drawn. */
  readonly clip: Readonly<PixelArea>
  /** Whether the columns of the pane don't scroll. */
  readonly hasFrozenColumns: boolean
  /** Whether the rows of the pane don't scroll. */
  readonly hasFrozenRows: boolean
}

/** Rows or columns whose sizes or positions have changed, from `first` to the end. */
export interface MovedLines {
  readonly areRows: boolean
  readonly first: number
}

/** Something in a layer under a finger or mouse pointer. Only the layer itself knows the type of `target`. */
export interface SheetLayerHit {
  readonly layer: SheetLayer
  /** CSS cursor for a mouse pointer. */
  readonly cursor: string
  readonly target: unknown
  /** Whether the point is beside the target, but near enough for a finger. */
  readonly isBeside?: boolean
}

/**
 * Levels of layers, from the lowest to the highest. Layers of the same level are drawn in the order of their
 * registration.
 */
export const SheetLayerLevel = { Cells: 0, Drawings: 1, Marks: 2 } as const
export type SheetLayerLevel = (typeof SheetLayerLevel)[keyof typeof SheetLayerLevel]

interface SheetLayer {
  readonly level: SheetLayerLevel
  /** Returns how far the layer moves the beginning of a cell's text, in pixels at zoom 1 and 96 pixels per inch. */
  textStart?(view: SheetGridView, row: number, column: number): number
  /** Returns the cells on which the layer draws filter buttons. Captions begin beside these. */
  buttonCells?(view: SheetGridView, range: CellRectangle): readonly CellPosition[]
  /**
   * Draws the part of the layer that is in the pane, on the grid or on a printed page. The context is already clipped
   * to the pane.
   */
  draw?(view: SheetGridView, pane: SheetPane, context: DrawingContext): void
  /** Returns the last row and column that the layer covers. A printed sheet extends at least that far. */
  lastCell?(view: SheetGridView): CellPosition | undefined
  /** Draws on the overlay, together with the selection. Meant for what changes more often than the grid. */
  drawOverlay?(view: SheetGridView, pane: SheetPane, overlay: DrawingContext): void
  /** Called after all panes of the overlay were drawn, to draw above them. */
  finishOverlay?(view: SheetGridView): void
  /** Called when the sizes or positions of rows or columns have changed. */
  moveLines?(view: SheetGridView, lines: MovedLines): void
  /** Returns what is at a point of the canvas, which is inside the pane. */
  hitTest?(view: SheetGridView, pane: SheetPane, x: number, y: number): Omit<SheetLayerHit, 'layer'> | undefined
  /**
   * Called when something that `hitTest` has returned was pressed. Without this method, the press goes to the cells.
   */
  press?(view: SheetGridView, target: unknown): void
}

const layers: SheetLayer[] = []

/** All layers, from the lowest to the highest. */
export const sheetLayers: readonly SheetLayer[] = layers

export function registerSheetLayer(layer: SheetLayer): void {
  const above = layers.findIndex(other => other.level > layer.level)
  layers.splice(above < 0 ? layers.length : above, 0, layer)
}

/**
 * Returns how far all layers together move the beginning of a cell's text, in pixels at zoom 1 and 96 pixels per inch.
 */
export function textStart(view: SheetGridView, row: number, column: number): number {
  return layers.reduce((start, layer) => start + (layer.textStart?.(view, row, column) ?? 0), 0)
}

/** Tells all layers that the sizes or positions of rows or columns have changed. */
export function moveLayerLines(view: SheetGridView, lines: MovedLines): void {
  for (const layer of layers) layer.moveLines?.(view, lines)
}
