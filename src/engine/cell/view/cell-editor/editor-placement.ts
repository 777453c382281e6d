/** Size and position of the cell editor. It grows over neighbouring cells, then wraps its text, and then grows down. */
import { devicePixelsToLayout, sizeCanvas } from '../../../common/base/platform'
import type { PixelArea } from '../text/drawing-context'
import type { CellTextEditor } from './cell-text-editor'
import type { EditorGeometry } from './editor-options'
import { coloredFragments } from './formula-help'

declare module '../../../common/editor/event-registry' {
  interface EngineEvents {
    /**
     * Raised with the visible part of the cell editor, in layout pixels from the corner of the grid. `area` is
     * undefined if no part is visible, and when the editor is closed.
     */
    zyl_onCellEditorPlaced: [area: PixelArea | undefined]
  }
}

export interface EditorBox extends PixelArea {
  /** Height of the text, in pixels. */
  textHeight: number
  wraps: boolean
  readonly geometry: EditorGeometry
}

/** Lays out the text in the editor, and enlarges the editor if this is necessary and possible. */
export function fitToText(editor: CellTextEditor): void {
  const { options, layout, bookView, elements, zoom } = editor
  if (!options) return
  const { cellContext } = bookView
  layout.context.setZoom(zoom)
  if (elements) {
    layout.context.resolutionX = cellContext.resolutionX
    layout.context.resolutionY = cellContext.resolutionY
  }
  const geometry = options.getGeometry()
  const { flags } = options
  editor.words.setText(layout, coloredFragments(editor), flags)
  const box = geometry && startBox(editor, geometry)
  editor.box = box
  if (!box) {
    layout.breakAt(Infinity)
    return
  }
  const padding = paddingOf(editor)
  const room = () => box.right - box.left - 2 * padding
  const breakIn = (width: number) => layout.breakAt((width * 96) / (cellContext.resolutionX * zoom))
  layout.flags = { ...flags, wraps: box.wraps }
  let metrics = breakIn(room())
  while (!box.wraps && metrics.width > room()) {
    if (growSideways(box, flags.align)) continue
    box.wraps = true
    layout.flags = { ...flags, wraps: true }
    metrics = breakIn(room())
  }
  box.textHeight = metrics.height * zoom
  const { bottoms } = geometry
  const before = box.bottom
  for (const bottom of bottoms) if (box.textHeight > box.bottom - box.top && bottom > box.bottom) box.bottom = bottom
  if (box.bottom !== before) bookView.bus.trigger('resizeEditorHeight')
}

/** Returns the box from which the editor grows. While the cell hasn't moved, the sides keep their positions. */
function startBox({ box, options }: CellTextEditor, geometry: EditorGeometry): EditorBox {
  const { left, top, right, bottom } = geometry
  const isSame = box && box.geometry.left === left && box.geometry.top === top && box.geometry.right === right
  return {
    left: isSame ? box.left : left,
    right: isSame ? box.right : right,
    top,
    bottom,
    textHeight: 0,
    geometry,
    wraps: options?.flags.wraps ?? false,
  }
}

/**
 * Enlarges the editor by a cell in the direction in which its text grows. Centred text grows on both sides. Returns
 * false if there is no more space.
 */
function growSideways(box: EditorBox, align: string | undefined): boolean {
  const { lefts, rights } = box.geometry
  const right = align === 'right' ? undefined : rights.find(edge => edge > box.right)
  const left = align === 'right' || align === 'center' ? lefts.find(edge => edge < box.left) : undefined
  if (align === 'center') {
    if (left === undefined || right === undefined) return false
    const step = Math.min(box.left - left, right - box.right)
    box.left -= step
    box.right += step
  } else if (left !== undefined) {
    box.left = left
  } else if (right !== undefined) {
    box.right = right
  } else {
    return false
  }
  return true
}

/** Returns the distance between the edge of the editor and its text, in pixels. */
export function paddingOf({ bookView, zoom }: CellTextEditor): number {
  const { cellPadding, cellContext } = bookView
  return Math.round((cellPadding * zoom * cellContext.resolutionX) / 96)
}

/**
 * Moves the elements to the position of the editor. They are one pixel smaller than the cells, so that the grid lines
 * are visible.
 */
export function placeEditor({ elements, box, layout, marks, bookView, options }: CellTextEditor): void {
  if (!elements) return
  const tell = (area: PixelArea | undefined): void => {
    if (options?.cell) bookView.editor.raise('zyl_onCellEditorPlaced', area)
  }
  if (!box) {
    elements.hide()
    return tell(undefined)
  }
  const inLayout = ({ left, top, right, bottom }: Readonly<PixelArea>): PixelArea => ({
    left: devicePixelsToLayout(left),
    top: devicePixelsToLayout(top),
    right: devicePixelsToLayout(right),
    bottom: devicePixelsToLayout(bottom),
  })
  const { geometry } = box
  const shown = inLayout({ ...box, right: box.right - 1, bottom: box.bottom - 1 })
  const clip = inLayout(geometry.clip)
  elements.show(clip, shown)
  tell({
    left: Math.max(clip.left, shown.left),
    top: Math.max(clip.top, shown.top),
    right: Math.min(clip.right, shown.right),
    bottom: Math.min(clip.bottom, shown.bottom),
  })
  const [width, height] = [shown.right - shown.left, shown.bottom - shown.top]
  for (const [canvas, context] of [
    [elements.text, layout.context],
    [elements.marks, marks],
  ] as const) {
    const isSame = canvas.style.width === `${width}px` && canvas.style.height === `${height}px`
    if (isSame && context.canvas) continue
    sizeCanvas(canvas, width, height)
    context.setCanvas(canvas)
  }
}
