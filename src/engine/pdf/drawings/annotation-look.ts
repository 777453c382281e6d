/** Converts colours, borders and line endings between annotations and their drawings. */
import { c_oDashType, LineEndType } from '../../common/base/constants/drawing-codes'
import { noFill, solidFillFromRgb, type CFillSpec } from '../../common/drawing/format/fills'
import { CLineEndSpec, CLineSpec } from '../../common/drawing/format/lines'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { dashPresets } from '../../common/graphics/dash-presets'
import { isVisible, type OwnLine } from '../../common/graphics/shape-painter'
import type { CPdfAnnotation } from '../annotations/annotation'
import { annotationFields, CPdfBorder, type CPdfAnnotationProps } from '../annotations/annotation-props'
import { pdfColorToRgb, rgbToPdfColor } from '../annotations/pdf-colors'
import { readTextAppearance } from '../annotations/text-appearance'
import { PdfAnnotationType, PdfBorderStyle, PdfLineEnding } from '../module/pdf-codes'
import { mm } from './places'

const { Line, Square, Circle, Polygon, PolyLine, Ink } = PdfAnnotationType

const emuPerPoint = 12_700
const opaque = 255

export function fillOf(color: readonly number[] | undefined, opacity: number): CFillSpec {
  if (!color || color.length === 0) return noFill()
  const { r, g, b } = pdfColorToRgb(color)
  const fill = solidFillFromRgb(r, g, b)
  fill.transparent = opacity * opaque
  return fill
}

/** Returns an invisible fill. A shape with this fill can be pressed anywhere inside, unlike a shape without a fill. */
export function clearFill(): CFillSpec {
  const fill = solidFillFromRgb(opaque, opaque, opaque)
  fill.transparent = 0
  return fill
}

export const noLine = (): CLineSpec => new CLineSpec({ fill: noFill() })

export const black = [0]

/** Types that have no outline if no colour is given. */
const closed: ReadonlySet<PdfAnnotationType> = new Set([Square, Circle, Polygon])

function lineColorOf({ props, type }: CPdfAnnotation): readonly number[] | undefined {
  const { strokeColor, defaultAppearance } = props
  if (strokeColor?.length) return strokeColor
  return closed.has(type) ? undefined : (readTextAppearance(defaultAppearance).borderColor ?? black)
}

/** Returns the line of an annotation's drawing. A callout without a border has a line of half a point. */
export function lineOf(annotation: CPdfAnnotation, isCallout = false): CLineSpec {
  const { border, opacity = 1 } = annotation.props
  const width = border?.width ?? 1
  const isSeen = width > 0 || isCallout
  const fill = isSeen ? fillOf(lineColorOf(annotation), opacity) : noFill()
  return new CLineSpec({ fill, w: (width || 0.5) * emuPerPoint })
}

/** Returns the line to the tip of a callout. */
export const pointerLineOf = (annotation: CPdfAnnotation): CLineSpec =>
  Object.assign(lineOf(annotation, true), { tailEnd: endOf(annotation.props.startEnding) })

/** Dashes of borders that don't define any, in points. */
const usualDashes = [3]

/** Returns dashes with the lengths from the file, and the interior colour as the fill of closed line endings. */
export function ownLineOf({ border, interiorColor, opacity = 1 }: Readonly<CPdfAnnotationProps>): OwnLine {
  const { style, dashes } = border ?? {}
  const { r: red, g: green, b: blue } = pdfColorToRgb(interiorColor)
  return {
    dashes: style === PdfBorderStyle.Dashed ? (dashes?.length ? dashes : usualDashes).map(mm) : [],
    endFill: interiorColor?.length ? { red, green, blue, alpha: opacity * opaque } : undefined,
  }
}

const endTypes = new Map<PdfLineEnding | undefined, LineEndType>([
  [PdfLineEnding.None, LineEndType.none],
  [PdfLineEnding.OpenArrow, LineEndType.arrow],
  [PdfLineEnding.ClosedArrow, LineEndType.triangle],
  [PdfLineEnding.Diamond, LineEndType.diamond],
  [PdfLineEnding.Square, LineEndType.square],
  [PdfLineEnding.Circle, LineEndType.oval],
  [PdfLineEnding.Butt, LineEndType.butt],
  [PdfLineEnding.ROpenArrow, LineEndType.reverseArrow],
  [PdfLineEnding.RClosedArrow, LineEndType.reverseTriangle],
  [PdfLineEnding.Slash, LineEndType.slash],
])

