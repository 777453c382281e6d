import { c_oZylFill, PathShade, PresetPattern } from '../../base/constants/drawing-codes'
import { bool, enumeration, int32, nested, record } from '../../base/records/records'
import { drawingColor, rgbColor, type CDrawingColor } from './colors'
import { filledList, variant } from './field-kinds'
import { CFillSpec, fillKind } from './fill-spec'
import { CPictureFillSpec, CRelativeRect } from './picture-fill'
import { opaqueBlack, RGBA } from './rgba'

export { CFillSpec, type FillKind } from './fill-spec'

export class CSolidFillSpec extends variant(c_oZylFill.FILL_TYPE_SOLID, { color: drawingColor }) {}

export class CGradientStop extends record({ color: drawingColor, pos: int32 }, 'flags') {
  /** Stops at different places have nothing in common. */
  compare(other: this): this | undefined {
    return this.pos === other.pos ? this.copy().intersect(other) : undefined
  }
}

/** Colours along a line. */
export class CLinearShade extends record(
  {
    /** In 1/60,000 degree. */
    angle: int32,
    /** The angle follows the proportions of the shape. */
    scale: bool,
  },
  'flags',
) {}

/** Colours from a centre outwards. */
export class CPathShade extends record({ path: enumeration(PathShade), rect: nested(CRelativeRect) }, 'flags') {}

const quarterTurn = 5_400_000

export class CGradientFillSpec extends variant(c_oZylFill.FILL_TYPE_GRADIENT, {
  gsLst: filledList(nested(CGradientStop)),
  lin: nested(CLinearShade),
  path: nested(CPathShade),
  rotWithShape: bool,
}) {
  addStop(stop: CGradientStop): void {
    this.gsLst = [...(this.gsLst ?? []), stop]
  }

  /** What several selected drawings show as their gradient; undefined when their stops do not go together. */
  compare(other: Readonly<CGradientFillSpec>): CGradientFillSpec | undefined {
    const common = new CGradientFillSpec()
    if (this.lin && other.lin) {
      const { angle = quarterTurn, scale = true } = this.lin.copy().intersect(other.lin)
      common.lin = new CLinearShade({ angle, scale })
    }
    if (this.path && other.path) common.path = new CPathShade()
    const stops = this.gsLst ?? []
    const otherStops = other.gsLst ?? []
    if (stops.length === otherStops.length) {
      const commonStops = stops
        .map((stop, i) => otherStops[i] && stop.compare(otherStops[i]))
        .filter(stop => stop !== undefined)
      if (commonStops.length < stops.length) return undefined
      common.gsLst = commonStops
    }
    if (this.rotWithShape === other.rotWithShape) common.rotWithShape = this.rotWithShape
    return common
  }

  getMeanColor(): Readonly<RGBA> {
    const colors = (this.gsLst ?? []).map(stop => stop.color.RGBA ?? opaqueBlack)
    if (colors.length === 0) return opaqueBlack
    const mean = (channel: 'R' | 'G' | 'B'): number =>
      Math.trunc(colors.reduce((sum, color) => sum + color[channel], 0) / colors.length)
    return new RGBA(mean('R'), mean('G'), mean('B'))
  }
}

export class CPatternFillSpec extends variant(c_oZylFill.FILL_TYPE_PATTERN, {
  ftype: enumeration(PresetPattern),
  fgClr: drawingColor,
  bgClr: drawingColor,
}) {}

/** It is said that there is no fill. */
export class CNoFillSpec extends variant(c_oZylFill.FILL_TYPE_NOFILL, {}) {}

/** The drawing has its group's fill. */
export class CGroupFillSpec extends variant(c_oZylFill.FILL_TYPE_GROUP, {}) {}

fillKind.register(CSolidFillSpec, CGradientFillSpec, CPictureFillSpec, CPatternFillSpec, CNoFillSpec, CGroupFillSpec)

export function solidFill(color: Readonly<CDrawingColor>): CFillSpec {
  return new CFillSpec({ fill: new CSolidFillSpec({ color }) })
}

export function solidFillFromRgb(red: number, green: number, blue: number): CFillSpec {
  return solidFill(rgbColor(red, green, blue))
}

export function noFill(): CFillSpec {
  return new CFillSpec({ fill: new CNoFillSpec() })
}
