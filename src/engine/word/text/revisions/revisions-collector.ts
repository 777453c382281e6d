/*
 * Walks through a paragraph and reports its tracked changes to the document's list, then helps
 * reviews to place their buttons and to pick the changes at the cursor. The collector holds one
 * pending text change and one pending formatting change, and reports each when something different
 * follows. It also remembers the name of the current move, so items have to arrive in document
 * order. The change of the paragraph mark is reported separately, after the pending ones.
 */
import { RunElementKind, type ParagraphItem, type TrackedObject } from '../item-contract'
import { LinePiece } from '../layout/self-laid-item'
import { CMoveMark, CRunMoveMark } from '../marks/move-mark'
import { CParagraphContentPos, isTextRun } from '../cursor/content-pos'
import { selectionEnds } from '../cursor/cursor-moves'
import type { CParagraph } from '../paragraph/paragraph'
import { endRunOf, isItemParent } from '../paragraph/paragraph-content'
import { getContentPos, getEndPos, getStartPos, isEndMarkSelected } from '../cursor/paragraph-selection'
import { c_oZylRevisionsMove, ReviewType, type CReviewInfo, type PropsChange } from '../props/review-info'
import { placeAt } from '../cursor/text-walk'
import { CRunProps } from '../props/run-props'
import type { CRunElement } from '../run/run-element'
import type { CTextRun } from '../run/text-run'
import type { RevisionList } from './review-request'
import { c_oZylRevisionsChangeType, type Revision } from './revision'

const { TextAdd, TextRem, ParaAdd, ParaRem, TextPr, ParaPr } = c_oZylRevisionsChangeType

/** Adds all tracked changes of the paragraph to `revisions`. */
export function collectRevisions(paragraph: CParagraph, revisions: RevisionList): void {
  const { PrChange: change } = paragraph.pr
  const [start, behindMark] = [getStartPos(paragraph), getEndPos(paragraph, { isBehindMark: true })]
  if (change) {
    const value = paragraph.pr.trackedChangeDifference()
    revisions.addRevision({ ...authorOf(change.info), kind: ParaPr, element: paragraph, start, end: behindMark, value })
  }

  const collector = new CRevisionsCollector(paragraph, revisions)
  // The empty position is the root; `addItems` appends an index for each level.
  collector.addItems(paragraph.content, new CParagraphContentPos())
  const endRun = endRunOf(paragraph)
  // The paragraph mark usually has the same formatting change as the text before it, and is then listed with it.
  if (endRun) collector.addProps(endRun.pr, getEndPos(paragraph), behindMark)
  // Nothing follows that could continue the pending changes. Without this call the last ones would
  // never be reported.
  collector.close()

  const info = endRun?.reviewInfo
  if (info && info.Type !== ReviewType.Common) {
    const kind = info.Type === ReviewType.Added ? ParaAdd : ParaRem
    const moveName = collector.moveName
    revisions.addRevision({
      ...authorOf(info),
      kind,
      element: paragraph,
      start: getEndPos(paragraph),
      end: behindMark,
      markRun: endRun,
      ...(moveName && { moveName }),
    })
  }
}

/**
 * Fills in what the review info lacks, because a listed change needs all four values: empty names,
 * date 0 and no move.
 */
function authorOf({ UserId = '', UserName = '', DateTime = 0, MoveType }: Readonly<CReviewInfo>) {
  return { userId: UserId, userName: UserName, date: DateTime, moveType: MoveType ?? c_oZylRevisionsMove.NoMove }
}

/** A change that can continue in the following runs. */
interface PendingChange {
  /** Review info of the part that was changed last. The list shows its date. */
  info: Readonly<CReviewInfo>
  readonly start: CParagraphContentPos
  end: CParagraphContentPos
}

/** Joins neighbouring text that the same user has changed in the same way into one change. */
class CRevisionsCollector {
  /** Name of the move whose range the current item belongs to. */
  moveName: string | undefined = undefined
  private readonly paragraph: CParagraph
  private readonly revisions: RevisionList
  /**
   * Text and formatting are pending independently, because their limits differ. If two added runs
   * follow each other and only the second has a formatting change, the text change covers both and
   * the formatting change one.
   */
  private text:
    | (PendingChange & { readonly value: (string | CRunElement)[]; readonly moveName: string | undefined })
    | undefined
  private props: (PendingChange & { readonly value: Readonly<CRunProps> }) | undefined

  constructor(paragraph: CParagraph, revisions: RevisionList) {
    this.paragraph = paragraph
    this.revisions = revisions
  }

