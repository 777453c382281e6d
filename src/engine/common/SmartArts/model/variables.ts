import { bool, enumeration, int32, record } from '../../base/records/records'
import { AnimationLevel, AnimationUnit, HierarchyBranch, LayoutDirection, ResizeHandles } from './codes'

/** What a layout lets users choose, such as the direction, and what one has chosen. */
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
