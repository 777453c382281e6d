/** JSON format for the tree of a slide's animations. Members have the names of the elements in files. */
import { int32, list, type Kind } from '../../base/records/records'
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
  type Build,
  BuildKind,
  CBuildTemplate,
  CChartBuild,
  CDiagramBuild,
  CDrawingBuild,
  CParagraphBuild,
} from '../../../slide/model/timing/builds'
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
import {
  CAudioNode,
  CExclusiveNode,
  CParallelNode,
  CSequenceNode,
  CVideoNode,
} from '../../../slide/model/timing/time-nodes'
import { TextRangeKind, TimeNodeKind } from '../../../slide/model/timing/timing-codes'
import { color } from '../colors'
import { deferred, isObject, jsonObject, jsonValue, oneOf } from '../json-forms'
import { operations } from '../operations'

// Targets and conditions of nodes

const range = jsonObject(CTextTarget, { kind: false })

/** A range of characters or paragraphs, written under the name of what it counts. */
const txEl: Kind<CTextTarget> = jsonValue<CTextTarget>(
  target => ({ [target.kind === TextRangeKind.charRg ? 'charRg' : 'pRg']: range.toPlain(target) }),
  plain => {
    if (!isObject(plain)) return undefined
    // If both members are present, `charRg` wins, here and in the choice of the kind below.
    const textRange = range.fromPlain(plain.charRg ?? plain.pRg)
    // `range` leaves out the kind, so it has to be set from the member name: `{ pRg: { st: 0, end:
    // 2 } }` becomes a range of paragraphs 0 to 2.
    if (textRange) textRange.kind = plain.charRg ? TextRangeKind.charRg : TextRangeKind.pRg
    return textRange
  },
)

const tgtEl = jsonObject(CTargetElement, {
  sldTgt: jsonObject(CSlideTarget, {}),
  spTgt: jsonObject(CShapeTarget, { oleChartEl: jsonObject(CChartTarget, {}), txEl }),
})

const condition = jsonObject(CTimeCondition, { tgtEl })
const conditions = list(condition)

/**
 * Nodes contain nodes: `anyNode` needs `cTn`, whose child lists need `node`. The function delays
 * the access to `anyNode` until a node is read or written; using the constant directly would throw
 * here, because it is initialised further down.
 */
const node: Kind<TimeNode> = deferred(() => anyNode)
export const nodes: Kind<readonly TimeNode[]> = list(node)

const cTn = jsonObject(CTimeNodeProps, {
  stCondLst: conditions,
  endCondLst: conditions,
  endSync: condition,
  iterate: jsonObject(CIterate, {}),
  childTnLst: nodes,
  subTnLst: nodes,
})

// Behaviours

const cBhvr = jsonObject(CCommonBehavior, { cTn, tgtEl })
/**
 * Only the colour needs a kind of its own. Numbers and texts, such as `fltVal` and `strVal`, are
 * handled without being listed.
 */
const variant = jsonObject(CAnimVariant, { clrVal: color })
const propertyAnimation = jsonObject(CPropertyAnimation, {
  cBhvr,
  tavLst: list(jsonObject(CTimeAnimateValue, { val: variant })),
})
const effectAnimation = jsonObject(CEffectAnimation, { cBhvr, progress: variant })
const sequence = jsonObject(CSequenceNode, { cTn, nextCondLst: conditions, prevCondLst: conditions })

/**
 * A dotted name puts a flat field into a nested object: `rCtrX` 1 and `rCtrY` 2 are written as
 * `rCtr: { x: 1, y: 2 }`, and are read from there.
 */
const motion = jsonObject(CMotionAnimation, {
  byX: 'by.x',
  byY: 'by.y',
  cBhvr,
  fromX: 'from.x',
  fromY: 'from.y',
  rCtrX: 'rCtr.x',
  rCtrY: 'rCtr.y',
  toX: 'to.x',
  toY: 'to.y',
})

/**
 * The six offset fields are left out because `colorAnimation` writes them together as `by`. This
 * kind must not be used alone where the offset matters.
 */
const betweenColors = jsonObject(CColorAnimation, {
  byR: false,
  byG: false,
  byB: false,
  byH: false,
  byS: false,
  byL: false,
  cBhvr,
  from: color,
  to: color,
})

