import { c_oZylFill } from '../../base/constants/drawing-codes'
import type { CFillSpec } from '../format/fills'
import type { CShapeGroup } from './shape-group'

/** How a group looks as a whole. Members only take what a group has itself: see `getCompiledFill`. */
export function getGroupFill(group: CShapeGroup): Readonly<CFillSpec> | undefined {
  const { fill } = group.props.spPr
  const outer = group.group && getGroupFill(group.group)
  if (fill?.type === c_oZylFill.FILL_TYPE_GROUP) return outer
  if (fill?.fill) return fill
  return outer ?? group.allDrawings.map(({ props }) => props.spPr.fill).find(isOwnFill)
}

/** Members that take the fill of the group can't give it one. */
function isOwnFill(fill: Readonly<CFillSpec> | undefined): boolean {
  return fill?.fill !== undefined && fill.type !== c_oZylFill.FILL_TYPE_GROUP
}
