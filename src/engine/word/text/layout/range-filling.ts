import { BreakKind, RunElementKind } from '../item-contract'
import { compiledRunProps } from '../paragraph/compiled-props'
import { positionTolerance } from '../props/text-constants'
import { Character } from '../run/character-classes'
import type { CRunElement } from '../run/run-element'
import { CRunBreak, CRunTab } from '../run/simple-elements'
import { CharFlag, CTextChar } from '../run/text-char'
import type { CTextRun } from '../run/text-run'
import type { CParagraphRange } from './layout-records'
import { noPendingTab, type CParagraphRecalcState, type CPendingTab } from './recalc-state'
import { LinePiece } from './self-laid-item'
import { completePendingTab, decimalSignOf, findTabTarget } from './tabs'
import { measureShownText, textStyleOf } from './text-measuring'

/**
 * Reason why a range takes no more elements: it is full, a break or the paragraph's end follows, or nothing fits into
 * it ('empty').
 */
export type RangeEnd = 'full' | 'line' | 'page' | 'column' | 'paragraph' | 'empty'

/** A place where the range could end, with the content that it would have then. */
class RangeCut {
  isSet = false
  run = 0
  position = 0
  /** End of the text, including the spaces at its end. */
  x = 0
  /** Width of the spaces at the end. */
  trailing = 0
  elements = 0
  stretchEnd = 0
  innerSpaces = 0
  readonly pendingTab: CPendingTab = { ...noPendingTab }
}

/** The content of the range so far. It can be saved in a cut and restored from it. */
class Filling extends RangeCut {
  keepIn(cut: RangeCut, pendingTab: CPendingTab): void {
    cut.isSet = true
    copyCut(cut, this)
    if (pendingTab.kind !== 'none' || cut.pendingTab.kind !== 'none') Object.assign(cut.pendingTab, pendingTab)
  }

  goBackTo(cut: RangeCut, pendingTab: CPendingTab): void {
    copyCut(this, cut)
    Object.assign(pendingTab, cut.pendingTab)
  }
}

function copyCut(to: RangeCut, from: RangeCut): void {
  to.run = from.run
  to.position = from.position
  to.x = from.x
  to.trailing = from.trailing
  to.elements = from.elements
  to.stretchEnd = from.stretchEnd
  to.innerSpaces = from.innerSpaces
}

// These objects can be shared, because one range is filled at a time and filling never lays out other text.
const filling = new Filling()
const breakPlace = new RangeCut()
const clusterPlace = new RangeCut()

/**
 * Fills a range with elements from the state's place in the text, and moves the state to the place after them. Spaces
 * at the end may hang over the range, and a last word without room is left for the next range. With `mustTake`, at
 * least one character cluster is taken. Without `breaksPages`, page breaks are line breaks.
 */
