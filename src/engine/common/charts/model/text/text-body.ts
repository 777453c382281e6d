import { TextAnchor, VerticalText } from '../../../base/constants/drawing-codes'
import { CTextBodyProps } from '../../../drawing/format/text-body-properties'
import { AxisPosition } from '../chart-codes'
import { ChartAxis } from '../parts/axes'
import { CExtendedAxis } from '../parts/extended-parts'
import type { ChartTextPart } from '../parts/text-part'
import { CChartTrendline } from '../parts/trendline'

const { horz, vert, vert270 } = VerticalText

/** Distances between text and the edges of its box, in mm. */
const insets = { lIns: 1.016, rIns: 1.016, tIns: 0.508, bIns: 0.508 } as const
const unlimited = 20_000

/** 90 degrees, in 1/60,000 degree. */
const rightAngle = 5_400_000
/** Largest deviation from 90 degrees that is treated as a right angle, in 1/60,000 degree. */
const nearRightAngle = 1000

/** Text direction that replaces a clockwise rotation by 90 degrees, by the original direction. */
const turnedClockwise: ReadonlyMap<unknown, VerticalText> = new Map([
  [vert270, horz],
  [horz, vert],
])
/** Text direction that replaces a counter-clockwise rotation by 90 degrees, by the original direction. */
const turnedBack: ReadonlyMap<unknown, VerticalText> = new Map([
  [vert, horz],
  [horz, vert270],
])

/** Whether the part is the title of an axis at the left or right. */
function isBesidePlot({ parent }: ChartTextPart): boolean {
  if (parent instanceof CExtendedAxis) return parent.props.catScaling === undefined
  if (!(parent instanceof ChartAxis)) return false
  const { axPos } = parent.props
  return axPos === AxisPosition.l || axPos === AxisPosition.r
}

/** Returns the alignment, direction, rotation and insets of the text of a title or label. */
export function getTextBodyProps(part: ChartTextPart): Readonly<CTextBodyProps> {
  const ownProps = new CTextBodyProps()
  for (const bodyProps of [part.props.txPr?.bodyPr, part.richText?.props.bodyPr])
    if (bodyProps) ownProps.merge(bodyProps)
  if (ownProps.vert === undefined && ownProps.rot === undefined && isBesidePlot(part)) ownProps.vert = vert270
  const props = new CTextBodyProps({ anchor: TextAnchor.ctr, vert: horz }).merge(ownProps)
  const { rot = 0, vert: kind } = props
  const isNear = (angle: number): boolean => Math.abs(rot - angle) <= nearRightAngle
  const turned = isNear(rightAngle) ? turnedClockwise : isNear(-rightAngle) ? turnedBack : undefined
  const replacement = turned?.get(kind)
  if (replacement !== undefined) Object.assign(props, { vert: replacement, rot: 0 })
  return Object.assign(props, insets).share()
}

/** Returns the width at which text is wrapped, in mm, without the insets. */
export function getMaxTextWidth(part: ChartTextPart, { vert: kind }: Readonly<CTextBodyProps>): number {
  const { drawing, parent } = part
  if (!drawing || isBesidePlot(part)) return unlimited
  if (parent instanceof CChartTrendline || 'overlay' in part.props) return drawing.extX * 0.8
  return kind === vert || kind === vert270 ? drawing.extY / 2 : drawing.extX / 5
}
