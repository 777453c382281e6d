import { platform } from '../../common/base/platform'
import { clearSelection, selectDrawing, selectMember } from '../../common/drawing/control/selection/selection'
import { fitShape } from '../../common/drawing/control/text/text-commands'
import { getEditedText, selectionLevel, textOf } from '../../common/drawing/control/text/text-target'
import { outermostOf } from '../../common/drawing/control/commands/command-protocol'
import { isHidden } from '../../common/drawing/objects/drawing-hit-tests'
import type { GraphicObjectBase } from '../../common/drawing/objects/graphic-object-base'
import { CShapeGroup } from '../../common/drawing/objects/shape/shape-group'
import { getCurrentParagraph } from '../../word/blocks/container-cursor'
import { removeSelection } from '../../word/blocks/container-selection'
import type { FoundText } from '../../word/blocks/replace-found-text'
import { selectTextBetween, type TextEntry } from '../../word/blocks/text-entry'
import { selectionEnds } from '../../word/text/cursor/cursor-moves'
import { getContentPos } from '../../word/text/cursor/paragraph-selection'
import type { CParagraph } from '../../word/text/paragraph/paragraph'
import { searchInParagraph, selectedSearchResultId } from '../../word/text/paragraph/paragraph-search'
import { onTextChanged } from '../../word/text/paragraph/text-listeners'
import { TextMatcher, type MatchOptions } from '../../word/text/text-matcher'
import { setCurrentSlide, setMasterView } from './current-page'
import type { CPresentation } from './presentation'
import type { Slide } from './slide'
import { drawingsOn } from './slide-drawings'

export interface SlideSearchRequest extends MatchOptions {
  readonly text: string
}

/** A paragraph that is searched, and where it is. */
interface SearchedText {
  readonly slide: Slide
  readonly drawing: GraphicObjectBase
  readonly paragraph: CParagraph
}

interface FoundOnSlide extends SearchedText {
  readonly id: string
}

function textsIn(slide: Slide, drawing: GraphicObjectBase): readonly SearchedText[] {
  if (isHidden(drawing)) return []
  if (drawing instanceof CShapeGroup) return drawing.allDrawings.flatMap(member => textsIn(slide, member))
  return (drawing.getParagraphs?.() ?? []).map(paragraph => ({ slide, drawing, paragraph }))
}

/**
 * Searches the visible text of all slides, but not their notes. After a change of text, the search is repeated before
 * the next frame, or when its results are next needed.
 */
export class SlideSearch {
  private readonly presentation: CPresentation
  private request: SlideSearchRequest | undefined = undefined
  private texts: readonly SearchedText[] = []
  private found: readonly FoundOnSlide[] = []
  private stopListening: (() => void) | undefined = undefined
  private isOutdated = false
  private readonly onCount: (count: number) => void

  /** `onCount` is called with the number of matches when a change of text may have moved, added or removed some. */
  constructor(presentation: CPresentation, onCount: (count: number) => void) {
    this.presentation = presentation
    this.onCount = onCount
  }

  /** Number of matches. */
  get count(): number {
    return this.find().length
  }

  /** Starts a search. Returns false if the same search is already running. */
  begin({ text, matchCase = false, wholeWords = false }: SlideSearchRequest): boolean {
    const { request: last } = this
    if (last && last.text === text && last.matchCase === matchCase && last.wholeWords === wholeWords) return false
    this.end()
    if (text === '') return true
    this.request = { text, matchCase, wholeWords }
    this.isOutdated = true
    this.stopListening = onTextChanged(() => this.textChanged())
    return true
  }

  private textChanged(): void {
    if (this.isOutdated) return
    this.isOutdated = true
    platform.requestFrame(() => {
      if (!this.request || !this.isOutdated) return
      const before = this.found.length
      const { count } = this
      if (before + count > 0) this.onCount(count)
    })
  }

  /** Ends the search and removes its results. */
  end(): void {
    this.stopListening?.()
    this.stopListening = this.request = undefined
    for (const { paragraph } of this.found) paragraph.clearSearchResults()
    this.found = this.texts = []
  }

  /**
   * Selects the next match in a direction, continuing at the other end of the presentation. Returns false if there is
   * none.
   */
  selectNext(forward: boolean): boolean {
    const found = this.find()
    if (found.length > 0) setMasterView(this.presentation, false)
    const next = forward
      ? found.find(match => this.isAhead(match, true))
      : found.findLast(match => this.isAhead(match, false))
    const shown = next ?? found.at(forward ? 0 : -1)
    const range = shown && placeOf(shown)
    if (!range) return false
    this.show(shown)
    selectTextBetween(textEntryOf(shown.drawing), range.start, range.end)
    return true
  }

