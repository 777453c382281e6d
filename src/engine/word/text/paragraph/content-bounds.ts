import { measureChanges } from '../layout/changed-text'
import type { Bounds } from '../layout/layout-records'
import { layOutItems } from '../layout/item-layout'
import { LayoutText } from '../layout/layout-text'
import { findBullet, roomForBullet } from '../layout/list-marker-layout'
import { createMemory } from '../layout/paragraph-layout'
import { heightsOf, measureShownText, textHeights, textStyleOf } from '../layout/text-measuring'
import { RunElementKind } from '../item-contract'
import { Jc } from '../props/paragraph-props'
import { CompatibilityMode, defaultTabInterval, finite, isNear, positionTolerance } from '../props/text-constants'
import { rangeWidth } from '../run/run-layout'
import { compiledProps, compiledRunProps } from './compiled-props'
import type { CParagraph } from './paragraph'

/** Returns the area that the text of one part of a paragraph covers, in mm on the page. */
export function getPartContentBounds({ parts, lines, layoutMemory }: CParagraph, partIndex: number): Bounds {
  const part = parts[partIndex]
  if (!part) return { left: 0, top: 0, right: 0, bottom: 0 }
  const shown = lines.slice(part.firstLine, part.lastLine + 1)
  const ranges = shown.flatMap(line => line.ranges)
  if (ranges.length === 0) return part.bounds
  const isJustified = layoutMemory?.props?.Jc === Jc.Justify && lines.length > 1
  const rightOf = ranges.map(({ xEnd, visibleX, width, trailingWidth, endMarkWidth }) =>
    isJustified ? xEnd : visibleX + width + trailingWidth + endMarkWidth,
  )
  return {
    left: Math.min(...ranges.map(({ visibleX }) => visibleX)),
    top: part.y + shown[0]!.top,
    right: Math.max(...rightOf),
    bottom: part.y + shown.at(-1)!.bottom,
  }
}

/** Moves one part of a paragraph by a distance in mm, without a new layout. */
export function shiftPart(paragraph: CParagraph, partIndex: number, dx: number, dy: number): void {
  const part = paragraph.parts[partIndex]
  if (!part) return
  if (partIndex === 0) {
    const { placement } = paragraph
    const { x, y, xLimit, yLimit } = placement
    paragraph.placement = { ...placement, x: x + dx, y: y + dy, xLimit: xLimit + dx, yLimit: yLimit + dy }
  }
  part.x += dx
  part.xLimit += dx
  part.y += dy
  part.yLimit += dy
  const { left, top, right, bottom } = part.bounds
  part.bounds = { left: left + dx, top: top + dy, right: right + dx, bottom: bottom + dy }
  if (dx === 0) return
  for (const { ranges } of paragraph.lines.slice(part.firstLine, part.lastLine + 1)) {
    for (const range of ranges) {
      range.x += dx
      range.xEnd += dx
      range.visibleX += dx
    }
  }
}

interface LineLimits {
  readonly left: number
  readonly right: number
}

/**
 * Returns the edges between which the first line of the paragraph can be. In documents with the older layout rules, the
 * space of objects that float at the edges is excluded.
 */
export function firstLineLimits(paragraph: CParagraph): LineLimits {
  const { placement, parent, isInDocument } = paragraph
  const { x: left, xLimit: right, y: top, page } = placement
  const whole = { left, right }
  if (
    !isInDocument ||
    !parent ||
    (parent.compatibilityMode ?? CompatibilityMode.Newest) > CompatibilityMode.LastOlder
  ) {
    return whole
  }
  const { ParaPr: props, TextPr: text } = compiledProps(paragraph)
  const { textAscent, textDescent } = textHeights(text)
  const height = textAscent + textDescent + finite(props.Spacing.Before) + finite(props.Spacing.After)
  const intervals = parent.getFloatIntervals({ left, right, top, bottom: top + height }, page)
  const [first, last] = [intervals[0], intervals.at(-1)]
  const isAtLeft = first && isNear(first.left, left)
  const isAtRight = last && isNear(last.right, right)
  const limits = { left: isAtLeft ? first.right : left, right: isAtRight ? last.left : right }
  return limits.left > limits.right ? whole : limits
}

export interface ContentWidth {
  /** Width of the widest part that can't be broken, in mm. */
  readonly minimum: number
  /** Width of the widest line if no line is broken, in mm. */
  readonly maximum: number
}

/**
 * Returns the smallest and the largest width that the paragraph can use, in mm. For text that is rotated by 90 degrees,
 * both are its height.
 */
