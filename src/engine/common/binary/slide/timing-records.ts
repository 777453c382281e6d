/** The binary form of animations. */
import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import type { MemoryStream } from '../../base/memory-stream'
import { attributeBlock, childRecords, countedRecords, type Form } from '../../base/records/forms'
import { converted, int32, Kind, list, record, string } from '../../base/records/records'
import {
  CAnimVariant,
  CColorAnimation,
  CCommandNode,
  CCommonBehavior,
  CEffectAnimation,
  CMotionAnimation,
  CPropertyAnimation,
  CRotationAnimation,
  CScaleAnimation,
  CSetAnimation,
  CTimeAnimateValue,
} from '../../../slide/model/timing/behaviours'
import {
  BuildKind,
  CBuildTemplate,
  CChartBuild,
  CDiagramBuild,
  CDrawingBuild,
  CParagraphBuild,
  type Build,
} from '../../../slide/model/timing/builds'
import {
  CAudioNode,
  CExclusiveNode,
  CParallelNode,
  CSequenceNode,
  CVideoNode,
} from '../../../slide/model/timing/time-nodes'
import {
  CChartTarget,
  CIterate,
  CShapeTarget,
  CSlideTarget,
  CTargetElement,
  CTextTarget,
  CTimeCondition,
  CTimeNodeProps,
  type TimeNode,
} from '../../../slide/model/timing/time-node-props'
import { TimeNodeKind as NodeKind } from '../../../slide/model/timing/timing-codes'
import { CTimingTree, registerStoredTree } from '../../../slide/model/timing/timing-tree'
import { storedDrawingColor } from '../drawing/color-records'
import { inRecord, KindRecord } from '../drawing/kind-records'
import { copyFields } from '../stored-fields'

/**
 * The first map gives the number of each attribute, and an optional second one the numbers of
 * child records with their forms. Both are part of the format: with a changed number, bytes that
 * are already saved would be read into the wrong field.
 */
const textTarget = attributeBlock(CTextTarget, { kind: 0, st: 1, end: 2 })
const chartTarget = attributeBlock(CChartTarget, { type: 0, lvl: 1 })
/**
 * `spid` and `bg` are plain attributes, whereas the parts of a shape that can be animated by
 * themselves are child records.
 */
const shapeTarget = attributeBlock(
  CShapeTarget,
  { spid: 0, bg: 1 },
  { subSp: 0, oleChartEl: [1, chartTarget], txEl: [2, textTarget] },
)
/**
 * A slide target has no fields to store, so the presence of record 0 is all that says the slide is
 * meant.
 */
const target = childRecords(CTargetElement, { sldTgt: [0, childRecords(CSlideTarget, {})], spTgt: [1, shapeTarget] })
const condition = attributeBlock(CTimeCondition, { evt: 0, delay: 1, tn: 2, rtn: 3 }, { tgtEl: [0, target] })
/**
 * Shared by the start and end conditions of a node and by the next and previous conditions of a
 * sequence.
 */
const conditions = countedRecords(condition)
const iterate = attributeBlock(CIterate, { type: 0, backwards: 1, tmPct: 2, tmAbs: 3 })

const deepestNode = 50
/**
 * Number of nodes being read at the moment, one inside the other. It is shared by all readers,
 * which works because reading is synchronous, and it has to be back at 0 when a tree is finished.
 */
let depth = 0

/** A node of the animation tree. Trees that are deeper than any program creates them are cut off. */
class NodeRecord extends Kind<TimeNode> {
  /**
   * `nodeKinds` is defined further down and needs this class through `nodeList` and `nodeProps`.
   * Using it only inside the methods resolves the circle, as they run after the module has loaded.
   * Writing has no depth limit.
   */
  write(stream: MemoryStream, node: TimeNode): void {
    nodeKinds.write(stream, node)
  }

  read(stream: BinaryStreamReader): TimeNode | undefined {
    // The outermost node is read at depth 0 and the 50th at 49. The next one finds 50 and is
    // passed over without being parsed, which also bounds the recursion for damaged input.
    if (depth === deepestNode) {
      stream.skip(Infinity)
      return undefined
    }
    depth++
    // If reading throws, the counter must still go down. Otherwise later trees would start above 0
    // and be cut off too early.
    try {
      return nodeKinds.read(stream)
    } finally {
      depth--
    }
  }
}

