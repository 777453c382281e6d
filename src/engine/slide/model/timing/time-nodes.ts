import { variant } from '../../../common/drawing/format/field-kinds'
import { bool, enumeration, int32, list, nested } from '../../../common/base/records/records'
import { CTargetElement, CTimeCondition, CTimeNodeProps, timeNode } from './time-node-props'
import { NextAction, PreviousAction, TimeNodeKind } from './timing-codes'

/** Its children run together. */
export class CParallelNode extends variant(TimeNodeKind.par, { cTn: nested(CTimeNodeProps) }) {}

/** Of its children only one runs at a time. */
export class CExclusiveNode extends variant(TimeNodeKind.excl, { cTn: nested(CTimeNodeProps) }) {}

/** Its children run one after the other. */
export class CSequenceNode extends variant(TimeNodeKind.seq, {
  concurrent: bool,
  nextAc: enumeration(NextAction),
  prevAc: enumeration(PreviousAction),
  cTn: nested(CTimeNodeProps),
  nextCondLst: list(nested(CTimeCondition)),
  prevCondLst: list(nested(CTimeCondition)),
}) {}

const mediaFields = {
  /** In thousandths of a percent. */
  vol: int32,
  mute: bool,
  /** It goes on for so many slides. */
  numSld: int32,
  showWhenStopped: bool,
  fullScrn: bool,
  cTn: nested(CTimeNodeProps),
  tgtEl: nested(CTargetElement),
}

export class CAudioNode extends variant(TimeNodeKind.audio, mediaFields) {}

export class CVideoNode extends variant(TimeNodeKind.video, mediaFields) {}

timeNode.register(CParallelNode, CExclusiveNode, CSequenceNode, CAudioNode, CVideoNode)
