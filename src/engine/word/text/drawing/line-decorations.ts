import { RGBA } from '../../../common/drawing/format/rgba'
import type { UserColor } from '../../../common/base/history/change'
import { RunElementKind } from '../item-contract'
import { isFieldCharacter } from '../layout/field-state'
import type {
  CParagraphEndInfo,
  CParagraphLine,
  CParagraphRange,
  OpenMarks,
  ShadedContainer,
} from '../layout/layout-records'
import { openMarksOf } from '../layout/layout-text'
import { markerLeft, placeElements, type RangeGeometry } from '../layout/range-geometry'
import { Suff } from '../numbering/list-level'
import type { CParagraph, SearchResult } from '../paragraph/paragraph'
import type { CRunElement } from '../run/run-element'
import type { CTextRun } from '../run/text-run'
import { CDecorationList, type CDecorationElement, type DecorationExtra } from './decorations'
import type { CRunDrawState } from './run-draw-state'
import { docColor, shadingColor } from './text-colors'
import type { TextMarks } from './text-marks'

/** Flags that `elementFlags` returns. */
const DecorationFlag = {
  Highlight: 1,
  Search: 4,
  Comment: 8,
  OtherChanges: 32,
  Shading: 64,
  OpenField: 128,
} as const

export const searchColor = new RGBA(255, 238, 128)
const commentColor = new RGBA(252, 229, 205)
const currentCommentColor = new RGBA(249, 203, 156)

/** Returns the background colour of text with these comments. */
export function colorOfComments(ids: readonly string[], { currentComment }: TextMarks): RGBA {
  return currentComment !== undefined && ids.includes(currentComment) ? currentCommentColor : commentColor
}

const fieldColor = new RGBA(233, 233, 233)
const restrictedFieldColor = new RGBA(255, 254, 213)
/** Returns the background colour that fields and forms have on the screen. */
export function formColor({ isRestricted, formColor: color }: TextMarks): RGBA {
  if (color && !color.Auto) return docColor(color)
  return isRestricted ? restrictedFieldColor : fieldColor
}

/** Colour of range marks. It is drawn over the text. */
const markColor = new RGBA(68, 105, 149, 40)

/** Collects the rectangles that are painted behind the text of lines or over it, and joins equal neighbours. */
export class CLineDecorationCollector {
  readonly shading = new CDecorationList()
  readonly highlights = new CDecorationList()
  readonly openFields = new CDecorationList()
  /** Backgrounds of content with its own colour, which would otherwise be shaded as a field. */
  readonly backgrounds = new CDecorationList()
  readonly otherChanges = new CDecorationList()
  readonly comments = new CDecorationList()
  readonly searchResults = new CDecorationList()
  readonly rangeMarks = new CDecorationList()
  /** Comments, fields and marked ranges that are open at the current element. */
  readonly open: OpenMarks
  /** Number of search results that include the current element. */
  openResults = 0

  private readonly marks: TextMarks
  private readonly fieldShading: RGBA
  private readonly ownColors = new Map<ShadedContainer, Readonly<RGBA> | undefined>()
  private readonly state: CRunDrawState
  private top = 0
  private bottom = 0
  private geometry!: RangeGeometry
  private next = 0
  /** Number of spaces in the current range that are still followed by text. */
  private spaces = 0

  constructor(state: CRunDrawState, start: CParagraphEndInfo, marks: TextMarks) {
    this.state = state
    this.marks = marks
    this.fieldShading = formColor(marks)
    this.open = openMarksOf(start)
  }

  beginRange(paragraph: CParagraph, line: CParagraphLine, range: CParagraphRange, pageTop: number): void {
    this.top = pageTop + line.top
    this.bottom = pageTop + line.bottom
    this.geometry = placeElements(paragraph, range)
    this.next = 0
    this.spaces = 0
    for (let i = 0; i < range.stretchEnd; i++) {
      if (this.geometry.elements[i]?.kind === RunElementKind.Space) this.spaces++
    }
  }

  openSearchMark(): void {
    this.openResults++
  }

  closeSearchMark(): void {
    this.openResults = Math.max(this.openResults - 1, 0)
  }

  /** Adds the decorations of the next element in the range. Elements have to be passed in reading order. */
  addElement(element: CRunElement, run: CTextRun, otherColor: UserColor | undefined): void {
    const index = this.next++
    const width = this.geometry.widths[index] ?? 0
    const flags = this.elementFlags(element, otherColor)
    if (width === 0) return
    this.state.setCurrentRun(run)
    const left = this.geometry.x[index] ?? 0
    this.addElementDecorations(left, left + width, flags, otherColor)
  }