  /**
   * Goes down into containers and extends the position on the way: item 2 of the container at
   * index 1 gets the position 1, 2.
   */
  addItems(items: readonly ParagraphItem[], parent: CParagraphContentPos): void {
    items.forEach((item, index) => {
      const position = parent.copy()
      position.append(index)
      // The order of the cases matters. An object that was added or removed as a whole is listed
      // once, so its content must not be walked through as well. Without review info of its own,
      // its content is walked through like that of other containers.
      if (isTextRun(item)) this.addRun(item, position)
      else if (item.tracked?.info) this.addObject(item.tracked, items, index, parent)
      else if (isItemParent(item)) this.addItems(item.content, position)
      else if (item instanceof CMoveMark) this.moveName = item.isStart ? item.name : undefined
    })
  }

  /**
   * Adds an inserted or removed object as one change, together with its content. The range reaches into the runs around
   * it, so that selecting the range selects the whole object.
   */
  private addObject(
    { info, piece }: TrackedObject,
    items: readonly ParagraphItem[],
    index: number,
    parent: CParagraphContentPos,
  ): void {
    // The start is the end of the item before the object, and the end is the start of the item
    // after it. `getEndPos` and `getStartPos` fill in the deeper levels of these positions.
    const [start, end] = [parent.copy(), parent.copy()]
    start.append(index - 1)
    items[index - 1]?.getEndPos(start, start.depth + 1)
    end.append(index + 1)
    items[index + 1]?.getStartPos(end, end.depth + 1)
    // An object without a piece still gives a change, with an empty value.
    this.appendText(info, piece ? [piece] : [], start, end)
  }

  close(): void {
    this.closeText()
    this.closeProps()
  }

  private addRun(run: CTextRun, position: CParagraphContentPos): void {
    const start = position.copy()
    const end = position.copy()
    start.append(0)
    end.append(run.lastPosition)
    // Runs without content are passed over, so they don't interrupt a change: two added runs with
    // an empty one between them become one change.
    if (run.lastPosition > 0) {
      this.appendText(run.reviewInfo, run.elements, start, end)
      this.addProps(run.pr, start, end)
    }
    // Done after the text was added, so a mark takes effect from the next item on. Empty runs are
    // searched too.
    for (const element of run.elements) {
      if (element instanceof CRunMoveMark) this.moveName = element.isStart ? element.name : undefined
    }
  }

  private appendText(
    info: Readonly<CReviewInfo> | undefined,
    elements: readonly CRunElement[],
    start: CParagraphContentPos,
    end: CParagraphContentPos,
  ): void {
    const { text, moveName } = this
    // The date isn't compared, so text that a user typed at different times is listed as one
    // change.
    const continues =
      text && info && text.info.Type === info.Type && isSameAuthor(text.info, info) && text.moveName === moveName
    // Unchanged text ends the pending change too, but starts no new one. So the pending text is
    // either added or removed, which `closeText` relies on.
    if (!continues) {
      this.closeText()
      if (!info || info.Type === ReviewType.Common) return
      this.text = { info, start, end, value: [], moveName }
    }
    const pending = this.text
    if (!pending || !info) return
    pending.info = info
    pending.end = end
    // Joins characters to strings, and keeps drawings and pieces apart: a, b, a drawing and c
    // become 'ab', the drawing and 'c'.
    for (const element of elements) {
      const sign = signOf(element)
      const last = pending.value.at(-1)
      if (typeof sign === 'string' && typeof last === 'string') pending.value[pending.value.length - 1] = last + sign
      else if (sign !== undefined) pending.value.push(sign)
    }
  }

  /**
   * Continues the pending change only if the new values are equal as well. A run made bold and a
   * following one made bold and italic are two changes, even by the same user.
   */
  addProps(pr: Readonly<CRunProps>, start: CParagraphContentPos, end: CParagraphContentPos): void {
    const { PrChange: change } = pr
    const value = change && changedProps(pr, change)
    const { props } = this
    const continues = props && change && value && isSameAuthor(props.info, change.info) && props.value.isEqual(value)
    if (continues) {
      // The latest date wins, whatever the order of the runs: 200 replaces 100, but 100 doesn't
      // replace 200. A missing date counts as 0.
      if ((change.info.DateTime ?? 0) >= (props.info.DateTime ?? 0)) props.info = change.info
      props.end = end
      return
    }
    this.closeProps()
    if (change && value) this.props = { info: change.info, start, end, value }
  }

