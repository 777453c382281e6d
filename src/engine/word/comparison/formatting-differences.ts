import type { CopiedLists } from '../../common/clipboard/copied-resources'
import { cellProps, rowProps } from '../tables/row-cell-changes'
import type { Table } from '../tables/table'
import { tableProps } from '../tables/table-changes'
import { getCellProps } from '../tables/table-formatting'
import type { CDocTableRow } from '../tables/table-row'
import { BinaryStreamReader } from '../../common/base/binary-stream-reader'
import { MemoryStream } from '../../common/base/memory-stream'
import type { Kind } from '../../common/base/records/records'
import { storedParagraphProps } from '../../common/binary/word/paragraph-props'
import { storedRunProps } from '../../common/binary/word/run-props'
import { storedCellProps, storedRowProps, storedTableProps } from '../../common/binary/word/table-props'
import { isTextRun } from '../text/cursor/content-pos'
import { paragraphProps } from '../text/paragraph/paragraph-changes'
import type { CParagraph } from '../text/paragraph/paragraph'
import { endRunOf, runsOf } from '../text/paragraph/paragraph-content'
import { markFormatting } from '../text/paragraph/paragraph-mark'
import { CParagraphProps } from '../text/props/paragraph-props'
import { copyWithoutChange, type CReviewInfo } from '../text/props/review-info'
import type { CRunProps } from '../text/props/run-props'
import { runFormatting } from '../text/run/run-changes'
import type { CTextRun } from '../text/run/text-run'
import type { PiecePair } from './same-pieces'
import type { TextPieces } from './text-pieces'

/** Range of atoms that lies within a single run in both texts. See `TextPieces` for atoms. */
export interface CommonStretch {
  readonly from: number
  readonly to: number
  readonly second: CTextRun
}

/**
 * Returns the stretches that both texts have in common, split wherever a run ends in either text. Fields whose results
 * differ in length are left out.
 */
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
    // Most pieces lie within a single run.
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

/** Whether two paragraph formats refer to the same list. Both must use the list ids of the base. */
function isSameList(a: object, b: object): boolean {
  const [list, other] = [a, b].map(props => (props instanceof CParagraphProps ? props.NumPr : undefined))
  return list === other || (list !== undefined && other?.isEqual(list) === true)
}

/**
 * Whether two formats are the same after saving and loading. Files round lengths and state default values, which must
 * not count as changes.
 */
function isSameInFile<Props>(form: Kind<Props>, a: Props, b: Props): boolean {
  const write = (props: Props): Uint8Array => {
    const stream = new MemoryStream()
    form.write(stream, props)
    return stream.getData()
  }
  const [one, other] = [a, b].map(props => {
    const bytes = write(props)
    const storedProps = form.read(new BinaryStreamReader(bytes), bytes.length)
    return storedProps === undefined ? bytes : write(storedProps)
  })
  return one!.length === other!.length && one!.every((byte, i) => byte === other![i])
}

/** Option for table formats, so that shading is compared too. */
const exactly = { isExact: true }

interface TrackedProps<Props> {
  readonly PrChange: unknown
  copy(): Props
  isEqual(other: Readonly<Props>, exactly?: boolean): boolean
  share(): Readonly<Props>
}

/** Compares the formatting of two documents, using the style and list ids of the base. */
export class FormattingComparison {
  private readonly styleIds: ReadonlyMap<string, string>
  private readonly lists: CopiedLists
  private readonly info: Readonly<CReviewInfo>
  private readonly ofRuns = new Map<Readonly<CRunProps>, Readonly<CRunProps>>()

  constructor(styleIds: ReadonlyMap<string, string>, lists: CopiedLists, info: Readonly<CReviewInfo>) {
    this.styleIds = styleIds
    this.lists = lists
    this.info = info
  }

  /** Whether both paragraphs have the same runs, with the same text and formatting and without tracked changes. */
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

  /**
   * Returns the formatting of the second run as a tracked change. Undefined if both runs look the same or the first one
   * already has a tracked formatting change.
   */
  findRunProps({ pr }: CTextRun, second: CTextRun): Readonly<CRunProps> | undefined {
    return this.findTextProps(pr, second.pr)
  }

