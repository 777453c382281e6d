/** Draws the edited text, its selection and the caret. */
import { devicePixelsToLayout } from '../../../common/base/platform'
import { VerticalAlign } from '../../format/cell-alignment'
import { viewSettings } from '../sheet/view-settings'
import { caretPosition, lineTop } from '../text/text-caret'
import { alignLines, drawText } from '../text/text-painter'
import type { CellTextEditor } from './cell-text-editor'
import { paddingOf } from './editor-placement'

const selectionAlpha = 80
const composedLineWidth = 1

/**
 * The order matters: aligning sets where the lines lie before the caret is located in them, and
 * scrolling settles `scrolledY` before the three drawing steps read it through `textTop`. The
 * scroll position is kept up to date even when there are no elements to draw on.
 */
export function drawEditor(editor: CellTextEditor): void {
  const { box, layout } = editor
  if (!box) return
  const padding = paddingOf(editor)
  alignLines(layout, box.right - box.left - 2 * padding)
  scrollToCaret(editor)
  if (!editor.elements) return
  drawTextArea(editor)
  drawSelection(editor)
  placeCaret(editor)
}

/**
 * Returns the vertical position of the text in the editor, in pixels. The text is aligned as in the cell, unless it is
 * higher than the editor.
 */
export function textTop({ box, options, scrolledY }: CellTextEditor): number {
  if (!box || !options) return 0
  // In a box 60 pixels high, a text of 20 leaves 40 free, so it starts at 0, 20 or 40 for top,
  // center and any other alignment. A text of 100 leaves -40, and then only the scroll position
  // counts.
  const free = box.bottom - box.top - box.textHeight
  if (free <= 0) return -scrolledY
  const { top, center } = VerticalAlign
  const { verticalAlign } = options
  return verticalAlign === top ? 0 : verticalAlign === center ? Math.round(free / 2) : Math.round(free)
}

/** Scrolls a text that is higher than the editor until the line with the caret is visible. */
function scrollToCaret(editor: CellTextEditor): void {
  const { box, layout, caret } = editor
  if (!box) return
  const room = box.bottom - box.top
  const { line } = caretPosition(layout, editor.toLayout(caret))
  const [top, bottom] = [lineTop(layout, line), lineTop(layout, line + 1)]
  // With room for 60 pixels, a line from 80 to 100 moves the scroll position from 0 to 40. The
  // check of the top comes second, so a line higher than the room shows its upper part.
  if (bottom - editor.scrolledY > room) editor.scrolledY = bottom - room
  if (top < editor.scrolledY) editor.scrolledY = top
  // Scrolls back after the text has become shorter, and gives 0 if all of it fits.
  editor.scrolledY = Math.max(0, Math.min(editor.scrolledY, box.textHeight - room))
}

function drawTextArea(editor: CellTextEditor): void {
  const { options, layout, box } = editor
  if (!options || !box) return
  const { context } = layout
  const padding = paddingOf(editor)
  context.setFillColor(options.background)
  context.fillRect(0, 0, context.width, context.height)
  layout.clip = { left: 0, top: 0, right: context.width, bottom: context.height }
  drawText(layout, padding, textTop(editor), box.right - box.left - 2 * padding, options.textColor)
}

/** Draws a rectangle over each selected line, and a line below text that is still being composed. */
function drawSelection(editor: CellTextEditor): void {
  const { marks, composing, caret } = editor
  // Comes before the early return below, so that the marks of an earlier selection disappear when
  // nothing is selected any more.
  marks.clear()
  if (composing > 0) {
    marks.setFillColor(viewSettings().selectionColor)
    const width = marks.lineWidth(composedLineWidth)
    forEachLine(editor, caret - composing, caret, (left, _top, right, bottom) => {
      // Starting two widths above the bottom leaves a gap of one width below the line.
      marks.fillRect(left, bottom - 2 * width, right - left, width)
    })
  }
  const { start, end } = editor.selected
  if (start === end || editor.isInBar) return
  marks.setFillColor(viewSettings().selectionColor, selectionAlpha)
  forEachLine(editor, start, end, (left, top, right, bottom) => marks.fillRect(left, top, right - left, bottom - top))
}

/** Calls `visit` for the part of a span in each line, in pixels of the editor. */
export function forEachLine(
  editor: CellTextEditor,
  start: number,
  end: number,
  visit: (left: number, top: number, right: number, bottom: number) => void,
): void {
  const { layout } = editor
  const padding = paddingOf(editor)
  const offset = textTop(editor)
  const from = caretPosition(layout, editor.toLayout(start))
  const to = caretPosition(layout, editor.toLayout(end))
  for (let index = from.line; index <= to.line; index++) {
    const line = layout.lines[index]
    if (!line) continue
    const left = index === from.line ? from.x : line.x
    const right = index === to.line ? to.x : line.x + line.width
    // In text that runs from right to left, the start of a span can lie to the right of its end,
    // but `visit` expects the smaller x first.
    const [low, high] = left < right ? [left, right] : [right, left]
    visit(padding + low, offset + lineTop(layout, index), padding + high, offset + lineTop(layout, index + 1))
  }
}

function placeCaret(editor: CellTextEditor): void {
  const { elements, box, layout, caret, anchor } = editor
  if (!elements || !box) return
  const { x, line, isLeftOfText } = caretPosition(layout, editor.toLayout(caret))
  const top = textTop(editor) + lineTop(layout, line)
  const height = (layout.lines[line]?.height ?? 0) * layout.context.zoom
  const { clip } = box.geometry
  // The caret element is a child of the area, which is placed at the corner of `clip`, so that
  // corner is subtracted before the conversion to layout pixels.
  elements.showCaret(
    anchor !== undefined || editor.isInBar
      ? undefined
      : {
          x: devicePixelsToLayout(box.left - clip.left + paddingOf(editor) + x),
          y: devicePixelsToLayout(box.top - clip.top + top),
          height: devicePixelsToLayout(height),
          isLeftOfText,
        },
  )
}
