import type { GraphicObjectBase } from '../../../common/drawing/objects/graphic-object-base'
import { copyWithoutChange, ReviewType } from '../props/review-info'
import type { CRunProps } from '../props/run-props'
import { RunElementKind } from '../item-contract'
import { reviewInfoOfNewText } from './run-review'
import type { CTextRun } from './text-run'

export interface CopyOptions {
  /** Only what is selected. */
  readonly isSelectedOnly?: boolean
  /** The ids that styles have where the copy goes; a style without one is dropped. */
  readonly styleIds?: ReadonlyMap<string, string>
  /** Tracked changes are copied as such; otherwise the copy is new text. */
  readonly withReviewInfo?: boolean
  /** Text that is marked as removed stays behind. */
  readonly withoutRemoved?: boolean
  readonly withComments?: boolean
  readonly withBookmarks?: boolean
  /** Takes the copies of drawings, whose connectors are tied afterwards: see `idMap` of `DrawingCopyOptions`. */
  readonly drawings?: Map<string, GraphicObjectBase>
}

/** A new run, in no paragraph yet and without an end mark. Undefined when there is nothing to copy. */
export function copyRun(run: CTextRun, options: CopyOptions = {}): CTextRun | undefined {
  if (options.withoutRemoved && run.reviewInfo?.Type === ReviewType.Removed && !run.holdsEndMark()) return undefined
  const [start, end] = run.getSelectedRange(!options.isSelectedOnly)
  const elements = run.elements.slice(start, end).filter(element => element.kind !== RunElementKind.ParagraphEnd)
  if (elements.length === 0 && (options.isSelectedOnly || run.holdsEndMark())) return undefined
  const copy = run.createAlike()
  copy.paragraph = undefined
  copy.pr = copyRunProps(run.pr, options)
  if (!options.withReviewInfo) copy.reviewInfo = reviewInfoOfNewText(undefined)
  copy.fill(elements.map(element => element.copy(options)))
  return copy
}

export function copyRunProps(
  props: Readonly<CRunProps>,
  { styleIds, withReviewInfo }: CopyOptions,
): Readonly<CRunProps> {
  if (!styleIds && (withReviewInfo || !props.PrChange)) return props
  const copy = styleIds ? props.copyWithStyleIds(styleIds) : props.copy()
  return (withReviewInfo ? copy : copyWithoutChange(copy)).share()
}
