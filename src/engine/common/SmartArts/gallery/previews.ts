import { emuPerMillimetre } from '../../base/constants/units'
import { runWithoutHistory } from '../../base/history/run-without-history'
import { platform } from '../../base/platform'
import { createDefaultTheme } from '../../drawing/format/default-theme'
import { CSolidFillSpec, solidFillFromRgb, type CFillSpec } from '../../drawing/format/fills'
import { CLineSpec } from '../../drawing/format/lines'
import type { DrawingParent } from '../../drawing/objects/drawing-parent'
import { drawingFields, shapeFields } from '../../drawing/objects/drawing-props'
import { CanvasGraphics } from '../../graphics/canvas-graphics'
import { whileExportingPicture } from '../../graphics/drawing-picture'
import type { CSmartArtDrawing } from '../smartart-drawing'
import { createSmartArt } from './create-smart-art'

/** Width and height of a preview, in mm. */
const side = 50
/** Space around the diagram, in mm. */
const margin = 2
const lineWidth = 1.06 * emuPerMillimetre

/** Returns the brightness from 0 (black) to 255 (white), or undefined if the brush isn't a solid colour. */
function luminanceOf(brush: Readonly<CFillSpec> | undefined): number | undefined {
  const color = brush?.fill instanceof CSolidFillSpec ? brush.fill.color?.RGBA : undefined
  return color && 0.299 * color.R + 0.587 * color.G + 0.114 * color.B
}

/**
 * Fills dark shapes with grey and the others with white, and draws all lines in black, so that small previews show only
 * the outlines.
 */
function applyPreviewColors(diagram: CSmartArtDrawing): void {
  const black = solidFillFromRgb(0, 0, 0)
  for (const shape of diagram.drawingPart?.allDrawings ?? []) {
    const luminance = luminanceOf(shape.brush)
    if (luminance !== undefined) {
      // Shapes without a line become black, because they would be invisible in white.
      const grey = !shape.pen?.fill ? 0 : luminance < 150 ? 211 : 255
      shapeFields.fill.set(shape, solidFillFromRgb(grey, grey, grey))
    }
    if (!shape.pen?.fill) continue
    const line = shape.props.spPr.ln?.copy() ?? new CLineSpec()
    shapeFields.ln.set(shape, Object.assign(line, { fill: black, w: lineWidth }))
  }
}

/**
 * Paints a layout with its sample points and returns the picture as a PNG data URL, or "" if that fails. `pixels` is
 * the width at which it is displayed, in CSS pixels.
 */
export function paintLayout(id: number, pixels: number): string {
  const parent: DrawingParent = {
    id: 'diagram preview',
    drawingParentKind: 'sheet',
    colorContext: { theme: createDefaultTheme() },
    onDrawingChanged() {},
  }
  const size = Math.round(pixels * platform.screen.pixelRatio)
  const canvas = platform.createCanvas(size, size)
  const context = canvas.getContext('2d')
  const inner = side - 2 * margin
  const diagram = createSmartArt(id, { width: inner, height: inner }, parent.colorContext)
  if (!context || !diagram) return ''
  runWithoutHistory(() => {
    drawingFields.parent.set(diagram, parent)
    drawingFields.deleted.set(diagram, false)
    diagram.moveTo(margin, margin, 0)
    applyPreviewColors(diagram)
    diagram.recalculate()
  })
  const graphics = new CanvasGraphics(context, { width: size, height: size, widthMm: side, heightMm: side })
  whileExportingPicture(() => diagram.draw(graphics))
  return canvas.toDataURL('image/png')
}
