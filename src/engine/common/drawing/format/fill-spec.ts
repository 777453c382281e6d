import { c_oZylFill } from '../../base/constants/drawing-codes'
import { double, record } from '../../base/records/records'
import type { ColorContext } from './colors'
import { equalFields, OneOf } from './field-kinds'
import type { CGradientFillSpec, CGroupFillSpec, CNoFillSpec, CPatternFillSpec, CSolidFillSpec } from './fills'
import type { CPictureFillSpec } from './picture-fill'
import { calculateColors, changeColors } from './record-colors'
import { opaqueBlack, RGBA } from './rgba'

export type FillKind =
  | CSolidFillSpec
  | CGradientFillSpec
  | CPictureFillSpec
  | CPatternFillSpec
  | CNoFillSpec
  | CGroupFillSpec

/** The kinds register in `fills`: import `CFillSpec` from there. */
export const fillKind: OneOf<FillKind> = new OneOf<FillKind>((a, b) => {
  if (a.type === c_oZylFill.FILL_TYPE_GRADIENT && b.type === a.type) return a.compare(b)
  if (a.type === c_oZylFill.FILL_TYPE_PICTURE && b.type === a.type) return a.compare(b)
  return equalFields(a, b)
})

/** The fill of a shape, a line, a run of text, a table cell, a theme's style or a part of a chart. */
export class CFillSpec extends record(
  {
    /** From 0 to 255, not rounded; 255 and unset are opaque. */
    transparent: double,
    fill: fillKind,
  },
  'flags',
) {
  get type(): c_oZylFill {
    return this.fill?.type ?? c_oZylFill.FILL_TYPE_NONE
  }

  /** The colours that a picture's effects have are none of the fill. */
  addColorMod(name: string, value: number): void {
    if (this.type === c_oZylFill.FILL_TYPE_PICTURE) return
    changeColors(this, color => {
      const changed = color.copy()
      changed.addMod(name, value)
      return changed
    })
  }

  /** A copy whose colours hold what is painted. */
  calculate(context: ColorContext): this {
    return calculateColors(this, context)
  }

  /** The one colour that the screens show for the fill, as last calculated. */
  getRGBAColor(): Readonly<RGBA> {
    const { fill } = this
    switch (fill?.type) {
      case c_oZylFill.FILL_TYPE_SOLID:
        return fill.color.RGBA ?? opaqueBlack
      case c_oZylFill.FILL_TYPE_GRADIENT:
        return fill.getMeanColor()
      case c_oZylFill.FILL_TYPE_PATTERN:
        return fill.fgClr.RGBA ?? opaqueBlack
      case c_oZylFill.FILL_TYPE_NOFILL:
        return transparentBlack
      default:
        return opaqueBlack
    }
  }

  /** Turns the alpha that colours or picture effects give into the transparency of the whole fill. */
  moveAlphaToTransparency(): void {
    const { fill } = this
    const alpha = alphaOf(fill)
    if (alpha === undefined) return
    this.transparent = (255 * alpha) / 100_000
    if (fill?.type !== c_oZylFill.FILL_TYPE_SOLID) return
    changeColors(this, color => {
      const changed = color.copy()
      changed.mods = color.mods?.without('alpha')
      return changed
    })
  }
}

const transparentBlack: Readonly<RGBA> = Object.freeze(new RGBA(0, 0, 0, 0))

/** In 1/100,000; undefined when the fill has none, or two different ones. */
function alphaOf(fill: Readonly<FillKind> | undefined): number | undefined {
  switch (fill?.type) {
    case c_oZylFill.FILL_TYPE_SOLID:
      return fill.color.getMod('alpha')?.val
    case c_oZylFill.FILL_TYPE_PATTERN: {
      const alpha = fill.fgClr.getMod('alpha')?.val
      return alpha === fill.bgClr.getMod('alpha')?.val ? alpha : undefined
    }
    case c_oZylFill.FILL_TYPE_PICTURE:
      return fill.getAlpha()
    default:
      return undefined
  }
}
