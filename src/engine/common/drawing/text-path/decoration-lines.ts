import type { CRunProps } from '../../../word/text/props/run-props'
import { emuPerMillimetre } from '../../base/constants/units'
import { LineAlignment } from '../../graphics/renderer-base'
import type { ColorContext } from '../format/colors'
import { solidFillFromRgb } from '../format/fills'
import { CLineSpec } from '../format/lines'
import { PathRecording } from './path-recording'
import { getTextFill, hasSpecialFill } from './text-fill'

/** Returns the outline of a line, as a path to fill. A warp can bend its long sides. */
export function bandPath(x1: number, x2: number, top: number, bottom: number): PathRecording {
  const path = new PathRecording()
  path.moveTo(x1, top)
  path.curveStraightTo(x2, top)
  path.lineTo(x2, bottom)
  path.curveStraightTo(x1, bottom)
  path.closePath()
  return path
}

/** Returns the upper edges of the two bands of a double line. */
export function doubleBandTops(alignment: LineAlignment, y: number, thickness: number): readonly [number, number] {
  const center = y + sideOf(alignment) * (thickness / 2)
  return [center - thickness, center + thickness]
}

/**
 * Returns on which side of its position a line lies: 1 for below or to the right, -1 for above or to the left, 0 for
 * centred.
 */
export function sideOf(alignment: LineAlignment): number {
  return alignment === LineAlignment.After ? 1 : alignment === LineAlignment.Before ? -1 : 0
}

/**
 * Returns the properties of a line that is stroked in the colour of its text. For text with a gradient, pattern or
 * picture fill, this is its plain colour, if it has one.
 */
export function outlineOf(props: Readonly<CRunProps>, thickness: number, context: ColorContext): Readonly<CRunProps> {
  const outlined = props.copy()
  const { r = 0, g = 0, b = 0 } = props.Color ?? {}
  const fill = props.Color && hasSpecialFill(props) ? solidFillFromRgb(r, g, b) : getTextFill(props, context)?.copy()
  outlined.TextOutline = new CLineSpec({ w: Math.trunc(emuPerMillimetre * thickness), fill })
  return outlined.share()
}