  private closeText(): void {
    const { text, paragraph: element } = this
    this.text = undefined
    if (!text) return
    const { info, start, end, value, moveName } = text
    const kind = info.Type === ReviewType.Added ? TextAdd : TextRem
    this.revisions.addRevision({
      ...authorOf(info),
      kind,
      element,
      start,
      end,
      value,
      ...(moveName && { moveName }),
    })
  }

  private closeProps(): void {
    const { props, paragraph: element } = this
    this.props = undefined
    if (props) {
      const { info, start, end, value } = props
      this.revisions.addRevision({ ...authorOf(info), kind: TextPr, element, start, end, value })
    }
  }
}

/**
 * The kind of move is compared as well, so that moved text isn't joined with text that was merely
 * added or removed.
 */
function isSameAuthor(a: Readonly<CReviewInfo>, b: Readonly<CReviewInfo>): boolean {
  return a.UserId === b.UserId && a.UserName === b.UserName && a.MoveType === b.MoveType
}

/**
 * Returns what the list shows for an element: drawings and line pieces themselves, a space for a
 * tab, otherwise the character. Elements without a code point give undefined and are left out.
 */
function signOf(element: CRunElement): string | CRunElement | undefined {
  if (element.kind === RunElementKind.Drawing || element instanceof LinePiece) return element
  if (element.kind === RunElementKind.Tab) return ' '
  return element.codePoint === undefined ? undefined : String.fromCodePoint(element.codePoint)
}

/**
 * Compares the current formatting with that before the change, field by field. If the size went
 * from 11 to 12 and the font stayed, the result holds only the size 12.
 */
function changedProps(pr: Readonly<CRunProps>, { before }: PropsChange<CRunProps>): Readonly<CRunProps> {
  const changed = new CRunProps()
  for (const { name, kind, get, set } of CRunProps.fields) {
    const [now, earlier] = [get(pr), get(before)]
    // `kind.isSame` is only asked about two defined values. If just one is undefined, the property
    // has changed.
    const isSame = now === earlier || (now !== undefined && earlier !== undefined && kind.isSame(now, earlier))
    // The record of the change is itself a field of the properties, but it isn't formatting that a
    // user changed.
    if (name !== 'PrChange' && !isSame) set(changed, now)
  }
  return changed.share()
}

/** Position at which reviews show their buttons, in mm on a page. */
export interface ReviewAnchor {
  readonly x: number
  readonly y: number
  /** Index of the page, counted from the document's start. */
  readonly page: number
}

/**
 * Returns the position beside the line with the cursor, or beside the first selected line. Undefined before the first
 * layout.
 */
export function reviewAnchorIn(paragraph: CParagraph): ReviewAnchor | undefined {
  const { applyToAll, selection, parts, lines } = paragraph
  const place = placeAt(
    paragraph,
    applyToAll || selection.isUsed ? selectionEnds(paragraph)[0] : getContentPos(paragraph),
  )
  const line = place ? Math.max(place.run.startLine, 0) + place.run.lineRanges.lineOf(place.position) : 0
  const part = parts.findLast(({ firstLine }) => firstLine <= line)
  return part && { x: part.xLimit, y: part.y + (lines[line]?.top ?? 0), page: part.page }
}

/** Returns those tracked changes of a paragraph that are at the cursor or in the selection. */
export function filterSelected(paragraph: CParagraph, revisions: readonly Revision[]): readonly Revision[] {
  const { selection, applyToAll } = paragraph
  if (applyToAll || revisions.length === 0) return revisions
  const cursor = getContentPos(paragraph)
  // Without a selection both ends are the cursor, so one comparison serves both cases.
  const [start, end] = selection.isUsed ? selectionEnds(paragraph) : [cursor, cursor]
  return revisions.filter(revision => {
    switch (revision.kind) {
      case ParaPr:
        // A cursor anywhere in the paragraph is enough. A selection has to cover the whole
        // paragraph with its mark.
        return (
          !selection.isUsed || (isEndMarkSelected(paragraph) && paragraph.content.every(item => item.isSelectedAll()))
        )
      case ParaAdd:
      case ParaRem:
        return !selection.isUsed || isEndMarkSelected(paragraph)
      case TextAdd:
      case TextRem:
      case TextPr:
        // A selection must overlap the change, while a cursor may also touch its edge. For a
        // change from 2 to 5, the selection from 5 to 8 doesn't count, but the cursor at 5 does.
        return selection.isUsed
          ? revision.end.compare(start) > 0 && revision.start.compare(end) < 0
          : revision.end.compare(start) >= 0 && revision.start.compare(end) <= 0
      default:
        return false
    }
  })
}
