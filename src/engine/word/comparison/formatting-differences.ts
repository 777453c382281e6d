import type { TakenLists } from '../../common/clipboard/taken-resources'
import { isTextRun } from '../text/cursor/content-pos'
import { paragraphProps } from '../text/paragraph/paragraph-changes'
import type { CParagraph } from '../text/paragraph/paragraph'
import { runsOf } from '../text/paragraph/paragraph-content'
import type { CParagraphProps } from '../text/props/paragraph-props'
import { copyWithoutChange, type CReviewInfo } from '../text/props/review-info'
import type { CRunProps } from '../text/props/run-props'
import { runFormatting } from '../text/run/run-changes'
import type { CTextRun } from '../text/run/text-run'
import type { PiecePair } from './same-pieces'
import type { TextPieces } from './text-pieces'

/** Atoms that stand in one run in both texts. */
export interface CommonStretch {
  readonly from: number
  readonly to: number
  readonly second: CTextRun
}

/** What both texts have, cut where a run ends in one of them. Fields with results of other lengths are left out. */
export function commonStretches(
  base: TextPieces,
  second: TextPieces,
  pairs: readonly PiecePair[],
): readonly CommonStretch[] {
  const stretches: { from: number; to: number; second: CTextRun }[] = []
  for (const [piece, other] of pairs) {
    const [from, to] = [base.starts[piece]!, base.starts[piece + 1]!]
    const secondFrom = second.starts[other]!
    if (second.starts[other + 1]! - secondFrom !== to - from) continue
    // Most pieces stand in one run.
    const isWhole =
      base.items[from] === base.items[to - 1] && second.items[secondFrom] === second.items[secondFrom + to - from - 1]
    const step = isWhole ? to - from : 1
    for (let i = 0; i < to - from; i += step) {
      const item = base.items[from + i]!
      const run = second.items[secondFrom + i]!
      if (!isTextRun(item) || !isTextRun(run)) continue
      const last = stretches.at(-1)
      if (last?.to === from + i && last.second === run && base.items[last.from] === item) last.to += step
      else stretches.push({ from: from + i, to: from + i + step, second: run })
    }
  }
  return stretches
}

/** Formatting of the second document, as the base would say it. */
export class FormattingComparison {
  private readonly styleIds: ReadonlyMap<string, string>
  private readonly lists: TakenLists
  private readonly info: Readonly<CReviewInfo>
  private readonly ofRuns = new Map<Readonly<CRunProps>, Readonly<CRunProps>>()

  constructor(styleIds: ReadonlyMap<string, string>, lists: TakenLists, info: Readonly<CReviewInfo>) {
    this.styleIds = styleIds
    this.lists = lists
    this.info = info
  }

  /** Both texts have the same runs: they look the same, and say the same. */
  areRunsSame(base: CParagraph, second: CParagraph): boolean {
    const others = runsOf(second)
    for (const run of runsOf(base)) {
      const other = others.next().value
      if (run.elements.length !== other?.elements.length || run.reviewInfo || other.reviewInfo) return false
      if (!run.holdsEndMark() && this.findRunProps(run, other)) return false
      if (run.elements.some((element, i) => element.codePoint !== other.elements[i]!.codePoint)) return false
    }
    return others.next().done === true
  }

  /** Undefined when the run looks as the other one does. A change that it has already stays. */
  findRunProps(run: CTextRun, second: CTextRun): Readonly<CRunProps> | undefined {
    const { pr } = run
    if (pr.PrChange) return undefined
    let wanted = this.ofRuns.get(second.pr)
    if (!wanted) this.ofRuns.set(second.pr, (wanted = second.pr.copyWithStyleIds(this.styleIds).share()))
    if (wanted === pr || wanted.isEqual(pr)) return undefined
    const next = wanted.copy()
    if (copyWithoutChange(next).isEqual(pr)) return undefined
    next.PrChange = wanted.PrChange ?? { before: pr, info: this.info }
    return next.share()
  }

  formatRun(run: CTextRun, second: CTextRun): void {
    const props = this.findRunProps(run, second)
    if (props) runFormatting.set(run, props)
  }

  formatParagraph(paragraph: CParagraph, second: CParagraph): void {
    const { pr } = paragraph
    if (pr.PrChange) return
    const wanted = this.translate(second.pr)
    if (copyWithoutChange(wanted).isEqual(pr)) return
    const change = wanted.PrChange
    wanted.PrChange = change
      ? { before: this.translate(change.before).share(), info: change.info }
      : { before: pr, info: this.info }
    paragraphProps.set(paragraph, wanted.share())
  }

  private translate(props: Readonly<CParagraphProps>): CParagraphProps {
    const copy = props.copy()
    if (copy.PStyle !== undefined) copy.PStyle = this.styleIds.get(copy.PStyle)
    if (copy.NumPr) copy.NumPr = this.lists.referenceFor(copy.NumPr)
    return copy
  }
}
