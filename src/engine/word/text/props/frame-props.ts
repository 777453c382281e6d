import { double, enumeration, int32, record } from '../../../common/base/records/records'
import { HRule } from './shading-border-measure'
import { positionTolerance } from './text-constants'

/** Position of a drop cap: within the text (`Drop`) or beside it (`Margin`). */
export const DropCap = { Drop: 0, Margin: 1, None: 2 } as const
/** How text flows around a frame. */
export const FrameWrap = { Around: 0, Auto: 1, None: 2, NotBeside: 3, Through: 4, Tight: 5 } as const
/** What a frame's position is measured from. */
export const FrameAnchor = { Margin: 0, Page: 1, Text: 2 } as const
export const FrameXAlign = { Center: 0, Inside: 1, Left: 2, Outside: 3, Right: 4 } as const
export const FrameYAlign = { Bottom: 0, Center: 1, Inline: 2, Inside: 3, Outside: 4, Top: 5 } as const

/** The frame of a paragraph, which is a text frame or a drop cap. Lengths are in mm. */
export class CFramePr extends record({
  DropCap: enumeration(DropCap).default(DropCap.None),
  /** Height of a drop cap, in lines of the text beside it. */
  Lines: int32.default(1),
  Wrap: enumeration(FrameWrap).default(FrameWrap.Around),
  HAnchor: enumeration(FrameAnchor).default(FrameAnchor.Page),
  VAnchor: enumeration(FrameAnchor).default(FrameAnchor.Page),
  /** Horizontal alignment, which takes precedence over `X`. */
  XAlign: enumeration(FrameXAlign).default(FrameXAlign.Left),
  /** Vertical alignment, which takes precedence over `Y`. */
  YAlign: enumeration(FrameYAlign).default(FrameYAlign.Inline),
  X: double.default(0),
  Y: double.default(0),
  W: double.default(0),
  H: double.default(0),
  HRule: enumeration(HRule).default(HRule.Auto),
  HSpace: double.default(0),
  VSpace: double.default(0),
}) {
  /** Whether the frame has no position or size of its own. */
  isDefaultPosition(): boolean {
    const { HAnchor, VAnchor, XAlign, YAlign } = CFramePr.rows
    return (
      isDefault(this.HAnchor, HAnchor) &&
      isDefault(this.VAnchor, VAnchor) &&
      isDefault(this.XAlign, XAlign) &&
      isDefault(this.YAlign, YAlign) &&
      [this.X, this.Y, this.W, this.H].every(length => Math.abs(length ?? 0) < positionTolerance)
    )
  }
}

function isDefault(value: number | undefined, row: { readonly fallback: number | undefined }): boolean {
  return value === undefined || value === row.fallback
}
