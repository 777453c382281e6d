import { c_oZylFill } from '../../../base/constants/drawing-codes'
import { emuPerMillimetre } from '../../../base/constants/units'
import type { PaintShadow } from '../../../graphics/renderer-base'
import type { ColorContext } from '../../format/colors'
import { CFillSpec, CGradientFillSpec, CLinearShade, noFill, type CEffectOuterShadow } from '../../format/fills'
import { CLineSpec, defaultLineWidth } from '../../format/lines'
import { white } from '../../../../word/text/drawing/text-colors'
import { RGBA } from '../../format/rgba'
import type { CShapeStyleRefs } from '../../format/shape-styles'
import { CDrawingTheme } from '../../format/theme'
import { unitsPerRadian } from '../../geometry/ellipse-arc'
import { placeholderChain } from '../../shape-text/placeholder-chain'
import type { GraphicObjectBase } from '../graphic-object-base'
import type { CShapeGroup } from './shape-group'

/** Returns the theme of a drawing, or undefined if it isn't placed yet. */
export function themeOf(drawing: GraphicObjectBase): CDrawingTheme | undefined {
  const theme = drawing.parent?.colorContext?.theme
  return theme instanceof CDrawingTheme ? theme : undefined
}

const hasKind = (fill: Readonly<CFillSpec> | undefined): fill is Readonly<CFillSpec> => fill?.fill !== undefined

// Appearance that is set on a shape or inherited from its groups and placeholders

/**
 * Returns the fill that is set on a drawing or inherited from its groups or placeholders. Undefined if there is none.
 * First replaces an empty gradient of the drawing with that of the theme.
 */
export function getCompiledFill(drawing: GraphicObjectBase): Readonly<CFillSpec> | undefined {
  copyGradientOfTheme(drawing)
  const { fill } = drawing.props.spPr
  if (isOwnFill(fill)) return fill
  for (let { group } = drawing; group; { group } = group) {
    const ofGroup = group.props.spPr.fill
    if (isOwnFill(ofGroup)) return ofGroup
  }
  if (hasKind(fill)) return undefined
  return placeholdersBelow(drawing, 'fillRef')
    .map(({ props }) => props.spPr.fill)
    .find(hasKind)
}

/** Whether a fill is set, and isn't just a reference to that of the group. */
const isOwnFill = (fill: Readonly<CFillSpec> | undefined): fill is Readonly<CFillSpec> =>
  hasKind(fill) && fill.type !== c_oZylFill.FILL_TYPE_GROUP

/**
 * Replaces a gradient without colours, as found in some files, with that of the theme. This isn't recorded as a change.
 */
function copyGradientOfTheme(drawing: GraphicObjectBase): void {
  const { fill: ownFill } = drawing.props.spPr
  if (!(ownFill?.fill instanceof CGradientFillSpec) || ownFill.fill.gsLst?.length) return
  const styles = themeOf(drawing)?.props.fmtScheme.fillStyleLst ?? []
  const ofTheme = styles.findLast(({ fill }) => fill instanceof CGradientFillSpec)
  if (!ofTheme) return
  const props = drawing.props.copy()
  const spPr = props.spPr.copy()
  spPr.fill = ofTheme
  props.spPr = spPr
  drawing.props = props.share()
}

function getCompiledLine(drawing: GraphicObjectBase): Readonly<CLineSpec> | undefined {
  const { ln } = drawing.props.spPr
  if (ln) return ln
  for (let { group } = drawing; group; { group } = group) {
    const ofGroup = group.props.spPr.ln
    if (hasKind(ofGroup?.fill)) return ofGroup
  }
  return placeholdersBelow(drawing, 'lnRef').find(({ props }) => props.spPr.ln)?.props.spPr.ln
}

/**
 * Returns the placeholders from which a drawing inherits its fill or line. There are none if its own style refers to a
 * fill or line of the theme, because the text colour of the style was chosen for that one.
 */
function placeholdersBelow(drawing: GraphicObjectBase, reference: 'fillRef' | 'lnRef'): readonly GraphicObjectBase[] {
  return drawing.props.style?.[reference].idx ? [] : placeholderChain(drawing)
}

/**
 * Returns the opacity of the fill from 0 to 255, or undefined if none is set. It is inherited separately, so a shape
 * with its own fill can have an inherited opacity.
 */
export function getCompiledTransparency(drawing: GraphicObjectBase): number | undefined {
  const { group } = drawing
  const { fill } = drawing.props.spPr
  const ownOpacity = fill?.transparent
  if (ownOpacity !== undefined) return ownOpacity
  const inherited = group && transparencyOf(group)
  if (inherited !== undefined) return inherited
  return placeholdersBelow(drawing, 'fillRef')
    .map(({ props }) => props.spPr.fill?.transparent)
    .find(value => value !== undefined)
}

function transparencyOf({ props, group }: CShapeGroup): number | undefined {
  return props.spPr.fill?.transparent ?? (group && transparencyOf(group))
}

// Painted appearance

const black: Readonly<RGBA> = Object.freeze(new RGBA())

/** Returns the theme and colour mapping of a drawing. The placeholder colour is black. */
export function colorContextOf(drawing: GraphicObjectBase): ColorContext {
  return { placeholder: black, ...drawing.parent?.colorContext }
}

