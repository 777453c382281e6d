import { isNormalRotation } from '../../format/rotation'
import { transformFields } from '../../objects/drawing-props'
import { applyImageSize } from '../../objects/drawing-size'
import type { GraphicObjectBase } from '../../objects/graphic-object-base'
import { unscaledRunProps } from '../../../../word/text/paragraph/compiled-props'
import { runsOf } from '../../../../word/text/paragraph/paragraph-content'
import { markFormatting } from '../../../../word/text/paragraph/paragraph-mark'
import type { CRunProps } from '../../../../word/text/props/run-props'
import { runFormatting } from '../../../../word/text/run/run-changes'
import type { CTextRun } from '../../../../word/text/run/text-run'

/** Text is not made smaller than this, in points, so that it can be read. */
const smallestText = 8

/** Space that is available for drawings, in mm. */
export interface Room {
  readonly width: number
  readonly height: number
}

/** Makes a drawing that is larger than the room smaller, in proportion and with its text, and returns it. */
export function fitDrawing(drawing: GraphicObjectBase, room: Room): GraphicObjectBase {
  const { extX = 0, extY = 0, rot = 0 } = drawing.getFrame()
  const [across, down] = isNormalRotation(rot) ? [extX, extY] : [extY, extX]
  const factor = Math.min(room.width / across, room.height / down)
  if (factor > 0 && factor < 1) scaleDrawing(drawing, factor)
  return drawing
}

/** Changes the size of a drawing in proportion, and that of its text. */
export function scaleDrawing(drawing: GraphicObjectBase, factor: number): void {
  const { extX = 0, extY = 0 } = drawing.getFrame()
  const [width, height] = [extX * factor, extY * factor]
  // The coordinates inside a diagram always match its size, and its text fits itself into the shapes.
  if (drawing.kind === 'smartArt') {
    applyImageSize(drawing, { width, height })
    transformFields.chExtX.set(drawing, width)
    transformFields.chExtY.set(drawing, height)
  } else scaleText(drawing, factor)
  transformFields.extX.set(drawing, width)
  transformFields.extY.set(drawing, height)
}

/** Changes the size of all text in a drawing. Text that becomes smaller stays large enough to be read. */
export function scaleText(drawing: GraphicObjectBase, factor: number): void {
  for (const paragraph of drawing.getParagraphs?.() ?? []) {
    for (const run of runsOf(paragraph)) {
      const shown = unscaledRunProps(run)
      const props = run.pr.copy()
      for (const name of ['FontSize', 'FontSizeCS'] as const) {
        const size = shown[name]
        if (size) props[name] = Math.max(Math.round(size * factor * 2) / 2, Math.min(size, smallestText))
      }
      formatRun(run, props)
    }
  }
}

/** Formats a run, and the mark of its paragraph if the run holds it. */
function formatRun(run: CTextRun, props: Readonly<CRunProps>): void {
  runFormatting.set(run, props)
  if (run.paragraph && run.holdsEndMark()) markFormatting.set(run.paragraph, run.pr)
}
