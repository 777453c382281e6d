/*
 * Gives scripts a range of text whose ends are two held places, each a run and a position in it.
 * The constructor turns numeric positions into such places by walking the counted runs, and
 * `places` checks at each use that both still exist. Reading and formatting go through
 * `withSelection`, which selects the range, runs a step and clears that selection again. Edits go
 * through `change`, which can refuse them. Even building a range needs a running script, because
 * `setEnds` asks for the current editing and that throws without one.
 */
import { CBlockContainer, isInText } from '../blocks/block-container'
import { copySelected } from '../blocks/container-copy'
import { paragraphsOf, removeSelection, visitTargets } from '../blocks/container-selection'
import { selectTextBetween, textsAround, type TextEntry } from '../blocks/text-entry'
import { collectSelectionInfo, getTargetText } from '../blocks/text-queries'
import { writeText } from '../../common/json/text/document'
import { writeJson } from '../../common/json/write-json'
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { CParagraphNearPos, isTextRun } from '../text/cursor/content-pos'
import { setSelectionContentPos } from '../text/cursor/paragraph-selection'
import { contentPosOf, type TextPlace } from '../text/cursor/text-walk'
import { surroundingsOf } from '../text/paragraph/compiled-props'
import type { CParagraph } from '../text/paragraph/paragraph'
import { containerOf } from '../text/paragraph/paragraph-commands'
import { runsOf } from '../text/paragraph/paragraph-content'
import { getMarkerText } from '../text/paragraph/paragraph-text'
import { applyRunProps } from '../text/paragraph/paragraph-run-props'
import { CDocColor } from '../text/props/doc-color'
import { VertAlign, type RunPropsRequest } from '../text/props/run-props'
import type { CTextRun } from '../text/run/text-run'
import { ApiObject, choiceOf, colorPartsOf, asNumber } from './api-object'
import { addressOf, linkSelection, type ApiHyperlink } from './hyperlink'
import { change, keepSelection, scriptEditing } from './script-change'
import { textOptionsOf } from './text-options'
import { insertText } from './text-places'

/**
 * Returns the runs whose characters are counted in ranges. Paragraph marks aren't counted, but an empty paragraph has
 * one position.
 */
function countedRuns(paragraphs: readonly CParagraph[]): readonly CTextRun[] {
  return paragraphs.flatMap(paragraph => {
    const runs = [...runsOf(paragraph)]
    // A run with the end mark drops out only while its `lastPosition` is 0. If that leaves
    // nothing, the last run stands in, so an empty paragraph still adds 1 to the positions behind
    // it.
    const counted = runs.filter(run => !run.holdsEndMark() || run.lastPosition > 0)
    return counted.length > 0 ? counted : runs.slice(-1)
  })
}

/** Returns the place at a position. Each run has one position at its start and one after each character. */
function placeAt(runs: readonly CTextRun[], position: number): TextPlace | undefined {
  // With runs whose `lastPosition` is 3 and 2, position 3 is the end of the first run, and
  // position 4 leaves 4 - 4 = 0, the start of the second.
  let remaining = position
  for (const run of runs) {
    if (remaining <= run.lastPosition) return { run, position: remaining }
    remaining -= run.lastPosition + 1
  }
  // Reached if the position lies behind the last run, which then gives its end. Without runs the
  // result is undefined.
  const last = runs.at(-1)
  return last && { run: last, position: last.lastPosition }
}

const verticalAlignments = {
  baseline: VertAlign.Baseline,
  subscript: VertAlign.SubScript,
  superscript: VertAlign.SuperScript,
}

/** Range of text, for scripts. It adapts to changes of the text by later calls, and contains text that it adds. */
export class ApiRange extends ApiObject<CParagraph | CBlockContainer> {
  protected readonly kindName = 'range'
  private start: CParagraphNearPos | undefined
  private end: CParagraphNearPos | undefined

  /**
   * Positions count through the paragraphs of the element in order. A missing `from` means the
   * start and a missing `to` the end, so without both the range covers the whole element.
   */
  constructor(element: CParagraph | CBlockContainer, from?: unknown, to?: unknown) {
    super(element)
    const runs = countedRuns(element instanceof CBlockContainer ? paragraphsOf(element) : [element])
    // The sum starts at -1 because `total` is the last valid position, not a count: runs with
    // `lastPosition` 3 and 2 give -1 + 4 + 3 = 6, for positions 0 to 6.
    const total = runs.reduce((sum, run) => sum + run.lastPosition + 1, -1)
    const [first, last] = [asNumber(from), asNumber(to)]
    // Ends are swapped only if both were given, so 5 and 2 give the range from 2 to 5.
    const isSwapped = first !== undefined && last !== undefined && first > last
    // Fractions are cut and the result is kept within 0 and `total`: with a total of 6, 9.7
    // becomes 6 and -2 becomes 0. Without runs `total` is -1, but the outer `Math.max` still gives
    // 0.
    const bounded = (position: number): number => Math.max(0, Math.min(Math.trunc(position), total))
    this.setEnds(
      placeAt(runs, bounded((isSwapped ? last : first) ?? 0)),
      placeAt(runs, bounded((isSwapped ? first : last) ?? total)),
    )
  }