export function getMinMaxContentWidth(paragraph: CParagraph, isRotated = false): ContentWidth {
  const { ParaPr: props } = compiledProps(paragraph)
  const { minimum, maximum, height } = measureContent(paragraph)
  if (isRotated) {
    if (paragraph.isEmpty() && !paragraph.next) return { minimum: 0, maximum: 0 }
    const turned = height + finite(props.Spacing.Before) + finite(props.Spacing.After)
    return { minimum: turned, maximum: turned }
  }
  const sides = finite(props.Ind.Left) + finite(props.Ind.Right)
  const firstLine = firstLineIndent(paragraph)
  // Only the first line can extend to the left of the indent, and in a list this space belongs to the marker.
  const ofOtherLines = Math.max(firstLine, 0)
  const isInList = paragraph.numPr !== undefined && !paragraph.numPr.isNone
  const isFilled = minimum > positionTolerance || maximum > positionTolerance
  const withIndents = (width: number, indent: number): number => {
    const sum = isFilled ? width + sides + indent : width
    return sum > 0 ? sum + positionTolerance : 0
  }
  return {
    minimum: withIndents(minimum, ofOtherLines),
    maximum: Math.max(withIndents(maximum, isInList ? ofOtherLines : firstLine), withIndents(minimum, ofOtherLines)),
  }
}

/**
 * Returns how much further right than the other lines the text of the first line begins, in mm. In documents with the
 * older layout rules, this is 0.
 */
function firstLineIndent(paragraph: CParagraph): number {
  const indent = finite(compiledProps(paragraph).ParaPr.Ind.FirstLine)
  if (paragraph.isInDocument) {
    const { compatibilityMode = CompatibilityMode.Newest } = paragraph.parent ?? {}
    return compatibilityMode > CompatibilityMode.LastOlder ? indent : 0
  }
  const bullet = findBullet(paragraph)
  return Math.max(0, indent + (bullet ? roomForBullet(bullet, indent) : 0))
}

function measureContent(paragraph: CParagraph): ContentWidth & { readonly height: number } {
  const { runs } = measuredText(paragraph)
  const tab = finite(compiledProps(paragraph).ParaPr.DefaultTab ?? paragraph.parent?.defaultTab ?? defaultTabInterval)
  let [minimum, maximum, height] = [0, 0, 0]
  let [word, line, trailing] = [0, 0, 0]
  const endWord = (): void => {
    minimum = Math.max(minimum, word)
    word = 0
  }
  for (const run of runs) {
    const style = textStyleOf(compiledRunProps(run))
    for (const element of run.elements) {
      const { kind } = element
      if (element.isHidden || !element.isInline) continue
      const { textAscent, textDescent } = heightsOf(style, element)
      height = Math.max(height, element.inlineHeight ?? textAscent + textDescent)
      if (kind === RunElementKind.Break || kind === RunElementKind.ParagraphEnd) {
        endWord()
        maximum = Math.max(maximum, line - trailing)
        line = trailing = 0
        continue
      }
      // Page numbers and similar elements have no width of their own until they are placed in a line.
      const shown = element.getShownText?.({ run, page: paragraph.placement.page })
      const ownWidth = shown === undefined ? element.width : measureShownText(style, shown)
      const width = kind === RunElementKind.Tab ? tab : ownWidth
      const isSpace = kind === RunElementKind.Space
      line += width
      trailing = isSpace ? trailing + width : 0
      if (!isSpace) word += width
      if (isSpace || element.canEndLine) endWord()
    }
  }
  endWord()
  return { minimum, maximum: Math.max(maximum, line - trailing), height }
}

/** Returns the text with the widths of its elements, even before the first layout. */
function measuredText(paragraph: CParagraph): LayoutText {
  const text = new LayoutText(paragraph)
  layOutItems(paragraph, text)
  const known = paragraph.layoutMemory
  const memory = (paragraph.layoutMemory ??= createMemory())
  const changes = measureChanges(text, memory)
  if (!known) {
    // The first layout fills all lines in any case. It only measures again what changes until then.
    memory.text = text
    return text
  }
  // The changes are marked again for the next layout.
  for (const { start, end } of changes) {
    for (let run = start.run; run <= end.run; run++) {
      const textRun = text.runs[run]!
      textRun.markChanged(
        run === start.run ? start.position : 0,
        run === end.run ? end.position : textRun.elements.length,
      )
    }
  }
  return text
}

/** Box of the last line up to the paragraph's end mark, in mm. */
interface EndMarkBox {
  readonly x: number
  readonly y: number
  readonly width: number
  readonly height: number
  /** Distance of the baseline from the top of the line. */
  readonly baseline: number
  readonly xLimit: number
}

export function getEndMarkBox(paragraph: CParagraph): EndMarkBox | undefined {
  const { lines, parts, listMarker, layoutMemory: memory } = paragraph
  const [line, part] = [lines.at(-1), parts.at(-1)]
  if (!line || !part || !memory) return undefined
  let range = line.ranges[0]!
  let width = 0
  for (const [index, next] of line.ranges.entries()) {
    range = next
    const sum = {
      width: listMarker?.line === lines.length - 1 && listMarker.range === index ? listMarker.width : 0,
      isEndReached: false,
    }
    for (let i = next.startRun; i <= next.endRun; i++) {
      const run = memory.text.runs[i]!
      const start = i === next.startRun ? next.start : 0
      rangeWidth({ run, start, end: i === next.endRun ? next.end : run.elements.length }, sum)
    }
    ;({ width } = sum)
    if (sum.isEndReached) break
  }
  return {
    x: range.visibleX,
    y: part.y + line.top,
    width,
    height: line.bottom - line.top,
    baseline: line.baseline - line.top,
    xLimit: part.xLimit - finite(memory.props?.Ind.Right),
  }
}
