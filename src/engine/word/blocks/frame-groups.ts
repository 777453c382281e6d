import type { BlockElement } from '../text/block-element'
import type { LineInterval } from '../text/item-contract'
import type { Bounds } from '../text/layout/layout-records'
import { isParagraph } from '../text/layout/paragraph-spacing'
import { compiledProps } from '../text/paragraph/compiled-props'
import { getFrameBounds } from '../text/paragraph/frames'
import type { CParagraph } from '../text/paragraph/paragraph'
import { runsOf } from '../text/paragraph/paragraph-content'
import { appendParagraph } from '../text/paragraph/split-join'
import { DropCap, FrameAnchor, FrameWrap, FrameXAlign, FrameYAlign, type CFramePr } from '../text/props/frame-props'
import { HRule } from '../text/props/shading-border-measure'
import { runFormatting } from '../text/run/run-changes'
import { changedRunProps } from '../text/run/run-formatting'
import type { CBlockContainer } from './block-container'
import { type PageFrame, pageOfA4 } from './container-owner'
import type { ClipGroup, ContainerColumn, FrameArea } from './container-column'

export function frameOf(element: BlockElement | undefined): Readonly<CFramePr> | undefined {
  return isParagraph(element) ? compiledProps(element).ParaPr.FramePr : undefined
}

const isDropCap = ({ DropCap: kind = DropCap.None }: Readonly<CFramePr>): boolean => kind !== DropCap.None

/**
 * Appends the text of the next paragraph. If only the first one is in a frame, the joined paragraph is outside of it,
 * because the frame has no room for the second one. A drop cap then gets the size of the text after it.
 */
export function joinWithNext(paragraph: CParagraph, next: CParagraph, { takesProps = false } = {}): void {
  const frame = frameOf(paragraph)
  const leavesFrame = frame !== undefined && !frameOf(next)
  if (leavesFrame && isDropCap(frame)) {
    const { FontSize = null, Position = null } = [...runsOf(next)].find(({ elements }) => elements.length > 0)?.pr ?? {}
    for (const run of runsOf(paragraph)) {
      runFormatting.set(run, changedRunProps(run.pr, { FontSize, Position }).share())
    }
  }
  appendParagraph(paragraph, next, { takesProps: takesProps || leavesFrame })
}

/** A frame after its layout. */
interface PlacedFrame {
  readonly area: FrameArea
  /** Vertical position at which the text continues, in mm. */
  readonly y: number
  readonly count: number
  readonly clip: ClipGroup | undefined
}

/**
 * Lays out the successive paragraphs from `first` on that are in the same frame, a box beside the text. `y` is the
 * vertical position that the text has reached. Returns undefined if the element is in no frame.
 */
export function placeFrame(
  container: CBlockContainer,
  first: number,
  area: ContainerColumn,
  y: number,
): PlacedFrame | undefined {
  const frame = frameOf(container.content[first])
  if (!frame) return undefined
  const paragraphs: CParagraph[] = []
  for (let next = container.content[first]; isParagraph(next) && frameOf(next)?.isEqual(frame); next = next.next) {
    paragraphs.push(next)
  }
  const width = Math.max(frame.W || widestLine(paragraphs, area.xLimit - area.x), narrowest)
  const columnIndex = container.columns.indexOf(area)
  const spaces = {
    [FrameAnchor.Page]: getPageOuterFrame(container, columnIndex),
    [FrameAnchor.Margin]: getPageContentFrame(container, columnIndex),
    [FrameAnchor.Text]: area,
  }
  const isCap = isDropCap(frame)
  const x = isCap
    ? area.x - (frame.DropCap === DropCap.Margin ? width : 0)
    : placeAcross(frame, width, spaces[frame.HAnchor ?? FrameAnchor.Page], area.page)

  // The frame is first laid out at the top, since its position can depend on its height.
  let bottom = 0
  container.isFillingFrame = true
  for (const paragraph of paragraphs) {
    paragraph.recalculatePart(0, {
      x,
      y: bottom,
      xLimit: x + width,
      yLimit: Infinity,
      page: area.page,
      column: area.column,
    })
    ;({ bottom } = paragraph.getPartBounds(0))
  }
  container.isFillingFrame = false
  const { HRule: rule = HRule.Auto, H: frameHeight = 0 } = frame
  const isExact = rule === HRule.Exact && frameHeight > 0
  const height = isExact ? frameHeight : rule === HRule.AtLeast ? Math.max(bottom, frameHeight) : bottom
  const top = isCap ? y : placeDown(frame, height, spaces[frame.VAnchor ?? FrameAnchor.Page], y)
  for (const paragraph of paragraphs) paragraph.shiftPart(0, 0, top)

  const { HSpace = 0, VSpace = 0, Wrap = FrameWrap.Around } = frame
  const isFlownAround = isCap || (Wrap !== FrameWrap.NotBeside && Wrap !== FrameWrap.None)
  const outer = getFrameBounds(paragraphs[0]!, { x, y: top, width, height })
  const box: Bounds = {
    left: outer.x - HSpace,
    top: top - VSpace,
    right: outer.x + outer.width + HSpace,
    // The height includes the lower border.
    bottom: top + height + VSpace,
  }
  const isBelow = !isFlownAround && box.top <= y && y < box.bottom
  return {
    area: { ...box, isFlownAround },
    y: isBelow ? box.bottom : y,
    count: paragraphs.length,
    clip: isExact ? { x: outer.x, y: top, width: outer.width, height, first, count: paragraphs.length } : undefined,
  }
}

