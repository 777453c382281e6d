import type { ShapeBullet } from '../numbering/shape-bullets'
import type { CShading } from '../props/shading-border-measure'
import type { CListMarkerItem } from '../run/list-marker-item'
import type { CRunElement } from '../run/run-element'

// Lengths in this file are in millimetres.

/** Result of laying out one part of an element, for its container. The values are bits that can be combined. */
export const RecalcResult = {
  Undecided: 0,
  /** The element ends in this column, and the next one follows. */
  Finished: 1,
  /** A section ends here. Only set together with `Finished`. */
  SectionEnds: 2,
  /**
   * The element continues in the next column. With `Finished`, it ends with a page or column break, and the next
   * element begins behind the break.
   */
  NextColumn: 4,
  /** A column has to end at an earlier line, so the paragraph has to be laid out again from its first part. */
  LayOutAgain: 8,
} as const
export type RecalcResult = number

/** Heights of a line, in mm. The centre of its text is (secondTextAscent - textDescent) / 2 above the baseline. */
export class CParagraphLineMetrics {
  /** Ascent of the text alone, with the font's line gap. */
  textAscent = 0
  /** Ascent of the text alone, without the font's line gap. */
  secondTextAscent = 0
  textDescent = 0
  /** Ascent of everything in the line, including objects. */
  ascent = 0
  /** Descent of everything in the line, including objects. */
  descent = 0
  /** Height that line spacing adds below the line. */
  lineGap = 0
  /**
   * How far text and objects are drawn above the baseline. This can be more than `ascent` if the line spacing is small.
   */
  drawnAscent = 0
  /**
   * How far text and objects are drawn below the baseline. This can be more than `descent` if the line spacing is
   * small.
   */
  drawnDescent = 0
}

/** The gaps that justified text widens. */
export const Stretch = { Nothing: 0, Spaces: 1, EastAsian: 2, Everything: 3 } as const
export type Stretch = (typeof Stretch)[keyof typeof Stretch]

/**
 * A part of a line between floating objects, with its positions and widths in mm. A line without floating objects has a
 * single range.
 */
export class CParagraphRange {
  /** Left edge of the free space. */
  x = 0
  /** Right edge of the free space. */
  xEnd = 0
  /** Index of the first item of the paragraph in the range. */
  firstItem = 0
  /** Index of the last item of the paragraph in the range. */
  lastItem = 0
  /**
   * Index of the run in which the range begins. All runs of the paragraph are counted, including those in containers.
   */
  startRun = 0
  /** Position in `startRun` where the range begins. */
  start = 0
  /** Index of the run in which the range ends. */
  endRun = 0
  /** Position in `endRun` after the last element of the range. */
  end = 0
  /** Width of the content, without the spaces at its end. */
  width = 0
  /** Left edge of the aligned content, in right-to-left text too. */
  visibleX = 0
  /** Number of spaces between words after the last tab. */
  innerSpaces = 0
  stretch: Stretch = Stretch.Nothing
  /** Width that each stretched element gains. */
  addition = 0
  /** Index of the first element that can be stretched, counted from the start of the range. */
  stretchStart = 0
  /** Index after the last element that can be stretched, counted from the start of the range. */
  stretchEnd = 0
  /** Width of the spaces that hang over the end of the text. */
  trailingWidth = 0
  /** Width of the paragraph mark or break mark at the end. */
  endMarkWidth = 0
}

export class CParagraphLine {
  ranges: readonly CParagraphRange[] = []
  /** Distance of the line's top from the top of the paragraph's box on the page, in mm. */
  top = 0
  /** Distance of the line's bottom from the top of the paragraph's box on the page, in mm. */
  bottom = 0
  /** Distance of the baseline from the top of the paragraph's box on the page, in mm. */
  baseline = 0
  /** Lines of the same height can share one object. */
  metrics = new CParagraphLineMetrics()
  /**
   * The break or paragraph end that is last in the line, or undefined if the line is simply full. A page break can be
   * followed by the paragraph mark.
   */
  endsWith: 'line' | 'page' | 'column' | 'paragraph' | undefined = undefined
  /** Whether the paragraph ends in this line. */
  isLast = false
  /** References to notes in the line. */
  notes: readonly CRunElement[] = []
  /** Pictures, shapes and similar objects, including those that are positioned freely on the page. */
  drawings: readonly CRunElement[] = []
  /**
   * Whether the line shows something that depends on its page, such as the page number. Such a line is filled again
   * whenever it could have moved.
   */
  isBoundToPage = false
}

/** Whether the content after the line is on another page or in another column. */
export function endsPart(line: CParagraphLine | undefined): boolean {
  return line?.endsWith === 'page' || line?.endsWith === 'column'
}