  private findTextProps(pr: Readonly<CRunProps>, second: Readonly<CRunProps>): Readonly<CRunProps> | undefined {
    if (pr.PrChange) return undefined
    let secondProps = this.ofRuns.get(second)
    if (!secondProps) this.ofRuns.set(second, (secondProps = second.copyWithStyleIds(this.styleIds).share()))
    if (secondProps === pr || secondProps.isEqual(pr)) return undefined
    return this.track(pr, secondProps, storedRunProps)
  }

  formatRun(run: CTextRun, second: CTextRun): void {
    const props = this.findRunProps(run, second)
    if (props) runFormatting.set(run, props)
  }

  /** Gives a paragraph the formatting of the second one, without a tracked change. */
  copyParagraphFormat(paragraph: CParagraph, second: CParagraph): void {
    paragraphProps.set(paragraph, this.propsOf(second).share())
    markFormatting.set(paragraph, second.markPr.copyWithStyleIds(this.styleIds).share())
  }

  formatParagraph(paragraph: CParagraph, second: CParagraph): void {
    const { pr } = paragraph
    const secondProps = this.propsOf(second)
    const props = this.track(pr, secondProps, storedParagraphProps)
    if (props) paragraphProps.set(paragraph, props)
    // The formatting of the paragraph mark is only visible in lists and empty paragraphs.
    if (pr.NumPr || paragraph.isEmpty()) this.formatMark(paragraph, second)
  }

  private formatMark(paragraph: CParagraph, second: CParagraph): void {
    const mark = endRunOf(paragraph)
    const props = this.findTextProps(paragraph.markPr, second.markPr)
    if (!mark || mark.pr.PrChange || !props) return
    runFormatting.set(mark, props)
    markFormatting.set(paragraph, copyWithoutChange(props).share())
  }

  formatTable(table: Table, second: Table): void {
    const props = this.track(table.pr, second.pr, storedTableProps, exactly)
    if (props) tableProps.set(table, props)
  }

  /** Formats a row and its cells. Both rows must have the same number of cells. */
  formatRow(row: CDocTableRow, second: CDocTableRow): void {
    const props = this.track(row.pr, second.pr, storedRowProps, exactly)
    if (props) rowProps.set(row, props)
    for (const [i, cell] of row.cells.entries()) {
      const secondProps = second.cells[i]!.pr.copy()
      // Files state this value for every cell, even if it is inherited.
      if (cell.pr.NoWrap === undefined && secondProps.NoWrap === getCellProps(cell).NoWrap)
        secondProps.NoWrap = undefined
      const props = this.track(cell.pr, secondProps.share(), storedCellProps, exactly)
      if (props) cellProps.set(cell, props)
    }
  }

  /**
   * Returns `secondProps` as a tracked change of `props`. Undefined if there is no difference, or if `props` already
   * has a tracked change, which is kept.
   */
  private track<Props extends TrackedProps<Props>>(
    props: Readonly<Props>,
    secondProps: Readonly<Props>,
    form: Kind<Props>,
    { isExact = false } = {},
  ): Readonly<Props> | undefined {
    if (props.PrChange) return undefined
    const next = copyWithoutChange(secondProps)
    if (next.isEqual(props, isExact) || (isSameList(props, next) && isSameInFile(form, props, next))) return undefined
    const tracked: { PrChange: unknown } = next
    tracked.PrChange = secondProps.PrChange ?? { before: props, info: this.info }
    return next.share()
  }

  private propsOf({ pr }: CParagraph): CParagraphProps {
    const props = this.translate(pr)
    const { PrChange: change } = props
    if (change) props.PrChange = { before: this.translate(change.before).share(), info: change.info }
    return props
  }

  private translate(props: Readonly<CParagraphProps>): CParagraphProps {
    const copy = props.copy()
    if (copy.PStyle !== undefined) copy.PStyle = this.styleIds.get(copy.PStyle)
    if (copy.NumPr) copy.NumPr = this.lists.referenceFor(copy.NumPr)
    return copy
  }
}
