/*
 * Draws the laid-out lines of one part of a paragraph in layers: shading and marks first, then the
 * text of each line with its underlines, then the borders and the marks of ranges. A first pass
 * over the visible lines collects the rectangles, and a second one places the elements of each
 * range and draws them. Both passes share one `CRunDrawState`, which holds the look of the current
 * run, so it has to be set again whenever the run changes or an object has drawn itself. Nothing
 * is drawn without the memory of the layout. The first pass also serves to find the areas of
 * commented text.
 */
import { BulletType } from '../../../common/base/constants/drawing-codes'
import { millimetresPerPoint } from '../../../common/base/constants/units'
import { Matrix2D } from '../../../common/graphics/matrix-2d'
import type { RendererBase } from '../../../common/graphics/renderer-base'
import { getMirroredCodePoint } from '../../../common/libfont/bidi-queue'
import { drawGrapheme } from '../../../common/libfont/graphemes'
import { RunElementKind } from '../item-contract'
import {
  type Bounds,
  drawnHeights,
  type CParagraphLine,
  type ParagraphPart,
  type CParagraphRange,
} from '../layout/layout-records'
import { runsWithMarks } from '../layout/layout-text'
import { markerLeft, placeElements, type RangeGeometry } from '../layout/range-geometry'
import { runsFromRight, shapeShownText, textStyleOf } from '../layout/text-measuring'
import { drawListMarker } from '../numbering/list-marker-drawing'
import { computeBulletRunProps, drawBullet } from '../numbering/shape-bullets'
import type { CParagraph } from '../paragraph/paragraph'
import { ReviewType } from '../props/review-info'
import { VertAlign, type CRunProps } from '../props/run-props'
import { Character } from '../run/character-classes'
import { drawTextChar } from '../run/draw-text-char'
import type { CRunElement } from '../run/run-element'
import { collectRangeDecorations } from '../run/run-layout'
import { CharFlag, CTextChar } from '../run/text-char'
import type { CTextRun } from '../run/text-run'
import { fillRectangles } from './decorations'
import { beginLetters, type LetterPainter } from './letter-painter'
import { CLineDecorationCollector, searchMarksOf } from './line-decorations'
import { ParagraphBox } from './paragraph-box'
import { CRunDrawState } from './run-draw-state'
import { noTextMarks, shownTextMarks, type TextMarks } from './text-marks'
import { drawLeader, drawStrike, setBrush, TextLines } from './text-lines'
import { getReviewColour } from './text-colors'
import { drawUpright, isUprightLetter } from './upright-letters'

const untransformed: Readonly<Matrix2D> = new Matrix2D()

/** Draws one part of a paragraph. */
export function drawParagraphPart(paragraph: CParagraph, partIndex: number, renderer: RendererBase): void {
  const part = paragraph.parts[partIndex]
  // A part can exist without lines, and then its last line comes before its first.
  if (!part || part.lastLine < part.firstLine || !paragraph.layoutMemory) return
  renderer.beginCommand('paragraph')
  const state = new CRunDrawState(paragraph)
  const box = new ParagraphBox(paragraph, part, state.colorContext)
  // The filter leaves out lines outside the redrawn area, and both passes use this list. The
  // indices in a part include the last line, hence the + 1.
  const shown = paragraph.lines.slice(part.firstLine, part.lastLine + 1).filter(line => isVisible(line, part, renderer))
  box.drawShading(renderer)
  // A thumbnail shows the document's own formatting, but not comments, fields, search results or
  // other marks of the editor.
  const isOnScreen = !renderer.purpose.isThumbnail
  const decorations = collectDecorations(paragraph, part, shown, state, isOnScreen ? shownTextMarks() : noTextMarks)
  const { backgrounds, shading, highlights, openFields, otherChanges, comments, searchResults } = decorations
  // Later lists cover earlier ones, so a highlight hides the shading of its run.
  for (const list of [backgrounds, shading, highlights]) fillRectangles(renderer, list.elements)
  if (isOnScreen) {
    for (const list of [openFields, otherChanges, comments, searchResults]) fillRectangles(renderer, list.elements)
  }
  const markedLine = markedLineOf(paragraph)
  for (const line of shown) {
    renderer.beginCommand('line')
    // Underlines and similar lines are gathered for a whole line and drawn after its letters. So
    // neighbouring runs can share one line, and it lies over the text.
    const textLines = new TextLines()
    for (const [index, range] of line.ranges.entries()) {
      if (line === markedLine) drawMarker(paragraph, part, line, index, renderer, state)
      drawRange(paragraph, part, line, range, renderer, state, textLines)
    }
    textLines.draw(renderer)
    renderer.endCommand()
  }
  box.drawBorders(renderer)
  // These marks come last so that text and borders don't cover them.
  if (isOnScreen) fillRectangles(renderer, decorations.rangeMarks.elements)
  renderer.endCommand()
}