/** Smallest width of a frame, in mm. */
const narrowest = 1

function widestLine(paragraphs: readonly CParagraph[], most: number): number {
  return Math.min(Math.max(...paragraphs.map(paragraph => paragraph.getMinMaxContentWidth().maximum)), most)
}

function placeAcross(frame: Readonly<CFramePr>, width: number, space: PageFrame, page: number): number {
  const { XAlign: align, X = 0 } = frame
  // Pages with odd numbers are bound on the left. `page` counts from 0.
  const isBoundLeft = page % 2 === 0
  switch (align) {
    case undefined:
      return space.x + X
    case FrameXAlign.Center:
      return (space.x + space.xLimit - width) / 2
    case FrameXAlign.Right:
      return space.xLimit - width
    case FrameXAlign.Inside:
      return isBoundLeft ? space.x : space.xLimit - width
    case FrameXAlign.Outside:
      return isBoundLeft ? space.xLimit - width : space.x
    default:
      return space.x
  }
}

function placeDown(frame: Readonly<CFramePr>, height: number, space: PageFrame, y: number): number {
  const { YAlign: align = FrameYAlign.Inline, VAnchor = FrameAnchor.Page, Y = 0 } = frame
  // For the text, only its position is known, not its height.
  if (VAnchor === FrameAnchor.Text) return y + Y
  switch (align) {
    case FrameYAlign.Center:
      return (space.y + space.yLimit - height) / 2
    case FrameYAlign.Bottom:
    case FrameYAlign.Outside:
      return space.yLimit - height
    case FrameYAlign.Top:
    case FrameYAlign.Inside:
      return space.y
    default:
      return space.y + Y
  }
}

/** Returns the parts of a line that frames cover. Lines inside a frame are not covered by any. */
export function frameIntervals(frames: readonly FrameArea[], line: Bounds): readonly LineInterval[] {
  const isInFrame = frames.some(
    ({ left, right, top, bottom }) => left <= line.left && line.right <= right && top <= line.top && line.top < bottom,
  )
  if (isInFrame) return []
  return frames
    .filter(({ isFlownAround }) => isFlownAround)
    .filter(({ top, bottom }) => top < line.bottom && line.top < bottom)
    .filter(({ left, right }) => left < line.right && line.left < right)
    .map(({ left, right, bottom }) => ({ left, right, bottom }))
    .toSorted((a, b) => a.left - b.left)
}

/**
 * Returns the area of the whole page that contains a column of the container. For a cell, this is the cell with its
 * margins.
 */
export function getPageOuterFrame(container: CBlockContainer, columnIndex: number): PageFrame {
  const { owner, document } = container
  if (owner?.containerKind === 'cell') {
    const frame = container.columns[columnIndex] ?? container
    const { left, top, right, bottom } = owner.getCellMargins?.() ?? noMargins
    return { x: frame.x - left, y: frame.y - top, xLimit: frame.xLimit + right, yLimit: frame.yLimit + bottom }
  }
  return document ? document.getPageFrame(container.pageOfColumn(columnIndex)) : pageOfA4
}

const noMargins: Bounds = { left: 0, top: 0, right: 0, bottom: 0 }

/**
 * Returns the area for text on the page that contains a column of the container, between the margins. For a cell or a
 * shape, this is its own area for text. `section` is the section of the document, if it is known.
 */
export function getPageContentFrame(container: CBlockContainer, columnIndex: number, section?: number): PageFrame {
  const { owner, document, columns } = container
  const isBox = owner?.containerKind === 'cell' || owner?.containerKind === 'shape'
  const column = isBox ? columns[columnIndex] : undefined
  if (column) return { x: column.x, y: column.y, xLimit: column.xLimit, yLimit: column.yLimit }
  if (!document) return pageOfA4
  const absolute = container.pageOfColumn(columnIndex)
  return isBox ? document.getPageFrame(absolute) : document.getContentFrame(absolute, section)
}
