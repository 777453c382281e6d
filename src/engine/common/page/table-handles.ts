import { platform } from '../base/platform'
import { Matrix2D, type Point } from '../graphics/matrix-2d'
import type { OverlayCanvas } from '../graphics/overlay-canvas'
import { FINGER_DRAG_DISTANCE } from '../input/pointer-state'
import type { TableMarkup } from '../../word/tables/table-markup'
import { leastScale } from '../../word/tables/table-sizes'
import { transformOf } from '../../word/blocks/text-transform'
import { containerOf } from '../../word/text/paragraph/paragraph-commands'
import { columnBorder, moveColumnBorder, moveRowBorder, rowBorder } from './table-border-drag'
import {
  chooseMoveHandleCorner,
  cornersOnScreen,
  isOnResizeHandle,
  OutlineCorner,
  outlineOf,
  type TableScreen,
} from './table-outline'

/** View that shows the table with the caret. */
export interface TableStage {
  readonly view: TableScreen
  /** Table with the caret, or undefined if there is none that can be changed. */
  readonly table: TableMarkup | undefined
  /** Whether fingers are the main input. With a mouse, the rulers are used to move borders. */
  readonly hasFingers: boolean
  redraw(): void
  selectTable(): void
  /** Changes the table in one undo step. */
  changeTable(table: TableMarkup): void
  /** Moves the table on its page in one undo step. Lengths are in mm. Missing if tables can't be moved. */
  moveTable?(x: number, y: number): void
}

interface TableHandle {
  readonly kind: 'column' | 'row' | 'size' | 'move'
  /** Index of the border, or 0 for the other kinds of handles. */
  readonly index: number
  /** Centre of the handle, in layout pixels of the view. */
  readonly center: Point
}

interface TableDrag {
  readonly handle: TableHandle
  readonly start: Point
  readonly by: keyof typeof reach
  readonly before: TableMarkup
  markup: TableMarkup
  /** Whether the pointer has moved too far for a tap. */
  isMoved: boolean
}

/** Diameter of the handles for borders and for the size, in layout pixels. */
const dotSize = 12
/** Diameter of the handle that selects or moves the table, in layout pixels. */
const moveHandleSize = 18
/** Distance from the edge of the table to the centre of a handle, in layout pixels. */
const dotDistance = 12
/** Largest distance at which a press hits a handle, in layout pixels. */
const reach = { finger: 16, mouse: 8 }
/** Smallest movement that begins to change a table, in layout pixels. A tap never changes it. */
const leastMovement = { finger: FINGER_DRAG_DISTANCE, mouse: 4 }

const cursors = { column: 'col-resize', row: 'row-resize', size: 'se-resize', move: 'move' } as const

const colors = { fill: '#fff', stroke: 'rgb(51, 102, 204)' }

/** Handles beside the table with the caret. They move its borders, change its size, or select and move it. */
export class TableHandles {
  private readonly stage: TableStage
  private drag: TableDrag | undefined = undefined

  constructor(stage: TableStage) {
    this.stage = stage
  }

  private get markup(): TableMarkup | undefined {
    return this.drag?.markup ?? this.stage.table
  }

  /** Transform of the text that contains the table. Turned text in a cell doesn't turn the table. */
  private get transform(): Readonly<Matrix2D> | undefined {
    return transformOf(containerOf(this.markup?.table.parent))
  }

