import type { ShapeBullet } from '../numbering/shape-bullets'
import type { CShading } from '../props/shading-border-measure'
import type { CListMarkerItem } from '../run/list-marker-item'
import type { CRunElement } from '../run/run-element'

// All lengths are in millimetres.

/** What laying out a page of a paragraph says to whoever holds it. The values are bits and can stand together. */
export const RecalcResult = {
  Undecided: 0,
  /** The paragraph ends on this page: the next element follows. */
  Finished: 1,
  /** With `Finished`: a section ends here. */
  SectionEnds: 2,
  /** The paragraph goes on on the next page. With `Finished`: it ends with a page break, and the next element goes on there. */
  NextPage: 4,
  /** The page above has changed by what was found: the paragraph is laid out again from its first page. */
  LayOutAgain: 8,
} as const
export type RecalcResult = number

/** The heights of a line. Things are centred on its text at top + descent / 2 + textAscent - secondTextAscent / 2. */
export class CParagraphLineMetrics {
  /** Of the text alone, with the font's line gap. */
  textAscent = 0
  /** The same without the line gap. */
  secondTextAscent = 0
  textDescent = 0
  /** With everything that stands in the line. */
  ascent = 0
  descent = 0
  /** What line spacing adds below. */
  lineGap = 0
  /** How far text and objects are drawn above and below the baseline: spacing can make the line lower than that. */
  drawnAscent = 0
  drawnDescent = 0
}

/** What justified text makes wider. */
export const Stretch = { Nothing: 0, Spaces: 1, EastAsian: 2, Everything: 3 } as const
export type Stretch = (typeof Stretch)[keyof typeof Stretch]

/** The part of a line between two floating objects; a line without any has one. */
export class CParagraphRange {
  /** The place that is free. */
  x = 0
  xEnd = 0
  /** The items of the paragraph that stand in it, the last one included. */
  firstItem = 0
  lastItem = 0
  /** Where it begins and ends among the runs of the paragraph, which are counted with those in containers. */
  startRun = 0
  start = 0
  endRun = 0
  /** Exclusive. */
  end = 0
  /** Of the content, without the spaces at its end. */
  width = 0
  /** Where the content begins, as the alignment has it: its left edge, whichever way it is read. */
  visibleX = 0
  /** Spaces between words, behind the last tab. */
  innerSpaces = 0
  stretch: Stretch = Stretch.Nothing
  /** What each stretched element is wider by. */
  addition = 0
  /** Only elements from here up to `stretchEnd` grow; counted from the range's start. */
  stretchStart = 0
  stretchEnd = 0
  /** Of the spaces that hang beyond the text's end. */
  trailingWidth = 0
  /** Of the paragraph mark, or of the mark of a break, at the end. */
  endMarkWidth = 0
}

export class CParagraphLine {
  ranges: readonly CParagraphRange[] = []
  /** From the top of the paragraph's box on the page. */
  top = 0
  bottom = 0
  /** Where the letters stand, from the same top. */
  baseline = 0
  /** Lines of the same height can share one object. */
  metrics = new CParagraphLineMetrics()
  /** A break or the paragraph's end is the last thing in the line. A page break can stand in front of the end mark. */
  endsWith: 'line' | 'page' | 'column' | 'paragraph' | undefined = undefined
  /** The paragraph ends here. */
  isLast = false
  /** References to notes. */
  notes: readonly CRunElement[] = []
  /** Pictures, shapes and the like, those with a place of their own on the page too. */
  drawings: readonly CRunElement[] = []
  /** Shows the number of its page or the like: it is filled again whenever it may stand elsewhere. */
  isBoundToPage = false
}

/** What follows the line stands on another page or in another column. */
export function endsPage(line: CParagraphLine | undefined): boolean {
  return line?.endsWith === 'page' || line?.endsWith === 'column'
}

/** Nothing but a break stands in the line, which ends its page. */
export function isBreakAlone(line: CParagraphLine | undefined): boolean {
  return endsPage(line) && line?.drawings.length === 0 && line.ranges.every(({ width }) => width === 0)
}

/** Where the line is drawn, from the same top as its own: what stands in it can reach out when spacing makes it low. */
export function drawnHeights({ top, bottom, baseline, metrics }: CParagraphLine): Pick<Bounds, 'top' | 'bottom'> {
  return {
    top: Math.min(top, baseline - metrics.drawnAscent),
    bottom: Math.max(bottom, baseline + metrics.drawnDescent),
  }
}

