import { c_oZylFill } from '../../../base/constants/drawing-codes'
import type { CFillSpec } from '../../format/fills'
import type { CShapeGroup } from './shape-group'

/**
 * Returns the fill shown for a group as a whole, or undefined if there is none. Members only inherit fills that are set
 * on a group itself; see `getCompiledFill`.
 */
export function getGroupFill(group: CShapeGroup): Readonly<CFillSpec> | undefined {
  const { fill } = group.props.spPr
  const outer = group.group && getGroupFill(group.group)
  if (fill?.type === c_oZylFill.FILL_TYPE_GROUP) return outer
  if (fill?.fill) return fill
  return outer ?? group.allDrawings.map(({ props }) => props.spPr.fill).find(isOwnFill)
}

/** Whether a fill is really the member's own. Members that use the group's fill can't provide one for the group. */
function isOwnFill(fill: Readonly<CFillSpec> | undefined): boolean {
  return fill?.fill !== undefined && fill.type !== c_oZylFill.FILL_TYPE_GROUP
}
