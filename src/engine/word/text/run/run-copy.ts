import type { GraphicObjectBase } from '../../../common/drawing/objects/graphic-object-base'
import { copyWithoutChange, ReviewType } from '../props/review-info'
import type { CRunProps } from '../props/run-props'
import { RunElementKind } from '../item-contract'
import { reviewInfoOfNewText } from './run-review'
import type { CTextRun } from './text-run'

export interface CopyOptions {
  /** Whether to copy only the selection. */
  readonly isSelectedOnly?: boolean
  /** Ids of the styles in the target document, by their ids here. Styles that are missing in the map are dropped. */
  readonly styleIds?: ReadonlyMap<string, string>
  /** Whether tracked changes are copied as such. Otherwise the copy counts as new text. */
  readonly withReviewInfo?: boolean
  /** Whether text that is marked as removed is left out. */
  readonly withoutRemoved?: boolean
  readonly withComments?: boolean
  readonly withBookmarks?: boolean
  /**
   * Collects the copies of drawings, so that their connectors can be reattached afterwards. See `idMap` of
   * `DrawingCopyOptions`.
   */
  readonly drawings?: Map<string, GraphicObjectBase>
}

/** Returns a copy of the run that is in no paragraph yet and has no end mark. Undefined if there is nothing to copy. */
export function copyRun(run: CTextRun, options: CopyOptions = {}): CTextRun | undefined {
  if (options.withoutRemoved && run.reviewInfo?.Type === ReviewType.Removed && !run.holdsEndMark()) return undefined
  const [start, end] = run.getSelectedRange(!options.isSelectedOnly)
  const elements = run.elements.slice(start, end).filter(element => element.kind !== RunElementKind.ParagraphEnd)
  if (elements.length === 0 && (options.isSelectedOnly || run.holdsEndMark())) return undefined
  const copy = run.createAlike(start === 0)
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
  // The same object keeps its compiled formatting, which all cells of a long table can share.
  if (props.PrChange === undefined ? !styleIds || props.RStyle === undefined : !styleIds && withReviewInfo) return props
  const copy = styleIds ? props.copyWithStyleIds(styleIds) : props.copy()
  return (withReviewInfo ? copy : copyWithoutChange(copy)).share()
}
