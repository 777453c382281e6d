import type { CRunProps } from '../../../word/text/props/run-props'
import { emuPerMillimetre } from '../../base/constants/units'
import { LineAlignment } from '../../graphics/renderer-base'
import type { ColorContext } from '../format/colors'
import { solidFillFromRgb } from '../format/fills'
import { CLineSpec } from '../format/lines'
import { PathRecording } from './path-recording'
import { getTextFill, hasSpecialFill } from './text-fill'

/** A filled line whose long sides a warp can bend. */
export function bandPath(x1: number, x2: number, top: number, bottom: number): PathRecording {
  const path = new PathRecording()
  path.moveTo(x1, top)
  path.curveStraightTo(x2, top)
  path.lineTo(x2, bottom)
  path.curveStraightTo(x1, bottom)
  path.closePath()
  return path
}

/** The tops of the two bands of a double line. */
export function doubleBandTops(alignment: LineAlignment, y: number, thickness: number): readonly [number, number] {
  const center = y + sideOf(alignment) * (thickness / 2)
  return [center - thickness, center + thickness]
}

/** 1 for lines that grow behind their position, -1 for those that grow in front of it. */
export function sideOf(alignment: LineAlignment): number {
  return alignment === LineAlignment.After ? 1 : alignment === LineAlignment.Before ? -1 : 0
}

/** The properties of a line that is stroked in the colour of its text; a fill of many colours serves only text without one. */
export function outlineOf(props: Readonly<CRunProps>, thickness: number, context: ColorContext): Readonly<CRunProps> {
  const outlined = props.copy()
  const { r = 0, g = 0, b = 0 } = props.Color ?? {}
  const fill = props.Color && hasSpecialFill(props) ? solidFillFromRgb(r, g, b) : getTextFill(props, context)?.copy()
  outlined.TextOutline = new CLineSpec({ w: Math.trunc(emuPerMillimetre * thickness), fill })
  return outlined.share()
}
