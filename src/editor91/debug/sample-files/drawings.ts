/*
 * Builds a small set of sample drawings, placed by hand at fixed spots on one sheet. Each helper
 * makes one object, gives it its position and size from a `Box`, and returns it, so that
 * `sampleDrawings` is a plain list of calls. Everything is created inside one `runWithoutHistory`
 * call, and placing the drawings on a sheet is left to the caller.
 */
import { runWithoutHistory } from '../../../engine/common/base/history/run-without-history'
import { buildChartFromSeries } from '../../../engine/common/charts/model/build-chart'
import { TitleChoice } from '../../../engine/common/charts/model/chart-codes'
import type { CChartDrawing } from '../../../engine/common/charts/model/chart-drawing'
import { CChartSettings } from '../../../engine/common/charts/model/chart-settings'
import { ChartType } from '../../../engine/common/charts/model/types/chart-type'
import { sampleSeries } from '../../../engine/common/charts/model/data/sample-series'
import '../../../engine/common/charts/painters/all-painters'
import { CPictureFillSpec } from '../../../engine/common/drawing/format/fills'
import { CTransform2D } from '../../../engine/common/drawing/format/transform'
import { setLock } from '../../../engine/common/drawing/objects/drawing-locks'
import { shapeFields, transformFields } from '../../../engine/common/drawing/objects/drawing-props'
import type { GraphicObjectBase } from '../../../engine/common/drawing/objects/graphic-object-base'
import { setBlipFill } from '../../../engine/common/drawing/objects/picture/picture-fill-changes'
import { CPictureShape } from '../../../engine/common/drawing/objects/picture/picture-shape'
import type { Shape } from '../../../engine/common/drawing/objects/shape/shape'
import {
  addTextContent,
  createShape,
  type NewShapeContext,
} from '../../../engine/common/drawing/objects/shape/shape-factory'
import { typeTextIn } from '../../../engine/word/blocks/container-typing'

/** Address of a picture in the folder of this file. */
export const samplePicture = new URL('sheet.png', import.meta.url).href

/**
 * Position of the upper left corner, then the size, in the unit of the sheet. The star at [62, 48,
 * 28, 28] reaches from 62 to 90 across, within the width of 98.
 */
type Box = readonly [x: number, y: number, width: number, height: number]

/**
 * Returns sample drawings for a sheet of 98 × 260 mm. One of them is far below the others, so that the sheet can be
 * scrolled.
 */
export function sampleDrawings(context: NewShapeContext): readonly GraphicObjectBase[] {
  // The chart is spread into the list because its helper returns an array: with no chart, the list
  // is one item shorter and has no gap.
  return runWithoutHistory(() => [
    picture([8, 8, 36, 26]),
    shape('roundRect', [52, 10, 38, 22], 'Tap, then tap again to write', context),
    turned(shape('rightArrow', [14, 50, 44, 24], 'Turned', context), Math.PI / 7),
    shape('star5', [62, 48, 28, 28], '', context),
    shape('ellipse', [10, 100, 34, 22], 'One', context),
    shape('wave', [54, 100, 34, 22], 'Two', context),
    ...chart([8, 150, 58, 32]),
    shape('sun', [30, 210, 36, 36], '', context),
  ])
}

function picture([offX, offY, extX, extY]: Box): CPictureShape {
  const created = new CPictureShape()
  shapeFields.xfrm.set(created, new CTransform2D({ offX, offY, extX, extY }))
  setBlipFill(created, new CPictureFillSpec({ rasterImageId: samplePicture }))
  // The lock keeps the proportions of the picture when it is resized.
  setLock(created, 'noChangeAspect', true)
  return created
}

function chart([offX, offY, extX, extY]: Box): readonly CChartDrawing[] {
  const settings = new CChartSettings({ type: ChartType.columnClustered, title: TitleChoice.noOverlay })
  const created = buildChartFromSeries(sampleSeries(settings.type), settings)
  // The builder can return nothing, and an empty array lets the caller spread the result without a
  // check.
  if (!created) return []
  shapeFields.xfrm.set(created, new CTransform2D({ offX, offY, extX, extY }))
  return [created]
}

function shape(preset: string, [x, y, width, height]: Box, text: string, context: NewShapeContext): Shape {
  const created = createShape(preset, { x, y, width, height }, context)
  // Text content is added only when there is text to type, so the star and the sun stay without
  // any.
  if (text !== '') typeTextIn(addTextContent(created), text)
  return created
}

function turned(drawing: Shape, angle: number): Shape {
  // The angle is in radians: Math.PI / 7 is about 25.7 degrees. The drawing itself is changed and
  // returned, not a copy.
  transformFields.rot.set(drawing, angle)
  return drawing
}