/** Calculated fill and line that are shared by all shapes of a style without formatting of their own. */
interface StyleLook {
  readonly context: ColorContext | undefined
  readonly changeCount: number
  brush?: Readonly<CFillSpec>
  pen?: Readonly<CLineSpec> | undefined
}

const looks = new WeakMap<Readonly<CShapeStyleRefs>, StyleLook>()

function lookOfStyle({ props, parent }: GraphicObjectBase): StyleLook | undefined {
  const { style, spPr, nonVisual, group, useBgFill } = props
  if (!style || group || useBgFill || nonVisual.nvPr.ph || spPr.fill || spPr.ln) return undefined
  const { colorContext: context } = parent ?? {}
  const changeCount = context?.theme instanceof CDrawingTheme ? context.theme.changeCount : 0
  let look = looks.get(style)
  if (look?.context !== context || look?.changeCount !== changeCount)
    looks.set(style, (look = { context, changeCount }))
  return look
}

export function calculateBrush(drawing: GraphicObjectBase): Readonly<CFillSpec> {
  const look = lookOfStyle(drawing)
  return look ? (look.brush ??= createBrush(drawing)) : createBrush(drawing)
}

function createBrush(drawing: GraphicObjectBase): Readonly<CFillSpec> {
  const { props, parent } = drawing
  const context = colorContextOf(drawing)
  const { backgroundFill } = parent ?? {}
  if (props.useBgFill && backgroundFill) return backgroundFill.calculate(context).share()

  const { idx = 0, color } = props.style?.fillRef ?? {}
  const styleFill = color && themeOf(drawing)?.props.fmtScheme.fillStyle(idx, color)
  const brush = styleFill?.copy() ?? noFill()
  const ownFill = getCompiledFill(drawing)
  if (ownFill) brush.merge(ownFill)
  brush.transparent = getCompiledTransparency(drawing)
  const { fill } = brush
  if (fill instanceof CGradientFillSpec && !fill.lin && !fill.path) {
    const shaded = fill.copy()
    const ofStyle = styleFill?.fill instanceof CGradientFillSpec ? styleFill.fill.lin : undefined
    shaded.lin = ofStyle ?? new CLinearShade({ angle: 0, scale: false })
    brush.fill = shaded
  }
  return brush.calculate(context).share()
}

/**
 * Returns the colour behind the text of a shape, or undefined if the shape has no fill or is more than half
 * transparent. Pictures count as white.
 */
export function getColorBehindText({ brush }: GraphicObjectBase): Readonly<RGBA> | undefined {
  const { type = c_oZylFill.FILL_TYPE_NONE, transparent = opaque } = brush ?? {}
  const isSeenThrough = type === c_oZylFill.FILL_TYPE_NONE || type === c_oZylFill.FILL_TYPE_NOFILL
  if (!brush || isSeenThrough || transparent < opaque / 2) return undefined
  return type === c_oZylFill.FILL_TYPE_PICTURE ? white : brush.getRGBAColor()
}

const opaque = 255

/** Returns the line with which a drawing is painted, or undefined if it has none. */
export function calculatePen(drawing: GraphicObjectBase): Readonly<CLineSpec> | undefined {
  const look = lookOfStyle(drawing)
  return look ? (look.pen ??= createPen(drawing)) : createPen(drawing)
}

function createPen(drawing: GraphicObjectBase): Readonly<CLineSpec> | undefined {
  const { idx = 0, color } = drawing.props.style?.lnRef ?? {}
  const styleLine = color && themeOf(drawing)?.props.fmtScheme.lineStyle(idx, color)
  const ownLine = getCompiledLine(drawing)
  if (!styleLine && !ownLine) return undefined
  const pen = styleLine?.copy() ?? new CLineSpec()
  if (ownLine) pen.merge(ownLine)
  pen.w ??= defaultLineWidth
  return pen.calculate(colorContextOf(drawing)).share()
}

/** Returns the line width in mm. */
export function penWidth({ pen }: GraphicObjectBase): number {
  return (pen?.w ?? defaultLineWidth) / emuPerMillimetre
}

/** Shadow of a shape before the shape is rotated. */
export interface ShapeShadow extends PaintShadow {
  readonly turnsWithShape: boolean
}

/**
 * Returns the shadow of a drawing, or undefined if it has none. An empty list of effects turns off the shadow of the
 * style.
 */
export function calculateShadow(drawing: GraphicObjectBase): ShapeShadow | undefined {
  const { effectLst } = drawing.props.spPr
  const { idx = 0, color } = drawing.props.style?.effectRef ?? {}
  const effects = effectLst ?? (color && themeOf(drawing)?.props.fmtScheme.effectStyle(idx, color)?.effectLst)
  const shadow: Readonly<CEffectOuterShadow> | undefined = effects?.outerShdw
  if (!shadow) return undefined
  const { dist = 0, dir = 0, blurRad = 0, rotWithShape = true } = shadow
  const painted = new RGBA()
  shadow.color.calculate(colorContextOf(drawing), painted)
  const angle = dir / unitsPerRadian
  return {
    x: (dist / emuPerMillimetre) * Math.cos(angle),
    y: (dist / emuPerMillimetre) * Math.sin(angle),
    blur: blurRad / emuPerMillimetre,
    color: { red: painted.R, green: painted.G, blue: painted.B, alpha: painted.A },
    turnsWithShape: rotWithShape,
  }
}
