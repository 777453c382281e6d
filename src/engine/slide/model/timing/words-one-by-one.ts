/** Effects that animate the words or letters of a text one after the other. */
import { objectRegistry } from '../../../common/base/object-registry'
import { Shape } from '../../../common/drawing/objects/shape/shape'
import { isVisible } from '../../../common/graphics/shape-painter'
import { getText } from '../../../word/text/paragraph/paragraph-text'
import { durationOf } from './effect-properties'
import type { CIterate, TimeNode } from './time-node-props'
import { IterateType, TextRangeKind } from './timing-codes'
import { drawingOfEffect, propsOf, timeOf } from './tree-walks'

const wholeInFiles = 100_000

/** Returns the time from one word or letter to the next, in ms. */
export function stepOf(iterate: Readonly<CIterate> | undefined, duration: number): number {
  if (iterate?.tmAbs !== undefined) return duration > 0 ? timeOf(iterate.tmAbs) : 0
  return (Math.max(0, iterate?.tmPct ?? 0) / wholeInFiles) * duration
}

/** Whether the shape itself is visible. If so, it appears without its text before the first word. */
export const hasOutline = ({ brush, pen }: Shape): boolean => isVisible(brush) || isVisible(pen?.fill)

/**
 * Patterns that split a text into words or letters. Each piece includes the blanks before it. Blanks at the end are a
 * piece of their own.
 */
const pieces: ReadonlyMap<unknown, RegExp> = new Map<unknown, RegExp>([
  [IterateType.wd, /\s*\S+|\s+$/gu],
  [IterateType.lt, /\s*\S|\s+$/gu],
])

const plain = { includeNumbering: false, paragraphSeparator: '' }

/** Returns how much longer than its own duration an effect takes until the last word or letter is done, in ms. */
export function extraTimeOf(effect: TimeNode): number {
  const { iterate } = propsOf(effect)
  const piece = pieces.get(iterate?.type)
  const { spid, txEl } = drawingOfEffect(effect) ?? {}
  const shape = objectRegistry.get(spid ?? '')
  if (!piece || !(shape instanceof Shape) || !shape.textContent) return 0
  const texts = shape.getParagraphs().map(paragraph => getText(paragraph, plain))
  const { st = 0, end = st } = txEl ?? {}
  const animatedTexts = txEl?.kind === TextRangeKind.pRg ? texts.slice(st, end + 1) : texts
  const count = animatedTexts.reduce((sum, text) => sum + Math.max(1, text.match(piece)?.length ?? 0), 0)
  const duration = durationOf(effect)
  return (txEl === undefined && hasOutline(shape) ? duration : 0) + Math.max(0, count - 1) * stepOf(iterate, duration)
}