  /** Returns the range between two places. */
  static between(element: CParagraph, start: TextPlace, end: TextPlace): ApiRange {
    // The constructor takes only numeric positions, so the range starts out empty at 0 and then
    // gets its real ends.
    const range = new ApiRange(element, 0, 0)
    range.setEnds(start, end)
    return range
  }

  private setEnds(start: TextPlace | undefined, end: TextPlace | undefined): void {
    const editing = scriptEditing()
    this.start = start && editing.hold(new CParagraphNearPos(start.run, start.position))
    this.end = end && editing.hold(new CParagraphNearPos(end.run, end.position, { isEnd: true }))
  }

  /** Start and end of the range. Undefined if its text has been removed. */
  private get places(): readonly [TextPlace, TextPlace] | undefined {
    // An end is lost if its run has no paragraph or it yields no content position, and one lost
    // end makes the whole range undefined. Run and position are copied, so the result doesn't
    // follow later edits and has to be read again after one.
    const [start, end] = [this.start, this.end].map(place =>
      place?.run?.paragraph && place.getContentPos() ? { run: place.run, position: place.position } : undefined,
    )
    return start && end && [start, end]
  }

  private get paragraphs(): readonly CParagraph[] {
    const [start, end] = this.places ?? []
    const [first, last] = [start?.run.paragraph, end?.run.paragraph]
    if (!first || !last) return []
    if (first === last) return [first]
    // Both ends can lie in different nested texts, so the list is taken from the last text that
    // `textsAround` yields. The slice includes both ends: indexes 2 and 4 give three paragraphs.
    const container = [...textsAround(first)].at(-1)?.[0]
    const all = container ? paragraphsOf(container) : []
    return all.slice(all.indexOf(first), all.indexOf(last) + 1)
  }

  /** Selects the range, runs a step with the text that contains it, and restores the user's selection. */
  private withSelection<Result>(step: (text: CBlockContainer) => Result): Result | undefined {
    const { places } = this
    const paragraph = places?.[0].run.paragraph
    if (!places || !paragraph) return undefined
    const select = (text: CBlockContainer): Result => {
      // `selectTextBetween` expects an entry that can change its text. This one is tied to `text`
      // and ignores cursor moves.
      const entry: TextEntry = {
        currentText: () => text,
        removeSelection: () => removeSelection(text),
        moveCursorToText() {},
      }
      selectTextBetween(entry, ...places)
      try {
        return step(text)
      } finally {
        // The selection is cleared even if the step throws, so it can't remain in the text.
        removeSelection(text)
      }
    }
    // A paragraph within a text is selected in place, with the user's selection kept around it.
    // One that a script has created but not yet inserted has no such text and is put into a
    // temporary one.
    const around = [...textsAround(paragraph)].at(-1)?.[0]
    if (around && isInText(paragraph)) return keepSelection(() => select(around))
    return inStandIn(paragraph, select)
  }

  /**
   * Works in two passes. The first only asks the content controls in the selection, and a single
   * refusal stops the formatting before anything has changed. A lost range gives undefined there
   * and so also ends in null. The second pass selects the range again and applies the request.
   */
  private format(request: RunPropsRequest): ApiRange | null {
    const canFormat = this.withSelection(text => {
      const { items } = collectSelectionInfo(text, { items: [], fields: [], visitsAll: true })
      return items.every(item => isTextRun(item) || item.itemKind !== 'contentControl' || !item.refuses?.(4, false))
    })
    if (!canFormat) return null
    return change(this.paragraphs, null, () => {
      this.withSelection(text => visitTargets(text, paragraph => applyRunProps(paragraph, request)))
      return this
    })
  }

  /** Selects the range in the document, so that the user sees it. With `isShown` false, the selection isn't changed. */
  Select(isShown?: unknown): boolean {
    const { places } = this
    return places !== undefined && (isShown === false || scriptEditing().select?.(...places) === true)
  }