/** A list of nodes: their number and a record for each, inside an outer record. */
const nodeList = inRecord(0, list(new NodeRecord()))

/** Properties of a node in files, which have the build level twice. */
class CStoredNodeProps extends record({ ...CTimeNodeProps.rows, bldLvlAgain: int32 }) {}

/**
 * Converts between the model's properties and the stored ones, so the doubled build level stays
 * out of the model. Records 4 and 5 contain nodes again, which is where the tree becomes
 * recursive.
 */
const nodeProps = converted<CTimeNodeProps, CStoredNodeProps>(
  attributeBlock(
    CStoredNodeProps,
    {
      accel: 0,
      afterEffect: 1,
      autoRev: 2,
      fill: 3,
      masterRel: 4,
      nodeType: 5,
      presetClass: 6,
      restart: 7,
      syncBehavior: 8,
      display: 9,
      nodePh: 10,
      bldLvl: 11,
      decel: 12,
      bldLvlAgain: 13,
      grpId: 14,
      id: 15,
      presetID: 16,
      presetSubtype: 17,
      spd: 18,
      dur: 19,
      evtFilter: 20,
      repeatCount: 21,
      repeatDur: 22,
      tmFilter: 23,
    },
    {
      stCondLst: [0, conditions],
      endCondLst: [1, conditions],
      endSync: [2, condition],
      iterate: [3, iterate],
      childTnLst: [4, nodeList],
      subTnLst: [5, nodeList],
    },
  ),
  props => {
    // Works on a copy, so the model's properties are left unchanged, and gives both attributes, 11
    // and 13, the same level.
    const stored = copyFields(CStoredNodeProps, props)
    stored.bldLvlAgain = props.bldLvl
    return stored
  },
  stored => {
    const props = copyFields(CTimeNodeProps, stored)
    // The second level wins if the two differ: 1 in attribute 11 and 3 in attribute 13 give 3. The
    // first one counts only if the second is missing, and a second level of 0 is not missing.
    props.bldLvl = stored.bldLvlAgain ?? stored.bldLvl
    return props
  },
)
/**
 * For the container nodes, which hold their properties directly in record 0.
 */
const ownProps = { cTn: [0, nodeProps] } as const

/**
 * Behaviours have their node properties one level deeper than containers, inside this record,
 * together with the target and the names of the animated attributes.
 */
const behaviour = attributeBlock(
  CCommonBehavior,
  { accumulate: 0, additive: 1, by: 2, from: 3, override: 4, rctx: 5, to: 6, xfrmType: 7 },
  { cTn: [0, nodeProps], tgtEl: [1, target], attrNameLst: [2, countedRecords(string)] },
)
/**
 * Record 0 of every behaviour node, so the additional records of a kind are numbered from 1.
 */
const common = { cBhvr: [0, behaviour] } as const

/**
 * A value of one of several types. The simple ones are attributes, but a colour is a record of its
 * own and so has a separate numbering that starts at 0 again.
 */
const animVariant = attributeBlock(
  CAnimVariant,
  { boolVal: 0, intVal: 1, fltVal: 2, strVal: 3 },
  { clrVal: [0, storedDrawingColor] },
)
const points = countedRecords(attributeBlock(CTimeAnimateValue, { tm: 0, fmla: 1 }, { val: [0, animVariant] }))

/**
 * Audio and video nodes share these numbers and the child records below, so a change affects both.
 */
const media = { vol: 0, mute: 1, numSld: 2, showWhenStopped: 3, fullScrn: 4 } as const
const mediaChildren = { cTn: [0, nodeProps], tgtEl: [1, target] } as const

/** File format of an effect's body. A preset text contains nothing else. */
export const storedParallelNode: Form<CParallelNode> = attributeBlock(CParallelNode, {}, ownProps)

/**
 * Chooses the form by the kind of the node, in both directions. The same field name can be stored
 * differently: `from` and `to` are attributes of a property animation, but child records of a
 * colour animation, where they hold colours. A new kind of node needs an entry here to be stored.
 */
