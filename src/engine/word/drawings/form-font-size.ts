import { runWithoutHistory } from '../../common/base/history/run-without-history'
import type { Shape } from '../../common/drawing/objects/shape/shape'
import { getTextFrame } from '../../common/drawing/shape-text/text-frame'
import { controlsInParagraph } from '../controls/form-list'
import type { CInlineContentControl } from '../controls/inline-control'
import { isParagraph } from '../text/layout/paragraph-spacing'
import { compiledRunProps } from '../text/paragraph/compiled-props'
import type { CParagraph } from '../text/paragraph/paragraph'
import { runsOf } from '../text/paragraph/paragraph-content'
import { runFormatting } from '../text/run/run-changes'
import { changedRunProps } from '../text/run/run-formatting'

/** Font size of forms without their own, in points. */
const usualSize = 12
/** Largest font size for a single line, in points. */
const largestSize = 100
const step = 0.1

/** Fits the font size of a form to its box, if the form has this setting. Part of the caller's undo step. */
export function fitFormFont(shape: Shape): void {
  const { content = [] } = shape.textContent ?? {}
  const [paragraph] = content
  if (!shape.isFixedForm || content.length !== 1 || !isParagraph(paragraph)) return
  const [control] = controlsInParagraph(paragraph)
  const { textForm, textPr } = control?.settings ?? {}
  const [run] = control ? runsOf(control) : []
  if (!control || !run || !textForm?.autoFit || control.isPlaceholder() || control.isEmpty()) return
  const { FontSize: before = usualSize } = compiledRunProps(run)
  const size = textForm.multiLine
    ? sizeOfLines(shape, control, { before, most: textPr?.FontSize ?? usualSize })
    : sizeOfLine(shape, paragraph, before)
  if (size !== undefined && Math.abs(size - before) > 0.001) setSize(control, size)
}

const roomIn = (shape: Shape): { readonly width: number; readonly height: number } => getTextFrame(shape)

/**
 * Returns the font size, up to `largestSize`, at which a single line fills 90 % of the height of the box, or a smaller
 * one if the line is too long. Undefined if the text or the box has no size.
 */
function sizeOfLine(shape: Shape, paragraph: CParagraph, before: number): number | undefined {
  shape.recalculate()
  const [line] = paragraph.lines
  const height = line ? line.bottom - line.top : 0
  const { maximum: width } = paragraph.getMinMaxContentWidth()
  const room = roomIn(shape)
  if (Math.min(height, width, room.width, room.height) < 0.001) return undefined
  const size = Math.min((before * room.height * 0.9) / height, largestSize, (before * room.width) / width)
  return Math.floor(size * 100) / 100
}

/**
 * Returns the largest font size up to `most` at which all lines fit into the box, but at least 1 point. Uses a binary
 * search, because each attempt needs a layout.
 */
function sizeOfLines(
  shape: Shape,
  control: CInlineContentControl,
  { before, most }: { readonly before: number; readonly most: number },
): number {
  const { height } = roomIn(shape)
  return runWithoutHistory(() => {
    const fits = (size: number): boolean => {
      setSize(control, size)
      shape.recalculate()
      return (shape.shownText?.measured.height ?? 0) <= height
    }
    let [fitting, tooLarge] = [1 / step, Math.round(most / step) + 1]
    while (tooLarge - fitting > 1) {
      const middle = (fitting + tooLarge) >> 1
      if (fits(middle * step)) fitting = middle
      else tooLarge = middle
    }
    setSize(control, before)
    return Math.round(fitting * step * 100) / 100
  })
}

function setSize(control: CInlineContentControl, FontSize: number): void {
  for (const run of runsOf(control)) runFormatting.set(run, changedRunProps(run.pr, { FontSize }).share())
}