  AddText(text: unknown, position?: unknown): boolean {
    // Without a string as position the text goes to the end. Any string other than 'after' puts it
    // at the start.
    const isBefore = typeof position === 'string' && position !== 'after'
    const [start, end] = this.places ?? []
    const place = isBefore ? start : end
    if (typeof text !== 'string' || text === '' || !start || !end || !place) return false
    const isEmpty = start.run === end.run && start.position === end.position
    return change([place.run], false, () => {
      // The text can end up in another run than `place.run`, so the new end comes from `typed`.
      // The opposite end is read again from `places`, because the copy taken before the insertion
      // may be outdated. That copy serves only if the range has been lost.
      const typed = insertText(place.run, place.position, text)
      const [from, to] = [
        { run: typed.run, position: typed.start },
        { run: typed.run, position: typed.end },
      ]
      // The ends of the range have moved behind text that was inserted there.
      if (isEmpty) this.setEnds(from, to)
      else if (isBefore) this.setEnds(from, this.places?.[1] ?? end)
      else this.setEnds(this.places?.[0] ?? start, to)
      return true
    })
  }

  AddHyperlink(link: unknown, tip?: unknown): ApiHyperlink | null {
    const [start, end] = this.places ?? []
    const [paragraph, ...others] = this.paragraphs
    const [from, to] = [start && contentPosOf(start), end && contentPosOf(end)]
    // A link needs a non-empty range within a single paragraph and a usable address. This is
    // checked before `change`, so a rejected call touches nothing.
    if (!paragraph || others.length > 0 || !from || !to || from.compare(to) === 0 || !addressOf(link)) return null
    return change([paragraph], null, () =>
      keepSelection(() => {
        // `linkSelection` works on the paragraph's selection, so this has to come first.
        setSelectionContentPos(paragraph, from, to)
        return linkSelection(paragraph, link, tip)
      }),
    )
  }

  GetText(options?: unknown): string {
    const { includeNumbering, ...textOptions } = textOptionsOf(options)
    const [start] = this.places ?? []
    let found = ''
    this.withSelection(text =>
      visitTargets(text, paragraph => {
        // Only the first paragraph can be covered from its middle. Its numbering is left out then,
        // while later paragraphs get theirs.
        const isWhole = !start || start.run.paragraph !== paragraph || isAtStart(start)
        if (includeNumbering && isWhole) found += getMarkerText(paragraph)
        found += getTargetText(paragraph, textOptions)
      }),
    )
    return found
  }

  SetColor(red: unknown, green: unknown, blue: unknown, isAutomatic?: unknown): ApiRange | null {
    // With `isAutomatic` the three color arguments are ignored, even invalid ones.
    const parts = isAutomatic === true ? ([0, 0, 0] as const) : colorPartsOf(red, green, blue)
    if (!parts) return null
    const [r, g, b] = parts
    return this.format({ Color: new CDocColor({ r, g, b, Auto: isAutomatic === true }), Unifill: null })
  }

  SetVertAlign(name: unknown): ApiRange | null {
    const alignment = choiceOf(verticalAlignments, name)
    return alignment === undefined ? null : this.format({ VertAlign: alignment })
  }

  /** Returns the range as JSON. Empty if it contains no text. */
  ToJSON(numbering?: unknown, styles?: unknown): string {
    const [start, end] = this.places ?? []
    // Also true for a lost range, where both sides are undefined.
    if (start?.run === end?.run && start?.position === end?.position) return ''
    return (
      this.withSelection(text => {
        const elements = copySelected(text).elements.map(({ element }) => element)
        const options = { numbering: numbering === true, styles: styles === true }
        return elements.length === 0 ? '' : writeJson(writer => writeText(writer, elements, options))
      }) ?? ''
    )
  }
}

function isAtStart(place: TextPlace): boolean {
  const { paragraph } = place.run
  return place.position === 0 && paragraph !== undefined && runsOf(paragraph).next().value === place.run
}

/**
 * Puts a paragraph that isn't in any text into a temporary one, so that a step can select it. Changes of the temporary
 * text aren't reported.
 */
function inStandIn<Result>(paragraph: CParagraph, step: (text: CBlockContainer) => Result): Result {
  // Putting the paragraph into another text changes these two, so they are remembered and written
  // back at the end.
  const { parent, index } = paragraph
  const document = containerOf(parent)?.document
  const owner = {
    ...({ id: '', containerKind: 'shape', surroundings: surroundingsOf(paragraph), document } as const),
    onContentChanged() {},
  }
  const text = runWithoutHistory(() => new CBlockContainer(owner, { presentation: !paragraph.isInDocument }))
  // A new container brings its own content. It is removed so that the paragraph is the only
  // element, at index 0, where the cleanup expects it.
  text.takeOut(0, text.content.length)
  text.putIn(0, [paragraph])
  try {
    return step(text)
  } finally {
    text.takeOut(0, 1)
    Object.assign(paragraph, { parent, index })
  }
}
