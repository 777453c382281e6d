/** Keeps what helps with a formula away from the cell in which it is typed. */
import { useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react'
import type { PixelArea } from '../../../../engine/cell/view/text/drawing-context'
import type { ApplicationServices } from '../../common/mobile/services/application-services'
import { editingArea } from '../../common/mobile/utils/editing-area'
import { spreadsheetOf } from './controller/spreadsheet'

/** In layout pixels. */
const greatestHeight = 200
/** The frame of the cell stays to be seen. */
const gap = 3

interface Place {
  readonly top: number
  readonly height: number
}

/**
 * Where something of a height stands in an area: below the cell or, where it has more room, above. What `isAtEnd` keeps to the end of
 * the area while the cell lets it.
 */
export function placeBeside(
  cell: Pick<PixelArea, 'top' | 'bottom'> | undefined,
  areaHeight: number,
  wanted: number,
  isAtEnd: boolean,
): Place {
  const [above, below] = cell ? [cell.top - gap, areaHeight - cell.bottom - gap] : [0, areaHeight]
  const isBelow = below >= Math.min(wanted, greatestHeight) || below >= above
  const height = Math.max(0, Math.min(wanted, greatestHeight, isBelow ? below : above))
  if (!cell || (isBelow && isAtEnd)) return { top: areaHeight - height, height }
  return { top: isBelow ? cell.bottom + gap : above - height, height }
}

/** Of the editing area, which a soft keyboard may cover in part. */
function shownHeight(area: HTMLElement): number {
  const { top, height } = area.getBoundingClientRect()
  const { visualViewport: shown } = window
  return shown ? Math.min(height, shown.offsetTop + shown.height - top) : height
}

/** For an element that stands in front of what follows the editing area. A list comes to the cell, a line stays at the end. */
export function usePlaceBesideCell(services: ApplicationServices, isList: boolean) {
  const element = useRef<HTMLDivElement>(null)
  const cell = useRef<PixelArea>(undefined)
  const place = useEffectEvent(() => {
    const area = editingArea()
    const { current: help } = element
    if (!area || !help) return
    const { style } = help
    style.height = 'auto'
    const { top, height } = placeBeside(cell.current, shownHeight(area), help.offsetHeight, !isList)
    style.top = `${top - area.clientHeight}px`
    style.height = `${height}px`
  })
  useLayoutEffect(() => place())
  useEffect(() => {
    const { notifications } = services
    const cellMoved = (area: PixelArea | undefined): void => {
      cell.current = area
      place()
    }
    const listen = (): void => spreadsheetOf(services)?.zyl_registerCallback('zyl_onCellEditorPlaced', cellMoved)
    if (spreadsheetOf(services)) listen()
    else notifications.on('engineCreated', listen)
    const follow = (): void => place()
    const { visualViewport } = window
    for (const event of ['resize', 'scroll']) visualViewport?.addEventListener(event, follow)
    return () => {
      notifications.off('engineCreated', listen)
      spreadsheetOf(services)?.zyl_unregisterCallback('zyl_onCellEditorPlaced', cellMoved)
      for (const event of ['resize', 'scroll']) visualViewport?.removeEventListener(event, follow)
    }
  }, [services])
  return element
}