const nodeKinds = new KindRecord<TimeNode>([
  [NodeKind.par, storedParallelNode],
  [
    NodeKind.seq,
    attributeBlock(
      CSequenceNode,
      { concurrent: 0, nextAc: 1, prevAc: 2 },
      { ...ownProps, nextCondLst: [1, conditions], prevCondLst: [2, conditions] },
    ),
  ],
  [NodeKind.audio, attributeBlock(CAudioNode, media, mediaChildren)],
  [NodeKind.video, attributeBlock(CVideoNode, media, mediaChildren)],
  [NodeKind.excl, attributeBlock(CExclusiveNode, {}, ownProps)],
  [
    NodeKind.anim,
    attributeBlock(
      CPropertyAnimation,
      { by: 0, calcmode: 1, from: 2, to: 3, valueType: 4 },
      { ...common, tavLst: [1, points] },
    ),
  ],
  [
    NodeKind.animClr,
    attributeBlock(
      CColorAnimation,
      { clrSpc: 0, dir: 1, byR: 2, byG: 3, byB: 4, byH: 5, byS: 6, byL: 7 },
      { ...common, from: [1, storedDrawingColor], to: [2, storedDrawingColor] },
    ),
  ],
  [
    NodeKind.animEffect,
    attributeBlock(CEffectAnimation, { filter: 0, prLst: 1, transition: 2 }, { ...common, progress: [1, animVariant] }),
  ],
  [
    NodeKind.animMotion,
    attributeBlock(
      CMotionAnimation,
      {
        origin: 0,
        pathEditMode: 1,
        path: 2,
        ptsTypes: 3,
        byX: 4,
        byY: 5,
        fromX: 6,
        fromY: 7,
        toX: 8,
        toY: 9,
        rCtrX: 10,
        rCtrY: 11,
        rAng: 12,
      },
      common,
    ),
  ],
  [NodeKind.animRot, attributeBlock(CRotationAnimation, { by: 0, from: 1, to: 2 }, common)],
  [
    NodeKind.animScale,
    attributeBlock(CScaleAnimation, { byX: 0, byY: 1, fromX: 2, fromY: 3, toX: 4, toY: 5, zoomContents: 6 }, common),
  ],
  [NodeKind.cmd, attributeBlock(CCommandNode, { cmdType: 0, cmd: 1 }, common)],
  [NodeKind.set, attributeBlock(CSetAnimation, {}, { ...common, to: [1, animVariant] })],
])

/**
 * A template has its own nodes for a paragraph level. They are read by the same `NodeRecord`, so
 * the depth limit applies to them as well, counted from the template's list.
 */
const template = attributeBlock(CBuildTemplate, { lvl: 0 }, { tnLst: [0, nodeList] })
/**
 * Fits the diagram, chart and drawing builds only. Paragraph builds number the same fields
 * differently, with `spid` at 8 instead of 0 and `grpId` at 4 instead of 1.
 */
const build = { spid: 0, grpId: 1, uiExpand: 2, bld: 3, animBg: 4 } as const

const builds = new KindRecord<Build>([
  [
    BuildKind.bldP,
    attributeBlock(
      CParagraphBuild,
      {
        advAuto: 0,
        animBg: 1,
        autoUpdateAnimB: 2,
        bldLvl: 3,
        grpId: 4,
        rev: 5,
        uiExpand: 6,
        build: 7,
        spid: 8,
      },
      { tmplLst: [0, countedRecords(template)] },
    ),
  ],
  [BuildKind.bldDgm, attributeBlock(CDiagramBuild, build)],
  [BuildKind.bldOleChart, attributeBlock(CChartBuild, build)],
  [BuildKind.bldGraphic, attributeBlock(CDrawingBuild, build)],
])

/**
 * The two lists are nested differently: `nodeList` brings another record 0 around its nodes, while
 * the builds are directly in record 1.
 */
export const storedTiming: Form<CTimingTree> = childRecords(CTimingTree, {
  tnLst: [0, nodeList],
  bldLst: [1, list(builds)],
})

// Happens as a side effect of loading this module, so an import of nothing but types, which is
// erased, would not register the form.
registerStoredTree(storedTiming)
