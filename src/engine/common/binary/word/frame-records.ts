/*
 * Converts text frames between the model, with offsets in millimetres, and their file records,
 * with offsets in whole twips. Most properties pass through unchanged in both directions. The
 * offsets need care, because one stored number stands for an alignment and must never be written
 * for a real distance.
 */
import { propertyList } from '../../base/records/forms'
import { byte, converted, enumeration, int32, type Kind, record } from '../../base/records/records'
import {
  CFramePr,
  DropCap,
  FrameAnchor,
  FrameWrap,
  FrameXAlign,
  FrameYAlign,
} from '../../../word/text/props/frame-props'
import { HRule } from '../../../word/text/props/shading-border-measure'
import { FrameProperty } from './record-numbers'
import { twips, twipsPerMillimetre } from './stored-lengths'

/** Offset that means an alignment instead: horizontally centred, or vertically at the top. */
const aligned = -4

/** A text frame in files. `X` and `Y` are in twips. */
class CStoredFrame extends record({
  DropCap: enumeration(DropCap),
  H: twips,
  HAnchor: enumeration(FrameAnchor),
  HRule: enumeration(HRule),
  HSpace: twips,
  Lines: int32,
  VAnchor: enumeration(FrameAnchor),
  VSpace: twips,
  W: twips,
  Wrap: byte,
  X: int32,
  XAlign: enumeration(FrameXAlign),
  Y: int32,
  YAlign: enumeration(FrameYAlign),
}) {}

/**
 * Used to check the wrapping on reading: an unknown number becomes `None`, while a missing one
 * stays undefined.
 */
const wraps = Object.values(FrameWrap)

export const storedFrame: Kind<CFramePr> = converted<CFramePr, CStoredFrame>(
  propertyList(CStoredFrame, FrameProperty),
  frame => {
    const { DropCap: dropCap, H, HAnchor, HRule: rule, HSpace, Lines, VAnchor, VSpace, W, Wrap, XAlign, YAlign } = frame
    return new CStoredFrame({
      DropCap: dropCap,
      H,
      HAnchor,
      HRule: rule,
      HSpace,
      Lines,
      VAnchor,
      VSpace,
      W,
      Wrap,
      XAlign,
      YAlign,
      X: toOffset(frame.X),
      Y: toOffset(frame.Y),
    })
  },
  ({ DropCap: dropCap, H, HAnchor, HRule: rule, HSpace, Lines, VAnchor, VSpace, W, Wrap, X, XAlign, Y, YAlign }) =>
    new CFramePr({
      DropCap: dropCap,
      H,
      HAnchor,
      HRule: rule,
      HSpace,
      Lines,
      VAnchor,
      VSpace,
      W,
      Wrap: Wrap === undefined ? undefined : (wraps.find(wrap => wrap === Wrap) ?? FrameWrap.None),
      X: fromOffset(X),
      XAlign: X === aligned ? FrameXAlign.Center : XAlign,
      Y: fromOffset(Y),
      YAlign: Y === aligned ? FrameYAlign.Top : YAlign,
    }),
)

/**
 * Rounds to whole twips and moves a real offset of -4 to -3. For example, -0.07 mm is about -3.97
 * twips, which rounds to -4 and would be read back as an alignment.
 */
function toOffset(length: number | undefined): number | undefined {
  if (length === undefined) return undefined
  const offset = Math.round(length * twipsPerMillimetre)
  return offset === aligned ? aligned + 1 : offset
}

/**
 * For -4 there is no distance to return. The caller sets the alignment instead, which then
 * replaces the stored one.
 */
function fromOffset(offset: number | undefined): number | undefined {
  return offset === undefined || offset === aligned ? undefined : offset / twipsPerMillimetre
}