  /**
   * Returns all handles. The ones for the whole table come first, so that a press hits them if the handle of a border
   * is in the same place.
   */
  private handles(markup: TableMarkup): readonly TableHandle[] {
    const { view } = this.stage
    const outline = outlineOf(markup, this.transform)
    const corners = cornersOnScreen(view, outline)
    const corner = chooseMoveHandleCorner(view, outline)
    const beside = (at: Point, x: number, y: number): Point => ({
      x: at.x + x * dotDistance,
      y: at.y + y * dotDistance,
    })
    const isLeft = corner === OutlineCorner.TopLeft || corner === OutlineCorner.BottomLeft
    const isTop = corner === OutlineCorner.TopLeft || corner === OutlineCorner.TopRight
    const handles: TableHandle[] = [
      { kind: 'move', index: 0, center: beside(corners[corner]!, isLeft ? -1.5 : 1.5, isTop ? -1.5 : 1.5) },
      { kind: 'size', index: 0, center: beside(corners[OutlineCorner.BottomRight]!, 0.5, 0.5) },
    ]
    const toPage = this.transform ?? new Matrix2D()
    const screen = (x: number, y: number): Point =>
      view.toScreen({ x: toPage.mapX(x, y), y: toPage.mapY(x, y), page: markup.page })
    // With a mouse, the rulers are used to move borders.
    if (!this.stage.hasFingers) return handles
    const addDot = (kind: 'column' | 'row', index: number, center: Point): void => {
      const before = handles.at(-1)
      // If borders are close together, only the first one has a handle.
      const isFree =
        before?.kind !== kind || Math.hypot(center.x - before.center.x, center.y - before.center.y) > dotSize
      if (isFree) handles.push({ kind, index, center })
    }
    for (let i = 1; i <= markup.columns.length; i++) {
      addDot('column', i, beside(screen(columnBorder(markup, i), outline.y), 0, -1))
    }
    for (let i = 1; i <= markup.rows.length; i++) {
      addDot('row', i, beside(screen(outline.x, rowBorder(markup, i)), -1, 0))
    }
    return handles
  }

  private handleAt(markup: TableMarkup, point: Point, by: keyof typeof reach): TableHandle | undefined {
    const { view } = this.stage
    const distance = ({ center }: TableHandle): number => Math.hypot(center.x - point.x, center.y - point.y)
    const handles = this.handles(markup)
    const pagePoint = view.toPage(point)
    if (pagePoint && isOnResizeHandle(outlineOf(markup, this.transform), pagePoint, view.pixelSize)) {
      return handles.find(({ kind }) => kind === 'size')
    }
    const [handle] = handles.toSorted((a, b) => distance(a) - distance(b))
    return handle && distance(handle) <= reach[by] ? handle : undefined
  }

  /** Starts to drag the handle at a point. Returns false if there is none. */
  startDrag(point: Point, by: keyof typeof reach): boolean {
    const { markup } = this
    const handle = markup && this.handleAt(markup, point, by)
    if (!handle) return false
    this.drag = { handle, start: point, by, before: markup, markup, isMoved: false }
    return true
  }

  /**
   * Cancels the drag if it is a tap on a handle that can only be dragged. Returns whether it was one. Such a tap is
   * meant for what is below the handle.
   */
  letTapThrough(point: Point): boolean {
    this.move(point)
    if (!this.drag || this.drag.isMoved || this.drag.handle.kind === 'move') return false
    this.cancel()
    return true
  }

  /** Returns the mouse cursor over a handle, or undefined if there is no handle at the point. */
  cursorAt(point: Point): string | undefined {
    const { markup } = this
    const handle = markup && this.handleAt(markup, point, 'mouse')
    return handle && cursors[handle.kind]
  }

  /** Returns the movement of the pointer in the coordinates of the table, in mm. */
  private pointerMovement(point: Point, start: Point): Point {
    const { pixelSize } = this.stage.view
    const inverse = this.transform && new Matrix2D().copyFrom(this.transform).inverse()
    const [dx, dy] = [(point.x - start.x) * pixelSize, (point.y - start.y) * pixelSize]
    if (!inverse) return { x: dx, y: dy }
    return { x: inverse.a * dx + inverse.c * dy, y: inverse.b * dx + inverse.d * dy }
  }

  /**
   * Whether a finger that has moved to this point drags the current handle. Borders move in one direction only. Where
   * tables can't be moved, the "move" handle is only tapped.
   */
  isDraggedTo(point: Point): boolean {
    const { handle, start } = this.drag ?? {}
    if (!handle || !start) return false
    const { x, y } = this.pointerMovement(point, start)
    const isAcross = Math.abs(x) > Math.abs(y)
    if (handle.kind === 'move') return this.stage.moveTable !== undefined
    return handle.kind === 'size' || (handle.kind === 'column' && isAcross) || (handle.kind === 'row' && !isAcross)
  }

