import { bool, enumeration, int32, record } from '../../base/records/records'
import { AnimationLevel, AnimationUnit, HierarchyBranch, LayoutDirection, ResizeHandles } from './codes'

/** Options that a layout offers to users, such as the direction, or the values that a user has chosen. */
export class CSmartArtVarList extends record({
  animLvl: enumeration(AnimationLevel),
  animOne: enumeration(AnimationUnit),
  bulletEnabled: bool,
  chMax: int32,
  chPref: int32,
  dir: enumeration(LayoutDirection),
  hierBranch: enumeration(HierarchyBranch),
  orgChart: bool,
  resizeHandles: enumeration(ResizeHandles),
}) {}
