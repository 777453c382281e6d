import { millimetresPerPixel } from '../../base/constants/units'
import { platform } from '../../base/platform'
import { runWithoutHistory } from '../../base/history/run-without-history'
import { CTransform2D } from '../../drawing/format/transform'
import type { DrawingParent } from '../../drawing/objects/drawing-parent'
import { drawingFields, shapeFields } from '../../drawing/objects/drawing-props'
import { CanvasGraphics } from '../../graphics/canvas-graphics'
import { MaxPictureSide, whileExportingPicture } from '../../graphics/drawing-picture'
import type { CChartDrawing } from './chart-drawing'
import { getChartType } from './types/plot-type'

/** Width for which all previews are laid out, in layout pixels. It makes previews of different sizes look alike. */
const layoutWidth = 478

interface PixelSize {
  readonly width: number
  readonly height: number
}

const aloneSize: PixelSize = { width: 430, height: 258 }
const amongOthersSize: PixelSize = { width: 210, height: 120 }

/** Draws the chart over the whole canvas, without changing the chart. */
export function updateView(chart: CChartDrawing, canvas: HTMLCanvasElement): void {
  const { width, height } = canvas
  const context = canvas.getContext('2d')
  if (!context || width <= 0 || height <= 0) return
  const widthMm = layoutWidth * millimetresPerPixel
  const heightMm = (widthMm * height) / width
  const shown = copyForPreview(chart, widthMm, heightMm)
  context.clearRect(0, 0, width, height)
  const graphics = new CanvasGraphics(context, { width, height, widthMm, heightMm })
  whileExportingPicture(() => shown.draw(graphics))
}

function copyForPreview(chart: CChartDrawing, extX: number, extY: number): CChartDrawing {
  const { parent } = chart
  const previewParent: DrawingParent = {
    id: 'chart preview',
    drawingParentKind: parent?.drawingParentKind ?? 'sheet',
    colorContext: parent?.colorContext,
    onDrawingChanged() {},
  }
  return runWithoutHistory(() => {
    const copy = chart.copy({ withPreviewImage: false })
    copy.isPreview = true
    drawingFields.deleted.set(copy, false)
    drawingFields.parent.set(copy, previewParent)
    shapeFields.xfrm.set(copy, new CTransform2D({ offX: 0, offY: 0, extX, extY }))
    copy.recalculate()
    return copy
  })
}

/**
 * Returns a picture of the chart as a data URL. If `size` is missing, the picture is smaller when `shownTogether` has
 * another chart of the same type.
 */
export function zyl_getPreview(
  chart: CChartDrawing,
  size?: PixelSize,
  shownTogether: readonly CChartDrawing[] = [],
): string {
  const type = getChartType(chart.plotArea)
  const isAmongOthers = shownTogether.some(other => other !== chart && getChartType(other.plotArea) === type)
  const { width, height } = size ?? (isAmongOthers ? amongOthersSize : aloneSize)
  const { pixelRatio } = platform.screen
  const scale = Math.min(pixelRatio, MaxPictureSide / Math.max(width, height))
  const canvas = platform.createCanvas(Math.round(width * scale), Math.round(height * scale))
  updateView(chart, canvas)
  return canvas.toDataURL('image/png')
}