  move(point: Point): void {
    const { drag, stage } = this
    if (!drag) return
    const { handle, start, by, before } = drag
    drag.isMoved ||= Math.hypot(point.x - start.x, point.y - start.y) >= leastMovement[by]
    if (!drag.isMoved) return
    const { x, y } = this.pointerMovement(point, start)
    if (handle.kind === 'column') {
      drag.markup = moveColumnBorder(before, handle.index, columnBorder(before, handle.index) + x)
    } else if (handle.kind === 'row') {
      drag.markup = moveRowBorder(before, handle.index, rowBorder(before, handle.index) + y)
    } else if (handle.kind === 'size') drag.markup = scaled(before, x, y)
    else if (stage.moveTable) drag.markup = shifted(before, x, y)
    stage.redraw()
  }

  /** Ends a drag and changes or moves the table in one undo step. A tap on the "move" handle selects the table. */
  end(point: Point): void {
    this.move(point)
    const { drag, stage } = this
    this.drag = undefined
    stage.redraw()
    if (!drag) return
    if (drag.handle.kind !== 'move') {
      if (drag.isMoved) stage.changeTable(drag.markup)
    } else if (!drag.isMoved || !stage.moveTable) stage.selectTable()
    else {
      const { pixelSize } = stage.view
      stage.moveTable((point.x - drag.start.x) * pixelSize, (point.y - drag.start.y) * pixelSize)
    }
  }

  cancel(): void {
    this.drag = undefined
    this.stage.redraw()
  }

  draw(overlay: OverlayCanvas): void {
    const { markup, drag } = this
    if (!markup) return
    // Drawing over whole pages may have left the overlay semi-transparent.
    overlay.context.globalAlpha = 1
    const { pixelRatio } = platform.screen
    if (drag) this.drawBorders(overlay, markup)
    for (const { kind, center } of this.handles(markup)) {
      const size = (kind === 'move' ? moveHandleSize : dotSize) * pixelRatio
      const [x, y] = [center.x * pixelRatio, center.y * pixelRatio]
      const isSeen = x > -size && y > -size && x < overlay.canvas.width + size && y < overlay.canvas.height + size
      if (isSeen) overlay.drawCircle(x, y, size, kind === 'move' ? { fill: colors.stroke, stroke: '#fff' } : colors)
    }
  }

  /** Draws all borders at the positions that they get when the drag ends. */
  private drawBorders(overlay: OverlayCanvas, markup: TableMarkup): void {
    const { view } = this.stage
    const { pixelRatio } = platform.screen
    const toPage = this.transform ?? new Matrix2D()
    const { x, y, width, height, page } = outlineOf(markup)
    overlay.paint(context => {
      context.strokeStyle = colors.stroke
      context.beginPath()
      const line = (fromX: number, fromY: number, toX: number, toY: number): void => {
        const ends = [
          [fromX, fromY],
          [toX, toY],
        ].map(([atX = 0, atY = 0]) => view.toScreen({ x: toPage.mapX(atX, atY), y: toPage.mapY(atX, atY), page }))
        ends.forEach((end, i) => {
          overlay.checkPoint(end.x * pixelRatio, end.y * pixelRatio)
          if (i === 0) context.moveTo(end.x * pixelRatio, end.y * pixelRatio)
          else context.lineTo(end.x * pixelRatio, end.y * pixelRatio)
        })
      }
      for (let i = 0; i <= markup.columns.length; i++) {
        const border = columnBorder(markup, i)
        line(border, y, border, y + height)
      }
      for (let i = 0; i <= markup.rows.length; i++) {
        const border = rowBorder(markup, i)
        line(x, border, x + width, border)
      }
      context.stroke()
    })
  }
}

/** Returns the table at another place, `x` mm further right and `y` mm further down. */
function shifted(markup: TableMarkup, x: number, y: number): TableMarkup {
  return {
    ...markup,
    x: markup.x + x,
    rows: markup.rows.map(({ top, height }) => ({ top: top + y, height })),
  }
}

/**
 * Returns the table with all columns scaled by one factor and all rows by another, so that its lower right corner moves
 * by `x` and `y` mm.
 */
function scaled(markup: TableMarkup, x: number, y: number): TableMarkup {
  const { width, height, y: top } = outlineOf(markup)
  const factorX = width > 0 ? Math.max((width + x) / width, leastScale(width, markup.columns.length)) : 1
  const factorY = height > 0 ? Math.max((height + y) / height, leastScale(height, markup.rows.length)) : 1
  return {
    ...markup,
    columns: markup.columns.map(column => column * factorX),
    rows: markup.rows.map(row => ({ top: top + (row.top - top) * factorY, height: row.height * factorY })),
  }
}
