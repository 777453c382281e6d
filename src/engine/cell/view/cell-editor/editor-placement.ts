/** How large the cell editor is: it grows over its neighbours, then its text wraps, then it grows down. */
import { devicePixelsToLayout, sizeCanvas } from '../../../common/base/platform'
import type { PixelArea } from '../text/drawing-context'
import type { CellTextEditor } from './cell-text-editor'
import type { EditorGeometry } from './editor-options'
import { coloredFragments } from './formula-help'

declare module '../../../common/editor/event-registry' {
  interface EngineEvents {
    /** What shows of the edited cell, with all of its text, from the grid's corner in layout pixels; undefined: nothing. */
    zyl_onCellEditorPlaced: [area: PixelArea | undefined]
  }
}

export interface EditorBox extends PixelArea {
  /** Of the text, in pixels. */
  textHeight: number
  wraps: boolean
  readonly geometry: EditorGeometry
}

/** Lays the text out in the room that there is, and takes more where it is needed and free. */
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

/** The sides stay where they have grown to while the cell keeps its place. */
function startBox({ box, options }: CellTextEditor, geometry: EditorGeometry): EditorBox {
  const { left, top, right, bottom } = geometry
  const isSame = box && box.geometry.left === left && box.geometry.top === top && box.geometry.right === right
  return {
    left: isSame ? box.left : left,
    right: isSame ? box.right : right,
    ...{ top, bottom, textHeight: 0, geometry },
    wraps: options?.flags.wraps ?? false,
  }
}

/** Text grows to the side that it runs to, centred text to both at once. False when there is no more room. */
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

/** Between the edge of the editor and its text, in pixels. */
export function paddingOf({ bookView, zoom }: CellTextEditor): number {
  const { cellPadding, cellContext } = bookView
  return Math.round((cellPadding * zoom * cellContext.resolutionX) / 96)
}

/** Puts the elements where the editor is. One pixel less than the cells shows the lines of the grid. */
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
