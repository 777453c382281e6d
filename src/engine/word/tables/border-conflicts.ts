import type { CBorder } from '../text/props/shading-border-measure'
import { borderWidth } from './cell-edges'
import type { Table } from './table'

export interface BorderPreference {
  readonly prefersA?: boolean
  readonly prefersB?: boolean
  /** Only for tables on slides: one that is not allowed gives way to the other. */
  readonly allowsA?: boolean
  readonly allowsB?: boolean
}

type Border = Readonly<CBorder> | undefined

/** Which of two borders that meet is drawn: the wider, then the darker one. */
export function chooseWinningBorder(
  { presentation }: Pick<Table, 'presentation'>,
  a: Border,
  b: Border,
  { prefersA = false, prefersB = false, allowsA = true, allowsB = true }: BorderPreference = {},
): Border {
  if (prefersB) return b
  if (prefersA) return a
  if (!a?.hasLine) return b ?? a
  if (!b?.hasLine) return a
  if (presentation && !allowsA) return b
  if (presentation && !allowsB) return a
  const [widthA, widthB] = [borderWidth(a), borderWidth(b)]
  if (widthA !== widthB) return widthA > widthB ? a : b
  const [ofA, ofB] = [brightness(a), brightness(b)]
  const decisive = ofA.findIndex((value, i) => value !== ofB[i])
  return decisive < 0 || ofA[decisive]! < ofB[decisive]! ? a : b
}

/** In the order in which they count. */
function brightness({ Color: color }: Readonly<CBorder>): readonly number[] {
  const { r = 0, g = 0, b = 0 } = color ?? {}
  return [r + b + 2 * g, b + 2 * g, g]
}