export interface Bounds {
  readonly left: number
  readonly top: number
  readonly right: number
  readonly bottom: number
}

/** A page that a paragraph takes, or a part of one. */
export class CParagraphPage {
  firstLine = 0
  /** One less than `firstLine` when no line stands on the page. */
  lastLine = -1
  x = 0
  y = 0
  xLimit = 0
  yLimit = 0
  bounds: Bounds = { left: 0, top: 0, right: 0, bottom: 0 }
  /** Counted from the document's start. */
  page = 0
  column = 0
  /** Where it ends. */
  endInfo: CParagraphEndInfo = noEndInfo
}

/** What stands in front of a paragraph in a list. */
export interface ParagraphMarker {
  /** Of a list in a document. */
  readonly list: CListMarkerItem | undefined
  /** Of text in a shape. */
  readonly bullet: ShapeBullet | undefined
  /** From where the line begins to the marker, which can stand before it, in reading direction. */
  readonly offset: number
  readonly textWidth: number
  /** From where the line begins to the text behind the marker. */
  readonly width: number
  readonly ascent: number
  /** Where it stands: in the first line, or behind a page break with which the paragraph begins. */
  readonly line: number
  readonly range: number
}

// Fields

/** The character that begins a field, parts its instruction from its result, or ends it. */
export interface FieldCharacter extends CRunElement {
  readonly charKind: 'begin' | 'separator' | 'end'
  /** Of the first character, from the start on; the others get theirs when the field is found to be whole. */
  field: ComplexField | undefined
  /** The character belongs to a field. One that has no partner is nothing. */
  isInUse: boolean
}

/** What layout knows of a field that is made of characters. */
export interface ComplexField {
  /** One of its characters shows something in the place of the result, which is hidden. */
  readonly hidesResult: boolean
  /** Its result is a table of contents. */
  readonly isContents: boolean
  /** The field has this character: layout has met it. */
  takeCharacter(character: FieldCharacter): void
  /** A field that ends inside of this one's instruction. */
  addNested(field: ComplexField): void
}

/** A field in which the text stands at some point. */
export interface CParagraphFieldStackEntry {
  readonly field: ComplexField
  /** Between the field's begin and its separator: nothing of that is shown. */
  readonly isInInstruction: boolean
}

/** A container that stands out on the screen, as fields do. */
export interface ShadedContainer {
  /** Takes the place of the usual colour, on paper too. */
  readonly ownBackground?: Readonly<CShading> | undefined
}

/** What goes on over the text from one mark to another, while a walk passes them. */
export interface OpenMarks {
  /** Ids, in the order in which they were opened. */
  readonly comments: Set<string>
  readonly fields: Set<ShadedContainer>
  /** Other ranges, by the marks that began them. */
  readonly ranges: Set<object>
}

/** What is open at the end of a paragraph, or at that of one of its pages, and goes on behind it. */
export interface CParagraphEndInfo {
  readonly comments: readonly string[]
  readonly fields: readonly CParagraphFieldStackEntry[]
  readonly ranges: readonly object[]
}

export const noEndInfo: CParagraphEndInfo = { comments: [], fields: [], ranges: [] }

// What layout asks of the container beside the place for a paragraph

/** A line for which there is room. Its container can refuse it, as when its notes have no place on the page. */
export interface ProposedLine {
  /** Counted from the document's start. */
  readonly page: number
  readonly left: number
  readonly right: number
  readonly bottom: number
  /** The references to notes that stand in the line. */
  readonly notes: readonly CRunElement[]
  readonly drawings: readonly CRunElement[]
}

/** A line that has to begin a page, so that the lines of a paragraph keep company. */
export interface PageBreakRequest {
  readonly paragraph: object
  readonly line: number
  /** The page has ended there. The request stays in force, so that there is one for each layout of a paragraph. */
  isDone: boolean
}

/** Kept by whoever lays out pages. */
export interface ContainerRecalcInfo {
  /** In force while the paragraph is laid out again. */
  request: PageBreakRequest | undefined
  /** False while another request is in force. */
  acceptsRequest(): boolean
}