  /** Returns which rectangles an element gets. Call it only once for each space, because it counts them. */
  elementFlags(element: CRunElement, otherColor: UserColor | undefined): number {
    const { marks } = this
    const isFound = marks.showsSearchResults && this.openResults > 0
    const isChanged = marks.showsOtherChanges && otherColor !== undefined
    const changes = isFound ? DecorationFlag.Search : isChanged ? DecorationFlag.OtherChanges : 0
    const isCommented = this.open.comments.size > 0 && this.shownComments().length > 0
    const text = (isCommented ? DecorationFlag.Comment : DecorationFlag.Highlight) | changes
    if (element.kind === RunElementKind.ParagraphEnd) return isChanged ? DecorationFlag.OtherChanges : 0
    let flags: number = DecorationFlag.Shading
    if (isFound) flags |= DecorationFlag.Search
    if (this.open.fields.size > 0) flags |= DecorationFlag.OpenField
    if (element.kind === RunElementKind.Space) return flags | (this.spaces-- > 0 ? text : changes)
    return isFieldCharacter(element) && element.isHidden ? flags : flags | text
  }

  /** Returns the ids of the visible comments on the current element. */
  private shownComments(): readonly string[] {
    return [...this.open.comments].filter(id => this.marks.showsComment(id))
  }

  addElementDecorations(left: number, right: number, flags: number, otherColor: UserColor | undefined): void {
    const { colors } = this.state
    const { open, marks } = this
    const box = (color: Readonly<RGBA>, extra?: DecorationExtra): CDecorationElement => ({
      top: this.top,
      bottom: this.bottom,
      left,
      right,
      lineWidth: 0,
      color,
      extra,
    })
    if (flags & DecorationFlag.Shading && colors.shading) {
      this.shading.append(box(colors.shading, colors.shadedBy && { kind: 'shading', shading: colors.shadedBy }))
    }
    const [mark] = open.ranges
    if (mark) this.rangeMarks.add(box(markColor, { kind: 'range', mark }))
    if (flags & DecorationFlag.Comment) {
      const ids = this.shownComments()
      const extra = { kind: 'comments', current: marks.currentComment, ids } as const
      this.comments.add(box(colorOfComments(ids, marks), extra))
    }
    if (flags & DecorationFlag.Highlight && colors.highlight) this.highlights.add(box(colors.highlight))
    if (flags & DecorationFlag.Search) this.searchResults.add(box(searchColor))
    if (flags & DecorationFlag.OtherChanges && otherColor) {
      this.otherChanges.add(box(new RGBA(otherColor.r, otherColor.g, otherColor.b, 80)))
    }
    if (flags & DecorationFlag.OpenField) {
      const field = [...open.fields].at(-1)
      const ownColor = field && this.ownColorOf(field)
      const list = ownColor ? this.backgrounds : this.openFields
      list.add(box(ownColor ?? this.fieldShading, field && { kind: 'field', field }))
    }
  }

  private ownColorOf(field: ShadedContainer): Readonly<RGBA> | undefined {
    const { ownColors, state } = this
    if (!ownColors.has(field)) ownColors.set(field, shadingColor(field.ownBackground, state.colorContext))
    return ownColors.get(field)
  }

  /** Adds the list marker's own highlight and shading. They also cover the gap between the marker and the text. */
  addListMarkerDecorations(paragraph: CParagraph, range: CParagraphRange): void {
    const { listMarker: marker, layoutMemory: memory } = paragraph
    const current = marker?.list?.current
    if (!marker?.list || !current) return
    const { highlight, shading, shadedBy } = this.state.colorsOf(current.props)
    const isFromRight = memory?.props?.Bidi === true
    const suffix = current.list.getLevel(current.level).Suff === Suff.Nothing ? 0 : marker.list.suffixWidth
    const left = markerLeft(range, marker, isFromRight) - (isFromRight ? suffix : 0)
    const { top, bottom } = this
    const box = { top, bottom, left, right: left + marker.textWidth + suffix, lineWidth: 0 }
    if (highlight) this.highlights.add({ ...box, color: highlight })
    if (shading) this.shading.add({ ...box, color: shading, extra: shadedBy && { kind: 'shading', shading: shadedBy } })
  }
}

/** Numbers of search results that begin and end at the positions in a run. */
export interface RunSearchMarks {
  readonly starts: ReadonlyMap<number, number>
  readonly ends: ReadonlyMap<number, number>
}

/** Returns how many search results begin and end at the positions in each run. */
export function searchMarksOf(results: Iterable<SearchResult>): ReadonlyMap<CTextRun, RunSearchMarks> {
  const marks = new Map<CTextRun, { starts: Map<number, number>; ends: Map<number, number> }>()
  const count = (run: CTextRun | undefined, side: 'starts' | 'ends', position: number): void => {
    if (!run) return
    let ofRun = marks.get(run)
    if (!ofRun) marks.set(run, (ofRun = { starts: new Map(), ends: new Map() }))
    ofRun[side].set(position, (ofRun[side].get(position) ?? 0) + 1)
  }
  for (const { start, end } of results) {
    count(start.run, 'starts', start.position)
    count(end.run, 'ends', end.position)
  }
  return marks
}