interface CommentedArea extends Bounds {
  /** Ids of the comments, even of those that are hidden. */
  readonly ids: readonly string[]
}

/** Returns the rectangles around the commented text of a paragraph that has a single part, in mm. */
export function commentedAreas(paragraph: CParagraph): readonly CommentedArea[] {
  const [part] = paragraph.parts
  if (!part || !paragraph.layoutMemory) return []
  const state = new CRunDrawState(paragraph)
  // Every comment counts as shown here, so the areas don't depend on what the document currently
  // displays.
  const marks = { ...noTextMarks, showsComment: () => true }
  const { comments } = collectDecorations(paragraph, part, paragraph.lines, state, marks)
  return comments.elements.map(({ left, top, right, bottom, extra }) => {
    return { left, top, right, bottom, ids: extra?.kind === 'comments' ? extra.ids : [] }
  })
}

/**
 * The index refers to all lines of the paragraph, not to those of a part. Callers compare the line
 * itself, so a marker in another part matches none of the shown lines.
 */
const markedLineOf = ({ lines, listMarker }: CParagraph) => listMarker && lines[listMarker.line]

function isVisible(line: CParagraphLine, part: ParagraphPart, { visibleArea }: RendererBase): boolean {
  if (!visibleArea) return true
  const { top, bottom } = drawnHeights(line)
  // Accents can extend beyond these heights.
  const reach = line.bottom - line.top
  // One line height is added on both sides. A line drawn from 20 to 25 with a height of 5 is thus
  // still redrawn for an area from 10 to 16, as 20 - 5 = 15 is not below 16.
  return part.y + bottom + reach >= visibleArea.top && part.y + top - reach <= visibleArea.bottom
}

/** Returns the rectangles to draw behind the text of the visible lines, and over it. */
function collectDecorations(
  paragraph: CParagraph,
  part: ParagraphPart,
  shown: readonly CParagraphLine[],
  state: CRunDrawState,
  textMarks: TextMarks,
): CLineDecorationCollector {
  // Both callers have checked that the layout memory exists.
  const { text, startInfo } = paragraph.layoutMemory!
  const collector = new CLineDecorationCollector(state, startInfo, textMarks)
  const found = searchMarksOf(paragraph.searchResults.values())
  if (textMarks.showsSearchResults && found.size > 0) state.foundTexts = found
  // This iterator follows the content of the paragraph and keeps `collector.open` up to date with
  // the marks it passes. It is advanced step by step below, in time with the runs.
  const marks = runsWithMarks(paragraph.content, collector.open)
  let marked: CTextRun | undefined
  for (const [run, { starts, ends }] of found) {
    // Search results that began in an earlier part continue here.
    const index = text.runs.indexOf(run)
    const isBefore = (position: number): boolean => isBeforeLine(shown[0], index, position)
    for (const [position, count] of starts) if (isBefore(position)) collector.openResults += count
    // An end is the position behind the last element, so 1 is subtracted. If a result runs from 3
    // to 6 and the line begins at 6, both its start and its end (5 < 6) count as earlier, and
    // nothing stays open. If the line begins at 5, only the start does, and the result continues.
    for (const [position, count] of ends) if (isBefore(position - 1)) collector.openResults -= count
  }
  const markedLine = markedLineOf(paragraph)
  for (const line of shown) {
    for (const [index, range] of line.ranges.entries()) {
      collector.beginRange(paragraph, line, range, part.y)
      if (line === markedLine && paragraph.listMarker?.range === index) {
        collector.addListMarkerDecorations(paragraph, range)
      }
      for (let i = range.startRun; i <= range.endRun; i++) {
        const run = text.runs[i]
        if (!run) continue
        // Runs before the first visible line are passed too, so marks that began there are known.
        // If the iterator ends early, the fallback to `run` ends the loop.
        while (marked !== run) marked = marks.next().value ?? run
        // Only the first and last run of a range can be partial. With runs 2 to 4, start 3 and end
        // 1, run 2 is taken from element 3, run 3 completely, and run 4 with element 0 only.
        const start = i === range.startRun ? range.start : 0
        const end = i === range.endRun ? range.end : run.elements.length
        collectRangeDecorations({ run, start, end }, collector, found.get(run))
      }
    }
  }
  return collector
}