export function fillRange(
  state: CParagraphRecalcState,
  range: CParagraphRange,
  { mustTake, breaksPages }: { readonly mustTake: boolean; readonly breaksPages: boolean },
): RangeEnd {
  const { pendingTab } = state
  const { runs } = state.text
  const limit = range.xEnd + positionTolerance
  const content = filling
  content.run = range.startRun = state.run
  content.position = range.start = state.position
  content.x = range.x
  content.trailing = content.elements = content.stretchEnd = content.innerSpaces = 0
  breakPlace.isSet = clusterPlace.isSet = false
  range.stretchStart = range.endMarkWidth = 0
  // Tab stops may be in the right indent, for example for page numbers beside the text.
  const tabLimit = state.intervals.length > 0 ? range.xEnd : Infinity
  let spaces = 0
  let end: RangeEnd | undefined

  while (!end && content.run < runs.length) {
    const run = runs[content.run]!
    const element = run.elements[content.position]
    if (!element) {
      content.run++
      content.position = 0
      continue
    }
    const { kind } = element
    if (element.isHidden || (kind === RunElementKind.Drawing && !element.isInline)) {
      if (!element.isHidden) state.drawings.push(element)
      content.position++
      content.elements++
      continue
    }
    if (kind === RunElementKind.Space) {
      const { width } = element
      content.position++
      content.elements++
      content.x += width
      content.trailing += width
      spaces++
      if (element.canEndLine) content.keepIn(breakPlace, pendingTab)
      continue
    }
    if (kind === RunElementKind.ParagraphEnd || element instanceof CRunBreak) {
      content.position++
      content.elements++
      range.endMarkWidth = element.visibleWidth
      end = element instanceof CRunBreak ? (breaksPages ? breakEnds[element.breakKind] : 'line') : 'paragraph'
      continue
    }

    const isLetter = element instanceof CTextChar
    const isEmpty = content.elements === 0 || (content.stretchEnd === 0 && content.trailing === 0)
    let width: number
    if (isLetter) {
      if (!breakPlace.isSet && !element.hasFlag(CharFlag.ClusterRest)) content.keepIn(clusterPlace, pendingTab)
      if (element.codePoint === Character.SoftHyphen) {
        // A soft hyphen is visible only at the end of a line.
        run.putLaidOut(content.position, element.withHyphen(0, false))
        state.widthSet = { run: content.run, position: content.position }
        width = 0
      } else width = element.width
    } else {
      if (!breakPlace.isSet) content.keepIn(clusterPlace, pendingTab)
      if (element instanceof CRunTab) {
        // Unicode's rules allow no line break before a tab, but a tab without room still begins the next line.
        if (!isEmpty) content.keepIn(breakPlace, pendingTab)
        content.x = completePendingTab(pendingTab, content.x, tabLimit, state.followsOlderRules)
        width = beginTab(state, run, element, content.x)
        state.widthSet = { run: content.run, position: content.position }
        if (isEmpty && content.x + width > limit) width = element.width = Math.max(range.xEnd - content.x, 0)
      } else width = measureObject(state, run, content.position, element)
    }

    // Spaces may hang over the end of the range, but nothing after them may.
    if (content.x + width > limit && (width > 0 || content.trailing > 0)) {
      const cut = breakPlace.isSet ? breakPlace : clusterPlace
      if (!mustTake && !breakPlace.isSet) {
        end = 'empty'
        continue
      }
      // The first cluster is taken even if it is too wide.
      if (cut === breakPlace || cut.stretchEnd > 0) {
        content.goBackTo(cut, pendingTab)
        end = 'full'
        continue
      }
    }
    if (pendingTab.kind === 'decimal' && element.codePoint === pendingTab.sign) pendingTab.signX ??= content.x
    content.position++
    content.elements++
    content.x += width
    content.trailing = 0
    content.stretchEnd = content.elements
    if (element instanceof CRunTab) {
      range.stretchStart = content.elements
      content.innerSpaces = 0
    } else content.innerSpaces += spaces
    spaces = 0
    if (element.canEndLine && (!isLetter || hasRoomForHyphen(run, element, limit - content.x))) {
      content.keepIn(breakPlace, pendingTab)
    }
    if (!isLetter && element instanceof LinePiece && element.endsLine) end = 'line'
  }

  if (end === 'empty') {
    content.run = range.startRun
    content.position = range.start
    content.x = range.x
    content.trailing = content.innerSpaces = content.stretchEnd = 0
    pendingTab.kind = 'none'
  }
  if (end === 'full') showHyphen(runs[content.run], content)
  const lastLimit = end === 'full' ? range.xEnd : tabLimit
  content.x = completePendingTab(pendingTab, content.x, lastLimit, state.followsOlderRules)

  range.width = content.x - content.trailing - range.x
  range.trailingWidth = content.trailing
  range.innerSpaces = content.innerSpaces
  range.stretchEnd = content.stretchEnd
  range.stretchStart = Math.min(range.stretchStart, content.stretchEnd)
  range.endRun = state.run = content.run
  range.end = state.position = content.position
  return end ?? 'paragraph'
}

const breakEnds = { [BreakKind.Line]: 'line', [BreakKind.Page]: 'page', [BreakKind.Column]: 'column' } as const

function measureObject(state: CParagraphRecalcState, run: CTextRun, position: number, element: CRunElement): number {
  if (element.getShownText) {
    // Changed note numbers are reported by the numbering of the notes, so the line isn't bound to its page.
    state.isBoundToPage ||= !isNoteSign(element)
    const shown = element.getShownText({ run, page: state.page })
    run.putLaidOut(position, element.withWidth(measureShownText(textStyleOf(compiledRunProps(run)), shown)))
  }
  const { kind } = element
  if (kind === RunElementKind.FootnoteReference || kind === RunElementKind.EndnoteReference) state.notes.push(element)
  if (kind === RunElementKind.Drawing) state.drawings.push(element)
  state.hasObjects ||= element.inlineHeight !== undefined
  return element.width
}

function isNoteSign({ kind }: CRunElement): boolean {
  return kind >= RunElementKind.FootnoteReference && kind <= RunElementKind.EndnoteMark
}

/**
 * Begins a tab and returns its width. A left tab gets its width immediately; the width of other tabs depends on the
 * text after them.
 */
function beginTab(state: CParagraphRecalcState, run: CTextRun, tab: CRunTab, x: number): number {
  const { width, kind, leader, room } = findTabTarget(state, x)
  tab.leader = leader
  tab.width = kind === 'left' ? width : 0
  if (kind !== 'left') {
    const sign = kind === 'decimal' ? decimalSignOf(run) : undefined
    const tabPositions = { x, target: x + width, rightLimit: x + room }
    Object.assign(state.pendingTab, { kind, tab, ...tabPositions, sign, signX: undefined } satisfies CPendingTab)
  }
  return tab.width
}

function hyphenWidth(run: CTextRun): number {
  return measureShownText(textStyleOf(compiledRunProps(run)), '-')
}

function hasRoomForHyphen(run: CTextRun, { codePoint }: CRunElement, room: number): boolean {
  return codePoint !== Character.SoftHyphen || hyphenWidth(run) <= room
}

function showHyphen(run: CTextRun | undefined, cut: RangeCut): void {
  const last = run?.elements[cut.position - 1]
  if (!run || !(last instanceof CTextChar) || last.codePoint !== Character.SoftHyphen) return
  const width = hyphenWidth(run)
  run.putLaidOut(cut.position - 1, last.withHyphen(width, true))
  cut.x += width
}
