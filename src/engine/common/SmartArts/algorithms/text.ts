/*
 * Builds the text body for a new shape from the points that it shows, and determines how far text
 * turns against its rotated shape. Paragraphs of the points are copied into the new text, and
 * alignment, line spacing and list indents are set on the copies, not on the points. One test for
 * child text selects the parameters for alignment, vertical anchor and horizontal centring, so
 * these three have to agree on it.
 */
import { isParagraph } from '../../../word/text/layout/paragraph-spacing'
import type { CParagraph } from '../../../word/text/paragraph/paragraph'
import { LineRule } from '../../../word/text/props/indent-spacing'
import { Jc } from '../../../word/text/props/paragraph-props'
import { BulletType, TextAnchor, TextWrap } from '../../base/constants/drawing-codes'
import { CBullet, CBulletType } from '../../drawing/format/bullets'
import { normalizeAngle } from '../../drawing/format/rotation'
import { CTextBodyProps } from '../../drawing/format/text-body-properties'
import { createShapeText } from '../../drawing/objects/shape/shape-copy'
import { CShapeTextBody, CShapeTextBodyProps } from '../../drawing/shape-text/shape-text-body'
import type { CSmartArtPresNode } from '../layout/presentation-tree'
import { ParameterId } from '../model/codes'
import { parameterWords } from '../model/parameters'
import { paragraphsOfPoint } from '../text-of-points'
import { indentStepFor, sizeOfParagraph } from '../text-spacing'

const { autoTxRot, parTxLTRAlign, txAnchorVert } = parameterWords
const mostLevels = 8
/**
 * Used with `LineRule.Auto`, so it is a multiple of the normal line height and not a length.
 */
const lineSpacing = 0.9

/**
 * Returns the level of the shown points at which bullets begin. The default of 2 leaves the first point without one.
 */
const bulletLevel = (node: CSmartArtPresNode): number => Number(node.parameter(ParameterId.stBulletLvl) ?? 2)

/** Whether the text counts as child text, which has its own parameters for alignment and anchor. */
function isChildText(node: CSmartArtPresNode): boolean {
  const [first, ...others] = node.sources
  // Child text needs bullets from level 1 or a later point that is deeper than the first. Several
  // points at the same depth aren't enough.
  return bulletLevel(node) === 1 || others.some(({ depth }) => depth > (first?.depth ?? 0))
}

/** Creates the text of a new shape from all points that it shows. Points below the first one become a list. */
export function buildText(node: CSmartArtPresNode): CShapeTextBody {
  const { sources } = node
  const firstDepth = sources[0]?.depth ?? 0
  const start = bulletLevel(node)
  let level = 0
  const content = createShapeText(text =>
    sources.flatMap(({ point, depth }) => {
      // A start of 1 gives every point a bullet, and 2 only those deeper than the first point.
      // Other values give none.
      const hasBullet = start === 1 || (start === 2 && depth > firstDepth)
      return paragraphsOfPoint(point).flatMap((paragraph, index): readonly CParagraph[] => {
        const copy = paragraph.copy({}, text)
        if (!isParagraph(copy)) return []
        const pr = copy.pr.copy()
        // An alignment that the paragraph already has wins over the parameters, whereas its line
        // spacing is replaced in the next step.
        pr.Jc ??= alignmentOf(node, pr.Bidi === true)
        pr.Spacing = Object.assign(pr.Spacing.copy(), { Line: lineSpacing, LineRule: LineRule.Auto })
        if (hasBullet) {
          const bulletIndent = indentStepFor(sizeOfParagraph(copy) ?? 0)
          // With a step of 5, a point one level below the first is indented by 5 if bullets start
          // at 2, and by 10 if they start at 1. The negative first line puts the bullet one step
          // before the text. Further paragraphs of the same point have no bullet and line up with
          // that text.
          const indent = bulletIndent * (Math.min(depth - firstDepth, mostLevels) + (start === 1 ? 1 : 0))
          pr.Ind = Object.assign(pr.Ind.copy(), { Left: indent, FirstLine: index === 0 ? -bulletIndent : 0 })
          if (index === 0) {
            pr.Bullet = new CBullet({ bulletType: new CBulletType({ type: BulletType.character, char: '•' }) })
            pr.Lvl = Math.min(level++, mostLevels)
          }
        }
        copy.pr = pr.share()
        return [copy]
      })
    }),
  )
  // Only the first point contributes body properties. Those of later points are ignored.
  const pointBodyPr = sources[0]?.point.t?.props.bodyPr
  const id = isChildText(node) ? ParameterId.txAnchorHorzCh : ParameterId.txAnchorHorz
  // Gives true or undefined, not false, so that the property stays unset unless the parameter asks
  // for centring.
  const anchorCtr = node.parameter(id) === true || undefined
  const bodyPr = new CTextBodyProps({ anchor: anchorOf(node), anchorCtr, wrap: TextWrap.square })
  return new CShapeTextBody(
    new CShapeTextBodyProps({ bodyPr: pointBodyPr ? bodyPr.merge(pointBodyPr) : bodyPr, content }),
  )
}

/** Returns the alignment of a paragraph. In right-to-left text, `Jc.Left` means the right edge. */
function alignmentOf(node: CSmartArtPresNode, isRightToLeft: boolean): Jc {
  const isChild = isChildText(node)
  const ids = isChild
    ? [ParameterId.shpTxLTRAlignCh, ParameterId.shpTxRTLAlignCh]
    : [ParameterId.parTxLTRAlign, ParameterId.parTxRTLAlign]
  // The sides swap in right-to-left text, where `r` is the start and thus becomes `Jc.Left`.
  // Without a parameter, child text goes to the start and other text to the centre.
  const [start, end] = isRightToLeft ? [parTxLTRAlign.r, parTxLTRAlign.l] : [parTxLTRAlign.l, parTxLTRAlign.r]
  const side = node.parameter(ids[isRightToLeft ? 1 : 0]!) ?? (isChild ? start : parTxLTRAlign.ctr)
  return side === start ? Jc.Left : side === end ? Jc.Right : Jc.Center
}

function anchorOf(node: CSmartArtPresNode): TextAnchor {
  const isChild = isChildText(node)
  const chosen = node.parameter(isChild ? ParameterId.txAnchorVertCh : ParameterId.txAnchorVert)
  const anchor = chosen ?? (isChild ? txAnchorVert.t : txAnchorVert.mid)
  return anchor === txAnchorVert.b ? TextAnchor.b : anchor === txAnchorVert.t ? TextAnchor.t : TextAnchor.ctr
}

/** Returns the angle, in radians, by which the text is rotated relative to its shape, so that it stays readable. */
export function textRotation(node: CSmartArtPresNode): number {
  const angle = normalizeAngle(node.shape.rotation)
  const quarter = Math.PI / 4
  switch (node.parameter(ParameterId.autoTxRot)) {
    case autoTxRot.none:
      return 0
    case autoTxRot.grav:
      // Text turns over only if the shape is strictly between 90° and 270°. At exactly those
      // angles it stays as it is.
      return angle > 2 * quarter && angle < 6 * quarter ? Math.PI : 0
    default: {
      // Each passed threshold turns the text back by 90°. A shape at 100° passes only the first,
      // so its text turns by -90° and is left with a tilt of 10°. The mix of strict and inclusive
      // comparisons decides the diagonals: 45° counts no turn, 135° counts two.
      const passed = [angle > quarter, angle >= 3 * quarter, angle > 5 * quarter, angle >= 7 * quarter]
      return normalizeAngle(-passed.filter(Boolean).length * 2 * quarter)
    }
  }
}