function isBeforeLine(line: CParagraphLine | undefined, run: number, position: number): boolean {
  // Without a visible line nothing counts as earlier. A run that isn't in the text has the index
  // -1 and lies before any line, so its starts and ends cancel out.
  const range = line?.ranges[0]
  return range !== undefined && (run < range.startRun || (run === range.startRun && position < range.start))
}

// Text

function drawRange(
  paragraph: CParagraph,
  part: ParagraphPart,
  line: CParagraphLine,
  range: CParagraphRange,
  renderer: RendererBase,
  state: CRunDrawState,
  textLines: TextLines,
): void {
  const { runs } = paragraph.layoutMemory!.text
  const geometry = placeElements(paragraph, range)
  const lineBase = part.y + line.baseline
  const box = { top: part.y + line.top, bottom: part.y + line.bottom }
  const vertical = paragraph.parent?.verticalTransform
  // The state may still hold this run from the first pass or from an earlier range, while the
  // renderer has other colours. The flag forces a setup at the first element that is drawn.
  let isLookSet = false
  let painter: LetterPainter | undefined
  for (let i = 0; i < geometry.count; i++) {
    const element = geometry.elements[i]!
    const run = runs[geometry.runs[i]!]!
    if (element.isHidden || !element.isInline) continue
    if (state.run !== run || !isLookSet) {
      // The letters of the previous run have to be painted before its look is replaced. Without a
      // painter, letters go straight to the renderer.
      painter?.paint(renderer)
      state.setCurrentRun(run)
      painter = beginLetters(renderer, state)
      isLookSet = true
    }
    const left = geometry.x[i]!
    const width = geometry.widths[i]!
    // Heights grow downwards, so raised text gets a smaller value. The line's own base is kept for
    // the underlines.
    const base = lineBase - raisedBy(state.props)
    const letters = painter?.letters ?? renderer
    if (renderer.addCharacter && element.kind !== RunElementKind.ParagraphEnd) {
      renderer.addCharacter(characterOf(element), isRest(element))
    }
    if (vertical && element instanceof CTextChar && isUprightLetter(element.codePoint)) {
      const { codePoint, fontSize } = element
      // The painter collects letters before they are transformed.
      const toPage = painter ? untransformed : vertical
      drawUpright(letters, toPage, { codePoint, x: left, base, width, fontSize }, () =>
        drawLetter(letters, geometry, i, element, base, box, state),
      )
    } else if (element instanceof CTextChar) drawLetter(letters, geometry, i, element, base, box, state)
    else {
      // Text that an element shows, such as a page number, is painted like letters. Tabs and
      // objects that draw themselves need the renderer.
      const isText = element.getShownText && !element.drawInline
      drawObject(isText ? letters : renderer, run, element, { left, width, base, right: part.xLimit }, part.page, state)
      if (element.drawInline) {
        // Text inside a drawing has replaced the shared geometry, and an equation the colours. Both have to be set
        // again.
        placeElements(paragraph, range)
        state.setCurrentRun(run)
        isLookSet = false
      }
    }
    // Spaces at the end of the line lie beyond this limit and get no underline.
    if (i < range.stretchEnd) textLines.add(state, element, { left, width, lineBase, base })
  }
  // Without this, the letters collected for the last run would be lost.
  painter?.paint(renderer)
}

const blankKinds: readonly number[] = [RunElementKind.Space, RunElementKind.Tab, RunElementKind.Break]
/**
 * Unicode's object replacement character stands for whatever is neither text nor blank.
 */
const objectCharacter = '\uFFFC'

function characterOf(element: CRunElement): string {
  if (blankKinds.includes(element.kind)) return ' '
  return element instanceof CTextChar ? String.fromCodePoint(element.codePoint) : objectCharacter
}

// Fractions of the font size
const superscriptRise = 0.35
const subscriptFall = 0.15

/**
 * Returns the height above the baseline in mm, negative if lowered. Superscript of 10 points is 10
 * × 0.353 × 0.35 = 1.23 mm higher, and subscript 0.53 mm lower. The position set for the run is
 * added, or 0 if it isn't a finite number.
 */
function raisedBy({ Position: position = 0, VertAlign: align, FontSize: size = 10 }: Readonly<CRunProps>): number {
  const fontSize = size * millimetresPerPoint
  const script = align === VertAlign.SuperScript ? superscriptRise : align === VertAlign.SubScript ? -subscriptFall : 0
  return (Number.isFinite(position) ? position : 0) + script * fontSize
}