export function endOf(ending: PdfLineEnding | undefined): CLineEndSpec | undefined {
  return ending === undefined || ending === PdfLineEnding.None
    ? undefined
    : new CLineEndSpec({ type: endTypes.get(ending) ?? LineEndType.arrow })
}

export const endingOf = (end: Readonly<CLineEndSpec> | undefined): PdfLineEnding =>
  [...endTypes].find(([, type]) => type === (end?.type ?? LineEndType.none))?.[0] ?? PdfLineEnding.OpenArrow

/**
 * Applies changes of the drawing's colours, border and line endings to the annotation. Must be called in the action
 * that has changed the drawing. With `isCallout`, the line is that of a callout, which is visible even without a
 * border.
 */
export function applyLook(
  annotation: CPdfAnnotation,
  { brush: fill, pen: ln }: Pick<GraphicObjectBase, 'brush' | 'pen'>,
  isCallout = false,
): void {
  const { opacity = 1, border = noBorder, interiorColor } = annotation.props
  const [inside, line] = [colorOf(fill), colorOf(ln?.fill)]
  const lineBefore = border.width === 0 || opacity === 0 ? undefined : lineColorOf(annotation)
  const isFilled = !lines.has(annotation.type)
  if (isFilled && !isSameColor(inside, interiorColor)) annotationFields.interiorColor.set(annotation, inside)
  const isRemoved = line === undefined && !closed.has(annotation.type)
  if (!isRemoved && !isSameColor(line, lineBefore)) annotationFields.strokeColor.set(annotation, line)
  const transparent = ln?.fill?.transparent ?? fill?.transparent
  if (transparent !== undefined && Math.abs(transparent - opacity * opaque) >= 1) {
    annotationFields.opacity.set(annotation, transparent / opaque)
  }
  if (ln?.w !== undefined) {
    const width = ln.w / emuPerPoint
    const isAsWide = Math.abs(ln.w - lineOf(annotation).w!) <= 0.01 * emuPerPoint
    const hasCome = !isCallout && line !== undefined && lineBefore === undefined
    const changed = border.copy()
    Object.assign(changed, dashesOf(ln.prstDash, width), isAsWide && !hasCome ? {} : { width })
    if (isRemoved && lineBefore) changed.width = 0
    if (!changed.isEqual(border)) annotationFields.border.set(annotation, changed.share())
  }
  if (annotation.type === Line || annotation.type === PolyLine) {
    annotationFields.startEnding.set(annotation, endingOf(ln?.headEnd))
    annotationFields.endEnding.set(annotation, endingOf(ln?.tailEnd))
  }
}

const noBorder = new CPdfBorder().share()
/** Types without an interior. */
const lines: ReadonlySet<PdfAnnotationType> = new Set([Line, PolyLine, Ink])

/** Returns the border style that the user has chosen, or undefined if none was chosen. */
function dashesOf(chosen: CLineSpec['prstDash'], width: number): Pick<CPdfBorder, 'style' | 'dashes'> | undefined {
  if (typeof chosen !== 'number') return undefined
  if (chosen === c_oDashType.solid) return { style: PdfBorderStyle.Solid, dashes: undefined }
  return { style: PdfBorderStyle.Dashed, dashes: dashPresets[chosen as c_oDashType].map(length => length * width) }
}

function colorOf(fill: Readonly<CFillSpec> | undefined): readonly number[] | undefined {
  if (!fill || !isVisible(fill)) return undefined
  const { R: r, G: g, B: b } = fill.getRGBAColor()
  return rgbToPdfColor({ r, g, b })
}

function isSameColor(one: readonly number[] | undefined, other: readonly number[] | undefined): boolean {
  if (!one?.length || !other?.length) return !one?.length === !other?.length
  const [a, b] = [pdfColorToRgb(one), pdfColorToRgb(other)]
  return a.r === b.r && a.g === b.g && a.b === b.b
}
