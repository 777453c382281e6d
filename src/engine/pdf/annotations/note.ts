import { millimetresPerPoint } from '../../common/base/constants/units'
import { Matrix2D } from '../../common/graphics/matrix-2d'
import type { RendererBase } from '../../common/graphics/renderer-base'
import type { PointRect } from '../module/rendering-module'
import type { CPdfAnnotation } from './annotation'
import type { AnnotationKind } from './annotation-kind'
import { defaultNoteIcon, type IconPaths, noteIconPaths, noteIconSize, traceIcon } from './note-icons'
import { pdfColorToRgb } from './pdf-colors'

/** Line width in units of the icon. */
const lineWidth = 1

/** Draws the icon of a note. It has the same size on the screen at every zoom, and is upright on rotated pages. */
function paintNote(annotation: CPdfAnnotation, renderer: RendererBase, zoom: number): void {
  const { props, page } = annotation
  const paths = noteIconPaths(props.icon ?? defaultNoteIcon)
  if (!paths) return
  const scale = millimetresPerPoint / zoom
  const [x = 0, y = 0] = props.rect ?? []
  const transform = new Matrix2D()
    .scale(scale, scale)
    .rotate((-(page?.rotation ?? 0) * Math.PI) / 180)
    .translate(x * millimetresPerPoint, y * millimetresPerPoint)
  paintIcon(renderer, paths, transform, props.interiorColor, props.opacity)
}

/** Draws an icon. `transform` converts its coordinates to mm of the page. */
export function paintIcon(
  renderer: RendererBase,
  paths: IconPaths,
  transform: Matrix2D,
  color: readonly number[] | undefined,
  opacity = 1,
): void {
  const { r, g, b } = pdfColorToRgb(color)
  renderer.saveState()
  renderer.setIntegerGrid(false)
  renderer.setTransformMatrix(transform)
  renderer.setLineShape({ join: 'round', cap: 'round', miterLimit: 10 })
  renderer.setDashPattern([])
  renderer.setPenWidth(lineWidth * 1000)
  renderer.setPenColor(64, 64, 64, 255)
  renderer.setBrushColor(r, g, b, Math.max(0, Math.min(opacity, 1)) * 255)
  for (const [path, isFilled] of [
    [paths.body, true],
    [paths.lines, false],
  ] as const) {
    if (path === undefined) continue
    renderer.beginPath()
    traceIcon(path, renderer)
    if (isFilled) renderer.fill()
    renderer.stroke()
    renderer.endPath()
  }
  renderer.restoreState()
}

/** Returns the area of the icon, which depends on the rotation of the page. */
function noteBounds({ props, page }: CPdfAnnotation, zoom: number): PointRect {
  const [x = 0, y = 0] = props.rect ?? []
  const size = noteIconSize / zoom
  const turns = (page?.rotation ?? 0) / 90
  const left = turns === 2 || turns === 3 ? x - size : x
  const top = turns === 1 || turns === 2 ? y - size : y
  return { left, top, right: left + size, bottom: top + size }
}

export const note: AnnotationKind = { paint: paintNote, bounds: noteBounds, isMovable: true }
