/** Names that scripts use for the borders of cells. */
import { choiceOf } from '../../word/api/api-object'
import { BorderSide, BorderStyle, type CellBorder, type SideName } from '../format/cell-border'
import { ApiColor } from './color'

/**
 * Both diagonals share the one side `diagonal`, so `flag` tells in which direction the line runs.
 * Other sides have no flag.
 */
interface NamedSide {
  readonly side: SideName
  readonly flag?: 'diagonalDown' | 'diagonalUp'
}

const sides: Readonly<Record<string, NamedSide>> = {
  DiagonalDown: { side: 'diagonal', flag: 'diagonalDown' },
  DiagonalUp: { side: 'diagonal', flag: 'diagonalUp' },
  Bottom: { side: 'bottom' },
  Left: { side: 'start' },
  Right: { side: 'end' },
  Top: { side: 'top' },
  InsideHorizontal: { side: 'horizontal' },
  InsideVertical: { side: 'vertical' },
}

const styles: Readonly<Record<string, BorderStyle>> = {
  Double: BorderStyle.double,
  Hair: BorderStyle.hair,
  DashDotDot: BorderStyle.dashDotDot,
  DashDot: BorderStyle.dashDot,
  Dotted: BorderStyle.dotted,
  Dashed: BorderStyle.dashed,
  Thin: BorderStyle.thin,
  MediumDashDotDot: BorderStyle.mediumDashDotDot,
  SlantDashDot: BorderStyle.slantDashDot,
  MediumDashDot: BorderStyle.mediumDashDot,
  MediumDashed: BorderStyle.mediumDashed,
  Medium: BorderStyle.medium,
  Thick: BorderStyle.thick,
}

/** Sets one side of a border. An unknown name of a side changes nothing, and an unknown style means no line. */
export function putSide(border: CellBorder, name: unknown, style: unknown, color: unknown): void {
  // The empty object lets an unknown name pass through the destructuring, so that `side` is
  // undefined and the border stays as it is.
  const { side, flag } = choiceOf(sides, name) ?? {}
  if (!side) return
  // A color counts only if it is an `ApiColor`; anything else, such as a text, leaves it
  // undefined.
  border[side] = new BorderSide({
    style: choiceOf(styles, style) ?? BorderStyle.none,
    color: color instanceof ApiColor ? color.color : undefined,
  }).share()
  // The flag of the other diagonal isn't cleared. After `DiagonalDown` and then `DiagonalUp` on
  // one border, both flags are set, and both lines have the style and color of the second call.
  if (flag) border[flag] = true
}
