import { variant } from '../../../common/drawing/format/field-kinds'
import { bool, enumeration, int32, list, nested } from '../../../common/base/records/records'
import { CTargetElement, CTimeCondition, CTimeNodeProps, timeNode } from './time-node-props'
import { NextAction, PreviousAction, TimeNodeKind } from './timing-codes'

/** Container whose children run at the same time. */
export class CParallelNode extends variant(TimeNodeKind.par, { cTn: nested(CTimeNodeProps) }) {}

/** Container in which only one child runs at a time. */
export class CExclusiveNode extends variant(TimeNodeKind.excl, { cTn: nested(CTimeNodeProps) }) {}

/** Container whose children run one after the other. */
export class CSequenceNode extends variant(TimeNodeKind.seq, {
  concurrent: bool,
  nextAc: enumeration(NextAction),
  prevAc: enumeration(PreviousAction),
  cTn: nested(CTimeNodeProps),
  nextCondLst: list(nested(CTimeCondition)),
  prevCondLst: list(nested(CTimeCondition)),
}) {}

const mediaFields = {
  /** Volume in thousandths of a percent. */
  vol: int32,
  mute: bool,
  /** Number of slides during which the sound or video continues. */
  numSld: int32,
  showWhenStopped: bool,
  fullScrn: bool,
  cTn: nested(CTimeNodeProps),
  tgtEl: nested(CTargetElement),
}

export class CAudioNode extends variant(TimeNodeKind.audio, mediaFields) {}

export class CVideoNode extends variant(TimeNodeKind.video, mediaFields) {}

timeNode.register(CParallelNode, CExclusiveNode, CSequenceNode, CAudioNode, CVideoNode)