  /** Whether a match is selected. */
  get hasSelected(): boolean {
    return this.findSelected() !== undefined
  }

  private findSelected(): FoundOnSlide | undefined {
    const found = this.find()
    const { currentParagraph } = this
    const selectedId = currentParagraph && selectedSearchResultId(currentParagraph)
    return found.find(({ id }) => id === selectedId)
  }

  /**
   * Calls `replaceOne` for the selected match or for all matches, except for those in drawings that another user has
   * locked. Returns the number of replaced matches. Must be called within an undo step.
   */
  replace(replaceOne: (entry: TextEntry, place: FoundText) => void, all: boolean): number {
    const selected = all ? undefined : this.findSelected()
    const matches = all ? this.find() : selected ? [selected] : []
    const free = matches.filter(({ drawing }) => outermostOf(drawing).lock !== 'other')
    const outermost = new Set(free.map(({ drawing }) => outermostOf(drawing)))
    const watched = Array.from(outermost, drawing => drawing.watchMembers?.())
    // The last match is replaced first, so that earlier ones in the same text keep their positions.
    for (const found of free.toReversed()) {
      const range = placeOf(found)
      if (range) replaceOne(textEntryOf(found.drawing), range)
    }
    const changed = new Map(free.map(({ drawing, slide }) => [drawing, slide]))
    for (const [drawing, slide] of changed) fitShape(drawingsOn(slide).controller, drawing)
    for (const end of watched) end?.()
    return free.length
  }

  /** Shows the slide of a match and begins to edit its drawing. */
  private show({ slide, drawing }: SearchedText): void {
    const { presentation } = this
    presentation.focus = 'slide'
    setCurrentSlide(presentation, slide.index)
    const { controller } = drawingsOn(slide)
    clearSelection(controller)
    const outermost = outermostOf(drawing)
    if (outermost instanceof CShapeGroup) selectMember(controller, outermost, drawing, 0)
    else selectDrawing(controller, drawing, 0)
    selectionLevel(controller).activeText = drawing
  }

  /** The paragraph with the cursor or the selection, or undefined if no text is being edited. */
  private get currentParagraph(): CParagraph | undefined {
    const { currentDrawings } = this.presentation
    const edited = currentDrawings && getEditedText(currentDrawings.controller)
    return edited && getCurrentParagraph(edited)
  }

  /**
   * Whether a match is beyond the cursor or the selection in a direction. Without a cursor, all matches on the current
   * slide are.
   */
  private isAhead({ slide, paragraph, id }: FoundOnSlide, forward: boolean): boolean {
    const { currentIndex } = this.presentation
    if (slide.index !== currentIndex) return forward === slide.index > currentIndex
    const current = this.currentParagraph
    const start = paragraph.searchResults.get(id)?.start.getContentPos()
    if (!current || !start) return true
    if (current !== paragraph) {
      const indexes = [current, paragraph].map(paragraph => this.texts.findIndex(text => text.paragraph === paragraph))
      return forward === indexes[1]! > indexes[0]!
    }
    const [from, to] = paragraph.selection.isUsed
      ? selectionEnds(paragraph)
      : [getContentPos(paragraph), getContentPos(paragraph)]
    return forward ? start.compare(to) >= 0 : start.compare(from) < 0
  }

  private find(): readonly FoundOnSlide[] {
    const { request, presentation } = this
    if (!request) return []
    const texts = presentation.slides.flatMap(slide => slide.drawings.flatMap(drawing => textsIn(slide, drawing)))
    const isSame =
      texts.length === this.texts.length &&
      texts.every(({ paragraph }, index) => paragraph === this.texts[index]?.paragraph)
    if (!this.isOutdated && isSame) return this.found
    this.isOutdated = false
    for (const { paragraph } of this.texts) paragraph.clearSearchResults()
    this.texts = texts
    const matcher = new TextMatcher(request.text, request)
    const found: FoundOnSlide[] = []
    for (const text of texts) {
      searchInParagraph(text.paragraph, matcher, () => {
        const id = `${text.paragraph.id}/${found.length}`
        found.push({ ...text, id })
        return id
      })
    }
    return (this.found = found)
  }
}

function placeOf({ paragraph, id }: FoundOnSlide): FoundText | undefined {
  const { start, end } = paragraph.searchResults.get(id) ?? {}
  if (!start?.run || !end?.run) return undefined
  return { start: { run: start.run, position: start.position }, end: { run: end.run, position: end.position } }
}

/** Returns access to the cursor in the drawing's own text, even if another text on the page is being edited. */
export function textEntryOf(drawing: GraphicObjectBase): TextEntry {
  const text = textOf(drawing)
  return {
    currentText: () => text,
    removeSelection: () => text && removeSelection(text),
    moveCursorToText() {},
  }
}