/** A colour animation. Its offset is either in red, green and blue, or in hue, saturation and luminance. */
const colorAnimation: Kind<CColorAnimation> = jsonValue<CColorAnimation>(
  animation => {
    const { byR: r, byG: g, byB: b, byH: h, byS: s, byL: l } = animation
    // Compares with undefined because 0 is a valid offset. For hue 0, saturation 1 and luminance
    // -2, the first value found is 0, which still counts as an offset.
    const isRgb = (r ?? g ?? b) !== undefined
    const isHsl = (h ?? s ?? l) !== undefined
    // Only one form is written, and red, green and blue win if both are set. Without any component
    // `by` is undefined and disappears from the JSON text.
    const by = isRgb ? { rgb: { r, g, b } } : isHsl ? { hsl: { h, s, l } } : undefined
    return { ...betweenColors.toPlain(animation), by }
  },
  plain => {
    const animation = betweenColors.fromPlain(plain)
    // Without a usable `by` the animation is still returned, with its offset fields unset.
    if (!animation || !isObject(plain) || !isObject(plain.by)) return animation
    const { rgb, hsl } = plain.by
    // The two forms are read independently. JSON that has both fills all six fields, of which a
    // later write keeps only red, green and blue.
    if (isObject(rgb))
      [animation.byR, animation.byG, animation.byB] = [rgb.r, rgb.g, rgb.b].map(part => int32.fromPlain(part))
    if (isObject(hsl))
      [animation.byH, animation.byS, animation.byL] = [hsl.h, hsl.s, hsl.l].map(part => int32.fromPlain(part))
    return animation
  },
)

const media = { cTn, tgtEl } as const

/**
 * Pairs each name in JSON with the kind of node in the model and the format of its members. The
 * name is in `objType`, which leaves `type` free for the command type of a `cmd` node. A new kind
 * of node needs an entry here, as nodes with other names are dropped from lists.
 */
const anyNode: Kind<TimeNode> = oneOf<TimeNode>(
  {
    par: [TimeNodeKind.par, jsonObject(CParallelNode, { cTn })],
    seq: [TimeNodeKind.seq, sequence],
    audio: [TimeNodeKind.audio, jsonObject(CAudioNode, media)],
    video: [TimeNodeKind.video, jsonObject(CVideoNode, media)],
    excl: [TimeNodeKind.excl, jsonObject(CExclusiveNode, { cTn })],
    anim: [TimeNodeKind.anim, propertyAnimation],
    animClr: [TimeNodeKind.animClr, colorAnimation],
    animEffect: [TimeNodeKind.animEffect, effectAnimation],
    animMotion: [TimeNodeKind.animMotion, motion],
    animRot: [TimeNodeKind.animRot, jsonObject(CRotationAnimation, { cBhvr })],
    animScale: [
      TimeNodeKind.animScale,
      jsonObject(CScaleAnimation, {
        cBhvr,
        byX: 'by.x',
        byY: 'by.y',
        fromX: 'from.x',
        fromY: 'from.y',
        toX: 'to.x',
        toY: 'to.y',
      }),
    ],
    cmd: [TimeNodeKind.cmd, jsonObject(CCommandNode, { cmdType: 'type', cBhvr })],
    set: [TimeNodeKind.set, jsonObject(CSetAnimation, { cBhvr, to: variant })],
  },
  'objType',
)

// Builds: how the parts of a drawing appear one after the other

const paragraphBuild = jsonObject(CParagraphBuild, {
  tmplLst: list(jsonObject(CBuildTemplate, { tnLst: nodes })),
})

/**
 * Unlike nodes, builds have their name in `type`, as in `{ type: 'bldP', spid: 'a' }`.
 */
export const builds: Kind<readonly Build[]> = list(
  oneOf<Build>({
    bldP: [BuildKind.bldP, paragraphBuild],
    bldDgm: [BuildKind.bldDgm, jsonObject(CDiagramBuild, {})],
    bldOleChart: [BuildKind.bldOleChart, jsonObject(CChartBuild, {})],
    bldGraphic: [BuildKind.bldGraphic, jsonObject(CDrawingBuild, {})],
  }),
)

/**
 * `operations` gives the writer first and the reader second. The names are bound by position, so
 * swapping them would exchange the two.
 */
export const [writeTimeNodeList, readTimeNodeList] = operations(nodes)
export const [writeBuildList, readBuildList] = operations(builds)
export const [writeBuildParagraph, readBuildParagraph] = operations(paragraphBuild)
export const [writeCommonBehavior, readCommonBehavior] = operations(cBhvr)
export const [writeCondition, readCondition] = operations(condition)
/**
 * This pair and those below it work on one known kind of node. They bypass `anyNode`, so `objType`
 * does not select the format.
 */
export const [writeSequence, readSequence] = operations(sequence)
export const [writePropertyAnimation, readPropertyAnimation] = operations(propertyAnimation)
/**
 * Uses `colorAnimation` and not `betweenColors`, so that the offset is included.
 */
export const [writeColorAnimation, readColorAnimation] = operations(colorAnimation)
export const [writeEffect, readEffect] = operations(effectAnimation)
export const [writeMotionNode, readMotion] = operations(motion)