function drawLetter(
  renderer: RendererBase,
  geometry: RangeGeometry,
  index: number,
  element: CTextChar,
  base: number,
  box: { readonly top: number; readonly bottom: number },
  state: CRunDrawState,
): void {
  const { codePoint } = element
  let x = geometry.x[index]!
  // The hyphen is drawn before the checks below, so it appears even at an element that has no
  // glyph of its own, such as a soft hyphen.
  if (element.hasFlag(CharFlag.TrailingStep)) {
    for (const { grapheme, size } of shapeShownText(textStyleOf(state.props), '-'))
      drawGrapheme(grapheme, renderer, x, base, size)
  }
  // The glyph of a cluster's first element already covers the rest, and the two special characters
  // have nothing to draw.
  if (
    element.hasFlag(CharFlag.ClusterRest) ||
    codePoint === Character.NoBreakSpace ||
    codePoint === Character.SoftHyphen
  )
    return
  if (geometry.runsFromRight(index)) {
    // A glyph for several letters begins at the left edge of the last one.
    for (let rest = index + 1; isRest(geometry.elements[rest]) && rest < geometry.count; rest++)
      x = Math.min(x, geometry.x[rest]!)
    // In text from right to left, an opening bracket has to look like a closing one. Letters that
    // run from the right themselves keep their shape.
    const mirrored = runsFromRight(codePoint) ? codePoint : getMirroredCodePoint(codePoint)
    if (mirrored !== codePoint) {
      const [sign] = shapeShownText(textStyleOf(state.props), String.fromCodePoint(mirrored))
      drawTextChar(element, renderer, x, base, box, sign?.grapheme)
      return
    }
  }
  drawTextChar(element, renderer, x, base, box)
}

/**
 * Also accepts the undefined element behind the last one, which ends the search for the rest of a
 * cluster.
 */
function isRest(element: CRunElement | undefined): boolean {
  return element instanceof CTextChar && element.hasFlag(CharFlag.ClusterRest)
}

function drawObject(
  renderer: RendererBase,
  run: CTextRun,
  element: CRunElement,
  box: { readonly left: number; readonly width: number; readonly base: number; readonly right: number },
  page: number,
  state: CRunDrawState,
): void {
  // The order matters: a tab draws its leader, an object that can draw itself is preferred to its
  // shown text, and an element with neither leaves only its space.
  if (element.kind === RunElementKind.Tab) drawLeader(renderer, state, element, box)
  else if (element.drawInline) element.drawInline(renderer, box.left, box.base, state)
  else if (element.getShownText) {
    let x = box.left
    for (const { grapheme, width, size } of shapeShownText(
      textStyleOf(state.props),
      element.getShownText({ run, page }),
    )) {
      drawGrapheme(grapheme, renderer, x, box.base, size)
      x += width
    }
  }
}

function drawMarker(
  paragraph: CParagraph,
  part: ParagraphPart,
  line: CParagraphLine,
  rangeIndex: number,
  renderer: RendererBase,
  state: CRunDrawState,
): void {
  const { listMarker: marker, layoutMemory: memory } = paragraph
  const range = line.ranges[rangeIndex]
  // The caller tries each range of the line, and this check makes sure that the marker is drawn
  // once, in its own range.
  if (!marker || !range || marker.range !== rangeIndex) return
  const x = markerLeft(range, marker, memory?.props?.Bidi === true)
  const y = part.y + line.baseline
  if (marker.list) {
    const { current, previous, previousWidth } = marker.list
    if (previous) {
      const { reviewInfo, pr } = paragraph
      // If the whole paragraph is marked as removed, that author's colour counts. Otherwise it is
      // the author of the changed paragraph properties.
      const color = getReviewColour((reviewInfo?.Type === ReviewType.Removed ? reviewInfo : pr.PrChange?.info) ?? {})
      renderer.setTextProps(previous.props)
      setBrush(renderer, color)
      drawListMarker(previous, renderer, x, y)
      drawStrike(renderer, previous.props, color, { left: x, width: previousWidth, base: y })
    }
    // If the change took the paragraph out of its list, only the struck number is shown.
    if (!current) return
    const painter = beginLetters(renderer, state.lookOf(current.props))
    // The current number begins behind the removed one, so the two don't overlap.
    drawListMarker(current, painter?.letters ?? renderer, x + previousWidth, y)
    painter?.paint(renderer)
  } else if (marker.bullet) {
    const { bullet, firstRun } = marker.bullet
    const props = computeBulletRunProps(bullet, firstRun)
    // A picture has no letters to collect, so it is drawn directly with the renderer.
    const painter = bullet.type === BulletType.picture ? undefined : beginLetters(renderer, state.lookOf(props))
    drawBullet(marker.bullet, painter?.letters ?? renderer, x, y)
    painter?.paint(renderer)
  }
}
