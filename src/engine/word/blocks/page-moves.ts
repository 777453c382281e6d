import { isParagraph } from '../text/layout/paragraph-spacing'
import type { CBlockContainer } from './block-container'
import { elementPartFor } from './container-hit-tests'

/**
 * Moves text that has been laid out to another page. Returns false if it needs a new layout instead, because it shows
 * its page number or holds tables.
 */
export function moveContainerToPage(container: CBlockContainer, page: number): boolean {
  const paragraphs = container.content.filter(isParagraph)
  const isBound = paragraphs.some(({ lines }) => lines.some(line => line.isBoundToPage))
  if (isBound || paragraphs.length < container.content.length) return false
  const pageShift = page - (container.columns[0]?.page ?? page)
  container.startPage = page
  for (const column of container.columns) column.page += pageShift
  for (const paragraph of paragraphs) {
    paragraph.placement = { ...paragraph.placement, page: paragraph.placement.page + pageShift }
    for (const part of paragraph.parts) part.page += pageShift
  }
  return true
}

/** Moves a laid-out column of the container by `dx` and `dy`, in mm. Its lower limit stays where it is. */
export function shiftColumn(container: CBlockContainer, columnIndex: number, dx: number, dy: number): void {
  const column = container.columns[columnIndex]
  if (!column || (dx === 0 && dy === 0)) return
  for (let index = column.first; index <= column.last; index++) {
    container.content[index]?.shiftPart(elementPartFor(container, index, columnIndex), dx, dy)
  }
  const { left, top, right, bottom } = column.bounds
  column.bounds = { left: left + dx, top: top + dy, right: right + dx, bottom: bottom + dy }
  column.x += dx
  column.xLimit += dx
  column.y += dy
  if (column.frames.length > 0) {
    column.frames = column.frames.map(frame => ({
      ...frame,
      left: frame.left + dx,
      right: frame.right + dx,
      top: frame.top + dy,
      bottom: frame.bottom + dy,
    }))
    column.clipGroups = column.clipGroups.map(group => ({ ...group, x: group.x + dx, y: group.y + dy }))
  }
  const clip = container.columnClips?.[columnIndex]
  if (clip) {
    const { x0, y0, x1, y1 } = clip
    container.columnClips = container.columnClips?.with(columnIndex, {
      ...(x0 !== undefined && { x0: x0 + dx }),
      ...(x1 !== undefined && { x1: x1 + dx }),
      ...(y0 !== undefined && { y0: y0 + dy }),
      ...(y1 !== undefined && { y1: y1 + dy }),
    })
  }
  if (columnIndex > 0) return
  container.x += dx
  container.xLimit += dx
  container.y += dy
}
