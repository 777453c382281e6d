/** What lies over the cells of a sheet, such as drawings or trace arrows, and the parts of the picture that it is drawn in. */
import type { CellRectangle } from '../../model/cell-rectangle'
import type { CellPosition } from '../../model/sheet-selection'
import type { SheetGridView } from '../sheet/sheet-grid-view'
import type { DrawingContext, PixelArea } from '../text/drawing-context'

/**
 * A part of the picture that scrolls by itself. There is one, or up to four when rows and columns are frozen. In a sheet from
 * right to left all lengths count from the right edge of the canvas: `SheetGridView.toCanvasX` gives the place of a box.
 */
export interface SheetPane {
  /** The cells that show, the last ones perhaps in part. */
  readonly range: CellRectangle
  /** To be subtracted from `columnLeft` and `rowTop` of a cell there. */
  readonly offsetX: number
  readonly offsetY: number
  /** Nothing is drawn outside. */
  readonly clip: Readonly<PixelArea>
  /** Whether its columns, and its rows, stay when the sheet scrolls. */
  readonly hasFrozenColumns: boolean
  readonly hasFrozenRows: boolean
}

/** Lines from the first one on have other sizes or places. */
export interface MovedLines {
  readonly areRows: boolean
  readonly first: number
}

/** What is under a finger or a mouse; who put it there knows the rest. */
export interface SheetLayerHit {
  readonly layer: SheetLayer
  /** A CSS cursor. */
  readonly cursor: string
  readonly target: unknown
}

/** Levels lie above each other in this order. Layers of one level are drawn in the order in which they registered. */
export const SheetLayerLevel = { Cells: 0, Drawings: 1, Marks: 2 } as const
export type SheetLayerLevel = (typeof SheetLayerLevel)[keyof typeof SheetLayerLevel]

interface SheetLayer {
  readonly level: SheetLayerLevel
  /** How far the layer keeps the text of a cell from where it would begin, in pixels at zoom 1 and 96 pixels an inch. */
  textStart?(view: SheetGridView, row: number, column: number): number
  /** The cells on which it draws filter buttons: captions begin beside these. */
  buttonCells?(view: SheetGridView, range: CellRectangle): readonly CellPosition[]
  /** Draws what lies in the pane, cut off at its clip, on the grid or on a page that is printed. */
  draw?(view: SheetGridView, pane: SheetPane, context: DrawingContext): void
  /** The last row and column that it reaches: a printed sheet goes so far. */
  lastCell?(view: SheetGridView): CellPosition | undefined
  /** The same on the overlay, with the selection: for what changes more often than the grid. */
  drawOverlay?(view: SheetGridView, pane: SheetPane, overlay: DrawingContext): void
  /** Above all panes, when the overlay has all of them. */
  finishOverlay?(view: SheetGridView): void
  /** Rows or columns were frozen, or are not any more. */
  rebuildPanes?(view: SheetGridView): void
  moveLines?(view: SheetGridView, lines: MovedLines): void
  /** What is under a point of the canvas that lies in the pane. */
  hitTest?(view: SheetGridView, pane: SheetPane, x: number, y: number): Omit<SheetLayerHit, 'layer'> | undefined
  /** Such a thing was touched. A layer without an answer leaves the touch to the cells. */
  press?(view: SheetGridView, target: unknown): void
}

const layers: SheetLayer[] = []

/** From the lowest to the highest. */
export const sheetLayers: readonly SheetLayer[] = layers

export function registerSheetLayer(layer: SheetLayer): void {
  const above = layers.findIndex(other => other.level > layer.level)
  layers.splice(above < 0 ? layers.length : above, 0, layer)
}

/** See `SheetLayer.textStart`. */
export function textStart(view: SheetGridView, row: number, column: number): number {
  return layers.reduce((start, layer) => start + (layer.textStart?.(view, row, column) ?? 0), 0)
}

/** Lines from the first one on have other places. */
export function moveLayerLines(view: SheetGridView, lines: MovedLines): void {
  for (const layer of layers) layer.moveLines?.(view, lines)
}