/** Whether the line contains only a page or column break. */
export function isBreakAlone(line: CParagraphLine | undefined): boolean {
  return endsPart(line) && line?.drawings.length === 0 && line.ranges.every(({ width }) => width === 0)
}

/**
 * Returns the vertical extent that is drawn, from the top of the paragraph's box. It can be larger than the line if the
 * line spacing is small.
 */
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

/** The part of a paragraph that is in one column of a page. */
export class ParagraphPart {
  firstLine = 0
  /** Index of the last line in the column, or `firstLine` - 1 if there is none. */
  lastLine = -1
  x = 0
  y = 0
  xLimit = 0
  yLimit = 0
  bounds: Bounds = { left: 0, top: 0, right: 0, bottom: 0 }
  /** Page index from the document's start. */
  page = 0
  column = 0
  /** The comments, fields and ranges that are open at the end of the column. */
  endInfo: CParagraphEndInfo = noEndInfo
}

/** The number or bullet before a paragraph in a list. Lengths are in mm. */
export interface ParagraphMarker {
  /** The marker of a list in a document. */
  readonly list: CListMarkerItem | undefined
  /** The bullet of text in a shape. */
  readonly bullet: ShapeBullet | undefined
  /**
   * Distance from the start of the line to the marker, in reading direction. Negative if the marker is before the
   * start.
   */
  readonly offset: number
  readonly textWidth: number
  /** Distance from the start of the line to the text after the marker. */
  readonly width: number
  readonly ascent: number
  /**
   * Index of the line with the marker. This is the first line, or the one after a page break that begins the paragraph.
   */
  readonly line: number
  readonly range: number
}

// Fields

/** The character that begins a field, separates its instruction from its result, or ends it. */
export interface FieldCharacter extends CRunElement {
  readonly charKind: 'begin' | 'separator' | 'end'
  /**
   * Field of the character. A begin character has it from the start; the others get it when a walk through the text
   * reaches them.
   */
  field: ComplexField | undefined
  /**
   * Whether the character belongs to a field. A separator or end character without a begin character is ignored, and so
   * is a field that is nested too deeply.
   */
  isInUse: boolean
}

/** Interface for the layout of a field with a begin and an end character. */
export interface ComplexField {
  /** Whether the stored result is hidden because one of the field's characters shows something instead. */
  readonly hidesResult: boolean
  /** Whether the result is a table of contents. */
  readonly isContents: boolean
  /** Called when a walk through the text reaches one of the field's characters. */
  addCharacter(character: FieldCharacter): void
  /** Called when a field ends that is nested in this field's instruction. */
  addNested(field: ComplexField): void
}

/** A field around a place in the text. */
export interface CParagraphFieldStackEntry {
  readonly field: ComplexField
  /** Whether the place is between the field's begin and its separator, where nothing is shown. */
  readonly isInInstruction: boolean
}

/** A container that is highlighted on the screen, as fields are. */
export interface ShadedContainer {
  /** Background that replaces the usual highlight colour, in print too. */
  readonly ownBackground?: Readonly<CShading> | undefined
}

/** The comments, fields and ranges that are open at a place, while a walk through the text passes their marks. */
export interface OpenMarks {
  /** Comment ids, in the order in which the comments begin. */
  readonly comments: Set<string>
  readonly fields: Set<ShadedContainer>
  /** Start marks of other open ranges. */
  readonly ranges: Set<object>
}

/**
 * The comments, fields and ranges that are open at the end of a paragraph or of one of its parts, and continue after
 * it.
 */
export interface CParagraphEndInfo {
  readonly comments: readonly string[]
  readonly fields: readonly CParagraphFieldStackEntry[]
  readonly ranges: readonly object[]
}

export const noEndInfo: CParagraphEndInfo = { comments: [], fields: [], ranges: [] }

// Requests that the layout of a paragraph makes to its container

/**
 * A line that has room on the page. The container can still refuse it, for example if its notes don't fit on the page.
 */
export interface ProposedLine {
  /** Page index from the document's start. */
  readonly page: number
  readonly left: number
  readonly right: number
  readonly bottom: number
  /** References to notes in the line. */
  readonly notes: readonly CRunElement[]
  readonly drawings: readonly CRunElement[]
}

/** A request to begin a page with a certain line, to keep lines of a paragraph together. */
export interface ColumnEndRequest {
  readonly paragraph: object
  readonly line: number
  /**
   * Whether the page has been ended there. The request stays in force, so that each layout of a paragraph makes only
   * one.
   */
  isDone: boolean
}

/** State of page break requests, kept by the container that lays out pages. */
export interface ContainerRecalcInfo {
  /** The request that is in force while the paragraph is laid out again. */
  request: ColumnEndRequest | undefined
  /** Returns false while another request is in force. */
  acceptsRequest(): boolean
}
